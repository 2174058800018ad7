/*
 * Shows damage, healing and blocks as labels that jump off the units. DamageNumberSystem and the
 * public functions choose text, colour and size, and then go through the local CreateCombatEffect
 * to Labels. Labels looks for a free spot and takes a view from its pool; the view moves by itself
 * and goes back when its jump is over. The system owns Labels, so requests made while it doesn't
 * exist are dropped. The player's setting decides whether numbers are shown, and is kept in the
 * preferences.
 */
#include "battle/combat/damage_numbers.h"

#include "analytics/tracking_service.h"
#include "app/numbers.h"
#include "app/pool.h"
#include "app/translate.h"
#include "config/battle_config.h"
#include "host/clock.h"
#include "host/data/preferences.h"
#include "host/data/record.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/widgets/text.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "ui/motion.h"

namespace {

// Key of the stored choice, 1 for on and 0 for off. Under another name the saved choice would not
// be found and the default would return.
constexpr std::string_view kSetting = "DamageNumbers";

/// Jumps aside in a small arc, shrinks and fades.
class DamageNumberUiView final : public host::Behaviour, public IPoolable {
public:
    void Describe(host::Fields& fields) override { fields("PositionOffset", positionOffset_); }

    void Show(std::string_view text, host::Color color, host::Vec2 position, bool isPlayer, float scale,
              std::function<void()> whenOver)
    {
        text_->SetText(text);
        color_ = color;
        start_ = position + positionOffset_;
        // The player's labels jump to the left and the enemy's to the right.
        side_ = isPlayer ? -1.f : 1.f;
        scale_ = scale;
        host::Random& chance = host::looksRandom();
        // Small differences in size and path keep equal numbers from moving in step.
        grown_ = chance.Range(0.96f, 1.04f);
        drift_ = {chance.Range(-0.06f, 0.06f), chance.Range(-0.06f, 0.06f)};
        // Sets the first pose at once; a label from the pool would otherwise appear as its last
        // jump left it.
        MoveTo(0);
        // The change runs linearly in seconds because MoveTo shapes the curves itself. Its end
        // returns the label to the pool.
        jump_ = host::Change(object(), 0, kSeconds, kSeconds, [this](float time) { MoveTo(time); })
                    .With(host::Ease::Linear)
                    .OnComplete(std::move(whenOver));
    }

    void OnPoolExit() override
    {
        object().SetLastSibling(); // over those that fade
        object().SetActive(true);
    }
    void OnPoolEnter() override
    {
        // A jump that is still running would go on moving a label that lies idle in the pool.
        jump_.Kill();
        object().SetActive(false);
    }
    void Destroy() override { object().Destroy(); }

private:
    static constexpr float kSeconds = 0.63f;

    // The whole pose follows from the time and the values stored by Show, so nothing adds up from
    // frame to frame.
    void MoveTo(float time)
    {
        constexpr float kGrowth = 0.0945f, kFadeAfter = 0.126f, kFirstScale = 0.3f, kLastScale = 0.9f;
        constexpr float kWidth = 0.75f, kHeight = 0.53f, kTurn = -10;
        const float t = time / kSeconds;
        // A parabola: 0 at the start, 1 halfway, 0 at the end. At t = 0.25 it is 1 - 4 * 0.0625 =
        // 0.75.
        const float arc = 1 - 4 * (t - 0.5f) * (t - 0.5f);
        object().SetPosition(start_ + host::Vec2{(side_ * kWidth + drift_.x) * t, arc * kHeight + drift_.y * t});
        object().SetRotation(side_ * kTurn * t);

        // Stays 0 for the first 0.126 seconds, then climbs to 1. At 0.378 seconds it is 0.252 /
        // 0.504 = 0.5, which leaves three quarters of the opacity, since the fading is squared
        // below.
        const float fading = std::max(0.f, (time - kFadeAfter) / (kSeconds - kFadeAfter));
        // Pops up from 0.3 to about full size, then shrinks to 0.9 of that. Fading is still 0 when
        // the growth ends, so the two parts meet without a jump.
        object().SetScale(scale_ * (time < kGrowth ? host::Lerp(kFirstScale, grown_, time / kGrowth)
                                                   : grown_ * host::Lerp(1.f, kLastScale, fading)));
        text_->color = color_.WithAlpha(color_.a * (1 - fading * fading));
    }

