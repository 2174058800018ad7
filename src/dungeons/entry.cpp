/*
 * Turns keys and videos into dungeon entries and keeps the savegame in step with the dungeon
 * entities. An entity's `Count` is the stock of whatever its enter type names; systems that react
 * to it write it to the record and switch between keys and videos. `Claim` either starts a battle
 * or pays a win at once, while the win of a fought battle waits until its end view is closed. The
 * features add the systems in a deliberate order, since the daily refill, an unpaid win and the
 * saving of `Count` can meet in one frame.
 */
#include "dungeons/entry.h"

#include "app/date_time_provider.h"
#include "app/feature_names.h"
#include "battle/dungeons/levels.h"
#include "battle/flow/battle.h"
#include "currency/currencies.h"
#include "dungeons/dungeons.h"
#include "home/home_screen.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"
#include "ui/unique_views.h"
#include "unlocks/tabs.h"
#include "unlocks/unlocks.h"

namespace {

constexpr char kScreen[] = "DungeonsUiView";

} // namespace

// Each instance reacts to the same opened screen but adds only the entry of its own `type_`.
DungeonEnterUiViewCreateSystem::DungeonEnterUiViewCreateSystem(Contexts& all, DungeonType type)
    : UiReaction(all, Gained(UiMatcher::Open())),
      type_(type)
{}

bool DungeonEnterUiViewCreateSystem::Accepts(const UiEntity& view) const { return IsUniqueView(view, kScreen); }

void DungeonEnterUiViewCreateSystem::Execute(UiEntities screens)
{
    // The entry is an entity apart from the screen. The `DungeonUi` flag is how the two cleanup
    // systems below find it again.
    UiEntity& entry = ui.CreateEntity();
    entry.isDungeonUi(true);
    // The views of the entry reach their dungeon through this reference, so it is set before the
    // prefab is added. The dungeon entity must exist by now, as the lookup's result is
    // dereferenced.
    entry.AddGameEntityRef(*game.GetEntityWithDungeonProxy(type_));
    // The enumerator's name is part of the prefab's name: `Stories` gives "StoriesEnterUiView".
    // Renaming one requires renaming the other.
    AddPrefab(entry, std::string(host::EnumName(type_)) + "EnterUiView",
              &screens.front()->gameObjectLink()->GetChild("DungeonParent"));
    AttachSubUi(*screens.front(), entry); // a battle or another mode ends the screen without closing it
}

// Old reward entities are marked as destroyed before the list that refers to them goes, or they
// would stay behind with nothing here pointing at them. The new list needs fresh entities: one
// that also stood in the old list would be destroyed with it.
void ReplaceDungeonRewards(GameEntity& dungeon, std::vector<GameEntityRef> rewards)
{
    if (dungeon.hasDungeonRewards())
        for (const GameEntityRef& old : dungeon.dungeonRewards())
            if (old) old->isDestroyed(true);
    dungeon.ReplaceDungeonRewards(std::move(rewards));
}

GameEntity& CreateDungeonReward(GameContext& game, CurrencyType type, double amount)
{
    return CreateCurrencyReward(game, type, amount, CurrencySources::SharedSources::DungeonReward);
}

// ---- The tab

namespace {

/// The tab has a badge while any dungeon has one.
struct DungeonTabNotificationSystem final : GameReaction {
    explicit DungeonTabNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()))
    {}
    bool Accepts(const GameEntity& entity) const override
    {
        return IsFeature(entity, Features::Dungeons) || entity.hasDungeonProxy();
    }
    void Execute(GameEntities) override
    {
        // Counted afresh from the group and the feature, whichever entity triggered it, so
        // removing one badge leaves the tab's badge on while another dungeon still has one.
        const bool news = !notified_.isEmpty() || game.GetEntityWithFeature(Features::Dungeons)->isNotification();
        // The tab's own entity isn't accepted above, so this change doesn't trigger the system
        // again.
        game.GetEntityWithFeature(Features::DungeonsTab)->isNotification(news);
    }
    ecs::Group<GameEntity>& notified_ =
        game.GetGroup(ecs::AllOf(GameMatcher::DungeonProxy(), GameMatcher::Notification()));
};

// ---- Entering

constexpr int32_t kDailyVideos = 2;

