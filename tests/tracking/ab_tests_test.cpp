#include "tracking/ab_tests.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

namespace {

TEST(ABTests, AssignmentsChangeOnRequest)
{
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    auto& assignments = contexts.app.savegame()->Data.ExperimentsSavegame.Assignments;
    assignments = {{91, 0}, {96, 1}};
    EXPECT_TRUE(IsExperimentActive(contexts.app, Experiment::EvolveOnHomeV2));
    EXPECT_FALSE(IsExperimentActive(contexts.app, Experiment::ShopIconReplacer));
    EXPECT_EQ(TryGetExperimentVariant(contexts.app, Experiment::ShopIconReplacer), 0);
    EXPECT_EQ(TryGetExperimentVariant(contexts.app, Experiment::NoRelicGemChests), std::nullopt);

    ABTestsFeature feature(contexts);
    contexts.app.CreateEntity().AddExperimentAssignment(93, 1);
    contexts.app.CreateEntity().AddExperimentAssignment(96, -1);
    contexts.app.CreateEntity().AddExperimentAssignment(85, -1); // wasn't assigned
    feature.Execute();
    EXPECT_EQ(assignments, (host::OrderedMap<int32_t, int32_t>{{91, 0}, {93, 1}}));
    EXPECT_TRUE(contexts.app.isSavegameWrite());
    for (const AppEntity& request : contexts.app.GetGroup(AppMatcher::ExperimentAssignment()))
        EXPECT_TRUE(request.isDestroyed());
}

TEST(ABTests, AreReportedWhenAnalyticsIsReady)
{
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    contexts.app.savegame()->Data.ExperimentsSavegame.Assignments = {{94, 1}};
    contexts.service.SetTrackingService(std::make_shared<TrackingService>());
    int reports = 0;
    contexts.service.trackingService()->TrackExperimentAssignments.Listen(
        [&](const auto& assignments) { reports += int(assignments.size()); });
    ecs::Feature feature;
    feature.Add<TrackActiveExperimentsSystem>(contexts);
    feature.Execute();
    contexts.app.isCloudProviderInit(true);
    feature.Execute();
    feature.Execute();
    EXPECT_EQ(reports, 1);
}

} // namespace
