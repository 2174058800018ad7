/*
 * Ends entities in two steps: others flag them, and one system for each of four contexts later
 * destroys what is flagged. Before that, each system looks for children that are still alive,
 * reports and destroys them, and then unlinks views where the entity can have one.
 * DestroyWithChildren only sets flags, so its entities still exist when it returns. In debug
 * builds, a further system looks for entities that have nothing left but an id.
 */
#include "ui/destroy.h"

#include "ecs/bases.h"
#include "host/engine.h"
#include "host/log.h"
#include "ui/view_proxy.h"

namespace {

std::string GetText(const ecs::Entity& entity)
{
    return entity.context().name() + "Entity " + std::to_string(entity.creationIndex());
}

/// Features end the children of their entities themselves. One that is found alive here was forgotten: it is reported,
/// and destroyed before its parent.
template <class E, class Ref>
void DestroyForgotten(const E& parent, const std::vector<Ref>& children, const char* complaint, const char* kind)
{
    // Goes through a copy, because destroying a child may change the list of its parent.
    for (const Ref& ref : std::vector<Ref>(children)) {
        auto* child = ref.get();
        // The usual case: the child has ended already and its reference is empty.
        if (!child) continue;
        host::log().Error(complaint + GetText(parent) + kind + GetText(*child));
        // The view is unlinked while the entity still exists to lead to it.
        UnlinkView(*child);
        child->context().Destroy(*child);
    }
}

void DestroyChildren(const GameEntity& entity)
{
    if (entity.hasChildRefs()) DestroyForgotten(entity, entity.childRefs(), "Still has child refs", " child : ");
}
void DestroyChildren(const UiEntity& entity)
{
    if (entity.hasSubUiElements())
        DestroyForgotten(entity, entity.subUiElements(), "Still has Sub Uis refs", " sub ui : ");
}
// These contexts have no children to look for, but DestroySystem calls DestroyChildren for every
// type it is made for.
void DestroyChildren(const AppEntity&) {}
void DestroyChildren(const AudioEntity&) {}

template <class E, class M>
struct DestroySystem final : ecs::System, ecs::ExecuteSystem, ecs::TearDownSystem {
    explicit DestroySystem(ecs::ContextOf<E>& context) : context_(context), destroyed_(context.GetGroup(M::Destroyed()))
    {}
    void Execute() override
    {
        if (destroyed_.isEmpty()) return;
        // A pass of its own: the lists of children are read while the flagged entities still have
        // their components.
        for (E& entity : destroyed_) DestroyChildren(entity);
        for (E& entity : destroyed_) {
            // Flagged after its listeners were called: its view still exists.
            if constexpr (requires { entity.hasGameObjectLink(); }) UnlinkView(entity);
            context_.Destroy(entity);
        }
    }
    void TearDown() override
    {
        // At the end of the game everything enabled goes, flagged or not, without a search for
        // forgotten children and without unlinking views.
        for (E* entity : context_.entities())
            if (entity->isEnabled()) context_.Destroy(*entity);
    }

    ecs::ContextOf<E>& context_;
    ecs::Group<E>& destroyed_;
};

struct EmptyEntityLogSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        Check(app, [&](AppEntity& entity) { app.Destroy(entity); });
        Check(contexts.audio, [&](AudioEntity& entity) { contexts.audio.Destroy(entity); });
        // Game and interface entities are only flagged here, which leaves their children and views
        // to DestroySystem; the other contexts destroy theirs at once.
        Check(game, [](GameEntity& entity) { entity.isDestroyed(true); });
        Check(contexts.input, [&](InputEntity& entity) { contexts.input.Destroy(entity); });
        Check(ui, [](UiEntity& entity) { entity.isDestroyed(true); });
        Check(contexts.service, [&](ServiceEntity& entity) { contexts.service.Destroy(entity); });
    }

    template <class C, class End>
    static void Check(C& context, End end)
    {
        for (auto* entity : context.entities()) {
            // Counts 1 for an entity with an id and 0 for one without. So an id alone is reported
            // (1 component, 1 id), an id and one more component is not (2 and 1), and without an
            // id only an entity with no component at all is.
            int ids = 0; // in some contexts, every entity has one
            if constexpr (requires { entity->hasId(); }) ids = entity->hasId();
            if (entity->componentCount() > ids) continue;
            host::log().Error("Empty " + context.name() + " Entity: " + std::to_string(entity->creationIndex()));
            end(*entity);
        }
    }
};

} // namespace

void DestroyWithChildren(GameEntity& entity)
{
    entity.isDestroyed(true);
    if (!entity.hasChildRefs()) return;
    // Only direct children are flagged; children of theirs have to be ended by somebody else.
    for (const GameEntityRef& child : entity.childRefs())
        if (child) child->isDestroyed(true);
    // The children are flagged but still alive when DestroySystem comes to the parent. If the list
    // stayed, it would report them as forgotten.
    entity.RemoveChildRefs();
}

DestroyFeature::DestroyFeature(Contexts& contexts)
{
    AddNamed<DestroySystem<GameEntity, GameMatcher>>("GameDestroySystem", contexts.game);
    AddNamed<DestroySystem<UiEntity, UiMatcher>>("UiDestroySystem", contexts.ui);
    AddNamed<DestroySystem<AudioEntity, AudioMatcher>>("AudioDestroySystem", contexts.audio);
    AddNamed<DestroySystem<AppEntity, AppMatcher>>("AppDestroySystem", contexts.app);
}

SanityCheckFeature::SanityCheckFeature(Contexts& contexts)
{
    // In other builds the feature stays empty.
    if (host::engine().options().debugBuild) Add<EmptyEntityLogSystem>(contexts);
}
