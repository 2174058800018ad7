// Ages, evolving and timelines.

#include "ages/balancing.h"
#include "analytics/tracking_service.h"
#include "config/evolve_config.h"
#include "config/world_config.h"
#include "currency/currencies.h"
#include "host/sound/audio.h"
#include "host/widgets/graphic.h"
#include "host/widgets/image.h"
#include "host/widgets/scroll_view.h"
#include "progression/timelines/timelines.h"
#include "support/progress_test.h"

namespace {

TEST_F(ProgressTest, ANewPlayerStandsAtTheVeryBeginning)
{
    EXPECT_EQ(game().currentTimeLine(), 0);
    EXPECT_EQ(game().currentAge(), 0);
    EXPECT_EQ(game().currentBattle(), 0);
    EXPECT_EQ(game().maxBattle(), 0);
    EXPECT_EQ(game().battlesCompletedCount(), 0);
    EXPECT_TRUE(HasNextAge(game()));
    EXPECT_FALSE(AllMainGameBattlesWon(game()));
}

TEST_F(ProgressTest, TimelinesAndWavesRepeat)
{
    WorldConfig world = *game().worldConfig();
    // Three timelines and four listed waves, all equal in content, so only their addresses can
    // tell which one was chosen.
    world.TimeLines.resize(3, world.TimeLines.front());
    world.Waves.resize(4, world.Waves.front());
    game().ReplaceWorldConfig(&world);
    // Timelines start over after the last one: 7 modulo 3 is 1.
    EXPECT_EQ(&GetTimeLineConfig(game(), 7), &world.TimeLines[1]);
    // Wave 2 comes from a member of its own, while wave 5 comes from the list, at 5 modulo 4,
    // which is 1.
    EXPECT_EQ(&GetWaveConfig(game(), 2), world.Wave3.get());
    EXPECT_EQ(&GetWaveConfig(game(), 5), world.Waves[1].get());
    // Ages don't repeat. An index past the end gives the last age.
    EXPECT_EQ(&GetAgeConfig(game(), 0, 99), world.TimeLines[0].Ages.back().get());
}

TEST_F(ProgressTest, AgeThatNoLongerExistsBecomesTheLastOne)
{
    // Both values lie past the end. The restart brings them down to 5, the index of the last age.
    ageRecord().AgeId = 9;
    ageRecord().MaxBattle = 9;
    Restart();
    EXPECT_EQ(game().currentAge(), 5);
    EXPECT_EQ(game().currentBattle(), 5);
}

TEST(Evolve, HasExactPrices)
{
    EvolveConfig config;
    config.EvolveCosts = {0, 1200, 9600, 80000, 650000, 5200000};
    // The cost belongs to the age the player moves to, so age 0 pays the second entry, 1200, and
    // the leading 0 is never asked for here. Prices are compared after rounding to a multiple of
    // five.
    const auto price = [&](int age, int timeline) { return RoundToNearestFive(config.GetEvolveCost(age, timeline)); };
    const struct {
        int timeline;
        // The same step gets dearer with each timeline: from age 0 it costs 1200 in timeline 0,
        // 1210 in timeline 1 and 1325 in timeline 10.
        std::vector<double> prices;
    } cases[] = {
        {0, {1200, 9600, 80000, 650000, 5200000}}, {1, {1210, 9695, 80800, 656500}}, {10, {1325, 10605, 88370}}};
    for (const auto& [timeline, prices] : cases)
        for (size_t age = 0; age < prices.size(); ++age)
            EXPECT_EQ(price(int(age), timeline), prices[age]) << "timeline " << timeline << ", age " << age;
    EXPECT_GT(price(4, 700), 2147483647.0) << "in late timelines it exceeds 32 bits";

    // Only 0, 1200 and 9600 are left. Ages 2 and 4 would need the fourth and sixth entry and get
    // the last one instead.
    config.EvolveCosts.resize(3);
    EXPECT_EQ(price(2, 0), 9600) << "the last price is repeated";
    EXPECT_EQ(price(4, 0), 9600);
}

TEST_F(ProgressTest, EvolvingIsFreeAfterWinningTheAgesBattle)
{
    GameEntity& evolve = *game().GetEntityWithFeature(Features::Evolve);
    EXPECT_EQ(evolve.price(), game().evolveConfig()->EvolveCosts[1]);
    EXPECT_EQ(evolve.currencySink(), "evolution");
    EXPECT_EQ(evolve.currencyType(), CurrencyType::Coins);

    // Battle 1 lies beyond age 0, which makes the evolution free. The session is switched on and
    // off with a step after each, so that the systems see a battle end.
    game().ReplaceMaxBattle(1);
    game().isBattleSession(true);
    Step();
    game().isBattleSession(false);
    Step();
    // Free means that there is no price at all, not a price of 0, so code that reads price() has
    // to ask hasPrice() first.
    EXPECT_FALSE(evolve.hasPrice());
    EXPECT_TRUE(evolve.isAffordable());

    GoTo(5, 5);
    EXPECT_TRUE(evolve.isMaxed());
    EXPECT_FALSE(evolve.hasPrice());
    // A claim in the last age is ignored and doesn't move the player past the end.
    evolve.isClaim(true);
    Step();
    EXPECT_EQ(game().currentAge(), 5) << "there is no next age";
}

TEST_F(ProgressTest, UpgradeTabOpensAFreeEvolutionAfterARestart)
{
    SetBattlesCompleted(3);
    GoTo(0, 1);
    // No battle ends after this restart, so the free evolution has to be recognised from the
    // stored progress alone.
    Restart();
    Run(1.5f);
    ASSERT_EQ(game().maxBattle(), 1);
    OpenUpgradeTab(ui());
    EXPECT_EQ(ui().upgradeTabType(), UpgradeTabType::Evolution);

    // The evolution tab is preferred only while there is a next age to go to.
    game().ReplaceCurrentAge(5);
    Step();
    OpenUpgradeTab(ui());
    EXPECT_EQ(ui().upgradeTabType(), UpgradeTabType::Upgrades) << "the last age has no next one";
}

TEST_F(ProgressTest, EvolvingResetsCoinsUnitsAndBattles)
{
    GameEntity& evolve = *game().GetEntityWithFeature(Features::Evolve);
    // The 300 coins beyond the price show that the balance is wiped and not just reduced by the
    // price.
    AddAmountOwned(game(), CurrencyType::Coins, evolve.price() + 300, "");
    ageRecord().UpgradeSavegame.UnlockedUnits = {0, 1};
    ageRecord().BattlesPlayedInPlayerAge = 4;
    game().ReplaceMaxBattleInTimeline(2);
    Feature(Features::BluePotionEvolveReward);
    Step();
    // Worked out before the purchase, as the reward is added to whatever the player owns.
    const double potions =
        GetCurrencyAmountOwned(game(), CurrencyType::SkillPotions) + game().evolveConfig()->SkillPotionsOnEvolve;

    evolve.isTryBuy(true);
    Run(0.05f);
    // Used right after the purchase and again after a restart, so the live state and the stored
    // one must agree. It asks for the evolve entity anew because the reference above belongs to
    // the game before the restart.
    const auto check = [&] {
        EXPECT_EQ(game().currentAge(), 1);
        EXPECT_EQ(game().currentTimeLine(), 0);
        EXPECT_EQ(game().currentBattle(), 0);
        // Evolving resets the current battle, but the best battle of the timeline is kept.
        EXPECT_EQ(game().maxBattleInTimeline(), 2);
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 0);
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::SkillPotions), potions);
        EXPECT_TRUE(ageRecord().UpgradeSavegame.UnlockedUnits.size() < 2);
        EXPECT_EQ(ageRecord().BattlesPlayedInPlayerAge, 0);
        EXPECT_EQ(game().GetEntityWithFeature(Features::Evolve)->price(), game().evolveConfig()->EvolveCosts[2]);
    };
    check();
    EXPECT_TRUE(IsOpen("EvolveMapUiView"));
    Restart();
    check();
}

