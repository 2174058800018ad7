/*
 * Drives the evolve feature of the home screen by hand through the life of its badge, which
 * appears when evolving becomes affordable, goes when the popup opens, and stays away in a story
 * event and in a later age.
 */
#include "progression/evolve/evolve_on_home.h"

#include "app/feature_names.h"
#include "ecs/contexts.h"

#include <gtest/gtest.h>

namespace {

TEST(EvolveOnHome, HasABadgeUntilItsPopupOpens)
{
    Contexts contexts;
    GameContext& game = contexts.game;
    game.SetGameMode(GameMode::Normal);
    game.SetCurrentAge(0);
    game.SetCurrentTimeLine(0);
    EvolveOnHomeV2Feature feature(contexts);
    feature.Initialize();
    const auto open = [&](const char* templateId) {
        UiEntity& view = contexts.ui.CreateEntity();
        view.AddPrefabId(templateId);
        view.isOpen(true);
        feature.Execute();
    };

    GameEntity& home = *game.GetEntityWithFeature(Features::EvolveOnHome);
    GameEntity& evolve = game.CreateEntity();
    evolve.AddFeature(Features::Evolve);
    evolve.isAffordable(true);
    feature.Execute();
    EXPECT_TRUE(home.isNotification());
    EXPECT_FALSE(home.isDiscovered());

    open("EvolvePopupUiView");
    EXPECT_FALSE(home.isNotification());
    EXPECT_TRUE(home.isDiscovered());
    // The value is 1 once the popup has been seen, outlasts the shop and falls to 0 with the
    // evolve page.
    EXPECT_EQ(home.baseValue(), 1);
    open("ShopUiView");
    EXPECT_EQ(home.baseValue(), 1);
    open("EvolveUiView");
    EXPECT_EQ(home.baseValue(), 0);

    game.ReplaceGameMode(GameMode::EventStory);
    home.isDiscovered(false);
    // The flag is still true from above, so it is lowered first to make it change to affordable
    // again.
    evolve.isAffordable(false);
    evolve.isAffordable(true);
    feature.Execute();
    EXPECT_TRUE(home.isDiscovered()) << "a story event isn't the player's first age";
    game.ReplaceCurrentAge(1);
    feature.Execute();
    EXPECT_FALSE(home.isNotification());
}

} // namespace
