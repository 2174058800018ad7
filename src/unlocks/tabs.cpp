/*
 * A tab is an entity that starts locked, then copies `Locked` from one feature and gathers
 * `Notification` from several. Both reactions find the tab by name, so it has to be made before
 * they run.
 */
#include "unlocks/tabs.h"

#include "unlocks/unlocks.h"

TabInitializeSystem::TabInitializeSystem(Contexts& all, const char* tab) : SetupSystem(all), tab_(tab) {}

void TabInitializeSystem::Initialize()
{
    GameEntity& tab = game.CreateEntity();
    tab.AddFeature(tab_);
    tab.isLocked(true);
}

// Watches `Feature` as well, since a feature that is open from its creation never gains or loses
// `Locked`.
TabUnlockSystem::TabUnlockSystem(Contexts& all, const char* tab, const char* feature)
    : GameReaction(all, AddedOrRemoved(GameMatcher::Locked()), AddedOrRemoved(GameMatcher::Feature())),
      tab_(tab),
      feature_(feature)
{}

bool TabUnlockSystem::Accepts(const GameEntity& entity) const { return IsFeature(entity, feature_); }

void TabUnlockSystem::Execute(GameEntities features)
{
    // The filter lets one feature name through, so the first entity speaks for the batch.
    game.GetEntityWithFeature(tab_)->isLocked(features.front()->isLocked());
}

TabNotificationSystem::TabNotificationSystem(Contexts& all, const char* tab, std::vector<std::string> features)
    : GameReaction(all, AddedOrRemoved(GameMatcher::Notification())),
      tab_(tab),
      features_(std::move(features))
{}

bool TabNotificationSystem::Accepts(const GameEntity& entity) const
{
    return entity.hasFeature() && std::ranges::count(features_, entity.feature()) > 0;
}

void TabNotificationSystem::Execute(GameEntities)
{
    // Asks all the features, not just the changed one: when one loses its badge, another may still
    // have its own. A name without an entity counts as having none.
    game.GetEntityWithFeature(tab_)->isNotification(std::ranges::any_of(features_, [this](const std::string& name) {
        const GameEntity* feature = game.GetEntityWithFeature(name);
        return feature && feature->isNotification();
    }));
}
