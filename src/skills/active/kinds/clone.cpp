// Clone: each soldier shrinks, and splits in two as soon as it is out on the field.

#include "app/numbers.h"
#include "battle/units/units.h"
#include "host/random.h"
#include "host/world/figure.h"
#include "host/world/puppet.h"
#include "skills/active/kinds/kinds.h"
#include "skills/buffed_view.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

// Makes units weaker and smaller and spawns a second one beside each when its shrinking is
// through. The cast only checks for candidates and free places; the effect step marks units
// `MultiSpawn`, changes their strength and food cost, and hands `Split` to `ChangeSize` as the
// follow-up. `Split` therefore copies a unit that is already weakened, and starts the view that
// pushes the two apart. `MultiSpawn` and `Pending` are shared with the champion skill, which may
// take a unit between these steps.
constexpr float kSplitSeconds = 0.3f;

/// Without soldiers that are giving their lives to a champion (`Pending`).
ecs::Group<GameEntity>& Cloneable(GameContext& game)
{
    return UnitsOf(
        game, GameMatcher::Player(),
        {GameMatcher::CompanionUnit(), GameMatcher::Possessed(), GameMatcher::Decoy(), GameMatcher::Pending()});
}

/// Pushes unit and clone apart, inside a band that stretches between them.
class CloneEffectView final : public GamePrismView, public host::ILateFrame {
public:
    void Part(GameEntity& unit, GameEntity& clone)
    {
        constexpr float kWay = 1, kSeconds = 0.2f;
        twins_ = {unit, clone};
        size_ = PuppetOf(unit).unit().height * unit.gameObjectLink()->scale().y;
        // Along the road: one above the other they would hide each other.
        const host::Vec2 way{std::copysign(kWay, PlaceOf(clone).x - PlaceOf(unit).x), 0};
        pushing_ = host::Change(object(), 0, 1, kSeconds, [this, way, done = 0.f](float part) mutable {
            // `done` keeps the part reached in the last call, so each call adds only the
            // difference: from 0.2 to 0.5 the clone moves by 0.3 of the way. Whatever else moves
            // the clone meanwhile is kept.
            const host::Vec2 step = way * (part - std::exchange(done, part));
            if (IsAliveUnit(twins_[1])) twins_[1]->rigidbody()->SetPosition(PlaceOf(*twins_[1].get()) + step);
        });
        stretching_ = host::Change(object(), 0, 1, kSplitSeconds, [this](float part) { part_ = part; })
                          .With(host::Ease::Linear)
                          .OnComplete([this] { entity().isDestroyed(true); });
    }
    void OnLateFrame() override
    {
        constexpr host::Vec2 kBandSize{2.1f, 1};
        constexpr float kFadeFrom = 0.6f;
        const bool isWhole = IsAliveUnit(twins_[0]) && IsAliveUnit(twins_[1]);
        // The band is opaque until `part_` reaches 0.6 and then fades: at 0.8 its alpha is 0.2 /
        // 0.4 = 0.5. If one of the two dies, it vanishes at once.
        band_->color.a = isWhole ? std::min(1.f, (1 - part_) / (1 - kFadeFrom)) : 0;
        if (!isWhole) return;
        const host::Vec2 from = PlaceOf(*twins_[0].get()), to = PlaceOf(*twins_[1].get());
        const float overhang = host::Lerp(0.55f, 0.45f, part_) * size_, width = host::Lerp(1.2f, 1, part_) * size_;
        object().SetPosition(host::Lerp(from, to, 0.5f));
        band_->object().SetRotation(std::atan2(to.y - from.y, to.x - from.x) * 180 / host::kPi);
        // The length is the distance plus an overhang at both ends, divided by the band's size at
        // scale 1. At the end, with a distance of 1 and a size of 1, it is 1 + 0.9 = 1.9, a scale
        // of about 0.9.
        band_->object().SetScale(host::Vec2{host::Distance(from, to) + 2 * overhang, width} / kBandSize);
    }

private:
    void Setup() override {}

    host::Child<host::Figure> band_{*this, "Band"};
    std::array<GameEntityRef, 2> twins_;
    float size_ = 0;
    float part_ = 0;
    Motion pushing_, stretching_;
};

HOST_BEHAVIOUR(CloneEffectView);

// The mark is cleared first, whatever follows. A champion has counted a marked unit twice already,
// so a clone on top of that would be one too many.
void Split(GameEntity& unit)
{
    constexpr float kScatter = 0.1f;
    unit.isMultiSpawn(false);
    if (unit.isPending()) return; // a champion has taken this unit meanwhile
    Contexts& contexts = unit.context().contexts();
    const host::Vec2 offset{host::random().Range(-kScatter, kScatter), host::random().Range(-kScatter, kScatter)};
    const float line = unit.moveOffset() + float(host::random().Range(-1, 1));
    // The unit's food cost was halved beforehand, so unit and clone each carry one half.
    GameEntity& clone = SpawnClone(contexts, unit, PlaceOf(unit) + offset, line, unit.foodCostOr(0), true);
    PuppetOf(clone).look.weapon = PuppetOf(unit).look.weapon;
    PlayOn(unit, "split", kChestHeight);
    AddPrefab(CreateBattleSessionEntity(contexts.game), "CloneEffectView").get<CloneEffectView>()->Part(unit, clone);
}

// With no candidate or no free place the skill stays unspent.
void CastClone(GameContext& game, GameEntity& skill)
{
    if (Cloneable(game).isEmpty() || FreePlaces(game) == 0) return;
    AudioHelper::PlaySfx(SkillSounds(game).CloneSkill, 1.5f);
    Spend(skill);
}

void PrepareSplits(GameContext& game, GameEntity& skill)
{
    constexpr float kSmaller = 0.75f;
    constexpr int kAtOnce = 12; // a larger army splits over some frames, or one of them would take too long
    const int places = FreePlaces(game);
    int count = 0;
    for (GameEntity& unit : Cloneable(game)) {
        if (count == places) break; // the others would get weaker without getting a clone
        unit.isMultiSpawn(true);
        MultiplyStrength(unit, ValueOf(skill));
        if (unit.hasFoodCost()) unit.ReplaceFoodCost(RoundToInt(unit.foodCost() / 2.0));
        PlayOn(unit, "split", kChestHeight);
        // A buffed unit shrinks from its giant size, so it stays larger than the others.
        const float scale = kSmaller * (unit.isBuffed() ? kBuffedScale : 1);
        // The integer division makes groups of twelve: units 0 to 11 get no delay, units 12 to 23
        // one physics step, and so on.
        const float delay = float(count++ / kAtOnce) * host::Physics::kStep;
        ChangeSize(unit, {.Scale = scale, .WaitsForTheField = true, .Delay = delay, .Then = Split});
    }
    // This doesn't wait for the splits: a unit that is not yet on the field can split after the
    // skill has ended.
    skill.AddTimer(kSplitSeconds);
}

} // namespace

CloneActiveSkillFeature::CloneActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Clone)
{
    OnActivate("CloneActivateSystem", CastClone);
    OnActive("CloneEffectSystem", PrepareSplits);
    OnTimeUp("CloneDeactivateSystem");
}
