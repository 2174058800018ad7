/*
 * Three reactions carry the end of one entity over to those linked with it. A destroyed game
 * entity flags the interfaces that refer to it, an interface that closes or is flagged flags its
 * parts, and a flagged interface takes the back reference off its game entity. They set flags and
 * remove components; none of them destroys an entity outright.
 */
#include "ui/ui_feature.h"

#include "ecs/bases.h"
#include "ui/popup.h"

namespace {

/// What fades out already ends by itself.
struct UiGameRefCleanupSystem final : GameReaction {
    explicit UiGameRefCleanupSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Destroyed())) {}
    void Execute(GameEntities entities) override
    {
        for (UiEntity& shown : interfaces_)
            for (const GameEntity* entity : entities)
                if (shown.gameEntityRef() == *entity && !IsFadingOut(shown)) shown.isDestroyed(true);
    }

    ecs::Group<UiEntity>& interfaces_ = ui.GetGroup(UiMatcher::GameEntityRef());
};

struct SubUiDestroySystem final : UiReaction {
    explicit SubUiDestroySystem(Contexts& all)
        : UiReaction(all, Removed(UiMatcher::Open()), Added(UiMatcher::Destroyed()))
    {}
    bool Accepts(const UiEntity& entity) const override { return entity.hasSubUiElements() && !IsFadingOut(entity); }
    void Execute(UiEntities entities) override
    {
        // Asked again here: DestroyParts on an earlier entity of the same batch may have taken
        // this one's list already.
        for (UiEntity* entity : entities)
            if (entity->hasSubUiElements()) DestroyParts(*entity);
    }
    static void DestroyParts(UiEntity& entity)
    {
        // A copy, because the component that holds the list is removed before the loop reads it.
        const std::vector<UiEntityRef> parts = entity.subUiElements();
        // Removed before going down, so the recursion ends even in a circle: if A lists B and B
        // lists A, A has no list left when B reaches it.
        entity.RemoveSubUiElements();
        for (const UiEntityRef& ref : parts) {
            UiEntity* part = ref.get();
            if (!part) continue;
            part->isDestroyed(true);
            if (part->hasSubUiElements()) DestroyParts(*part);
        }
    }
};

struct UiRefCleanupSystem final : UiReaction {
    explicit UiRefCleanupSystem(Contexts& all) : UiReaction(all, Added(UiMatcher::Destroyed())) {}
    bool Accepts(const UiEntity& entity) const override { return entity.hasGameEntityRef(); }
    void Execute(UiEntities entities) override
    {
        for (const UiEntity* entity : entities) {
            GameEntity* shown = entity->gameEntityRef().get();
            if (shown && shown->hasUiEntityRef()) shown->RemoveUiEntityRef();
        }
    }
};

} // namespace

UiFeature::UiFeature(Contexts& contexts)
{
    Add<UiGameRefCleanupSystem>(contexts);
    Add<SubUiDestroySystem>(contexts);
    Add<UiRefCleanupSystem>(contexts);
}
