// Possess: a giant hand lets threads down on some enemies (`PossessTarget`). When a thread has reached its enemy, that
// unit fights for the player (`Possessed`) until the time is up.

#include "battle/combat/combat.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/waves_config.h"
#include "host/random.h"
#include "host/world/puppet.h"
#include "host/world/ribbon.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

constexpr float kThreadArrival = 0.5f; // seconds after the cast, at any speed of the battle

// True from the cast until the unit dies or is let go. `PossessTarget` covers the time in which
// the thread comes down, `Possessed` the time after it.
bool IsOnThread(const GameEntityRef& unit)
{
    return IsAliveUnit(unit) && (unit->isPossessTarget() || unit->isPossessed());
}

/// Swings, and holds one unit on its thread. Reports when the thread has arrived.
class PossessFingerView final : public host::Behaviour, public host::ILateFrame {
public:
    /// Without a unit it only swings.
    void Setup(GameEntity* unit, float swingDelay)
    {
        // The delay differs from finger to finger, so they sway out of step with each other.
        host::TurnTo(object(), object().rotation() + maxAngle_, rotationDuration_)
            .With(host::Ease::InOutSine)
            .Repeat(host::kEndless, host::Loop::BackAndForth)
            .After(swingDelay);
        if (!unit) return;
        unit_ = unit;
        // The active wrap also marks a finger that has a unit; OnLateFrame leaves the others
        // alone.
        wrap_->SetActive(true);
        // The thread stays rolled up for the first 0.3 seconds, while the hand is still coming
        // down.
        reeling_ = Reel(1).After(kReelSeconds);
        host::DelayedCall(object(), kThreadArrival, [this] {
            // The unit may have died in the meantime. It then never changes sides, and IsOnThread
            // already counts it as lost.
            if (!IsAliveUnit(unit_)) return;
            // Set before the target flag is cleared, so that IsOnThread finds no gap between the
            // two states.
            unit_->isPossessed(true);
            unit_->isPossessTarget(false);
        });
    }
    const GameEntityRef& unit() const { return unit_; }

    // While the unit is on the thread, the end follows it. Afterwards the end keeps its last place
    // and the thread rolls up from there towards the finger.
    void OnLateFrame() override
    {
        constexpr float kHead = 0.8f;
        if (!wrap_->isActive()) return;
        if (IsOnThread(unit_))
            end_ = PlaceOn(*unit_.get(), kHead);
        else if (!std::exchange(isCut_, true))
            reeling_ = Reel(0);
        const host::Vec2 tip = tip_->worldPosition();
        // Both ribbons get the same two points. With a fraction of 0.5 they reach half of the way
        // from the fingertip to the unit.
        thread_->points = gleam_->points = {tip, host::Lerp(tip, end_, fraction_)};
    }
    void Describe(host::Fields& f) override { f("MaxAngle", maxAngle_)("RotationDuration", rotationDuration_); }

private:
    static constexpr float kReelSeconds = 0.3f;
    // Starts from the present length, so a thread cut when half out goes from 0.5 to 0, still in
    // 0.3 seconds.
    host::Tween Reel(float fraction)
    {
        return host::Change(object(), fraction_, fraction, kReelSeconds, [this](float now) { fraction_ = now; });
    }

    host::Child<host::Object> wrap_{*this, "FingerWrap"};
    host::Child<host::Object> tip_{*this, "FingerPosition"};
    host::Child<host::Ribbon> thread_{*this, "Thread"};
    host::Child<host::Ribbon> gleam_{*this, "Gleam"};
    float maxAngle_ = 0;
    float rotationDuration_ = 0;
    GameEntityRef unit_;
    host::Vec2 end_;
    float fraction_ = 0; // how far the thread reaches
    bool isCut_ = false;
    Motion reeling_;
};

/// Hangs above its units, and leaves when none is left.
class PossessEffectHandView final : public GamePrismView, public host::IFrame {
public:
    void Take(std::vector<GameEntity*> units)
    {
        constexpr float kHoverY = 10, kSeconds = 0.4f;
        // Sorted by x, so that the order of the units from left to right is also the order in
        // which the fingers get them.
        std::ranges::stable_sort(units, {}, [](const GameEntity* unit) { return PlaceOf(*unit).x; });
        for (size_t i = 0; i < fingers_.size(); ++i)
            fingers_[i]->Setup(i < units.size() ? units[i] : nullptr, fingerRotationDelay_ * float(i));
        // Comes after the loop because middleX asks the fingers for their units. The hand starts
        // out of sight, straight above the middle of them.
        object().SetPosition({middleX().value_or(0), kAwayY});
        moving_ = host::MoveYTo(object(), kHoverY, kSeconds).With(host::Ease::OutBack);
    }
    void OnFrame(float seconds) override
    {
        // Once the hand is leaving, this keeps RemoveHand from being started again in every frame.
        if (!isLinked() || isRemoving_) return;
        const std::optional<float> x = middleX();
        if (!x) return RemoveHand();
        const host::Vec2 place = object().position();
        // The step is limited to 1 so that a long frame can't carry the hand past its goal: at a
        // speed of 4, half a second would give 2. Only x is changed here; the height belongs to
        // the tween in `moving_`.
        object().SetPosition({host::Lerp(place.x, *x, std::min(seconds * handMoveSpeedX_, 1.f)), place.y});
    }

private:
    static constexpr float kAwayY = 24; // above the tallest screen

