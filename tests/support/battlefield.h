// A field with two strongholds in the first age, and whatever features a test adds.
#pragma once

#include "analytics/tracking_service.h"
#include "app/barriers.h"
#include "app/timers.h"
#include "battle/field/map.h"
#include "battle/flow/battle.h"
#include "battle/units/units.h"
#include "ecs/systems.h"
#include "game/config.h"
#include "host/scene/template.h"
#include "host/world/physics.h"
#include "savegame/records/savegame.h"
#include "stats/stat_tree.h"
#include "support/app_test.h"
#include "ui/destroy.h"
#include "ui/view_proxy.h"

// Sets up a battle in two stages, because systems run in the order in which they are added. The
// constructor adds configuration, timers, battle start and stats. A derived test adds its own
// features next, and Open appends units, map, events, cleanup and destruction, then initialises
// them all and sets the starting state. StartBattle and Spawn come after Open.
class Battlefield : public AppTest {
protected:
    Battlefield()
    {
        contexts.service.SetTrackingService(std::make_shared<TrackingService>());
        ConvertToGameEntity(contexts, host::Instantiate(*host::FindTemplate("MainCamera"), nullptr));
        systems.Add<ConfigInitializeSystem>(contexts);
        systems.Add<TimerFeature>(contexts);
        AddBattleStartSystems(systems, contexts);
        contexts.app.SetAfterGameBarrier(std::make_shared<Barrier>());
        systems.Add<StatTreeFeature>(contexts);
        systems.Add<StatsCalculateFeature>(contexts);
    }

    /// To be called when all systems are added.
    void Open()
    {
        // These follow the test's features, so cleanup and destruction still see in the same frame
        // what those features did.
        systems.Add<UnitFeature>(contexts);
        systems.Add<MapFeature>(contexts);
        systems.Add<GameEventSystems>(contexts);
        systems.Add<GameCleanupSystems>(contexts);
        systems.Add<DestroyFeature>(contexts);
        systems.Initialize();
        game.SetGameSavegame(std::make_shared<VanguardsSavegame>());
        game.gameSavegame()->BattleSpeedSavegame.LastAppliedSpeed = 1;
        game.SetCurrentTimeLine(0);
        game.SetCurrentAge(0);
        game.SetCurrentBattle(0);
        game.SetGameMode(GameMode::Normal);
        // Needs the stat node to exist already, hence after Initialize. The base value of 100
        // gives tests a round number to reckon with.
        GetStatNode(game, {StatType::StrongholdHealth})->ReplaceBaseValue(100);
        // One frame, in which the systems take in the state set above.
        Run(0);
    }
    void StartBattle()
    {
        // A battle starts by request: an entity with both flags, which the systems find in the
        // single frame below.
        GameEntity& start = game.CreateEntity();
        start.isStartBattle(true);
        start.isMainGameBattle(true);
        Run(0);
    }
    GameEntity& Spawn(bool isPlayer, host::Vec2 position, UnitStrength strength = {})
    {
        // The unit's configuration comes from the entity with unit proxy 0, which must exist. Both
        // sides thus get the same kind of unit and differ only in isPlayer, position and strength.
        const GameEntity& proxy = *game.GetEntityWithUnitProxy(0);
        return SpawnUnit(contexts, position, *proxy.unitConfig(), strength, isPlayer);
    }
    static host::Vec2 PlaceOf(const GameEntity& unit) { return unit.rigidbody()->position(); }

    GameContext& game = contexts.game;
};
