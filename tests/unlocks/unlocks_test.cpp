// What the player has to reach before parts of the game open.

#include "analytics/tracking_service.h"
#include "support/progress_test.h"

namespace {

TEST_F(ProgressTest, FeaturesKnowWhenTheyOpen)
{
    struct Player {
        int timeline, age, maxBattle, battlesCompleted;
    };
    // Each call sets all four values of progress, so no row of the table depends on the one before
    // it.
    const auto isOpenFor = [&](const GameEntity& feature, const Player& player) {
        ageRecord().TimelineId = player.timeline;
        ageRecord().AgeId = player.age;
        savegame().AgesSavegame.MaxBattleInCurrentTimeline = player.maxBattle;
        savegame().BattleStatisticsSavegame.BattlesCompleted = player.battlesCompleted;
        return Unlocks::ShouldBeUnlocked(feature);
    };
    GameEntity& timeline6 = game().CreateEntity();
    timeline6.AddTimeLineUnlock(6);
    GameEntity& battle5 = game().CreateEntity();
    battle5.AddMaxBattleUnlock(5);
    GameEntity& age5 = game().CreateEntity();
    age5.AddAgeReachedUnlock(0, 5);
    GameEntity& sixBattles = game().CreateEntity();
    sixBattles.AddBattleCountUnlock(6);
    GameEntity& both = game().CreateEntity();
    both.AddTimeLineUnlock(1);
    both.AddBattleCountUnlock(2);
    const GameEntity& always = game().CreateEntity();

    // A player is written as timeline, age, furthest battle, battles completed. Battle, age and
    // count only matter within the first timeline: battle5 is closed at {0, 0, 4, 99}, because 4 <
    // 5 and the 99 battles don't help, but open at {1, 0, 0, 0}. An entity with two conditions
    // needs more than the count: 99 battles in timeline 0 leave it closed.
    const struct {
        const GameEntity& feature;
        Player player;
        bool isOpen;
    } cases[] = {
        {timeline6, {5, 5, 5, 99}, false}, {timeline6, {6, 0, 0, 0}, true},  {battle5, {0, 0, 4, 99}, false},
        {battle5, {0, 0, 5, 0}, true},     {battle5, {1, 0, 0, 0}, true},    {age5, {0, 4, 5, 99}, false},
        {age5, {0, 5, 0, 0}, true},        {age5, {1, 0, 0, 0}, true},       {sixBattles, {0, 5, 5, 5}, false},
        {sixBattles, {0, 0, 0, 6}, true},  {sixBattles, {1, 0, 0, 0}, true}, {both, {0, 0, 0, 99}, false},
        {both, {1, 0, 0, 0}, true},        {always, {0, 0, 0, 0}, true},
    };
    for (size_t i = 0; i < std::size(cases); ++i)
        EXPECT_EQ(isOpenFor(cases[i].feature, cases[i].player), cases[i].isOpen) << "case " << i;
    // Progress counts from 0 and the texts count from 1, so 6 is shown as 7. An entity without the
    // condition gives an empty text.
    EXPECT_EQ(Unlocks::GetTimeLineUnlockText(timeline6), "Timeline 7");
    EXPECT_EQ(Unlocks::GetBattleUnlockText(battle5), "Battle 6");
    EXPECT_EQ(Unlocks::GetBattleUnlockText(timeline6), "");
}

TEST_F(ProgressTest, ShopOpensAfterSixBattlesAndReportsItOnce)
{
    int reports = 0;
    // The listener holds a reference to the local counter.
    contexts().service.trackingService()->TrackShopUnlock.Listen([&] { ++reports; });
    GameEntity& shop = Feature(Features::Shop, false);
    // Added only when it is missing, so the test works whether or not the entity came with a
    // condition.
    if (!shop.hasBattleCountUnlock()) shop.AddBattleCountUnlock(BattleCountUnlocks::Shop);
    // The count goes into the savegame and into the game's own component before the step, so both
    // agree when the systems run.
    const auto battlesCompleted = [&](int count) {
        savegame().BattleStatisticsSavegame.BattlesCompleted = count;
        game().ReplaceBattlesCompletedCount(count);
        Step();
    };
    battlesCompleted(5);
    EXPECT_TRUE(shop.isLocked());
    battlesCompleted(6);
    EXPECT_FALSE(shop.isLocked());
    EXPECT_TRUE(shop.isFirstUnlocked());
    // One more battle after the opening must not report again.
    battlesCompleted(7);
    EXPECT_EQ(reports, 1);
}

TEST_F(ProgressTest, RelicsOpenEarlierForOlderInstallations)
{
    // The border is at 1.57.0. "1.57" without a third number counts as older than that, and a text
    // that is no version counts as a new installation.
    const struct {
        const char* installed;
        int relics, reveal;
    } cases[] = {{"1.56.9", 2, 1}, {"1.57.0", 5, 4}, {"1.57", 2, 1}, {"2.0.0", 5, 4}, {"?", 5, 4}};
    for (const auto& [installed, relics, reveal] : cases) {
        contexts().app.savegame()->Data.InstallSavegame->InstallVersion = installed;
        EXPECT_EQ(MaxBattleUnlocks::GetRelicsUnlock(contexts()), relics) << installed;
        EXPECT_EQ(MaxBattleUnlocks::GetRelicsRevealUnlock(contexts()), reveal) << installed;
    }
}

TEST_F(ProgressTest, LevelsEndAtTheirMaximum)
{
    GameEntity& card = game().CreateEntity();
    card.AddMaxLevel(10);
    // Returns the level that is left after the systems have run, which can be lower than the one
    // asked for: 12 becomes 10.
    const auto raiseTo = [&](int level) {
        card.ReplaceLevel(level);
        Run(0.05f);
        return card.level();
    };
    EXPECT_EQ(raiseTo(9), 9);
    EXPECT_FALSE(card.isMaxed());
    EXPECT_EQ(raiseTo(12), 10);
    EXPECT_TRUE(card.isMaxed());
    // A higher maximum alone doesn't clear the mark. Only the next change of level compares again,
    // and 11 is below 12.
    card.ReplaceMaxLevel(12);
    Step();
    EXPECT_TRUE(card.isMaxed()) << "until the level changes again";
    raiseTo(11);
    EXPECT_FALSE(card.isMaxed());
}

} // namespace
