/*
 * Tests how experiment assignments in the savegame are changed by requests, reported to the
 * tracking service and applied to the shop. Each test fills its own Contexts and calls Execute or
 * Initialize by hand, without an engine, so it decides what happens between two frames. Where
 * reports matter, a listener on the tracking service collects them in local variables.
 */
#include "tracking/ab_tests.h"

#include "analytics/experiments.h"
#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "config/relic_collection_config.h"
#include "savegame/records/savegame.h"

#include <gtest/gtest.h>

namespace {

TEST(ABTests, AssignmentsChangeOnRequest)
{
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    // A reference into the savegame, so the check after Execute sees what the feature has stored
    // there.
    auto& assignments = contexts.app.savegame()->Data.ExperimentsSavegame.Assignments;
    // Maps an experiment's number to its variant. Variant 0 is assigned but not active, as the
    // checks below show: 91 yields 0 and is inactive, 96 has 1 and is active. Without an entry the
    // variant is nullopt, not 0.
    assignments = {{91, 0}, {96, 1}};
    EXPECT_TRUE(IsExperimentActive(contexts.app, Experiment::EvolveOnHomeV2));
    EXPECT_FALSE(IsExperimentActive(contexts.app, Experiment::ShopIconReplacer));
    EXPECT_EQ(TryGetExperimentVariant(contexts.app, Experiment::ShopIconReplacer), 0);
    EXPECT_EQ(TryGetExperimentVariant(contexts.app, Experiment::NoRelicGemChests), std::nullopt);

    ABTestsFeature feature(contexts);
    // A request with -1 removes an assignment. From {91: 0, 96: 1}, the first request adds 93 with
    // 1, the second removes 96, and the third finds no 85 and changes nothing. That leaves {91: 0,
    // 93: 1}.
    contexts.app.CreateEntity().AddExperimentAssignment(93, 1);
    contexts.app.CreateEntity().AddExperimentAssignment(96, -1);
    contexts.app.CreateEntity().AddExperimentAssignment(85, -1); // wasn't assigned
    feature.Execute();
    EXPECT_EQ(assignments, (host::OrderedMap<int32_t, int32_t>{{91, 0}, {93, 1}}));
    EXPECT_TRUE(contexts.app.isSavegameWrite());
    // The requests are only marked as destroyed. No system here removes them, so the group still
    // holds them for this check.
    for (const AppEntity& request : contexts.app.GetGroup(AppMatcher::ExperimentAssignment()))
        EXPECT_TRUE(request.isDestroyed());
}

TEST(ABTests, AreReportedWhenAnalyticsIsReady)
{
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    contexts.app.savegame()->Data.ExperimentsSavegame.Assignments = {{94, 1}};
    contexts.service.SetTrackingService(std::make_shared<TrackingService>());
    // Sums the assignments over all calls, so a repeated report would count again.
    int reports = 0;
    contexts.service.trackingService()->TrackExperimentAssignments.Listen(
        [&](const auto& assignments) { reports += int(assignments.size()); });
    ecs::Feature feature;
    feature.Add<TrackActiveExperimentsSystem>(contexts);
    feature.Execute();
    // The flag is set between the first and the second frame. The third frame has nothing new to
    // tell, so the total stays at the one assignment.
    contexts.app.isCloudProviderInit(true);
    feature.Execute();
    feature.Execute();
    EXPECT_EQ(reports, 1);
}

TEST(ABTests, OpenFeaturesReportTheirExperiment)
{
    Contexts contexts;
    contexts.app.SetSavegame(std::make_shared<Savegame>());
    contexts.app.savegame()->Data.ExperimentsSavegame.Assignments = {{93, 0}};
    contexts.service.SetTrackingService(std::make_shared<TrackingService>());
    std::vector<std::pair<int32_t, int32_t>> activations;
    contexts.service.trackingService()->TrackExperimentActivation.Listen(
        [&](Experiment id, int32_t level) { activations.emplace_back(int32_t(id), level); });
    ABTestsFeature feature(contexts);
    // Runs before the entities exist: features that appear or unlock later must be noticed by
    // Execute.
    feature.Initialize();

    GameEntity& relics = contexts.game.CreateEntity();
    relics.AddFeature(Features::Relics);
    relics.isLocked(true);
    // This one isn't locked, yet it yields no activation, because the savegame has no assignment
    // for its experiment.
    contexts.game.CreateEntity().AddFeature(Features::Race); // not assigned
    feature.Execute();
    EXPECT_TRUE(activations.empty());
    // Unlocking is what activates the experiment. Variant 0 is reported too, although it changes
    // nothing for the player.
    relics.isLocked(false);
    feature.Execute();
    EXPECT_EQ(activations, (std::vector<std::pair<int32_t, int32_t>>{{93, 0}}));
}

TEST(ABTests, AnExperimentTakesRelicChestsOutOfTheShop)
{
    for (const bool isJoined : {false, true}) {
        Contexts contexts;
        contexts.app.SetSavegame(std::make_shared<Savegame>());
        if (isJoined) contexts.app.savegame()->Data.ExperimentsSavegame.Assignments = {{93, 1}};
        RelicChestConfig war, candy;
        war.Type = RelicChestType::WarChest;
        candy.Type = RelicChestType::CandyChest;
        GameEntity* packs[2];
        // Pairs each configuration with its index: 0 is the war chest, 1 the candy chest.
        for (const auto& [i, chest] : {std::pair{0, &war}, {1, &candy}}) {
            chest->AvailableInShop = true;
            packs[i] = &contexts.game.CreateEntity();
            packs[i]->isRelicChestPack(true);
            packs[i]->AddRelicChestData(chest);
        }
        ABTestsFeature feature(contexts);
        // The shop is changed during Initialize, so the packs must have been created before it.
        feature.Initialize();
        // Only variant 1 takes the war chest out, and the candy chest stays in both rounds. As the
        // pack then says false while war still says true, the pack must point to a configuration
        // of its own by now.
        EXPECT_EQ(packs[0]->relicChestData()->AvailableInShop, !isJoined);
        EXPECT_TRUE(packs[1]->relicChestData()->AvailableInShop);
        EXPECT_TRUE(war.AvailableInShop) << "the asset stays as it is";
    }
}

} // namespace
