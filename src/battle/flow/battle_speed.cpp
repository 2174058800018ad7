/*
 * Keeps the chosen battle speed and makes a running battle follow it. A choice is stored as an
 * index in the savegame and set as the `Multiplier` of the battle speed entity; the stat's total
 * changes with it, and RunningBattle then rescales what is moving or waiting.
 * GetCurrentBattleSpeed gives the chosen speed, GetBattleSpeed the one last applied. A rewarded
 * speed has limited time, which runs as a timer during a fight and rests in the savegame's
 * `DurationLeft` between fights. The button shows the choice and the time that remains.
 */
#include "battle/flow/battle_speed.h"

#include "app/feature_names.h"
#include "app/numbers.h"
#include "app/time_text.h"
#include "app/version.h"
#include "config/battle_config.h"
#include "home/home_screen.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/widgets/text.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "ui/button.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

// The reference leads into the savegame itself, so writing through it changes the record, even
// where the context is const.
BattleSpeedSavegame& RecordOf(const GameContext& game) { return game.gameSavegame()->BattleSpeedSavegame; }
const std::vector<float>& BattleSpeeds(const GameContext& game) { return game.battleSpeedConfig()->SpeedMultipliers; }

/// How many of the speeds, from the slowest on, the player has for ever: two, and one more for each that was bought.
int32_t CountOwnSpeeds(const GameContext& game) { return RecordOf(game).PermanentSpeedId + 2; }

bool HasAdBattleSpeed(const GameContext& game) { return GetBattleSpeedAdDuration(game) > 0; }

/// One faster than those, as long as there is one.
float GetAdBattleSpeed(const GameContext& game)
{
    const std::vector<float>& speeds = BattleSpeeds(game);
    // With `PermanentSpeedId` 0 the player has the indices 0 and 1, and the rewarded one is 2.
    // Whoever has all speeds gets the last one again instead of an index past the end.
    return speeds[std::min(size_t(CountOwnSpeeds(game)), speeds.size() - 1)];
}

} // namespace

double GetBattleSpeed(const GameContext& game) { return RecordOf(game).LastAppliedSpeed; }

// For instance, a total of 3 that contains a chosen speed of 1.5 becomes 4 when 2 is applied: 3 *
// (2 / 1.5).
double GetTotalSpeed(const GameContext& game, const StatId& id)
{
    // The total contains the chosen battle speed. The one that is applied takes its place.
    return GetTotalMultiplier(game, id) * (GetBattleSpeed(game) / GetTotalMultiplier(game, {StatType::BattleSpeed}));
}

double GetBattleSpeedAdDuration(const GameContext& game)
{
    // While the timer runs, it is right and the record is behind; without a timer, the record
    // holds the rest.
    return game.battleSpeedEntity()->timerOr(RecordOf(game).DurationLeft);
}

float GetActivatedBattleSpeed(const GameContext& game)
{
    return HasAdBattleSpeed(game) ? GetAdBattleSpeed(game) : GetCurrentBattleSpeed(game);
}

float GetCurrentBattleSpeed(const GameContext& game)
{
    // `at` throws for an index outside the table. BattleSpeedSetupSystem brings a loaded index
    // into range, and later choices must stay there.
    return BattleSpeeds(game).at(size_t(RecordOf(game).AppliedSpeedIndex));
}

int32_t GetCurrentBattleSpeedIndex(const GameContext& game) { return RecordOf(game).AppliedSpeedIndex; }
bool IsBattleSpeedApplied(const GameContext& game) { return GetCurrentBattleSpeed(game) > 1; }

bool HasMaxPermanentBattleSpeed(const GameContext& game)
{
    return size_t(RecordOf(game).PermanentSpeedId) + 1 >= BattleSpeeds(game).size();
}

int32_t GetNextPermanentBattleSpeedIndex(const GameContext& game) { return RecordOf(game).PermanentSpeedId + 1; }
float GetNextPermanentBattleSpeed(const GameContext& game)
{
    // Ask HasMaxPermanentBattleSpeed first: when it is true, this index is past the end and `at`
    // throws.
    return BattleSpeeds(game).at(size_t(GetNextPermanentBattleSpeedIndex(game)));
}

