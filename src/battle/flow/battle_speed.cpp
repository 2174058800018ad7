#include "battle/flow/battle_speed.h"

#include "app/feature_names.h"
#include "app/time_text.h"
#include "app/version.h"
#include "battle/flow/battle_config.h"
#include "currency/numbers.h"
#include "home/navigation.h"
#include "host/clock.h"
#include "host/widgets/image.h"
#include "host/widgets/text.h"
#include "progression/stats/stat_tree.h"
#include "progression/unlocks/unlocks.h"
#include "savegame/records/savegame.h"
#include "ui/button.h"
#include "ui/view.h"

namespace {

BattleSpeedSavegame& recordOf(const GameContext& game) { return game.gameSavegame()->BattleSpeedSavegame; }
const std::vector<float>& battleSpeeds(const GameContext& game) { return game.battleSpeedConfig()->SpeedMultipliers; }

} // namespace

double battleSpeed(const GameContext& game) { return GetTotalMultiplier(game, {StatType::BattleSpeed}); }

double GetBattleSpeedAdDuration(const GameContext& game)
{
    const GameEntity& speed = *game.battleSpeedEntity();
    return speed.hasTimer() ? speed.timer() : recordOf(game).DurationLeft;
}

bool HasAdBattleSpeed(const GameContext& game) { return GetBattleSpeedAdDuration(game) > 0; }

float GetAdBattleSpeed(const GameContext& game)
{
    const std::vector<float>& speeds = battleSpeeds(game);
    return speeds[std::min(size_t(recordOf(game).PermanentSpeedId) + 2, speeds.size() - 1)];
}

float GetActivatedBattleSpeed(const GameContext& game)
{
    return HasAdBattleSpeed(game) ? GetAdBattleSpeed(game) : GetCurrentBattleSpeed(game);
}

float GetCurrentBattleSpeed(const GameContext& game)
{
    return battleSpeeds(game).at(size_t(recordOf(game).AppliedSpeedIndex));
}

int32_t GetCurrentBattleSpeedIndex(const GameContext& game) { return recordOf(game).AppliedSpeedIndex; }
bool IsBattleSpeedApplied(const GameContext& game) { return GetCurrentBattleSpeed(game) > 1; }

bool HasMaxPermanentBattleSpeed(const GameContext& game)
{
    return size_t(recordOf(game).PermanentSpeedId) + 1 >= battleSpeeds(game).size();
}

int32_t GetNextPermanentBattleSpeedIndex(const GameContext& game) { return recordOf(game).PermanentSpeedId + 1; }
float GetNextPermanentBattleSpeed(const GameContext& game)
{
    return battleSpeeds(game).at(size_t(GetNextPermanentBattleSpeedIndex(game)));
}

namespace {

void SelectSpeed(GameContext& game, int32_t index)
{
    recordOf(game).AppliedSpeedIndex = index;
    game.battleSpeedEntity()->ReplaceMultiplier(GetCurrentBattleSpeed(game));
}

} // namespace

void StepToNextSpeed(GameContext& game)
{
    const BattleSpeedSavegame& record = recordOf(game);
    SelectSpeed(game, (record.AppliedSpeedIndex + 1) % (record.PermanentSpeedId + 2));
}

void StepToNextRewardedSpeed(GameContext& game) { SelectSpeed(game, recordOf(game).PermanentSpeedId > 0 ? 3 : 2); }

namespace {

/// Whatever runs in a battle when its pace changes goes on at the new pace.
class RunningBattle {
public:
    explicit RunningBattle(Contexts& contexts)
        : game_(contexts.game),
          walkers_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::MoveSpeed()).NoneOf(kNotThereYet()))),
          fighters_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::BaseDamage()).NoneOf(kNotThereYet()))),
          skills_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::ActiveSkill(), GameMatcher::Timer())))
    {}

    /// In step with the stat.
    void ApplyBattleSpeed() { ApplyBattleSpeedValue(float(battleSpeed(game_))); }
    void ApplyBattleSpeedValue(float value)
    {
        const float previous = std::exchange(recordOf(game_).LastAppliedSpeed, value);
        if (!game_.isActiveBattle()) return;
        const float ratio = value / previous;
        for (GameEntity& unit : walkers_) unit.ReplaceMoveSpeed(ratio * unit.moveSpeed());
        for (GameEntity& unit : fighters_)
            unit.ReplaceAttackSpeedMultiplier(ratio *
                                              (unit.hasAttackSpeedMultiplier() ? unit.attackSpeedMultiplier() : 1));
        if (GameEntity* waves = game_.GetEntityWithFeature(Features::Waves); waves && waves->hasTimer())
            waves->ReplaceTimer(waves->timer() / ratio);
        if (GameEntity* food = game_.foodEntity(); food && food->hasCooldown() && food->isEndless())
            Rescale(*food, ratio);
        for (GameEntity& skill : skills_) skill.ReplaceTimer(skill.timer() / ratio);
    }

