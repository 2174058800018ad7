#include "dungeons/entry.h"

#include "app/feature_names.h"
#include "battle/flow/battle.h"
#include "currency/inline_sprites.h"
#include "currency/sources.h"
#include "dungeons/dungeons.h"
#include "host/errors.h"
#include "savegame/records/battle.h"
#include "ui/unique_views.h"

namespace {

constexpr char kScreen[] = "DungeonsUiView";

bool isDungeonsFeature(const GameEntity& entity)
{
    return entity.hasFeature() && entity.feature() == Features::Dungeons;
}

bool isEntry(const GameEntity& entity)
{
    return entity.hasDungeonProxy() && entity.hasDungeonEnterType() && entity.hasCount();
}

bool hasLevels(const GameEntity& entity)
{
    return entity.hasDungeonProxy() && entity.hasDungeonSavegame() && entity.hasLevel() && entity.hasMaxLevel();
}

} // namespace

void UpdateSavegameKeyCount(DungeonSavegame& record, int32_t count)
{
    if (count > record.KeysCount + record.BonusKeysCount) record.BonusKeysCount = count - record.KeysCount;
    while (count < record.KeysCount + record.BonusKeysCount)
        --(record.BonusKeysCount > 0 ? record.BonusKeysCount : record.KeysCount);
}

std::string GetInlineText(DungeonEnterType type, DungeonType dungeon)
{
    switch (type) {
    case DungeonEnterType::Key:
        return InlineSprites::GetDungeonKeyIcon(dungeon);
    case DungeonEnterType::Video:
        return InlineSprites::Video;
    }
    throw host::ArgumentOutOfRangeError("type");
}

DungeonEnterUiViewCreateSystem::DungeonEnterUiViewCreateSystem(Contexts& contexts, DungeonType type)
    : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Open())),
      contexts_(contexts),
      type_(type)
{}

bool DungeonEnterUiViewCreateSystem::Filter(const UiEntity& view) const
{
    return view.isOpen() && IsUniqueView(view, kScreen);
}

void DungeonEnterUiViewCreateSystem::Execute(std::span<UiEntity* const> screens)
{
    UiEntity& entry = contexts_.ui.CreateEntity();
    entry.isDungeonUi(true);
    entry.AddGameEntityRef(*contexts_.game.GetEntityWithDungeonProxy(type_));
    AddPrefab(entry, std::string(host::enumName(type_)) + "EnterUiView",
              screens.front()->gameObjectLink()->findChild("DungeonParent"));
}

void ReplaceDungeonRewards(GameEntity& dungeon, std::vector<GameEntityRef> rewards)
{
    if (dungeon.hasDungeonRewards())
        for (const GameEntityRef& old : dungeon.dungeonRewards())
            if (old) old->isDestroyed(true);
    dungeon.ReplaceDungeonRewards(std::move(rewards));
}

GameEntity& CreateCurrencyReward(GameContext& game, CurrencyType type, double amount)
{
    GameEntity& reward = game.CreateEntity();
    reward.AddRewardType(RewardType::Currency);
    reward.AddRewardAmount(amount);
    reward.AddCurrencyType(type);
    reward.AddCurrencySource(CurrencySources::SharedSources::DungeonReward);
    return reward;
}

// ---- The tab

namespace {

class DungeonTabInitializeSystem final : public ecs::System, public ecs::InitializeSystem {
public:
    explicit DungeonTabInitializeSystem(Contexts& contexts) : game_(contexts.game) {}

private:
    void Initialize() override
    {
        GameEntity& tab = game_.CreateEntity();
        tab.AddFeature(Features::DungeonsTab);
        tab.isLocked(true);
    }
    GameContext& game_;
};

class DungeonTabUnlockSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonTabUnlockSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Locked()),
                         ecs::AddedOrRemoved(GameMatcher::Feature())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return isDungeonsFeature(entity); }
    void Execute(std::span<GameEntity* const> features) override
    {
        game_.GetEntityWithFeature(Features::DungeonsTab)->isLocked(features.front()->isLocked());
    }
    GameContext& game_;
};