namespace {

void SelectSpeed(GameContext& game, int32_t index)
{
    // The index comes first, because the multiplier is read back through it. The new multiplier
    // reaches the battle by way of the stat and BattleSpeedMultiplierUpdateSystem.
    RecordOf(game).AppliedSpeedIndex = index;
    game.battleSpeedEntity()->ReplaceMultiplier(GetCurrentBattleSpeed(game));
}

void StepToNextRewardedSpeed(GameContext& game)
{
    constexpr int32_t kFastest = 3;
    // The count of own speeds is also the index of the first one beyond them: 2 own speeds give
    // index 2. With 4 of them, the limit keeps it at 3.
    SelectSpeed(game, std::min(CountOwnSpeeds(game), kFastest));
}

} // namespace

void StepToNextSpeed(GameContext& game)
{
    // Goes round the own speeds: with two of them 0, 1, 0. From the rewarded index 2 it leads to 3
    // % 2 = 1, back among the own ones, so it also serves when the rewarded time runs out.
    SelectSpeed(game, (RecordOf(game).AppliedSpeedIndex + 1) % CountOwnSpeeds(game));
}

namespace {

/// Changes the speed of everything that runs in a battle. A new kind of wait must be among `waits_`, too: otherwise it
/// keeps the speed at which it began.
class RunningBattle {
public:
    // The groups follow from what has to change. Units are left out of `waits_`, because the loop
    // over the fighters rescales their waits, and a second division would count the change twice.
    explicit RunningBattle(Contexts& contexts)
        : game_(contexts.game),
          walkers_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::MoveSpeed()).NoneOf(kNotThereYet()))),
          fighters_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::BaseDamage()).NoneOf(kNotThereYet()))),
          waits_(contexts.game.GetGroup(ecs::AnyOf(GameMatcher::Food(), GameMatcher::ActiveSkill(),
                                                   GameMatcher::HealTick(), GameMatcher::OnInterval(),
                                                   GameMatcher::BattleCry(), GameMatcher::Freeze(), GameMatcher::Burn(),
                                                   GameMatcher::DotProxy())
                                            .NoneOf(GameMatcher::Unit()))),
          cries_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::BattleCry())))
    {}

    /// Applies the value of the stat.
    void ApplyBattleSpeed() { ApplyBattleSpeedValue(float(GetTotalMultiplier(game_, {StatType::BattleSpeed}))); }
    void ApplyBattleSpeedValue(float value)
    {
        // The old value is needed for the ratio, as things in the battle carry the speed at which
        // they were last scaled. The new one is stored outside a fight, too, where nothing has to
        // be rescaled.
        const float previous = std::exchange(RecordOf(game_).LastAppliedSpeed, value);
        if (!game_.isActiveBattle()) return;
        // From 1 to 2 the ratio is 2: a move speed of 3 becomes 6, and a wait of 4 becomes 2.
        const float ratio = value / previous;
        for (GameEntity& unit : walkers_) unit.ReplaceMoveSpeed(ratio * unit.moveSpeed());
        for (GameEntity& unit : fighters_) {
            unit.ReplaceAttackSpeedMultiplier(ratio * unit.attackSpeedMultiplierOr(1));
            if (unit.isUnit()) Rescale(unit, ratio); // the time until its next blow lands
        }
        for (GameEntity& wait : waits_) {
            Rescale(wait, ratio);
            // A heal tick carries a duration besides its wait. It is a time as well, so it is
            // divided, not multiplied.
            if (wait.isHealTick()) wait.ReplaceDuration(wait.duration() / ratio);
        }
        for (const char* feature : {Features::Waves, Features::WaveIndicator})
            if (GameEntity* waves = game_.GetEntityWithFeature(feature)) Rescale(*waves, ratio);
        // The increase is part of a move speed that was scaled above, and has to keep its
        // proportion to it.
        for (GameEntity& unit : cries_) unit.EditBattleCry().MoveSpeedIncrease *= ratio;
    }

