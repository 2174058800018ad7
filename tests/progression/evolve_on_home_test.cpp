#include "analytics/tracking_service.h"
#include "app/feature_names.h"
#include "config/relic_collection_config.h"
#include "savegame/records/savegame.h"
#include "tracking/ab_tests.h"

#include <gtest/gtest.h>

namespace {

class ExperimentFeatures : public testing::Test {
protected:
    ExperimentFeatures()
    {
        contexts_.app.SetSavegame(std::make_shared<Savegame>());
        contexts_.service.SetTrackingService(std::make_shared<TrackingService>());
        contexts_.service.trackingService()->TrackExperimentActivation.Listen(
            [this](Experiment id, int32_t level) { activations_.emplace_back(int32_t(id), level); });
        contexts_.game.SetGameMode(GameMode::Normal);
        contexts_.game.SetCurrentAge(0);
        contexts_.game.SetCurrentTimeLine(0);
    }
    void Start()
    {
        feature_ = std::make_shared<ABTestsFeature>(contexts_);
        feature_->Initialize();
    }
    auto& assignments() { return contexts_.app.savegame()->Data.ExperimentsSavegame.Assignments; }
    GameEntity& AddFeature(const char* name)
    {
        GameEntity& feature = contexts_.game.CreateEntity();
        feature.AddFeature(name);
        return feature;
    }
    void Open(const char* templateId)
    {
        UiEntity& view = contexts_.ui.CreateEntity();
        view.AddPrefabId(templateId);
        view.isOpen(true);
        feature_->Execute();
    }

    Contexts contexts_;
    std::shared_ptr<ABTestsFeature> feature_;
    std::vector<std::pair<int32_t, int32_t>> activations_;
};

TEST_F(ExperimentFeatures, HomeButtonHasABadgeUntilItsPopupOpens)
{
    Start();
    GameEntity& home = *contexts_.game.GetEntityWithFeature(Features::EvolveOnHome);
    GameEntity& evolve = AddFeature(Features::Evolve);
    evolve.isAffordable(true);
    feature_->Execute();
    EXPECT_TRUE(home.isNotification());
    EXPECT_FALSE(home.isDiscovered());

    Open("EvolvePopupUiView");
    EXPECT_FALSE(home.isNotification());
    EXPECT_TRUE(home.isDiscovered());
    EXPECT_EQ(home.baseValue(), 1);
    Open("ShopUiView");
    EXPECT_EQ(home.baseValue(), 1);
    Open("EvolveUiView");
    EXPECT_EQ(home.baseValue(), 0);

    contexts_.game.ReplaceGameMode(GameMode::EventStory);
    home.isDiscovered(false);
    evolve.isAffordable(false);
    evolve.isAffordable(true);
    feature_->Execute();
    EXPECT_TRUE(home.isDiscovered()) << "a story event isn't the player's first age";
    contexts_.game.ReplaceCurrentAge(1);
    feature_->Execute();
    EXPECT_FALSE(home.isNotification());
}

TEST_F(ExperimentFeatures, OpenFeaturesReportTheirExperiment)
{
    assignments() = {{93, 0}};
    GameEntity& relics = AddFeature(Features::Relics);
    relics.isLocked(true);
    Start();
    AddFeature(Features::Race); // not assigned
    feature_->Execute();
    EXPECT_TRUE(activations_.empty());
    relics.isLocked(false);
    feature_->Execute();
    EXPECT_EQ(activations_, (std::vector<std::pair<int32_t, int32_t>>{{93, 0}}));
}

TEST_F(ExperimentFeatures, ExperimentTakesRelicChestsOutOfTheShop)
{
    RelicChestConfig war, candy;
    war.Type = RelicChestType::WarChest;
    candy.Type = RelicChestType::CandyChest;
    GameEntity* packs[2];
    for (const auto& [i, chest] : {std::pair{0, &war}, {1, &candy}}) {
        chest->AvailableInShop = true;
        packs[i] = &contexts_.game.CreateEntity();
        packs[i]->isRelicChestPack(true);
        packs[i]->AddRelicChestData(chest);
    }
    Start();
    EXPECT_TRUE(packs[0]->relicChestData()->AvailableInShop);
    contexts_.game.Destroy(*contexts_.game.GetEntityWithFeature(Features::EvolveOnHome));
    assignments() = {{93, 1}};
    Start(); // again
    EXPECT_FALSE(packs[0]->relicChestData()->AvailableInShop);
    EXPECT_TRUE(packs[1]->relicChestData()->AvailableInShop);
    EXPECT_TRUE(war.AvailableInShop) << "the asset stays as it is";
}

} // namespace
