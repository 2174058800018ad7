// What a battle costs: the whole game with two armies on the field, without pictures. The aims stand in
// docs/architecture.md.

#include "battle/flow/battle.h"
#include "battle/units/unit_config.h"
#include "battle/units/units.h"
#include "host/world/physics.h"
#include "pilot/headless_game.h"
#include "timing.h"

#include <cstdio>

namespace {

/// Nobody falls, so that the armies stay as large as they are.
void SpawnArmy(Contexts& contexts, int count, bool isPlayer)
{
    for (int i = 0; i < count; ++i) {
        const UnitConfig& config = *contexts.game.GetEntityWithUnitProxy(i % 3)->unitConfig();
        const float line = float(i % 9 - 4) * 0.3f, column = float(i / 9) * 0.4f;
        const host::Vec2 place{isPlayer ? -2 - column : 2 + column, line};
        SpawnUnit(contexts, place, config, {.Hp = 1e12, .Damage = 1, .MoveOffset = line}, isPlayer);
    }
}

void Fight(int units)
{
    constexpr int kWarmUp = 300, kFrames = 1500;
    HeadlessGame game;
    Contexts& contexts = game.contexts();
    const auto step = [&] { game.Step(host::Physics::kStep); };
    game.RunToHomeScreen();
    TryStartABattle(contexts, GameMode::Normal);
    while (!contexts.game.isActiveBattle()) step();
    SpawnArmy(contexts, units / 2, true);
    SpawnArmy(contexts, units / 2, false);
    for (int i = 0; i < kWarmUp; ++i) step();

    std::vector<double> logic, frames;
    for (int i = 0; i < kFrames; ++i) {
        const auto start = std::chrono::steady_clock::now();
        step();
        frames.push_back(secondsSince(start));
        logic.push_back(game.systemSeconds());
    }
    const double frame = median(frames);
    std::printf("%3d units: systems %.3f ms, whole frame with physics %.3f ms, %.0f times faster than real time\n",
                units, median(logic) * 1000, frame * 1000, host::Physics::kStep / frame);
}

} // namespace

int main()
{
    Fight(20);
    Fight(200);
}