private:
    // A zombie that still rises is multiplied with the speed when it appears.
    static constexpr ecs::Single kNotThereYet = GameMatcher::ZombieUnitSpawnRequest;

    /// Also one that has just run out and starts again in the next frame.
    static void Rescale(GameEntity& wait, float ratio)
    {
        if (wait.hasCooldown()) wait.ReplaceCooldown(wait.cooldown() / ratio);
        if (wait.hasTimer()) wait.ReplaceTimer(wait.timer() / ratio);
    }

    GameContext& game_;
    ecs::Group<GameEntity>& walkers_;
    ecs::Group<GameEntity>& fighters_;
    ecs::Group<GameEntity>& waits_;
    ecs::Group<GameEntity>& cries_;
};

// ---- The button

/// Players who began before speeds were sold keep theirs.
bool MayChooseSpeed(const Contexts& contexts)
{
    constexpr Version kSpeedsSold{1, 49, 0};
    if (RecordOf(contexts.game).PermanentSpeedId > 0) return true;
    const auto installed = Version::Parse(contexts.app.savegame()->Data.InstallSavegame->InstallVersion);
    // A version that can't be read counts as too new, and so does 1.49.0 itself.
    return installed && *installed < kSpeedsSold;
}

void CreateToggleView(Contexts& contexts)
{
    constexpr char kView[] = "BattleSpeedUiView";
    if (contexts.game.battleSpeedEntity()->isLocked() || !MayChooseSpeed(contexts)) return;
    // This is called for the home screen and at the start of a fight, so a button that is already
    // there is left alone.
    if (GetUniqueView(contexts.ui, kView)) return;
    host::Object& button = *GetOrCreateUniqueView(contexts.ui, kView).gameObjectLink();
    if (host::Object* corner = GetTopLeftParent(contexts.ui)) button.SetParent(corner);
    button.SetSiblingIndex(0);
}

class BattleSpeedUiView final : public UiPrismView {
    void Setup() override
    {
        GameEntity& speed = *contexts().game.battleSpeedEntity();
        Listen<IRemainingSecondsListener>(speed, [this, &speed] { ShowTime(double(speed.remainingSeconds())); });
        speedBoostButton_->AddClickListener([this] { StepToNextBattleSpeed(); });
        // Read before UpdateUi moves the button; otherwise the offset would be added to a place
        // that already contains it.
        homePlace_ = object().anchoredPosition();
        Watch<IApplyListener, IApplyRemovedListener, IMultiplierListener, IAnyActiveBattleListener,
              IAnyActiveBattleRemovedListener, IAnyBattleSessionRemovedListener>(speed, [this] { UpdateUi(); });
    }
    void Describe(host::Fields& f) override
    {
        f("BattleOffset", battleOffset_)("TimerColorInBattle", timerColorInBattle_);
    }

    void StepToNextBattleSpeed()
    {
        constexpr double kPause = 0.1; // a trembling finger counts once
        const double now = host::clock().time();
        if (now < lastToggleTime_ + kPause) return;
        lastToggleTime_ = now;
        StepToNextSpeed(contexts().game);
        UpdateUi();
    }
    void UpdateUi()
    {
        const GameContext& game = contexts().game;
        speedLabel_->SetText("x" + FormatMultiplier(GetCurrentBattleSpeed(game), 2));
        ShowTime(GetBattleSpeedAdDuration(game));
        // The session decides, not the fight, so the button keeps its battle place until the
        // session is over.
        object().SetAnchoredPosition(game.isBattleSession() ? homePlace_ + battleOffset_ : homePlace_);
    }
    void ShowTime(double seconds)
    {
        const bool isRunning = seconds >= 1;
        timerLabel_->object().SetActive(isRunning);
        if (!isRunning) return;
        timerLabel_->SetText(Format(host::TimeSpan::Seconds(std::nearbyint(seconds)), 2));
        timerLabel_->color = contexts().game.isActiveBattle() ? timerColorInBattle_ : host::kWhite;
    }