TEST_F(ProgressTest, OnlyAFreeEvolutionIsReportedAsFree)
{
    std::vector<bool> reports;
    contexts().service.trackingService()->TrackReadyToEvolve.Listen(
        [&](int32_t, int32_t, bool isFree) { reports.push_back(isFree); });
    GameEntity& evolve = *game().GetEntityWithFeature(Features::Evolve);
    // Enough for the first price of 1200. Becoming affordable gives the first report and the
    // purchase below the second.
    AddAmountOwned(game(), CurrencyType::Coins, 1500, "");
    Run(0.05f);
    evolve.isTryBuy(true);
    Run(0.05f);
    EXPECT_EQ(reports, std::vector({false, false})) << "when it could be paid, and when it was";

    // Battle 2 lies beyond age 1, so this evolution is free. It is reported once when it becomes
    // possible and once when it is claimed.
    GoTo(1, 2);
    evolve.isClaim(true);
    Step();
    EXPECT_EQ(reports, std::vector({false, false, true, true}));
}

TEST_F(ProgressTest, EvolveMapIsOpaqueFromItsFirstFrame)
{
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    // Stops in the very frame in which the map opens. A fixed waiting time could let a fade-in
    // finish unseen.
    ASSERT_TRUE(RunUntil(10, [&] { return IsOpen("EvolveMapUiView"); }));
    EXPECT_EQ(Object("EvolveMapUiView").get<host::CanvasGroup>()->alpha, 1);
}

