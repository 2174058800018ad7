// The world: all entities of the game, in contexts.
#pragma once

#include "ecs/app.h"
#include "ecs/audio.h"
#include "ecs/game.h"
#include "ecs/init.h"
#include "ecs/input.h"
#include "ecs/service.h"
#include "ecs/ui.h"

// Made in contexts.cpp. The generated code already makes the other index below.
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
    InputContext input; ///< has no components: the host hands touches straight to the views
    ServiceContext service;
    UiContext ui;

    /// The context of this kind of entity.
    template <class E>
    ecs::ContextOf<E>& of()
    {
        if constexpr (std::is_same_v<E, AppEntity>) return app;
        if constexpr (std::is_same_v<E, AudioEntity>) return audio;
        if constexpr (std::is_same_v<E, GameEntity>) return game;
        if constexpr (std::is_same_v<E, InitEntity>) return init;
        if constexpr (std::is_same_v<E, InputEntity>) return input;
        if constexpr (std::is_same_v<E, ServiceEntity>) return service;
        if constexpr (std::is_same_v<E, UiEntity>) return ui;
    }

    /// Destroys every entity. Ids continue.
    void Reset();
    void ResetEntityIds();
    /// From now on every new entity of the app, the game and the interface gets the next id of its context.
    void AddEntityIdEventHandlers();

    ecs::PrimaryIndex<UiEntity, std::string> UniqueViewsByPrefabId;
    ecs::PrimaryIndex<GameEntity, StatId> UniqueStatNodesByStatId;

private:
    std::array<ecs::Context*, 7> all();
};

/// The game that the entity is part of.
inline GameContext& GameOf(const ecs::Entity& entity) { return entity.context().contexts().game; }