    host::Child<PrismButton> speedBoostButton_{*this, "SpeedBoostButton"};
    host::Child<host::Text> speedLabel_{*this, "SpeedLabel"};
    host::Child<host::Text> timerLabel_{*this, "TimerLabel"};
    host::Vec2 homePlace_;
    host::Vec2 battleOffset_; // its place beside the pause button in battle, from that at home
    host::Color timerColorInBattle_;
    // Further below zero than the pause is long, so the first tap counts even if the clock still
    // stands at 0.
    double lastToggleTime_ = -1;
};

HOST_BEHAVIOUR(BattleSpeedUiView);

// ---- Systems

struct BattleSpeedSetupSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        BattleSpeedSavegame& record = RecordOf(game);
        const int32_t last = int32_t(BattleSpeeds(game).size()) - 1;
        // A saved index may lie outside the table. With four speeds, the index ends up in 0 to 3
        // and `PermanentSpeedId` in 0 to 2, so that CountOwnSpeeds gives at most 4. The table
        // needs at least two speeds, or the second range would have its ends the wrong way round.
        record.AppliedSpeedIndex = std::clamp(record.AppliedSpeedIndex, 0, last);
        record.PermanentSpeedId = std::clamp(record.PermanentSpeedId, 0, last - 1);

        GameEntity& speed = game.CreateEntity();
        speed.isBattleSpeed(true);
        speed.AddTimeLineUnlock(TimeLineCountUnlocks::BattleSpeed);
        speed.isLocked(!Unlocks::ShouldBeUnlocked(speed));
        // RunningBattle divides by this value at the next change, so it has to hold a real speed
        // before the first one.
        RecordOf(game).LastAppliedSpeed = GetCurrentBattleSpeed(game);
        speed.AddStatId({StatType::BattleSpeed});
        speed.AddMultiplier(GetCurrentBattleSpeed(game));
        speed.isApply(true); // for ever, also at x1: the stat must follow every later choice
    }
};

struct BattleSpeedViewDestroySystem final : UiReaction {
    explicit BattleSpeedViewDestroySystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::MainScreenType()))
    {}
    bool Accepts(const UiEntity& screen) const override
    {
        const bool isHome = screen.hasMainScreenType(MainScreenType::Home);
        return !isHome && !game.isBattleSession();
    }
    void Execute(UiEntities) override { TryDestroyUniqueView(ui, "BattleSpeedUiView"); }
};

struct BattleSpeedApplySpeedSystem final : GameReaction {
    explicit BattleSpeedApplySpeedSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::Apply())),
          battle_(contexts)
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSpeed(); }
    void Execute(GameEntities) override { battle_.ApplyBattleSpeed(); }
    RunningBattle battle_;
};

/// The rewarded speed begins; it counts down as long as there is a battle.
void StartAdTimer(GameEntity& speed, const GameContext& game)
{
    speed.ReplaceTimer(RecordOf(game).DurationLeft);
    speed.isShowRemainingSeconds(true);
}

struct BattleSpeedClaimSystem final : GameReaction {
    explicit BattleSpeedClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSpeed(); }
    void Execute(GameEntities speeds) override
    {
        GameEntity& speed = *speeds.front();
        // The time is set, not added: a claim with some time left starts from the full duration
        // again. This comes before StartAdTimer, which reads it.
        RecordOf(game).DurationLeft = game.battleSpeedConfig()->Duration;
        speed.isApply(true);
        StepToNextRewardedSpeed(game);
        // Outside a fight the time waits in the savegame until BattleSpeedStartTimerSystem finds
        // it.
        if (game.isActiveBattle()) StartAdTimer(speed, game);
    }
};

struct BattleSpeedStartTimerSystem final : GameReaction {
    explicit BattleSpeedStartTimerSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::ActiveBattle())) {}
    void Execute(GameEntities) override
    {
        GameEntity& speed = *game.battleSpeedEntity();
        if (RecordOf(game).DurationLeft > 0) StartAdTimer(speed, game);
    }
};

