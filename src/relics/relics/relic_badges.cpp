/*
 * Computes the relic badges in two stages. A relic is marked while it is newly unlocked and not
 * yet discovered. Changes to that mark, or to a possible upgrade, then recompute the slots and the
 * feature's own badge from all relics. A change of game mode repeats the second stage.
 */
#include "relics/relics/relic_badges.h"

#include "app/feature_names.h"
#include "app/game_mode.h"
#include "ecs/bases.h"
#include "relics/relics/relic_summoning.h"

namespace {

void UpdateRelicSlotNotification(GameContext& game)
{
    const bool isShown = IsGameMode(game, GameMode::Normal);
    bool anyHasNews = false;
    for (GameEntity& slot : game.GetGroup(GameMatcher::RelicSlot())) {
        bool hasNews = false;
        // Relics belong to a slot by number: one with `unitIdx` 2 counts for the slot with id 2,
        // equipped or not.
        for (const GameEntity& relic : game.GetGroup(GameMatcher::Relic()))
            hasNews |= relic.unitIdx() == slot.slotId() && (relic.isNotification() || relic.isUpgradePossible());
        slot.isNotification(isShown && hasNews);
        // Takes the slot's final state, not `hasNews`, so outside the normal mode the feature's
        // badge goes off together with the slots'.
        anyHasNews |= slot.isNotification();
    }
    game.GetEntityWithFeature(Features::Relics)->isNotification(anyHasNews);
}

struct RelicsNotificationSystem final : GameReaction {
    explicit RelicsNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::FirstUnlocked()), AddedOrRemoved(GameMatcher::Discovered()))
    {}
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities relics) override
    {
        for (GameEntity* relic : relics) relic->isNotification(relic->isFirstUnlocked() && !relic->isDiscovered());
    }
};

struct RelicSlotNotificationSystem final : GameReaction {
    explicit RelicSlotNotificationSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::Notification()), AddedOrRemoved(GameMatcher::UpgradePossible()))
    {}
    // The update sets `Notification` on slots and on the feature, too. Without this filter, its
    // own changes would trigger it again.
    bool Accepts(const GameEntity& entity) const override { return entity.isRelic(); }
    void Execute(GameEntities) override { UpdateRelicSlotNotification(game); }
};

struct RelicNotificationsOnGameModeSystem final : GameReaction {
    RelicNotificationsOnGameModeSystem(Contexts& all, bool onReturn)
        : GameReaction(all, Gained(GameMatcher::GameMode())),
          onReturn_(onReturn)
    {}
    // One instance accepts the normal mode and the other all the rest, so between them each change
    // of mode refreshes the badges.
    bool Accepts(const GameEntity& mode) const override { return IsGameMode(mode, GameMode::Normal) == onReturn_; }
    void Execute(GameEntities) override
    {
        UpdateRelicSlotNotification(game);
        UpdateRelicSummoningNotification(game);
    }
    bool onReturn_;
};

} // namespace

void AddRelicBadgeSystems(ecs::Feature& relics, Contexts& contexts)
{
    relics.Add<RelicsNotificationSystem>(contexts);
    relics.Add<RelicSlotNotificationSystem>(contexts);
    relics.AddNamed<RelicNotificationsOnGameModeSystem>("RelicsEnableNotificationsOnGameModeSystem", contexts, true);
    relics.AddNamed<RelicNotificationsOnGameModeSystem>("RelicsDisableNotificationsOnGameModeSystem", contexts, false);
}
