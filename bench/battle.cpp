// What a battle costs: the whole game with two armies on the field, without pictures. The aims stand in
// docs/architecture.md.

#include "battle/battle.h"
#include "battle/unit_config.h"
#include "battle/units.h"
#include "game/scene_root.h"
#include "host/world/physics.h"
#include "ui/navigation.h"

#include <chrono>
#include <cmath>
#include <cstdio>

namespace {

double secondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The game with a watch on its systems.
class TimedGame final : public host::Game {
public:
    Contexts& contexts() { return root_.contexts(); }
    double frameSeconds() const { return frameSeconds_; }

    void Start() override { root_.Start(); }
    void Frame() override
    {
        const auto start = std::chrono::steady_clock::now();
        root_.Frame();
        frameSeconds_ = secondsSince(start);
    }
    void Pause(bool paused) override { root_.Pause(paused); }
    void Quit() override { root_.Quit(); }

private:
    SceneRoot root_;
    double frameSeconds_ = 0;
};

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
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "vanguards-bench-battle";
    std::filesystem::remove_all(folder);
    host::Engine engine({.headless = true, .assets = {}, .data = folder, .seed = 1, .language = "en"});
    TimedGame game;
    engine.Start(game);
    Contexts& contexts = game.contexts();
    const auto step = [&] { engine.StepFrame(host::Physics::kStep); };
    while (!IsMainScreenTypeOpen(contexts.ui, MainScreenType::Home)) step();
    TryStartABattle(contexts, GameMode::Normal);
    while (!contexts.game.isActiveBattle()) step();
    SpawnArmy(contexts, units / 2, true);
    SpawnArmy(contexts, units / 2, false);
    for (int i = 0; i < kWarmUp; ++i) step();

    // The median: other programs disturb single frames only.
    std::vector<double> logic, frames;
    for (int i = 0; i < kFrames; ++i) {
        const auto start = std::chrono::steady_clock::now();
        step();
        frames.push_back(secondsSince(start));
        logic.push_back(game.frameSeconds());
    }
    for (std::vector<double>* times : {&logic, &frames}) std::ranges::nth_element(*times, times->begin() + kFrames / 2);
    const double frame = frames[kFrames / 2];
    std::printf("%3d units: systems %.3f ms, whole frame with physics %.3f ms, %.0f times faster than real time\n",
                units, logic[kFrames / 2] * 1000, frame * 1000, host::Physics::kStep / frame);
    engine.Quit();
}

} // namespace

int main()
{
    Fight(20);
    Fight(200);
}
