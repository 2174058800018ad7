/*
 * Animates one card of a reveal. OnWake hides back and item, Init sets picture, rarity and colour,
 * and Play needs these: the back drops in, then the item appears on it, and for new, special or
 * rare ones the back flares up as a halo and fades. SecondsOf adds up the same constants that Play
 * uses, so a changed step has to be changed in both.
 */
#include "gacha/reveal_entry.h"

#include "currency/currencies.h"
#include "gacha/item_view.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "ui/colors.h"

namespace {

constexpr float kSlotSeconds = 0.2f, kFadeSeconds = 0.3f, kGrowSeconds = 0.2f, kSettleSeconds = 0.1f;

struct Flourish {
    float itemScale, slotAlpha, slotScale, seconds;
};
constexpr Flourish kNew{1.1f, 0.3f, 1.3f, 0.4f}, kSpecial{1.25f, 0.5f, 1.5f, 0.5f};

/// The card's back becomes a halo.
void Radiate(host::CanvasGroup& slot, host::Image& image, host::Color color, const Flourish& flourish)
{
    // Without a sprite, the image is a plain rounded shape in the given colour. It ends at alpha
    // 0, so the back is gone afterwards.
    image.sprite = {};
    image.corner = 28;
    image.color = color;
    slot.alpha = flourish.slotAlpha;
    host::ScaleTo(slot.object(), flourish.slotScale, flourish.seconds);
    host::FadeTo(slot, 0, flourish.seconds);
}

} // namespace

void SummonEntryAnimationView::OnWake()
{
    slot_->alpha = item_->alpha = 0;
    newTag_->SetActive(false);
}

void SummonEntryAnimationView::Init(const GameEntity& item, bool isNew)
{
    isNew_ = isNew;
    ShowPicture(item_->object().GetChild("Picture"), item);
    if (!item.hasRarity()) {
        // Common is below Epic, which keeps Play from giving a known item without rarity a halo in
        // a Normal entrance.
        if (!isNew) rarity_ = Rarity::Common;
        return;
    }
    rarity_ = item.rarity();
    color_ = GetColor(rarity_);
    ShowCardOfRarity(item_->object(), rarity_);
    if (rarityText_) rarityText_->SetText(RarityName(rarity_));
    if (levelBackground_) levelBackground_->color = color_;
}

// Shrinks but doesn't enlarge: a body 100 wide gets scale 0.8 in a cell of 80 and stays at 1 in
// one of 200. The height isn't looked at.
void SummonEntryAnimationView::FitInto(host::Vec2 cell) { body_->SetScale(std::min(1.f, cell.x / body_->size().x)); }

float SummonEntryAnimationView::SecondsOf(Entrance entrance)
{
    // 0.5 s for Normal, 1 s for Special and 0.9 s for the rest. The halo of an Epic in a Normal
    // entrance runs 0.4 s beyond this.
    if (entrance == Entrance::Normal) return kSlotSeconds + kFadeSeconds;
    return kSlotSeconds + kGrowSeconds + kSettleSeconds + (entrance == Entrance::Special ? kSpecial : kNew).seconds;
}

void SummonEntryAnimationView::Play(Entrance entrance, bool muted, std::function<void()> landed)
{
    constexpr float kDropDegrees = 9;
    if (!muted) AudioHelper::PlaySfx(&SfxConfig::BeveledButtonDown);
    host::Object& back = slot_->object();
    // Ultimate gives 1: the back then starts at scale 2.3 and in the full colour of its rarity.
    // Lower ones start smaller and paler.
    const float rareness = float(rarity_) / float(Rarity::Ultimate);
    back.SetScale(1.3f + rareness);
    slotImage_->color = host::Lerp(slotImage_->color, color_, rareness); // an early hint for players who look closely
    back.SetRotation(object().siblingIndex() % 2 ? kDropDegrees : -kDropDegrees);
    host::Sequence steps(object());
    steps.Append(host::FadeTo(*slot_, 1, kSlotSeconds))
        .Join(host::ScaleTo(back, 1, kSlotSeconds))
        .Join(host::TurnTo(back, 0, kSlotSeconds));
    if (entrance == Entrance::Normal) {
        steps.Append(host::FadeTo(*item_, 1, kFadeSeconds)).Call(std::move(landed));
        if (rarity_ >= Rarity::Epic) steps.Call([this] { Radiate(*slot_, *slotImage_, color_, kNew); });
        return;
    }
    const bool isSpecial = entrance == Entrance::Special;
    // The item grows to 1.25 if special, otherwise to 1.1, and settles at 1. `landed` is called
    // 0.5 s after the start, as in a Normal entrance, while the halo still fades. The flags are
    // captured by value, since these steps run after Play has returned.
    steps.Append(host::FadeTo(*item_, 1, kGrowSeconds))
        .Join(host::ScaleTo(item_->object(), (isSpecial ? kSpecial : kNew).itemScale, kGrowSeconds))
        .Append(host::ScaleTo(item_->object(), 1, kSettleSeconds).With(host::Ease::InQuad))
        .Call([this, isSpecial, muted] { Shine(isSpecial, muted); })
        .Call(std::move(landed));
}

void SummonEntryAnimationView::Shine(bool isSpecial, bool muted)
{
    if (!muted) AudioHelper::PlaySfx(&SfxConfig::CardSummon);
    AudioHelper::PlayHaptic(HapticFeedback::LightImpact);
    Radiate(*slot_, *slotImage_, color_, isSpecial ? kSpecial : kNew);
    newTag_->SetActive(isNew_);
    newTag_->SetScale(0);
    host::ScaleTo(*newTag_, 1, 0.25f).With(host::Ease::OutBack);
}

void ConversionSummonAnimationEntryUiView::ShowGems(const GameContext& game, double amount)
{
    amount_->SetText(FormatValue(game, amount, CurrencyType::Gems, false));
}

HOST_BEHAVIOUR(SummonEntryAnimationView);
HOST_BEHAVIOUR(ConversionSummonAnimationEntryUiView);
