// Bases: what the systems of the game derive from, so that each says only what is its own.
#pragma once

#include "ecs/contexts.h"
#include "ecs/system.h"

using AppEntities = std::span<AppEntity* const>;
using AudioEntities = std::span<AudioEntity* const>;
using GameEntities = std::span<GameEntity* const>;
using InitEntities = std::span<InitEntity* const>;
using UiEntities = std::span<UiEntity* const>;

struct WithContexts {
    explicit WithContexts(Contexts& all) : contexts(all), game(all.game), ui(all.ui), app(all.app) {}
    Contexts& contexts;
    GameContext& game;
    UiContext& ui;
    AppContext& app;
};

/// Runs once, when its feature begins.
struct SetupSystem : ecs::System, ecs::InitializeSystem, protected WithContexts {
    explicit SetupSystem(Contexts& all) : WithContexts(all) {}
};

/// Runs in every frame.
struct FrameSystem : ecs::System, ecs::ExecuteSystem, protected WithContexts {
    explicit FrameSystem(Contexts& all) : WithContexts(all) {}
};

/// Runs when one of its triggers has found something.
template <class E>
class Reaction : public ecs::ReactiveSystem<E>, protected WithContexts {
public:
    using Entities = std::span<E* const>;

protected:
    template <std::same_as<ecs::Trigger>... T>
    explicit Reaction(Contexts& all, const T&... triggers)
        : ecs::ReactiveSystem<E>(all.of<E>(), triggers...),
          WithContexts(all)
    {}
};

using AppReaction = Reaction<AppEntity>;
using AudioReaction = Reaction<AudioEntity>;
using GameReaction = Reaction<GameEntity>;
using InitReaction = Reaction<InitEntity>;
using UiReaction = Reaction<UiEntity>;

/// Calls a function after each of its triggers: systems that differ only by these need no classes of their own. `Base`
/// is a reaction; it may choose the entities, or bring the trigger.
template <class Base>
struct CallSystem final : Base {
    using Function = void (*)(Contexts&);
    CallSystem(Contexts& all, Function function, const auto&... triggers) : Base(all, triggers...), function_(function)
    {}
    void Execute(typename Base::Entities) override { function_(this->contexts); }
    const Function function_;
};

using AppCall = CallSystem<AppReaction>;
using GameCall = CallSystem<GameReaction>;
using UiCall = CallSystem<UiReaction>;
