// How fast entities are: a busy world of 5,000, then single operations. The aims stand in docs/architecture.md.

#include "ecs/contexts.h"
#include "ecs/system.h"
#include "timing.h"

#include <cstdio>
#include <cstdlib>
#include <new>

namespace {

// Counts each call of the replaced `operator new` below, from anywhere in the program, so only the
// difference between two readings says something.
size_t allocations = 0;

// Does next to nothing with its entities, so that the time measured is that of collecting them and
// handing them over. `seen` is static: all instances add to one sum.
class Reacts : public ecs::ReactiveSystem<GameEntity> {
public:
    Reacts(GameContext& game, ecs::Trigger trigger) : ReactiveSystem(game, trigger) {}
    static inline size_t seen = 0;

private:
    void Execute(std::span<GameEntity* const> entities) override { seen += entities.size(); }
};

GameEntity& MakeUnit(GameContext& game, int i)
{
    GameEntity& unit = game.CreateEntity();
    unit.isUnit(true);
    unit.isPlayer(i % 2 == 0);
    unit.AddPosition({float(i), 0});
    unit.AddHp(100);
    unit.AddMaxHp(100);
    unit.AddLevel(i);
    unit.AddCount(1);
    unit.AddIndex(i);
    unit.AddMultiplier(1);
    unit.AddMass(1);
    unit.AddEventName("unit");
    unit.AddDuration(1);
    unit.AddTimer(1);
    unit.AddCooldown(1);
    unit.AddBaseValue(1);
    unit.AddStatValue(1);
    unit.AddKillCount(0);
    unit.isActive(true);
    unit.isVisible(true);
    return unit;
}

// Prints nanoseconds per call, from the fastest of seven rounds. `i` starts again at 0 in each
// round, and with 50 `times` the work runs 350 times in all.
template <class F>
void Measure(const char* name, int times, F&& run)
{
    const double seconds = QuickestOf(7, [&] {
        for (int i = 0; i < times; ++i) run(i);
    });
    std::printf("%-44s %8.1f ns\n", name, seconds * 1e9 / times);
}

} // namespace

// Replaces the allocation of the whole program. Memory comes from `malloc`, so both forms of
// `delete` below must give it back with `free`; the one with a size is there because compilers may
// call either.
void* operator new(size_t size)
{
    ++allocations;
    if (void* memory = std::malloc(size)) return memory;
    throw std::bad_alloc();
}
void operator delete(void* memory) noexcept { std::free(memory); }
void operator delete(void* memory, size_t) noexcept { std::free(memory); }

int main()
{
    Contexts contexts;
    contexts.AddEntityIdEventHandlers();
    GameContext& game = contexts.game;
    ecs::Feature systems;
    systems.Add<Reacts>(game, ecs::Added(GameMatcher::Position()));
    systems.Add<Reacts>(game, ecs::Added(GameMatcher::Hp()));
    systems.Add<Reacts>(game, ecs::Added(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Hp(), GameMatcher::Player())));
    systems.Add<Reacts>(game, ecs::Added(GameMatcher::Unit()));
    systems.Add<Reacts>(game, ecs::Removed(GameMatcher::Hp()));

    std::vector<GameEntity*> units;
    for (int i = 0; i < 5000; ++i) units.push_back(&MakeUnit(game, i));
    // Each tick replaces a fiftieth of the units, moves them all and hurts a third. With t = 7 the
    // units 7, 57, 107 and so on are made anew, 100 of the 5,000.
    const auto tick = [&](int t) {
        for (size_t i = 0; i < units.size(); ++i) {
            if (int(i) % 50 == t % 50) {
                game.Destroy(*units[i]);
                units[i] = &MakeUnit(game, int(i));
            }
            units[i]->ReplacePosition({float(t), float(i)});
            if (int(i) % 3 == t % 3) units[i]->ReplaceHp(units[i]->hp() - 1);
        }
        systems.Execute();
    };
    // After 100 ticks each unit was replaced twice, so containers have had time to grow before
    // allocations are counted.
    for (int t = 0; t < 100; ++t) tick(t);
    // The difference covers all seven rounds, thus 350 ticks, and not only the fastest 50.
    const size_t before = allocations;
    Measure("5,000 units of 20 components, one tick", 50, tick);
    std::printf("%-44s %8zu\n", "allocations in those ticks", allocations - before);

    GameEntity& unit = *units.front();
    int64_t sum = 0; // a local number: writing to memory would take longer than the work that is measured
    Measure("has", 1'000'000, [&](int i) { sum += units[size_t(i) % 200]->hasHp(); });
    Measure("get", 1'000'000, [&](int i) { sum += units[size_t(i) % 200]->level(); });
    Measure("replace that no group mentions", 1'000'000, [&](int i) { unit.ReplaceLevel(i); });
    Measure("replace with a group's event", 1'000'000, [&](int i) { unit.ReplacePosition({float(i), 0}); });
    Measure("create and destroy, 20 components", 100'000, [&](int i) {
        game.Destroy(MakeUnit(game, i));
        if (i % 100 == 0) systems.Execute(); // otherwise they would keep the collected entities
    });
    // A feature of its own, so that `systems` isn't run along with it. MakeUnit sets no Boss, so
    // these systems have nothing collected.
    ecs::Feature idle;
    for (int i = 0; i < 1200; ++i) idle.Add<Reacts>(game, ecs::Added(GameMatcher::Boss()));
    Measure("1,200 systems with nothing to do", 10'000, [&](int) { idle.Execute(); });
    return sum > 0 ? 0 : 1; // otherwise the compiler could leave out the sum
}