TEST_F(ProgressTest, EvolveMapShowsTheOldAgeBeforeItMoves)
{
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    ASSERT_TRUE(RunUntil(10, [&] { return IsOpen("EvolveMapUiView"); }));
    const host::ScrollView& road = *Object("EvolveMapUiView/ScrollRect").get<host::ScrollView>();
    // The road stands still for at least 1.4 seconds after the opening and has begun to scroll by
    // 1.7, which leaves time to see the old age.
    Run(1.4f);
    EXPECT_EQ(road.normalizedPosition().x, 0);
    Run(0.3f);
    EXPECT_GT(road.normalizedPosition().x, 0);
}

TEST_F(ProgressTest, EvolveMapStaysCenteredInAWiderWindow)
{
    GoTo(5, 0);
    Do("open EvolveMapUiView");
    Run(0.5f);
    // The window changes while the map is open, so the layout has to follow and not just be right
    // when it is built.
    engine().SetScreenSize(1440, 1920);
    Run(0.5f);
    const auto middle = [&](const char* name) { return Object(name).worldRect().center().x; };
    EXPECT_NEAR(middle("EvolveMapUiView/NameText"), middle("EvolveMapUiView"), 1);
}

TEST_F(ProgressTest, TheNoBattleResetRuneKeepsTheBattles)
{
    ApplyRune(RuneType::NoBattleReset);
    GoTo(0, 4);
    game().GetEntityWithFeature(Features::Evolve)->isClaim(true);
    Step();
    EXPECT_EQ(game().currentAge(), 1);
    // Without the rune this would be 0 after evolving.
    EXPECT_EQ(game().currentBattle(), 4);
    EXPECT_EQ(ageRecord().MaxBattle, 4);
    // Battle 4 also lies beyond the new age 1, so the next evolution is free straight away.
    EXPECT_FALSE(game().GetEntityWithFeature(Features::Evolve)->hasPrice());
}

TEST_F(ProgressTest, TheLastBattleOpensTheNextTimeline)
{
    Feature(Features::BluePotionEvolveReward);
    GoTo(5, 5);
    GameEntity& timeline = *game().currentTimeLineEntity();
    // The end of the last battle is set by hand: the entity is marked for this session, the record
    // for the savegame.
    game().currentBattleEntity()->isMaxed(true);
    ageRecord().AllBattlesWon = true;
    Step();
    EXPECT_TRUE(timeline.isComplete());
    EXPECT_TRUE(timeline.isAffordable());
    EXPECT_TRUE(AllMainGameBattlesWon(game()));
    const double gift = game().evolveConfig()->SkillPotionsOnEvolve;
    // In the last age only the step to the next timeline is left, which is worth one gift.
    EXPECT_EQ(GetTimelineBluePotionAmount(game()), gift);

    AddAmountOwned(game(), CurrencyType::Coins, 77, "");
    const double runePotions = GetCurrencyAmountOwned(game(), CurrencyType::RunePotions);
    const double skillPotions = GetCurrencyAmountOwned(game(), CurrencyType::SkillPotions);
    timeline.isClaim(true);
    Run(0.05f);
    EXPECT_FALSE(timeline.isComplete());
    EXPECT_TRUE(IsOpen("TimeLineAnimationUiView"));
    // As with evolving, the same checks hold before and after a restart. The 77 coins must be
    // gone, while potions are added to what was there.
    const auto check = [&] {
        EXPECT_EQ(game().currentTimeLine(), 1);
        EXPECT_EQ(game().currentAge(), 0);
        EXPECT_EQ(game().currentBattle(), 0);
        EXPECT_EQ(game().maxBattleInTimeline(), 0);
        EXPECT_FALSE(AllMainGameBattlesWon(game()));
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Coins), 0);
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::RunePotions), runePotions + 1);
        EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::SkillPotions), skillPotions + gift);
    };
    check();
    Restart();
    check();
    Run(8);
    EXPECT_FALSE(IsOpen("TimeLineAnimationUiView"));
}

