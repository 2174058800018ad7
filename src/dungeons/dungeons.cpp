/*
 * Keeps one entity for each dungeon, with its entries, level and lock, and handles the end of a
 * dungeon battle. The entities are filled from the savegame at setup and hold on to their record,
 * so marks made during play land in it directly. A win is first noted as unpaid; when the session
 * ends, HandleDungeonWin clears the note, takes an entry, claims the rewards and may open the next
 * level. Afterwards the player is led back to the dungeon's panel, except after a beaten boss,
 * where the reveal of the treasure comes first.
 */
#include "dungeons/dungeons.h"

#include "ads/ad_feature.h"
#include "ads/ad_info.h"
#include "app/feature_names.h"
#include "battle/dungeons/levels.h"
#include "battle/earnings/earnings.h"
#include "battle/flow/battle.h"
#include "config/world_config.h"
#include "dungeons/bosses.h"
#include "dungeons/entry.h"
#include "dungeons/stories.h"
#include "dungeons/zombie_rush.h"
#include "home/navigation.h"
#include "host/log.h"
#include "savegame/records/savegame.h"
#include "ui/popup.h"
#include "unlocks/unlocks.h"

// Only for a win, and only once for each: every call takes an entry and claims the rewards.
// Winning level 4 with 4 as the highest opens level 5 and selects it; winning level 2 again pays
// out but leaves both levels as they are.
void HandleDungeonWin(GameEntity& dungeon)
{
    // Takes back the mark of DungeonWinSavegameSystem, as the win is being paid now.
    dungeon.dungeonSavegame()->IsWinUnpaid = false;
    // Count holds keys or videos, depending on the way of entry, and stops at 0.
    dungeon.ReplaceCount(std::max(dungeon.count() - 1, 0));
    // They are granted later in this frame, also when the next level has replaced them by then.
    for (const GameEntityRef& reward : dungeon.dungeonRewards())
        if (reward) reward->isClaim(true);

    if (dungeon.level() != dungeon.maxLevel()) return;
    if (IsLastLevel(dungeon)) {
        host::log().Info("Max level reached");
        return;
    }
    const int32_t next = dungeon.level() + 1;
    // The highest level is raised first, so the chosen level isn't above it even for a moment.
    dungeon.ReplaceMaxLevel(next);
    dungeon.ReplaceLevel(next);
}

// Runs after a defeat as well: the panel opens again and the battle's earnings are collected, but
// no entry is taken and no level opened.
void EndDungeonBattleSession(Contexts& contexts)
{
    GameContext& game = contexts.game;
    GameEntity& session = *game.battleSessionEntity();
    GameEntity& dungeon = *game.GetEntityWithDungeonProxy(session.dungeonType());
    if (game.isBattleWon() && session.dungeonType() == DungeonType::Bosses)
        session.isDestroyed(true); // the screen opens after the reveal of the treasure
    else
        OpenDungeonPanelAgain(dungeon);
    // The dungeon type was read from the session above, so paying doesn't depend on the session
    // still being there.
    if (game.isBattleWon()) HandleDungeonWin(dungeon);
    CollectBattleRewards(game);
}

// The work happens in a callback of the fade, possibly after the caller has returned. It therefore
// keeps only the dungeon's type and looks the entity up again.
void OpenDungeonPanelAgain(GameEntity& dungeon)
{
    Contexts& contexts = dungeon.context().contexts();
    FadeToBlack(contexts.ui, [&contexts, type = dungeon.dungeonProxy()] {
        if (contexts.game.isActiveBattle()) return; // another has begun meanwhile
        // After a beaten boss or an earlier call there may be no session left.
        if (GameEntity* session = contexts.game.battleSessionEntity()) session->isDestroyed(true);
        OpenMainScreen(contexts.ui, MainScreenType::Dungeons);
        GameEntity& dungeon = *contexts.game.GetEntityWithDungeonProxy(type);
        const UiEntity& panel = OpenDungeonDetailsView(contexts.ui, dungeon);
        // Who taps on would close the panel before he has seen it, or start a video. The next battle may begin at once:
        // it costs a key only when it is won.
        constexpr float kUnseen = kFromBlackSeconds + kGlanceSeconds;
        IgnoreFirstTaps(panel, "BackgroundButton", kUnseen);
        if (dungeon.dungeonEnterType() == DungeonEnterType::Video) IgnoreFirstTaps(panel, "Entrance", kUnseen);
    });
}

UiEntity& OpenDungeonDetailsView(UiContext& ui, GameEntity& dungeon)
{
    // The view's id is made from the name of the enum value, for example "BossesDetailsUiView" for
    // Bosses. Renaming a value or adding a dungeon needs a view with the matching id.
    const std::string templateId = std::string(host::EnumName(dungeon.dungeonProxy())) + "DetailsUiView";
    return OpenUniqueView(ui, templateId, [&](UiEntity& view) { view.AddGameEntityRef(dungeon); });
}

// ---- Systems

namespace {

struct DungeonFeatureInitializeSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        GameEntity& feature =
            CreateFeature(game, Features::Dungeons, &GameEntity::AddMaxBattleUnlock, MaxBattleUnlocks::DungeonFeature);
        feature.isResetDaily(true);
    }
};