private:
    // A zombie that still rises is multiplied with the speed when it appears.
    static constexpr ecs::Single kNotThereYet = GameMatcher::ZombieUnitSpawnRequest;

    static void Rescale(GameEntity& food, float ratio)
    {
        const double share = (food.hasTimer() ? food.timer() : 0) / food.cooldown();
        food.ReplaceCooldown(food.cooldown() / ratio);
        food.ReplaceTimer(share * food.cooldown());
    }

    GameContext& game_;
    ecs::Group<GameEntity>& walkers_;
    ecs::Group<GameEntity>& fighters_;
    ecs::Group<GameEntity>& skills_;
};

// ---- The button

/// Those who came before speeds were sold keep theirs.
bool mayChooseSpeed(const Contexts& contexts)
{
    constexpr Version kSpeedsSold{1, 49, 0};
    if (recordOf(contexts.game).PermanentSpeedId > 0) return true;
    const auto installed = Version::parse(contexts.app.savegame()->Data.InstallSavegame->InstallVersion);
    return installed && *installed < kSpeedsSold;
}

void CreateToggleView(Contexts& contexts)
{
    constexpr char kView[] = "BattleSpeedUiView";
    if (contexts.game.battleSpeedEntity()->isLocked() || !mayChooseSpeed(contexts)) return;
    if (GetUniqueView(contexts.ui, kView)) return;
    host::Object& button = *GetOrCreateUniqueView(contexts.ui, kView).gameObjectLink();
    if (host::Object* corner = GetTopLeftParent(contexts.ui)) button.SetParent(corner);
    button.SetSiblingIndex(0);
}

class BattleSpeedUiView final : public UiPrismView,
                                IApplyListener,
                                IApplyRemovedListener,
                                IMultiplierListener,
                                IRemainingSecondsListener,
                                IAnyActiveBattleListener,
                                IAnyActiveBattleRemovedListener,
                                IAnyBattleSessionRemovedListener {
    void Setup() override
    {
        GameEntity& speed = *contexts().game.battleSpeedEntity();
        Listen<IApplyListener>(*this, speed);
        Listen<IApplyRemovedListener>(*this, speed);
        Listen<IMultiplierListener>(*this, speed);
        Listen<IRemainingSecondsListener>(*this, speed);
        Listen<IAnyActiveBattleListener>(*this);
        Listen<IAnyActiveBattleRemovedListener>(*this);
        Listen<IAnyBattleSessionRemovedListener>(*this);
        speedBoostButton_->AddClickListener([this] { StepToNextBattleSpeed(); });
        homePlace_ = object().anchoredPosition();
        UpdateUi();
    }
    void Describe(host::Fields& f) override
    {
        f("BattleOffset", battleOffset_)("TimerColorInBattle", timerColorInBattle_);
    }

    void OnApply(GameEntity&) override { UpdateUi(); }
    void OnApplyRemoved(GameEntity&) override { UpdateUi(); }
    void OnMultiplier(GameEntity&, double) override { UpdateUi(); }
    void OnRemainingSeconds(GameEntity&, int64_t seconds) override { ShowTime(double(seconds)); }
    void OnAnyActiveBattle(GameEntity&) override { UpdateUi(); }
    void OnAnyActiveBattleRemoved(GameEntity&) override { UpdateUi(); }
    void OnAnyBattleSessionRemoved(GameEntity&) override { UpdateUi(); }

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
    host::Vec2 battleOffset_; // there it stands beside the pause button
    host::Color timerColorInBattle_;
    double lastToggleTime_ = -1;
};

HOST_BEHAVIOUR(BattleSpeedUiView);

// ---- Systems

class BattleSpeedSetupSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit BattleSpeedSetupSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& speed = game_.CreateEntity();
        speed.isBattleSpeed(true);
        speed.AddTimeLineUnlock(TimeLineCountUnlocks::BattleSpeed);
        speed.isLocked(!Unlocks::ShouldBeUnlocked(speed));
        recordOf(game_).LastAppliedSpeed = GetCurrentBattleSpeed(game_);
        speed.AddStatId({StatType::BattleSpeed});
        speed.AddMultiplier(GetCurrentBattleSpeed(game_));
        speed.isApply(true);
    }
    GameContext& game_;
};

class BattleSpeedViewDestroySystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit BattleSpeedViewDestroySystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::AddedOrRemoved(UiMatcher::MainScreenType())),
          contexts_(contexts)
    {}

private:
    bool Filter(const UiEntity& screen) const override
    {
        const bool isHome = screen.hasMainScreenType() && screen.mainScreenType() == MainScreenType::Home;
        return !isHome && !contexts_.game.isBattleSession();
    }
    void Execute(std::span<UiEntity* const>) override { TryDestroyUniqueView(contexts_.ui, "BattleSpeedUiView"); }
    Contexts& contexts_;
};

class BattleSpeedViewCreateSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit BattleSpeedViewCreateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Open())),
          contexts_(contexts)
    {}

private:
    bool Filter(const UiEntity& screen) const override
    {
        return screen.isOpen() && screen.hasMainScreenType() && screen.mainScreenType() == MainScreenType::Home;
    }
    void Execute(std::span<UiEntity* const>) override { CreateToggleView(contexts_); }
    Contexts& contexts_;
};

class BattleSpeedViewCreateOnBattleSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedViewCreateOnBattleSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ActiveBattle())),
          contexts_(contexts)
    {}

private:
    void Execute(std::span<GameEntity* const>) override { CreateToggleView(contexts_); }
    Contexts& contexts_;
};

class BattleSpeedApplySpeedSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedApplySpeedSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Apply())),
          battle_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isBattleSpeed() && entity.isApply(); }
    void Execute(std::span<GameEntity* const>) override { battle_.ApplyBattleSpeed(); }
    RunningBattle battle_;
};

/// The rewarded speed begins; it counts down as long as there is a battle.
void StartAdTimer(GameEntity& speed, const GameContext& game)
{
    speed.ReplaceTimer(recordOf(game).DurationLeft);
    speed.isShowRemainingSeconds(true);
}

class BattleSpeedClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isClaim() && entity.isBattleSpeed(); }
    void Execute(std::span<GameEntity* const> speeds) override
    {
        GameEntity& speed = *speeds.front();
        recordOf(game_).DurationLeft = game_.battleSpeedConfig()->Duration;
        speed.isApply(true);
        StepToNextRewardedSpeed(game_);
        if (game_.isActiveBattle()) StartAdTimer(speed, game_);
    }
    GameContext& game_;
};

class BattleSpeedStartTimerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedStartTimerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::ActiveBattle())),
          game_(contexts.game)
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity& speed = *game_.battleSpeedEntity();
        if (recordOf(game_).DurationLeft > 0) StartAdTimer(speed, game_);
        speed.isApply(IsBattleSpeedApplied(game_));
    }
    const GameContext& game_;
};

class BattleSpeedStopTimerSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedStopTimerSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::ActiveBattle())),
          game_(contexts.game)
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        GameEntity& speed = *game_.battleSpeedEntity();
        if (speed.hasTimer()) {
            recordOf(game_).DurationLeft = speed.timer();
            speed.RemoveTimer();
            speed.isShowRemainingSeconds(false);
        }
        speed.ReplaceMultiplier(GetActivatedBattleSpeed(game_));
    }
    const GameContext& game_;
};

/// The rewarded speed has run out. A timer that goes with its battle was only stopped.
class BattleSpeedTimerSavegameWriteSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedTimerSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isBattleSpeed() && !entity.hasTimer() && game_.isActiveBattle();
    }
    void Execute(std::span<GameEntity* const> speeds) override
    {
        GameEntity& speed = *speeds.front();
        recordOf(game_).DurationLeft = 0;
        speed.isApply(IsBattleSpeedApplied(game_));
        StepToNextSpeed(game_);
    }
    GameContext& game_;
};

class BattleSpeedDisableSpeedSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedDisableSpeedSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Apply())),
          game_(contexts.game),
          battle_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isBattleSpeed(); }
    /// At the present pace: those who watch the values hear of them again.
    void Execute(std::span<GameEntity* const>) override
    {
        battle_.ApplyBattleSpeedValue(recordOf(game_).LastAppliedSpeed);
    }
    const GameContext& game_;
    RunningBattle battle_;
};

class BattleSpeedMultiplierUpdateSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit BattleSpeedMultiplierUpdateSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::TotalMultiplier())),
          battle_(contexts)
    {}

private:
    bool Filter(const GameEntity& node) const override
    {
        return node.isStatNode() && node.statId().StatType == StatType::BattleSpeed;
    }
    void Execute(std::span<GameEntity* const>) override { battle_.ApplyBattleSpeed(); }
    RunningBattle battle_;
};

class BattleSpeedAppPauseSavegameWriteSystem final : public ecs::ReactiveSystem<AppEntity> {
public:
    explicit BattleSpeedAppPauseSavegameWriteSystem(Contexts& contexts)
        : ReactiveSystem(contexts.app, ecs::Added(AppMatcher::AppPaused())),
          game_(contexts.game)
    {}

private:
    void Execute(std::span<AppEntity* const>) override
    {
        const GameEntity& speed = *game_.battleSpeedEntity();
        if (speed.hasTimer()) recordOf(game_).DurationLeft = speed.timer();
    }
    const GameContext& game_;
};

} // namespace

BattleSpeedFeature::BattleSpeedFeature(Contexts& contexts)
{
    Add<BattleSpeedSetupSystem>(contexts);
    Add<BattleSpeedViewDestroySystem>(contexts);
    Add<BattleSpeedViewCreateSystem>(contexts);
    Add<BattleSpeedViewCreateOnBattleSystem>(contexts);
    Add<BattleSpeedApplySpeedSystem>(contexts);
    Add<BattleSpeedClaimSystem>(contexts);
    Add<BattleSpeedStartTimerSystem>(contexts);
    Add<BattleSpeedStopTimerSystem>(contexts);
    Add<BattleSpeedTimerSavegameWriteSystem>(contexts);
    Add<BattleSpeedDisableSpeedSystem>(contexts);
    Add<BattleSpeedMultiplierUpdateSystem>(contexts);
    Add<BattleSpeedAppPauseSavegameWriteSystem>(contexts);
}