struct BattleSpeedStopTimerSystem final : GameReaction {
    explicit BattleSpeedStopTimerSystem(Contexts& all) : GameReaction(all, Removed(GameMatcher::ActiveBattle())) {}
    void Execute(GameEntities) override
    {
        GameEntity& speed = *game.battleSpeedEntity();
        if (speed.hasTimer()) {
            RecordOf(game).DurationLeft = speed.timer();
            speed.RemoveTimer();
            speed.isShowRemainingSeconds(false);
        }
        // Comes last, because the time left is read from the record once the timer is gone. With
        // time left the rewarded speed is set, otherwise the chosen one.
        speed.ReplaceMultiplier(GetActivatedBattleSpeed(game));
    }
};

/// The rewarded speed has run out. At the end of a battle, the timer is only stopped.
struct BattleSpeedTimerSavegameWriteSystem final : GameReaction {
    explicit BattleSpeedTimerSavegameWriteSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    // BattleSpeedStopTimerSystem removes the timer as well, but when `ActiveBattle` is already
    // gone. Without this condition, the time it has just saved would be set to 0.
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSpeed() && game.isActiveBattle(); }
    void Execute(GameEntities) override
    {
        RecordOf(game).DurationLeft = 0;
        StepToNextSpeed(game);
    }
};

struct BattleSpeedDisableSpeedSystem final : GameReaction {
    explicit BattleSpeedDisableSpeedSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::Apply())),
          battle_(contexts)
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBattleSpeed(); }
    /// Sets the present speed again, so that the listeners are called.
    void Execute(GameEntities) override { battle_.ApplyBattleSpeedValue(RecordOf(game).LastAppliedSpeed); }
    RunningBattle battle_;
};

struct BattleSpeedMultiplierUpdateSystem final : GameReaction {
    explicit BattleSpeedMultiplierUpdateSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::TotalMultiplier())),
          battle_(contexts)
    {}
    bool Accepts(const GameEntity& node) const override
    {
        // Other nodes of the stat tree change their totals too, and those must not touch the pace
        // of the battle.
        return node.isStatNode() && node.statId().StatType == StatType::BattleSpeed;
    }
    void Execute(GameEntities) override { battle_.ApplyBattleSpeed(); }
    RunningBattle battle_;
};

struct BattleSpeedAppPauseSavegameWriteSystem final : AppReaction {
    explicit BattleSpeedAppPauseSavegameWriteSystem(Contexts& all) : AppReaction(all, Added(AppMatcher::AppPaused())) {}
    void Execute(AppEntities) override
    {
        const GameEntity& speed = *game.battleSpeedEntity();
        // The timer isn't stopped here. Its time is saved because the app may be closed in the
        // background before the fight ends.
        if (speed.hasTimer()) RecordOf(game).DurationLeft = speed.timer();
    }
};

} // namespace

BattleSpeedFeature::BattleSpeedFeature(Contexts& contexts)
{
    Add<BattleSpeedSetupSystem>(contexts);
    Add<BattleSpeedViewDestroySystem>(contexts);
    AddNamed<CallSystem<HomeScreenReaction>>("BattleSpeedViewCreateSystem", contexts, CreateToggleView);
    AddNamed<GameCall>("BattleSpeedViewCreateOnBattleSystem", contexts, CreateToggleView,
                       Added(GameMatcher::ActiveBattle()));
    Add<BattleSpeedApplySpeedSystem>(contexts);
    Add<BattleSpeedClaimSystem>(contexts);
    Add<BattleSpeedStartTimerSystem>(contexts);
    Add<BattleSpeedStopTimerSystem>(contexts);
    Add<BattleSpeedTimerSavegameWriteSystem>(contexts);
    Add<BattleSpeedDisableSpeedSystem>(contexts);
    Add<BattleSpeedMultiplierUpdateSystem>(contexts);
    Add<BattleSpeedAppPauseSavegameWriteSystem>(contexts);
}