    void Setup() override { fingers_ = object().findAll<PossessFingerView>(); }
    // The average x of the units still held: 2 and 6 give 4. Without any there is no value, which
    // tells OnFrame that the hand may leave.
    std::optional<float> middleX() const
    {
        float sum = 0, count = 0;
        for (const PossessFingerView* finger : fingers_) {
            if (!IsOnThread(finger->unit())) continue;
            sum += PlaceOf(*finger->unit().get()).x;
            ++count;
        }
        return count > 0 ? std::optional(sum / count) : std::nullopt;
    }
    void RemoveHand()
    {
        constexpr float kSeconds = 0.6f;
        isRemoving_ = true;
        moving_ = host::MoveYTo(object(), kAwayY, kSeconds).With(host::Ease::InBack).OnComplete([this] {
            // The entity goes only when the hand is out of sight again.
            entity().isDestroyed(true);
        });
    }
    void Describe(host::Fields& f) override
    {
        f("FingerRotationDelay", fingerRotationDelay_)("HandMoveSpeedX", handMoveSpeedX_);
    }

    std::vector<PossessFingerView*> fingers_;
    float fingerRotationDelay_ = 0;
    float handMoveSpeedX_ = 0;
    bool isRemoving_ = false;
    Motion moving_;
};

HOST_BEHAVIOUR(PossessFingerView);
HOST_BEHAVIOUR(PossessEffectHandView);

/// Fewer in a dungeon, which has only a few enemies.
size_t MostThreads(const GameContext& game)
{
    // It is a `long` because std::lround returns one and std::min needs both of the same type.
    constexpr long kMost = 4; // its text says so
    constexpr float kShareOfDungeon = 0.22f;
    const WavesConfig* waves = IsDungeonBattle(game, DungeonType::ZombieRush) ? TryGetCurrentZombieRushWavesConfig(game)
                               : IsDungeonBattle(game, DungeonType::Stories)  ? TryGetCurrentStoriesWavesConfig(game)
                                                                              : nullptr;
    // A dungeon wave total of 10 gives 2.2 and so 2 threads; 30 gives 7, limited to 4. Without a
    // waves config the full 4 are used.
    return size_t(waves ? std::min(std::lround(float(waves->totalUnitCount()) * kShareOfDungeon), kMost) : kMost);
}

void CastPossess(GameContext& game, GameEntity& skill)
{
    std::vector<GameEntity*> enemies =
        UnitsOf(game, GameMatcher::Enemy(), {GameMatcher::Boss(), GameMatcher::Frozen()}).entities();
    // Bosses and frozen enemies don't count, so with only those on the field the skill isn't
    // spent.
    if (enemies.empty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).PossessSkill[0]);
    Spend(skill);
    // The value is shortened by the battle speed, but the arrival of the thread is not: a value of
    // 8 at double speed gives 4.5 seconds.
    skill.AddTimer(ValueOf(skill) / GetBattleSpeed(game) + double(kThreadArrival));

    host::random().Shuffle(enemies);
    enemies.resize(std::min(enemies.size(), MostThreads(game)));
    // The flags must be set before Take is called: it places the hand over the units that
    // IsOnThread accepts, and would find none without them.
    for (GameEntity* enemy : enemies) enemy->isPossessTarget(true);
    AddPrefab(CreateBattleSessionEntity(game), "PossessHand").get<PossessEffectHandView>()->Take(std::move(enemies));
}

// Clearing `Possessed` is enough. PossessEffectSystem gives the units back to the enemy, the
// fingers roll up their threads, and the hand leaves when it finds no unit left.
void CutThreads(GameContext& game, GameEntity&)
{
    for (GameEntity& unit : game.GetGroup(GameMatcher::Possessed())) unit.isPossessed(false);
    AudioHelper::PlaySfx(SkillSounds(game).PossessSkill[1], 1, 1.15f, true);
}

/// Changes the side of the unit.
struct PossessEffectSystem final : GameReaction {
    explicit PossessEffectSystem(Contexts& all) : GameReaction(all, AddedOrRemoved(GameMatcher::Possessed())) {}
    bool Accepts(const GameEntity& unit) const override { return IsAliveUnit(&unit); }
    void Execute(GameEntities units) override
    {
        for (GameEntity* unit : units) {
            unit->isPlayer(unit->isPossessed());
            unit->isEnemy(!unit->isPossessed());
            // These states don't go along to the other side. A possessed unit marked by Vengeance,
            // for example, loses the mark when it returns to the enemy.
            unit->isVengeance(false);
            unit->isHealing(false);
            UpdateHold(*unit);
            UpdateLayer(*unit);
            BreakOffAttack(*unit);
            // A petrified unit gets its facing directly: to the left as an enemy, to the right for
            // the player.
            if (unit->isPetrified()) PuppetOf(*unit).facesLeft = unit->isEnemy();
        }
    }
};

} // namespace

PossessActiveSkillFeature::PossessActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Possess)
{
    OnActivate("PossessActivateSystem", CastPossess);
    OnTimeUp("PossessDeactivateSystem", CutThreads);
    Add<PossessEffectSystem>(contexts);
}