/// The entries that a new day gives: two keys, unless there are more, and two videos.
void UpdateFreeDungeonKeys(GameContext& game)
{
    game.gameSavegame()->DungeonsSavegame.LastDungeonDay = DateTimeProvider::Now();
    for (GameEntity& dungeon : game.GetGroup(GameMatcher::DungeonProxy())) {
        DungeonSavegame& record = *dungeon.dungeonSavegame();
        // Example: one key left and its win unpaid. The key moves to the bonus keys (0 + 1), the
        // refill makes that 2 + 1, and `Count` becomes 3. Paying the win then takes the bonus key
        // first and leaves the full two for the new day. Without the move, the refill would
        // swallow the old key and the win would cost a new one.
        if (record.IsWinUnpaid && record.BonusKeysCount == 0) {
            // A victory that isn't paid yet, such as yesterday's last one, still costs one of the old keys.
            --record.KeysCount;
            ++record.BonusKeysCount;
        }
        // Fills up but never takes away: 0 becomes 2, and 5 stays 5. Videos, in contrast, are
        // simply set to their daily number.
        record.KeysCount = std::max(kDailyDungeonKeys, record.KeysCount);
        record.VideosCount = kDailyVideos;
        // A dungeon that had gone over to videos returns to keys. The type belongs with the count
        // below, because `DungeonEnterCountSystem` uses it to decide which number in the record
        // `Count` stands for.
        dungeon.ReplaceDungeonEnterType(DungeonEnterType::Key);
        // Equals the sum in the record, so saving this count changes neither kind of key.
        dungeon.ReplaceCount(record.KeysCount + record.BonusKeysCount);
    }
}

struct DailyDungeonKeySystem final : GameReaction {
    explicit DailyDungeonKeySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::NewDay())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Dungeons); }
    void Execute(GameEntities features) override
    {
        UpdateFreeDungeonKeys(game);
        // Taken back so that the next day can set the flag, and trigger this system, again.
        for (GameEntity* feature : features) feature->isNewDay(false);
    }
};

/// At the next start, pays a victory that was left on the screen. If a new day begins in the same frame, the record
/// must have the new count before the pass adds its key.
struct UnpaidDungeonWinSystem final : HomeScreenReaction {
    using HomeScreenReaction::HomeScreenReaction;
    void Execute(UiEntities) override
    {
        // Goes through the same function as a fresh win, so the entry is used up here and not when
        // the battle began.
        for (GameEntity& dungeon : game.GetGroup(GameMatcher::DungeonProxy()))
            if (dungeon.dungeonSavegame()->IsWinUnpaid) HandleDungeonWin(dungeon);
    }
};

struct DungeonEnterSystem final : GameReaction {
    explicit DungeonEnterSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        // While a battle's session exists, a claim starts nothing and pays nothing.
        if (game.isBattleSession()) return;
        for (GameEntity* dungeon : dungeons) {
            // A fight only begins here; its entry is used up later, with the win. A win without a
            // fight is handled on the spot.
            if (!IsWonAtOnce(*dungeon)) {
                TryStartABattle(contexts, GameMode::Normal, dungeon->dungeonProxy());
                continue;
            }
            HandleDungeonWin(*dungeon);
            // After a boss, the reveal of the treasure comes first, and then opens the panel.
            if (dungeon->dungeonProxy() == DungeonType::ZombieRush) OpenDungeonPanelAgain(*dungeon);
        }
    }
};

/// A video gives a key. It stays until a battle is won with it.
struct DungeonEntryClaimSystem final : GameReaction {
    explicit DungeonEntryClaimSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Claim())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        for (GameEntity* dungeon : dungeons) {
            // Needed only when a video pays for a fight. A win at once uses up the video itself
            // through `Count`, so no key is made for it.
            if (dungeon->dungeonEnterType() != DungeonEnterType::Video || IsWonAtOnce(*dungeon)) continue;
            DungeonSavegame& record = *dungeon->dungeonSavegame();
            // With two videos left, the record gets one key and one video, and the dungeon shows a
            // `Count` of 1 of type Key. A lost battle leaves that key, so the next try needs no
            // video. Once it is spent, `DungeonEnterCountSystem` goes back to the remaining video.
            record.KeysCount = 1;
            record.VideosCount = std::max(dungeon->count() - 1, 0);
            dungeon->ReplaceDungeonEnterType(DungeonEnterType::Key);
            dungeon->ReplaceCount(1);
        }
    }
};

