/*
 * Builds the seven contexts and two indexes over them, and passes resets and id requests on to the
 * contexts. The indexes observe groups of ui and game, so they are declared after the contexts and
 * built last.
 */
#include "ecs/contexts.h"

template class ecs::PrimaryIndex<GameEntity, StatId>;

Contexts::Contexts()
    : app(*this),
      audio(*this),
      game(*this),
      init(*this),
      input(*this),
      service(*this),
      ui(*this),
      UniqueViewsByPrefabId(
          ui, ecs::AllOf(UiMatcher::UniqueView(), UiMatcher::PrefabId()), UiComponentsLookup::PrefabId,
          [](const void* value) -> const std::string& { return *static_cast<const std::string*>(value); }),
      UniqueStatNodesByStatId(game, ecs::AllOf(GameMatcher::StatId(), GameMatcher::StatNode()),
                              GameComponentsLookup::StatId,
                              [](const void* value) -> const StatId& { return *static_cast<const StatId*>(value); })
{}

Contexts::~Contexts()
{
    // Components hold features and services, and these look at entities of any context as they end.
    Reset();
    // A second loop, because values may be freed only when every context has been reset: a
    // component that ends in one may still look at entities of another.
    for (ecs::Context* context : all()) context->FreeValues();
}

void Contexts::Reset()
{
    for (ecs::Context* context : all()) context->Reset();
}

void Contexts::ResetEntityIds()
{
    app.ResetIds();
    game.ResetIds();
    ui.ResetIds();
}

void Contexts::AddEntityIdEventHandlers()
{
    app.GiveIds();
    game.GiveIds();
    ui.GiveIds();
}

// Both loops of the destructor follow this order, from app to ui.
std::array<ecs::Context*, 7> Contexts::all() { return {&app, &audio, &game, &init, &input, &service, &ui}; }
