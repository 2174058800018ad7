// What a battle costs: the whole game with two armies on the field, without pictures. The aims stand in
// docs/architecture.md.

#include "battle/flow/battle.h"
#include "battle/field/map.h"
#include "battle/units/units.h"
#include "commands/commands.h"
#include "config/unit_config.h"
#include "config/unit_skills_config.h"
#include "host/world/physics.h"
#include "pilot/headless_game.h"
#include "skills/unit/unit_skills.h"
#include "timing.h"

#include <cstdio>

namespace {

/// Its units can't fall, so that the armies keep their size.
void SpawnArmy(Contexts& contexts, int count, bool isPlayer)
{
    for (int i = 0; i < count; ++i) {
        const UnitConfig& config = *contexts.game.GetEntityWithUnitProxy(i % 3)->unitConfig();
        const float line = float(i % 9 - 4) * 0.3f, column = float(i / 9) * 0.4f;
        const host::Vec2 place{isPlayer ? -2 - column : 2 + column, line};
        SpawnUnit(contexts, place, config, {.Hp = 1e12, .Damage = 1, .MoveOffset = line}, isPlayer);
    }
}

/// Gives each unit three skills, with all kinds among them.
void TeachEverybody(GameContext& game)
{
    const std::vector<UnitSkillConfig>& skills = game.unitSkillsConfig()->UnitSkills;
    size_t next = 0;
    for (GameEntity& unit : game.GetGroup(GameMatcher::Unit()))
        for (int i = 0; i < 3; ++i) GiveUnitSkill(unit, skills[next++ % skills.size()], 0.3);
}

/// With `skills`, these active skills are cast together, and all units have unit skills. The time measured is about as
/// long as they last.
void Fight(int ours, int theirs, const std::vector<std::string>& skills = {})
{
    constexpr int kWarmUp = 300;
    const int measured = skills.empty() ? 1500 : 420;
    HeadlessGame game;
    Contexts& contexts = game.contexts();
    const auto step = [&] { game.Step(host::Physics::kStep); };
    game.RunToHomeScreen();
    TryStartABattle(contexts, GameMode::Normal);
    while (!contexts.game.isActiveBattle()) step();
    for (const bool isPlayer : {true, false}) TryGetBase(contexts.game, isPlayer)->ReplaceHp(1e12);
    SpawnArmy(contexts, ours, true);
    SpawnArmy(contexts, theirs, false);
    if (!skills.empty()) TeachEverybody(contexts.game);
    for (int i = 0; i < kWarmUp; ++i) step();

    std::vector<double> logic, frames;
    for (const std::string& skill : skills) RunSetupCommand(contexts, "cast " + skill + " 10");
    for (int i = 0; i < measured; ++i) {
        step();
        frames.push_back(game.processorSeconds());
        logic.push_back(game.systemSeconds());
    }
    const double frame = Median(frames);
    std::ranges::sort(frames);
    std::printf("%3d against %3d", ours, theirs);
    for (const std::string& skill : skills) std::printf(", %s", skill.c_str());
    std::printf(
        ": systems %.3f ms, whole frame with physics %.3f ms, 99 %% below %.2f, worst %.2f ms, %.0f times faster than "
        "real time\n",
        Median(logic) * 1000, frame * 1000, frames[frames.size() * 99 / 100] * 1000, frames.back() * 1000,
        host::Physics::kStep / frame);
}

} // namespace

/// Active skills can be named, for measuring others than the three slowest.
int main(int argc, char** argv)
{
    if (argc > 1) {
        Fight(100, 100, {argv + 1, argv + argc});
        return 0;
    }
    Fight(10, 10);
    Fight(100, 100);
    Fight(100, 100, {"Clone", "Heal", "Vengeance"});
    Fight(300, 30); // a full road, and all waves of the longest battle
    Fight(300, 30, {"Buff", "Heal", "Vengeance"});
}