/// Its badge stands for those of all dungeons.
class DungeonTabNotificationSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonTabNotificationSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::AddedOrRemoved(GameMatcher::Notification())),
          game_(contexts.game),
          notified_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::DungeonProxy(), GameMatcher::Notification())))
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return isDungeonsFeature(entity) || entity.hasDungeonProxy();
    }
    void Execute(std::span<GameEntity* const>) override
    {
        const bool news = !notified_.isEmpty() || game_.GetEntityWithFeature(Features::Dungeons)->isNotification();
        game_.GetEntityWithFeature(Features::DungeonsTab)->isNotification(news);
    }
    GameContext& game_;
    ecs::Group<GameEntity>& notified_;
};

// ---- Entering

class DailyDungeonKeySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DailyDungeonKeySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::NewDay())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isNewDay() && isDungeonsFeature(entity); }
    void Execute(std::span<GameEntity* const> features) override
    {
        UpdateFreeDungeonKeys(game_);
        for (GameEntity* feature : features) feature->isNewDay(false);
    }
    GameContext& game_;
};

class DungeonEnterSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonEnterSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isClaim() && entity.hasDungeonProxy() && entity.hasLevel();
    }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons) {
            if (!isWonAtOnce(*dungeon)) {
                TryStartABattle(contexts_, GameMode::Normal, dungeon->dungeonProxy());
                continue;
            }
            HandleDungeonWin(*dungeon);
            // A boss's treasure is shown first: that leads back.
            if (dungeon->dungeonProxy() == DungeonType::ZombieRush) OpenDungeonPanelAgain(*dungeon);
        }
    }
    Contexts& contexts_;
};

/// A video gives a key. It stays until a battle is won with it.
class DungeonEntryClaimSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonEntryClaimSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Claim()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isClaim() && isEntry(entity); }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons) {
            if (dungeon->dungeonEnterType() != DungeonEnterType::Video || isWonAtOnce(*dungeon)) continue;
            DungeonSavegame& record = *dungeon->dungeonSavegame();
            record.KeysCount = 1;
            record.VideosCount = std::max(dungeon->count() - 1, 0);
            dungeon->ReplaceDungeonEnterType(DungeonEnterType::Key);
            dungeon->ReplaceCount(1);
        }
    }
};

/// Some moments after the fight.
class OpenDungeonEndUiViewSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit OpenDungeonEndUiViewSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Removed(GameMatcher::Timer())),
          contexts_(contexts)
    {}

private:
    bool Filter(const GameEntity& entity) const override
    {
        return entity.isBattleSession() && entity.hasDungeonType() && !entity.hasTimer();
    }
    void Execute(std::span<GameEntity* const>) override
    {
        if (contexts_.game.isBattleWon())
            OpenUniqueView(contexts_.ui, "DungeonEndUiView");
        else
            EndDungeonBattleSession(contexts_);
    }
    Contexts& contexts_;
};

class DungeonKeyOnRemoteConfigSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonKeyOnRemoteConfigSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::RemoteConfigActivated())),
          dungeons_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::DungeonProxy(), GameMatcher::DungeonSavegame())))
    {}

private:
    void Execute(std::span<GameEntity* const>) override
    {
        constexpr int32_t kMostVideos = 2;
        for (GameEntity& dungeon : dungeons_) {
            int32_t& videos = dungeon.dungeonSavegame()->VideosCount;
            videos = std::min(videos, kMostVideos);
            if (dungeon.dungeonEnterType() == DungeonEnterType::Video) dungeon.ReplaceCount(videos);
        }
    }
    ecs::Group<GameEntity>& dungeons_;
};

/// Writes down what is left. After the last key come the videos.
class DungeonEnterCountSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonEnterCountSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Count()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return isEntry(entity); }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons) Update(*dungeon, *dungeon->dungeonSavegame());
    }
    static void Update(GameEntity& dungeon, DungeonSavegame& record)
    {
        const bool byKey = dungeon.dungeonEnterType() == DungeonEnterType::Key;
        if (byKey)
            UpdateSavegameKeyCount(record, dungeon.count());
        else
            record.VideosCount = dungeon.count();
        if (dungeon.count() != 0) return;

        if (byKey && record.VideosCount > 0) {
            dungeon.ReplaceDungeonEnterType(DungeonEnterType::Video);
            dungeon.ReplaceCount(record.VideosCount);
        } else if (!byKey) {
            dungeon.ReplaceDungeonEnterType(DungeonEnterType::Key);
        }
    }
};

class DungeonProxyAffordableSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonProxyAffordableSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Count()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return isEntry(entity); }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons) dungeon->isAffordable(!dungeon->isLocked() && dungeon->count() > 0);
    }
};

class DungeonProxyDiscoverSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonProxyDiscoverSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Visible()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return isDungeonsFeature(entity); }
    void Execute(std::span<GameEntity* const> features) override
    {
        for (GameEntity* feature : features) feature->isDiscovered(feature->isAffordable());
    }
};

class DungeonBattleSessionEndSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit DungeonBattleSessionEndSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Removed(UiMatcher::Open())),
          contexts_(contexts)
    {}

private:
    bool Filter(const UiEntity& view) const override
    {
        return IsUniqueView(view, "DungeonEndUiView") && IsDungeonBattle(contexts_.game);
    }
    void Execute(std::span<UiEntity* const>) override { EndDungeonBattleSession(contexts_); }
    Contexts& contexts_;
};

/// After some defeats the player is shown the way to an easier level.
class DungeonLoseCountSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonLoseCountSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::BattleLost())),
          game_(contexts.game)
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isBattleLost() && IsDungeonBattle(game_); }
    void Execute(std::span<GameEntity* const>) override
    {
        ++game_.GetEntityWithDungeonProxy(game_.battleSessionEntity()->dungeonType())->dungeonSavegame()->FailsCount;
    }
    GameContext& game_;
};

class DungeonLoseCountResetSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonLoseCountResetSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level()), ecs::Added(GameMatcher::MaxLevel()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return hasLevels(entity); }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (GameEntity* dungeon : dungeons) dungeon->dungeonSavegame()->FailsCount = 0;
    }
};

void EndAll(ecs::Group<UiEntity>& views)
{
    for (UiEntity& view : views) view.isDestroyed(true);
}

class DungeonUiCleanupSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit DungeonUiCleanupSystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Removed(UiMatcher::Open())),
          entries_(contexts.ui.GetGroup(UiMatcher::DungeonUi()))
    {}

private:
    bool Filter(const UiEntity& view) const override { return !view.isOpen() && IsUniqueView(view, kScreen); }
    void Execute(std::span<UiEntity* const>) override { EndAll(entries_); }
    ecs::Group<UiEntity>& entries_;
};

class DungeonUiScreenDestroySystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonUiScreenDestroySystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::StartBattle())),
          ui_(contexts.ui),
          entries_(contexts.ui.GetGroup(UiMatcher::DungeonUi()))
    {}

private:
    bool Filter(const GameEntity& start) const override { return start.isStartBattle() && start.hasDungeonType(); }
    void Execute(std::span<GameEntity* const>) override
    {
        TryDestroyUniqueView(ui_, kScreen);
        EndAll(entries_);
    }
    UiContext& ui_;
    ecs::Group<UiEntity>& entries_;
};

class DungeonProxyLevelSavegameSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit DungeonProxyLevelSavegameSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Level()), ecs::Added(GameMatcher::MaxLevel()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return hasLevels(entity); }
    void Execute(std::span<GameEntity* const> dungeons) override
    {
        for (const GameEntity* dungeon : dungeons) {
            DungeonSavegame& record = *dungeon->dungeonSavegame();
            record.MaxLevel = dungeon->maxLevel();
            record.Level = std::clamp(dungeon->level(), 1, record.MaxLevel);
        }
    }
};

} // namespace

DungeonTabFeature::DungeonTabFeature(Contexts& contexts)
{
    Add<DungeonTabInitializeSystem>(contexts);
    Add<DungeonTabUnlockSystem>(contexts);
    Add<DungeonTabNotificationSystem>(contexts);
}

DungeonSelectionFeature::DungeonSelectionFeature(Contexts& contexts)
{
    Add<DailyDungeonKeySystem>(contexts);
    Add<DungeonEnterSystem>(contexts);
    Add<DungeonEntryClaimSystem>(contexts);
    Add<OpenDungeonEndUiViewSystem>(contexts);
    Add<DungeonKeyOnRemoteConfigSystem>(contexts);
    Add<DungeonEnterCountSystem>(contexts);
    Add<DungeonProxyAffordableSystem>(contexts);
    Add<DungeonProxyDiscoverSystem>(contexts);
    Add<DungeonBattleSessionEndSystem>(contexts);
    Add<DungeonLoseCountSystem>(contexts);
    Add<DungeonLoseCountResetSystem>(contexts);
    Add<DungeonUiCleanupSystem>(contexts);
    Add<DungeonUiScreenDestroySystem>(contexts);
    Add<DungeonProxyLevelSavegameSystem>(contexts);
}
