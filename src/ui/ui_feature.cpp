#include "ui/ui_feature.h"

#include "ecs/contexts.h"

namespace {

class UiGameRefCleanupSystem final : public ecs::ReactiveSystem<GameEntity> {
public:
    explicit UiGameRefCleanupSystem(Contexts& contexts)
        : ReactiveSystem(contexts.game, ecs::Added(GameMatcher::Destroyed())),
          interfaces_(contexts.ui.GetGroup(UiMatcher::GameEntityRef()))
    {}

private:
    bool Filter(const GameEntity& entity) const override { return entity.isDestroyed(); }
    void Execute(std::span<GameEntity* const> entities) override
    {
        for (UiEntity& shown : interfaces_)
            for (const GameEntity* entity : entities)
                if (shown.gameEntityRef() == *entity) shown.isDestroyed(true);
    }

    ecs::Group<UiEntity>& interfaces_;
};

class SubUiDestroySystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit SubUiDestroySystem(Contexts& contexts)
        : ReactiveSystem(contexts.ui, ecs::Removed(UiMatcher::Open()), ecs::Added(UiMatcher::Destroyed()))
    {}

private:
    bool Filter(const UiEntity& entity) const override { return entity.hasSubUiElements(); }
    void Execute(std::span<UiEntity* const> entities) override
    {
        for (UiEntity* entity : entities)
            if (entity->hasSubUiElements()) DestroyParts(*entity);
    }
    static void DestroyParts(UiEntity& entity)
    {
        const std::vector<UiEntityRef> parts = entity.subUiElements();
        entity.RemoveSubUiElements();
        for (const UiEntityRef& ref : parts) {
            UiEntity* part = ref.get();
            if (!part) continue;
            part->isDestroyed(true);
            if (part->hasSubUiElements()) DestroyParts(*part);
        }
    }
};

class UiRefCleanupSystem final : public ecs::ReactiveSystem<UiEntity> {
public:
    explicit UiRefCleanupSystem(Contexts& contexts) : ReactiveSystem(contexts.ui, ecs::Added(UiMatcher::Destroyed())) {}

private:
    bool Filter(const UiEntity& entity) const override { return entity.hasGameEntityRef(); }
    void Execute(std::span<UiEntity* const> entities) override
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
