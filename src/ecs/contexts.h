// The world: all entities of the game, in contexts.
#pragma once

#include "ecs/app.h"
#include "ecs/audio.h"
#include "ecs/game.h"
#include "ecs/init.h"
#include "ecs/service.h"
#include "ecs/ui.h"

// Several contexts have an index like this one already.
extern template class ecs::PrimaryIndex<GameEntity, StatId>;

class Contexts {
public:
    Contexts();
    ~Contexts();
    Contexts(const Contexts&) = delete;
    Contexts& operator=(const Contexts&) = delete;

    AppContext app;
    AudioContext audio;
    GameContext game;
    InitContext init;
    ServiceContext service;
    UiContext ui;

    /// Destroys every entity. Ids go on counting.
    void Reset();
    void ResetEntityIds();
    /// From now on every new entity of the app, the game and the interface gets the next id of its context.
    void AddEntityIdEventHandlers();

    ecs::PrimaryIndex<UiEntity, std::string> UniqueViewsByPrefabId;
    ecs::PrimaryIndex<GameEntity, StatId> UniqueStatNodesByStatId;

private:
    std::array<ecs::Context*, 6> all();
};
