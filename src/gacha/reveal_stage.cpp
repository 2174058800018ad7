/*
 * Stages the effects around a revealed card, with their strength looked up by the card's rarity.
 * Await fades the screen to that rarity's darkness, and Celebrate lifts it again once the card has
 * landed, adding a light and, if nothing as rare is flashing, a flash and a shake. The lights hang
 * under their own parent, so they are moved to their cards in each late frame.
 */
#include "gacha/reveal_stage.h"

#include "gacha/reveal_entry.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

struct Splendour {
    float darkness; ///< of the screen before it
    float flash;
    float light;  ///< size of the rays that stay behind it
    float tremor; ///< how strongly the table shakes
    int sparks;
};
// The rarity's number is the index of its row, so the rows must keep the order of the enum, and a
// further rarity needs a sixth row.
constexpr Splendour kSplendours[]{
    {0, 0, 0.75f, 0, 0},         {0, 0.1f, 0.9f, 0, 10},       {0.35f, 0.25f, 1, 6, 20},
    {0.6f, 0.5f, 1.25f, 14, 36}, {0.85f, 0.85f, 1.6f, 28, 70},
};

const Splendour& SplendourOf(const SummonEntryAnimationView& entry) { return kSplendours[int(entry.rarity())]; }

/// In any direction from behind the card.
void ThrowSpark(host::Object& light)
{
    host::Random& random = host::looksRandom();
    host::Object& spark = host::Instantiate(*host::FindTemplate("SummonSpark"), &light);
    const float angle = random.Range(0.f, 2 * host::kPi), seconds = random.Range(0.5f, 1.3f);
    const host::Vec2 direction{std::cos(angle), std::sin(angle)};
    spark.SetScale(random.Range(0.5f, 1.4f));
    host::MoveTo(spark, direction * random.Range(180.f, 480.f), seconds);
    host::ScaleTo(spark, 0, seconds).With(host::Ease::InQuad);
}

} // namespace

void SummonStage::Await(const SummonEntryAnimationView& entry)
{
    darkening_ = host::FadeTo(*darkness_, SplendourOf(entry).darkness, 0.3f);
}

void SummonStage::Celebrate(const SummonEntryAnimationView& entry, float size, bool muted)
{
    const Splendour& show = SplendourOf(entry);
    Light(entry, size * show.light);
    darkening_ = host::FadeTo(*darkness_, 0, 0.25f);
    // The light and the end of the darkness come before this check, so a card that lands during an
    // equal or greater flash still gets those two. A rarer one starts its own flash over the
    // running one.
    if (flashing_.isPlaying() && entry.rarity() <= celebrated_) return; // many at once would flicker and clatter
    celebrated_ = entry.rarity();
    flash_->color = host::Lerp(entry.color(), host::kWhite, 0.5f).WithAlpha(show.flash);
    flashing_ = host::FadeTo(*flash_, 0, 0.45f);
    // The old shake is brought to its end first. Otherwise the new one would start from a shifted
    // table and could leave it there.
    trembling_.Complete();
    trembling_ = host::ShakePosition(*table_, 0.4f, {.strength = show.tremor, .vibrato = 20});
    if (celebrated_ < Rarity::Legendary) return;
    if (entry.isNew()) confetti_->Burst();
    AudioHelper::PlayHaptic(HapticFeedback::HeavyImpact);
    if (!muted) AudioHelper::PlaySfx(celebrated_ == Rarity::Ultimate ? &SfxConfig::WheelJackpot : &SfxConfig::WheelWin);
}

void SummonStage::Light(const SummonEntryAnimationView& entry, float size)
{
    constexpr size_t kMostLights = 4; // more of them would be one bright blur
    // Nothing is taken out of lit_, so the limit counts the whole reveal and not what glows right
    // now. Cards turned away here get no sparks either.
    if (lit_.size() >= kMostLights && entry.rarity() < Rarity::Ultimate) return;
    host::Object& light = host::Instantiate(*host::FindTemplate("SummonLight"), lights_.get());
    // Only the hue comes from the entry: each image keeps the alpha it has in the template.
    for (host::Image* glow : light.GetChild("Tinted").findAll<host::Image>())
        glow->color = entry.color().WithAlpha(glow->color.a);
    light.GetChild("Stars").SetActive(entry.rarity() >= Rarity::Legendary);
    light.SetScale(0);
    host::ScaleTo(light, size, 0.3f).With(host::Ease::OutBack);
    // Both pointers are used in each late frame from now on, so the light and the entry's object
    // must live as long as this stage.
    lit_.emplace_back(&light, &entry.object());
    for (int i = 0; i < SplendourOf(entry).sparks; ++i) ThrowSpark(light);
}

void SummonStage::OnLateFrame()
{
    for (const auto& [light, entry] : lit_) light->SetWorldPosition(entry->worldPosition());
}

HOST_BEHAVIOUR(SummonStage);