/// Runs some moments after the fight.
struct OpenDungeonEndUiViewSystem final : GameReaction {
    explicit OpenDungeonEndUiViewSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override
    {
        // Other entities lose timers as well; only the session of a dungeon battle counts.
        return entity.isBattleSession() && entity.hasDungeonType();
    }
    void Execute(GameEntities) override
    {
        // After a win the session lasts until the player closes the end view, which
        // `DungeonBattleSessionEndSystem` notices. A defeat has no such view and ends here.
        if (game.isBattleWon())
            IgnoreFirstTaps(OpenUniqueView(ui, "DungeonEndUiView"), kBlinkSeconds);
        else
            EndDungeonBattleSession(contexts);
    }
};

struct DungeonKeyOnRemoteConfigSystem final : GameReaction {
    explicit DungeonKeyOnRemoteConfigSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::RemoteConfigActivated()))
    {}
    void Execute(GameEntities) override
    {
        for (GameEntity& dungeon : dungeons_) {
            // A reference into the savegame, so the limit below changes the record directly.
            int32_t& videos = dungeon.dungeonSavegame()->VideosCount;
            videos = std::min(videos, kDailyVideos);
            // With keys as the enter type, `Count` means keys and must stay as it is.
            if (dungeon.dungeonEnterType() == DungeonEnterType::Video) dungeon.ReplaceCount(videos);
        }
    }
    ecs::Group<GameEntity>& dungeons_ = game.GetGroup(GameMatcher::DungeonProxy());
};

/// Spends bonus keys first; new keys are bonus keys.
void UpdateSavegameKeyCount(DungeonSavegame& record, int32_t count)
{
    // With 2 keys and no bonus, a count of 3 makes one bonus key. The stored keys aren't touched,
    // so a gain never passes for part of the daily two.
    if (count > record.KeysCount + record.BonusKeysCount) record.BonusKeysCount = count - record.KeysCount;
    // From 2 keys and 1 bonus key, a count of 1 takes the bonus key and then one key. If the sum
    // already equals the count, nothing changes.
    while (count < record.KeysCount + record.BonusKeysCount)
        --(record.BonusKeysCount > 0 ? record.BonusKeysCount : record.KeysCount);
}

/// Saves how many entries are left. After the last key, videos pay the entry.
struct DungeonEnterCountSystem final : GameReaction {
    explicit DungeonEnterCountSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Count())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        for (GameEntity* dungeon : dungeons) Update(*dungeon, *dungeon->dungeonSavegame());
    }
    static void Update(GameEntity& dungeon, DungeonSavegame& record)
    {
        // `Count` has one meaning at a time, so the type must be read before the code below
        // switches it.
        const bool byKey = dungeon.dungeonEnterType() == DungeonEnterType::Key;
        if (byKey)
            UpdateSavegameKeyCount(record, dungeon.count());
        else
            record.VideosCount = dungeon.count();
        if (dungeon.count() != 0) return;

        // The last key is gone but videos are left: the dungeon switches to them and shows their
        // number. Replacing `Count` also tells the views.
        if (byKey && record.VideosCount > 0) {
            dungeon.ReplaceDungeonEnterType(DungeonEnterType::Video);
            dungeon.ReplaceCount(record.VideosCount);
        } else if (!byKey) {
            // Reached when the last video was spent without becoming a key, as in a win at once.
            // With no keys and no videos left, the dungeon rests on keys with a count of 0.
            dungeon.ReplaceDungeonEnterType(DungeonEnterType::Key);
        }
    }
};

struct DungeonProxyAffordableSystem final : GameReaction {
    explicit DungeonProxyAffordableSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Count())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        for (GameEntity* dungeon : dungeons) dungeon->isAffordable(!dungeon->isLocked() && dungeon->count() > 0);
    }
};

struct DungeonProxyDiscoverSystem final : GameReaction {
    explicit DungeonProxyDiscoverSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::Visible())) {}
    bool Accepts(const GameEntity& entity) const override { return IsFeature(entity, Features::Dungeons); }
    void Execute(GameEntities features) override
    {
        // The feature counts as discovered only if it is affordable at the moment it becomes
        // visible.
        for (GameEntity* feature : features) feature->isDiscovered(feature->isAffordable());
    }
};