/// The badge disappears when the player sees the open screen.
struct DungeonFeatureVisibleAndDiscoverSystem final : UiReaction {
    // Reacts to opening and closing alike, and Execute reads from the view which of the two it
    // was.
    explicit DungeonFeatureVisibleAndDiscoverSystem(Contexts& all) : UiReaction(all, AddedOrRemoved(UiMatcher::Open()))
    {}
    bool Accepts(const UiEntity& view) const override { return IsUniqueView(view, "DungeonsUiView"); }
    void Execute(UiEntities views) override
    {
        const bool open = views.front()->isOpen();
        game.GetEntityWithFeature(Features::Dungeons)->isVisible(open);
        for (GameEntity& dungeon : dungeons_) {
            dungeon.isVisible(open);
            // Only a dungeon that can be entered now counts as discovered. One that can't loses
            // the mark, so it can draw attention again later.
            if (open) dungeon.isDiscovered(dungeon.isAffordable());
        }
    }
    ecs::Group<GameEntity>& dungeons_ = game.GetGroup(GameMatcher::DungeonProxy());
};

/// Opens the dungeons as the player left them.
struct DungeonProxyInitSystem final : SetupSystem {
    using SetupSystem::SetupSystem;
    void Initialize() override
    {
        // Other methods look these entities up by type and rely on finding them, so every dungeon
        // that can be played needs a line here.
        Create(DungeonType::ZombieRush, Features::ZombieDungeon, TimeLineCountUnlocks::DungeonZombieRush);
        Create(DungeonType::Stories, Features::StoryDungeon, TimeLineCountUnlocks::DungeonStories);
        Create(DungeonType::Bosses, Features::BossDungeon, TimeLineCountUnlocks::DungeonBosses);
    }
    void Create(DungeonType type, const char* feature, int32_t timeLineUnlock)
    {
        GameEntity& dungeon = game.CreateEntity();
        dungeon.AddDungeonProxy(type);
        const std::shared_ptr<DungeonSavegame> record = RecordOf(type);
        dungeon.AddDungeonSavegame(record);

        const int32_t keys = std::max(record->KeysCount + record->BonusKeysCount, 0);
        // Videos count only when no key is left. With 0 keys and 2 videos the entry is by video
        // with a count of 2; with 1 key and 2 videos it is by key with a count of 1; with neither
        // it is by key with a count of 0.
        const bool byVideo = keys == 0 && record->VideosCount > 0;
        dungeon.AddDungeonEnterType(byVideo ? DungeonEnterType::Video : DungeonEnterType::Key);
        dungeon.AddCount(byVideo ? record->VideosCount : keys);
        dungeon.AddMaxCount(kDailyDungeonKeys);
        dungeon.AddAdPlacement(AdPlacements::DungeonEnter);
        dungeon.AddTimeLineUnlock(timeLineUnlock);
        // The unlock condition has to be on the entity before this, since the check gets nothing
        // but the entity.
        dungeon.isLocked(!Unlocks::ShouldBeUnlocked(dungeon));
        dungeon.AddFeature(feature);

        // A new record may hold less than 1, but levels start at 1.
        int32_t max = std::max(record->MaxLevel, 1);
        if (type == DungeonType::Bosses) {
            const int32_t last = game.worldConfig()->Dungeons.BossesConfig.MaxLevel;
            // Holds a record within the last boss level of the config: with 50 levels, a saved 60
            // becomes 50, and the chosen level is clamped to that as well. The clamp below needs a
            // maximum of at least 1, so the config's last level must not be lower.
            max = std::min(max, last);
            dungeon.AddMaxDungeonLevel(last);
        }
        dungeon.AddMaxLevel(max);
        dungeon.AddLevel(std::clamp(record->Level, 1, max));
    }
    // Returns the savegame's own record, not a copy, so changes made through the entity are part
    // of the savegame. A dungeon without a record gets a new one, which is added to the list.
    std::shared_ptr<DungeonSavegame> RecordOf(DungeonType type)
    {
        std::vector<std::shared_ptr<DungeonSavegame>>& records = game.gameSavegame()->DungeonsSavegame.Dungeons;
        const auto known = std::ranges::find(records, type, [](const auto& record) { return record->DungeonType; });
        if (known != records.end()) return *known;
        records.push_back(std::make_shared<DungeonSavegame>());
        records.back()->DungeonType = type;
        return records.back();
    }
};

/// The player may leave the victory on the screen for a long time, and the game may be killed meanwhile.
struct DungeonWinSavegameSystem final : GameReaction {
    // Reacts to the win itself and not to the end of the session, which comes only when the player
    // moves on. HandleDungeonWin clears the mark.
    explicit DungeonWinSavegameSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleWon())) {}
    bool Accepts(const GameEntity&) const override { return IsDungeonBattle(game); }
    void Execute(GameEntities) override
    {
        // Accepts has made sure that this is a dungeon battle, so there is a type to read.
        game.GetEntityWithDungeonProxy(*DungeonOfBattle(game))->dungeonSavegame()->IsWinUnpaid = true;
    }
};

// Asks for the ad as soon as a dungeon battle is won; a defeat asks for none.
struct InterstitialOnDungeonWinSystem final : GameReaction {
    explicit InterstitialOnDungeonWinSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::BattleWon())) {}
    bool Accepts(const GameEntity&) const override { return IsDungeonBattle(game); }
    void Execute(GameEntities) override { RequestForcedInterstitial(contexts); }
};

} // namespace

// The dungeon entities are set up ahead of the features of the single dungeons, whose systems look
// them up by type. Keep that order when adding a dungeon.
DungeonFeature::DungeonFeature(Contexts& contexts)
{
    Add<DungeonFeatureInitializeSystem>(contexts);
    Add<DungeonFeatureVisibleAndDiscoverSystem>(contexts);
    Add<DungeonTabFeature>(contexts);
    Add<DungeonProxyInitSystem>(contexts);
    Add<DungeonSelectionFeature>(contexts);
    Add<ZombieRushFeature>(contexts);
    Add<StoriesFeature>(contexts);
    Add<BossesFeature>(contexts);
    Add<DungeonWinSavegameSystem>(contexts);
    Add<InterstitialOnDungeonWinSystem>(contexts);
}