    host::Child<host::Text> text_{*this, "DamageNumberText"};
    host::Vec2 positionOffset_;
    Motion jump_;
    host::Color color_;
    host::Vec2 start_, drift_;
    float side_ = 1, scale_ = 1, grown_ = 1;
};

HOST_BEHAVIOUR(DamageNumberUiView);

/// Keeps as many labels as were ever seen at once.
class Labels final : public host::Service<Labels> {
public:
    void Show(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer, host::Color color,
              float scale)
    {
        DamageNumberUiView& label = pool_.Pull();
        // An estimate from the length of the text: three digits at a scale of 1.45 take 3 * 0.55 *
        // 1.45, about 2.39.
        const float width = float(text.size()) * kDigitWidth * scale;
        // The boss is avoided first, so that the search for room starts from the shifted place.
        position = TakeRoom(KeepOffBoss(game, position, width, isPlayer), width, isPlayer);
        label.Show(text, color, position, isPlayer, scale, [this, &label] { pool_.Push(label); });
    }

private:
    static constexpr float kDigitWidth = 0.55f, kLineHeight = 0.7f;
    static constexpr float kEdge = 9.6f; // of the picture, a little inside: the numbers drift towards it
    // A spot given to a label, and the time until which others should keep away from it.
    struct Room {
        host::Vec2 place;
        float width;
        double until;
    };

    /// A boss bends over the units that it strikes.
    static host::Vec2 KeepOffBoss(GameContext& game, host::Vec2 place, float width, bool isPlayer)
    {
        for (const GameEntity& boss : game.GetGroup(GameMatcher::Boss())) {
            // A boss's own numbers may cover it; only those of the other side give way.
            if (boss.isPlayer() == isPlayer || !boss.hasGameObjectLink()) continue;
            const host::Rect head = boss.gameObjectLink()->get<host::Puppet>()->Bounds("head");
            // Moves the label to the left until its right edge meets the head: with a head that
            // begins at x = 5 and a width of 2, the centre goes to 4.
            if (head.Overlaps({place.x - width / 2, place.y, width, kLineHeight})) place.x = head.x - width / 2;
        }
        return place;
    }
    /// Numbers that come in quick succession stand beside and above each other, or where one is about to go. Those of a
    /// stronghold only rise, because it stands at the edge of the picture.
    host::Vec2 TakeRoom(host::Vec2 wanted, float width, bool isPlayer)
    {
        constexpr double kSeconds = 0.4; // until a number is pale, and out of the way
        // Never towards the other army, and never two on one line: "3" and "6" would read as 36.
        constexpr host::Vec2 kSteps[] = {{0, 0}, {0, 1}, {1, 0.5f}, {1, 1.5f}, {0, 2}, {1, 2.5f},
                                         {0, 3}, {2, 1}, {2, 2},    {0, 4},    {0, 5}};
        const double now = host::clock().time();
        std::erase_if(taken_, [now](const Room& room) { return room.until <= now; });
        // A step aside is the label's width and half a digit, to the left for the player. A label
        // of width 1.1 steps 1.375, and its centre may go as far as 9.05 from the middle.
        const float stride = (width + kDigitWidth / 2) * (isPlayer ? -1.f : 1.f), farthest = kEdge - width / 2;
        wanted.x = std::clamp(wanted.x, -farthest, farthest);
        Room room{wanted, width, now + kSeconds};
        // Starts at the latest time that a room can have. If no step is better, the label stays at
        // the wanted place, on top of another.
        double soonest = room.until;
        for (const host::Vec2 step : kSteps) {
            const host::Vec2 place = wanted + step * host::Vec2{stride, kLineHeight};
            // A place beyond the edge gets that latest time too, and so is never chosen.
            const double until = std::abs(place.x) > farthest ? room.until : TakenUntil(place, width);
            // Keeps the place that becomes free soonest; on a tie the earlier step wins. The first
            // place that is free now ends the search.
            if (until < soonest) room.place = place, soonest = until;
            if (until == 0) break;
        }
        taken_.push_back(room);
        return room.place;
    }
    /// 0 if it is free now.
    double TakenUntil(host::Vec2 place, float width) const
    {
        double until = 0;
        for (const Room& room : taken_) {
            const host::Vec2 way = room.place - place;
            // Two labels collide when they overlap in both directions. A full line of 0.7 is more
            // than 0.9 * 0.7 = 0.63 and counts as clear; half a line does not.
            if (std::abs(way.x) < (room.width + width) / 2 && std::abs(way.y) < 0.9f * kLineHeight)
                until = std::max(until, room.until);
        }
        return until;
    }

    std::vector<Room> taken_;
    // Called when a new label has to be made from the template.
    Pool<DamageNumberUiView> pool_{
        [] { return host::Instantiate(*host::FindTemplate("DamageNumberUiView"), nullptr).get<DamageNumberUiView>(); }};
};

/// Shows one label. The function of combat_effects.h with the same name starts fires and the like.
void CreateCombatEffect(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer, host::Color color,
                        float scale)
{
    if (Labels::exists()) Labels::current().Show(game, text, position, isPlayer, color, scale);
}

} // namespace

