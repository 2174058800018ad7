// The small systems of the app.

#include "app/countdown.h"
#include "app/deferred.h"
#include "app/device.h"
#include "app/game_mode.h"
#include "app/links.h"
#include "host/device.h"
#include "support/app_test.h"

namespace {

class AppSystemsTest : public AppTest {};

TEST_F(AppSystemsTest, AnEventModeWithoutAnActiveEventEnds)
{
    systems.Add<GameModeFeature>(contexts);
    systems.Initialize();
    EXPECT_TRUE(IsGameMode(contexts.game, GameMode::Normal));

    contexts.game.ReplaceGameMode(GameMode::EventRace);
    // This event entity was never marked active, so one run has to drop the mode back to Normal
    // and leave no event to find.
    contexts.game.gameModeEntity()->AddEventRef(contexts.game.CreateEntity());
    Run(0);
    EXPECT_TRUE(IsGameMode(contexts.game, GameMode::Normal));
    EXPECT_FALSE(TryGetGameModeEventEntity(contexts.game));

    GameEntity& race = contexts.game.CreateEntity();
    race.AddEventName("Race");
    race.isActiveEvent(true);
    contexts.game.ReplaceGameMode(GameMode::EventRace);
    contexts.game.gameModeEntity()->AddEventRef(race);
    Run(0);
    // The lookup takes the mode the caller expects: asking for another event mode gives nothing,
    // even while a race is active.
    EXPECT_EQ(TryGetGameModeEventEntity(contexts.game, GameMode::EventRace), &race);
    EXPECT_FALSE(TryGetGameModeEventEntity(contexts.game, GameMode::EventStory));
}

// Does no work of its own; it exists so that the base class has a system whose processed flag can
// be asked for by type.
struct NamedSystem final : ProcessFlagReactiveSystem<GameEntity, NamedSystem> {
    explicit NamedSystem(Contexts& contexts)
        : ProcessFlagReactiveSystem(contexts.game, ecs::Added(GameMatcher::Price()))
    {}
    void ExecuteLogic(std::span<GameEntity* const>) override {}
};

TEST_F(AppSystemsTest, DeferredComponentsWaitForTheirFeature)
{
    ExpectError("not found in ProcessedSystems");
    GameEntity& entity = contexts.game.CreateEntity();
    AddDeferredComponent(entity, GameComponentsLookup::Price, [](GameEntity& e) { e.AddPrice(5); });
    // A second request for the same component is ignored while the first is waiting, so the price
    // ends up as 5 and not 7.
    AddDeferredComponent(entity, GameComponentsLookup::Price, [](GameEntity& e) { e.AddPrice(7); });
    GameEntity& ended = contexts.game.CreateEntity();
    AddDeferredComponent(ended, GameComponentsLookup::Price, [](GameEntity& e) { e.AddPrice(5); });
    // The system isn't in the list yet, so the answer is false and one error is logged.
    EXPECT_FALSE(IProcessed::IsProcessed<NamedSystem>());
    EXPECT_EQ(Logged("not found in ProcessedSystems.").size(), 1u);

    systems.Add<DeferredComponentsFeature>(contexts);
    systems.Add<NamedSystem>(contexts);
    entity.EditDeferredComponents(); // the feature missed the first change
    entity.ReplaceDeferredComponents(entity.deferredComponents());
    ended.ReplaceDeferredComponents(ended.deferredComponents());
    // Destroying the entity after its change was noted, but before the run, makes the feature meet
    // an entity that is already gone.
    contexts.game.Destroy(ended);
    // The deferred feature was added first, so the price it adds is seen by NamedSystem within the
    // same run.
    Run(0);
    EXPECT_EQ(entity.price(), 5);
    EXPECT_FALSE(entity.hasDeferredComponents());
    EXPECT_TRUE(IProcessed::IsProcessed<NamedSystem>());
    // Nothing gets a new price in this run, so the flag has to fall again; it tells of the latest
    // run only.
    Run(0);
    EXPECT_FALSE(IProcessed::IsProcessed<NamedSystem>());
}

TEST_F(AppSystemsTest, ATimerReportsEachSecondUntilItCompletes)
{
    std::vector<std::string> heard;
    // With 2.5 seconds to go and a step of 1000 milliseconds, reports come at 0, 1 and 2 seconds,
    // and completion at 2.5 without a report of its own. Disposal follows completion.
    Timer timer(DateTimeProvider::UtcNow() + host::TimeSpan::Seconds(2.5), 1000, true);
    timer.OnStarted = [&] { heard.push_back("started"); };
    timer.OnElapsed = [&](host::TimeSpan elapsed) { heard.push_back(std::to_string(elapsed.seconds())); };
    timer.OnCompleted = [&] { heard.push_back("completed"); };
    timer.OnDisposed = [&] { heard.push_back("disposed"); };
    timer.StartTimerAsync();
    Run(5);
    EXPECT_EQ(heard, (std::vector<std::string>{"started", "0", "1", "2", "completed", "disposed"}));

    heard.clear();
    {
        Timer shortLived(DateTimeProvider::UtcNow() + host::TimeSpan::Seconds(60), 1000, true);
        // The callback is set before the start because the first report comes from within
        // StartTimerAsync. That is the one report counted below, since the timer is destroyed
        // before the next run.
        shortLived.OnElapsed = [&](host::TimeSpan) { heard.push_back("elapsed"); };
        shortLived.StartTimerAsync();
    }
    Run(3);
    EXPECT_EQ(heard.size(), 1u) << "a timer ends with its owner";
}

TEST_F(AppSystemsTest, RateOpensTheStorePage)
{
    Rate();
    EXPECT_EQ(host::device().openedUrls, std::vector{links().StorePage});
}

TEST_F(AppSystemsTest, DeferredComponentsComeInTheOrderOfTheirRequests)
{
    systems.Add<DeferredComponentsFeature>(contexts);
    const std::vector<ecs::ComponentId> asked{GameComponentsLookup::Price, GameComponentsLookup::Count,
                                              GameComponentsLookup::Timer};
    std::vector<ecs::ComponentId> added;
    GameEntity& entity = contexts.game.CreateEntity();
    // Each callback only notes its id, so the list shows the order in which the feature calls
    // them. All three requests are served in a single run.
    for (const ecs::ComponentId id : asked)
        AddDeferredComponent(entity, id, [&added, id](GameEntity&) { added.push_back(id); });
    Run(0);
    EXPECT_EQ(added, asked);
}

} // namespace