TEST_F(ProgressTest, TheJourneyToANewTimelineIsHeard)
{
    Run(1); // until the music has begun
    // Throws away the sounds of the start, so that the list below holds only those of the journey.
    host::Audio::current().TakeStarted();
    game().currentTimeLineEntity()->isClaim(true);
    Run(1);
    EXPECT_EQ(host::Audio::current().TakeStarted(), std::deque<std::string>{"evolve"});
}

TEST_F(ProgressTest, TheJourneyBeginsInTheFormerTimelineAndEndsInTheNewOne)
{
    WorldConfig world = *game().worldConfig();
    world.TimeLines.resize(2);
    world.TimeLines[1] = world.TimeLines[0];
    // Both timelines hold the same ages, but in opposite order. The sprite of the stronghold
    // therefore tells which timeline is shown: clay is the first age of the old one and spark that
    // of the new one.
    std::ranges::reverse(world.TimeLines[1].Ages);
    game().ReplaceWorldConfig(&world);
    game().currentTimeLineEntity()->isClaim(true);
    Run(1);
    const host::Image& nearest = *Object("Strongholds/Front").get<host::Image>();
    EXPECT_EQ(nearest.sprite, host::Sprite::Find("world/bases/clay-intact/player/front"));
    // One second in, the old timeline was still shown. By 3.5 seconds the same image must have
    // changed its sprite.
    Run(2.5f);
    EXPECT_EQ(nearest.sprite, host::Sprite::Find("world/bases/spark-intact/player/front"));
}

TEST_F(ProgressTest, TheRestOfATimelineCanBeSkipped)
{
    Feature(Features::BluePotionEvolveReward);
    GoTo(2, 2);
    EXPECT_FALSE(game().isTimeLineSkipPossible());
    ApplyRune(RuneType::TimelineSkip);
    Step();
    EXPECT_TRUE(game().isTimeLineSkipPossible());
    // From age 2 there are three more ages to reach, 3, 4 and 5, and then the next timeline: four
    // steps, each worth one gift.
    EXPECT_EQ(GetTimelineBluePotionAmount(game()), 4 * game().evolveConfig()->SkillPotionsOnEvolve);

    // Imitates a won battle of the main game by its flags alone. Destroying the session ends the
    // battle, and isBattleWon is taken back at the end so that the next call counts as a new win.
    const auto winABattle = [&] {
        game().isBattleSession(true);
        game().battleSessionEntity()->isMainGameBattle(true);
        game().isBattleWon(true);
        game().battleWonEntity()->isMainGameBattle(true);
        game().battleSessionEntity()->isDestroyed(true);
        Run(0.05f);
        game().isBattleWon(false);
    };
    winABattle();
    EXPECT_TRUE(IsOpen("TimeLineSkipUiView"));
    Run(0.5f);
    EXPECT_FALSE(RectOnScreen(Object("SkipButton")).Overlaps(RectOnScreen(Object("StartMatchButton"))));
    // Removed by hand, so that the check after the second win can only find a view that was opened
    // anew.
    TryDestroyUniqueView(contexts().ui, "TimeLineSkipUiView");
    game().currentTimeLineEntity()->isDisabled(true); // "Stay"
    winABattle();
    EXPECT_FALSE(IsOpen("TimeLineSkipUiView"));

    game().currentTimeLineEntity()->isSkip(true);
    Step();
    EXPECT_EQ(game().currentTimeLine(), 1);
    // The wish to stay belongs to the timeline in which it was made, and the offer can come again
    // in the new one.
    EXPECT_FALSE(game().currentTimeLineEntity()->isDisabled());

    // A skip needs the rune and a battle that has kept up with the age. Age 2 with battle 2 was
    // enough, age 3 with battle 2 is not.
    GoTo(3, 2);
    EXPECT_FALSE(game().isTimeLineSkipPossible()) << "the battle is behind the age";
}

} // namespace