// The entity must have a body. The offset is optional and counts as zero when missing.
host::Vec2 GetEffectPosition(const GameEntity& entity)
{
    const host::Body& body = *entity.rigidbody();
    return body.position() + body.shownAside + entity.effectPositionOr({});
}

void CreateDamageNumber(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer, bool isCrit,
                        bool isInstaKill)
{
    constexpr float kNormalScale = 0.92f, kStrongScale = 1.45f;
    constexpr host::Color kInstaKill = host::Color::Hex(0xFFA237);
    const DamageColorsConfig& colors = *game.damageColorsConfig();
    const host::Color critical = isPlayer ? colors.PCritColor : colors.ECritColor;
    position += {-0.05f, 0.21f};

    // With numbers switched off, a critical strike still shows its word, and other hits show
    // nothing. With numbers on, an instant kill takes precedence over a critical strike.
    if (!game.isShowDamageNumbers()) {
        if (isCrit) CreateCombatEffect(game, Translate("Boosts/EffectCritical"), position, isPlayer, critical, 1);
    } else if (isInstaKill) {
        CreateCombatEffect(game, text, position, isPlayer, kInstaKill, kStrongScale);
    } else if (isCrit) {
        CreateCombatEffect(game, text, position, isPlayer, critical, kStrongScale);
    } else {
        CreateCombatEffect(game, text, position, isPlayer, isPlayer ? colors.PDamageColor : colors.EDamageColor,
                           kNormalScale);
    }
}

void CreateHealNumber(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer)
{
    if (!game.isShowDamageNumbers()) return;
    const DamageColorsConfig& colors = *game.damageColorsConfig();
    CreateCombatEffect(game, text, position, isPlayer, isPlayer ? colors.PHealingColor : colors.EHealingColor, 1);
}

// Doesn't ask for the setting: the caller has already chosen between a number and a word, and a
// block is shown either way.
void CreateBlock(GameContext& game, std::string_view text, host::Vec2 position, bool isPlayer)
{
    const DamageColorsConfig& colors = *game.damageColorsConfig();
    CreateCombatEffect(game, text, position, isPlayer, isPlayer ? colors.PBlockColor : colors.EBlockColor, 1);
}

namespace {

/// The player's choice is kept on the device.
struct ShowDamageNumbersSettingSystem final : GameReaction, ecs::InitializeSystem {
    // Switching off removes the flag, so both directions have to be watched for the choice to be
    // saved.
    explicit ShowDamageNumbersSettingSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::ShowDamageNumbers()))
    {}
    void Initialize() override
    {
        // On the first start nothing is stored: numbers are turned on, and this default is
        // reported once.
        if (!host::preferences().Has(kSetting)) {
            Store(true);
            contexts.service.trackingService()->TrackDamageNumberEnabled(true);
        }
        game.isShowDamageNumbers(host::preferences().GetInt(kSetting) == 1);
    }
    void Execute(GameEntities) override { Store(game.isShowDamageNumbers()); }
    static void Store(bool isOn)
    {
        host::preferences().Set(kSetting, int32_t(isOn));
        host::preferences().Flush();
    }
};

struct DamageNumberSystem final : GameReaction {
    explicit DamageNumberSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ProcessedHitDamage())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Damage of 0 gets no label, and the place of a label can't be found without a body.
        return entity.processedHitDamage().Value != 0 && entity.hasRigidbody();
    }
    void Execute(GameEntities entities) override
    {
        for (const GameEntity* entity : entities)
            CreateDamageNumber(game, FormatCombatEffect(entity->processedHitDamage().Value, RoundDamageNumberToInt),
                               PlaceOfNumber(*entity), entity->isPlayer(), entity->isCriticalHit(),
                               entity->isInstaKillHit());
    }
    /// A whole army hits a boss: the numbers need its whole width.
    static host::Vec2 PlaceOfNumber(const GameEntity& victim)
    {
        constexpr float kBreadth = 2.4f;
        // Spreads the numbers of a boss up to 2.4 to either side; those of other victims start at
        // their usual place.
        const float aside = victim.isBoss() ? host::looksRandom().Range(-kBreadth, kBreadth) : 0;
        return GetEffectPosition(victim) + host::Vec2{aside, 0};
    }
    // Its lifetime is that of this system, and so is that of the service that CreateCombatEffect
    // looks for.
    Labels labels_;
};

} // namespace

CombatEffectFeature::CombatEffectFeature(Contexts& contexts)
{
    Add<ShowDamageNumbersSettingSystem>(contexts);
    Add<DamageNumberSystem>(contexts);
}