struct DungeonBattleSessionEndSystem final : UiReaction {
    explicit DungeonBattleSessionEndSystem(Contexts& all) : UiReaction(all, Removed(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override
    {
        // The view's name alone isn't enough: the session must still be that of a dungeon battle.
        return IsUniqueView(view, "DungeonEndUiView") && IsDungeonBattle(game);
    }
    void Execute(UiEntities) override { EndDungeonBattleSession(contexts); }
};

/// After some defeats the player is shown the way to an easier level.
struct DungeonLoseCountSystem final : GameReaction {
    explicit DungeonLoseCountSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleLost())) {}
    bool Accepts(const GameEntity&) const override { return IsDungeonBattle(game); }
    void Execute(GameEntities) override
    {
        // The lost dungeon is found through the session, as the entity that gained `BattleLost`
        // isn't looked at.
        ++game.GetEntityWithDungeonProxy(game.battleSessionEntity()->dungeonType())->dungeonSavegame()->FailsCount;
    }
};

struct DungeonLoseCountResetSystem final : GameReaction {
    explicit DungeonLoseCountResetSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Level()), Added(GameMatcher::MaxLevel()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        // Defeats count per level: choosing another one or reaching a new one starts again from
        // zero.
        for (GameEntity* dungeon : dungeons) dungeon->dungeonSavegame()->FailsCount = 0;
    }
};

void EndAll(ecs::Group<UiEntity>& views)
{
    // Only marks the views; it doesn't remove them itself.
    for (UiEntity& view : views) view.isDestroyed(true);
}

struct DungeonUiCleanupSystem final : UiReaction {
    explicit DungeonUiCleanupSystem(Contexts& all) : UiReaction(all, Lost(UiMatcher::Open())) {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, kScreen); }
    void Execute(UiEntities) override { EndAll(entries_); }
    ecs::Group<UiEntity>& entries_ = ui.GetGroup(UiMatcher::DungeonUi());
};

struct DungeonUiScreenDestroySystem final : GameReaction {
    explicit DungeonUiScreenDestroySystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.hasDungeonType(); }
    void Execute(GameEntities) override
    {
        // A starting dungeon battle takes the screen away, and its entries too, as they are
        // entities of their own.
        TryDestroyUniqueView(ui, kScreen);
        EndAll(entries_);
    }
    ecs::Group<UiEntity>& entries_ = ui.GetGroup(UiMatcher::DungeonUi());
};

struct DungeonProxyLevelSavegameSystem final : GameReaction {
    explicit DungeonProxyLevelSavegameSystem(Contexts& all)
        : GameReaction(all, Added(GameMatcher::Level()), Added(GameMatcher::MaxLevel()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasDungeonProxy(); }
    void Execute(GameEntities dungeons) override
    {
        for (const GameEntity* dungeon : dungeons) {
            DungeonSavegame& record = *dungeon->dungeonSavegame();
            record.MaxLevel = dungeon->maxLevel();
            // Uses the limit stored just above: level 5 with a highest level of 4 is saved as 4.
            // `MaxLevel` must be at least 1, or the bounds of `std::clamp` would be reversed.
            record.Level = std::clamp(dungeon->level(), 1, record.MaxLevel);
        }
    }
};

} // namespace

DungeonTabFeature::DungeonTabFeature(Contexts& contexts)
{
    // The tab systems are general ones that learn their feature from the arguments, hence the
    // separate names.
    AddNamed<TabInitializeSystem>("DungeonTabInitializeSystem", contexts, Features::DungeonsTab);
    AddNamed<TabUnlockSystem>("DungeonTabUnlockSystem", contexts, Features::DungeonsTab, Features::Dungeons);
    Add<DungeonTabNotificationSystem>(contexts);
}

DungeonSelectionFeature::DungeonSelectionFeature(Contexts& contexts)
{
    // The refill comes first, then the unpaid win, and `DungeonEnterCountSystem` saves the result
    // after both. `DungeonEnterSystem` stands before `DungeonEntryClaimSystem`, so a claim is
    // acted on before its video is turned into a key.
    Add<DailyDungeonKeySystem>(contexts);
    Add<UnpaidDungeonWinSystem>(contexts);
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
