// A battle from its first piece of food to its last coin.

#include "ages/ages.h"
#include "ages/balancing.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "battle/earnings/earnings.h"
#include "battle/field/waves.h"
#include "battle/flow/battle_speed.h"
#include "config/age_config.h"
#include "config/battle_config.h"
#include "config/unit_config.h"
#include "config/world_config.h"
#include "currency/currencies.h"
#include "host/language/texts.h"
#include "host/outside/outside.h"
#include "host/widgets/text.h"
#include "stats/stat_tree.h"
#include "support/running_game.h"

namespace {

// The tests drive a running game by setting components on its entities; the game reacts only in
// the next Step or Run, so a check placed before that still sees the old state.
class BattleFlow : public RunningGame {
protected:
    // The lookup is dereferenced at once, so the unit must have a spawn proxy. Tests that need
    // unit 1 or 2 claim its unit proxy and step before the battle starts.
    GameEntity& Offer(int32_t unit) { return *game().GetEntityWithUnitSpawnProxy(unit); }
    // Units marked dead are left out because their entities can still be in the group when the
    // count is taken. The cast makes the result comparable with the unsigned literals in the
    // tests.
    size_t UnitsOf(const ecs::Matcher& side)
    {
        return size_t(game().GetGroup(ecs::AllOf(GameMatcher::Unit(), side).NoneOf(GameMatcher::Dead())).size());
    }
    double coins() { return GetCurrencyAmountOwned(game(), CurrencyType::Coins); }
    /// From the third battle on, a panel offers them.
    void WinCoins()
    {
        // Two completed battles make the one started next the third.
        SetBattlesCompleted(2);
        StartBattle();
        FindBattleCache(game(), CurrencyType::Coins)->ReplaceCurrencyCache(100);
        // The argument tells which side's stronghold falls: true loses the battle, false wins it.
        // The coins must be in the cache before this ends the fight.
        Fell(false);
    }
};

TEST_F(BattleFlow, FoodGrowsWithTheStatAndTheSpeed)
{
    StartBattle();
    EXPECT_EQ(game().food(), 0);
    // The stat is pieces per second at normal speed, so its inverse is the seconds per piece, and
    // a faster battle shortens that. At 0.18 and normal speed a piece takes 1 / 0.18, about 5.56
    // seconds.
    const double period = 1 / GetStatValue(game(), {StatType::FoodProduction}) / GetBattleSpeed(game());
    // This pins the period to fixed inputs. Otherwise a wrong stat or starting speed would go into
    // both the expectation and the game and stay unnoticed.
    EXPECT_NEAR(period, 1 / 0.18 / game().battleSpeedConfig()->SpeedMultipliers[1], 1e-6);
    // The first run ends 0.1 s before the piece is due and the second 0.1 s after it, which pins
    // its arrival to a window of 0.2 s.
    Run(float(period) - 0.1f);
    EXPECT_EQ(game().food(), 0);
    Run(0.2f);
    EXPECT_EQ(game().food(), 1);
    Run(float(period));
    EXPECT_EQ(game().food(), 2);

    Fell(true);
    // This stays just below the 3 seconds that the session's timer gets after a defeat.
    Run(2.9f); // the battle is over, but not yet left
    EXPECT_EQ(game().food(), 2);
}

TEST_F(BattleFlow, UnitsAreBoughtInTheOrderOfTheTaps)
{
    // The claim needs its own step before the battle, so that unit 1 is among the offers when the
    // fight starts.
    game().GetEntityWithUnitProxy(1)->isClaim(true);
    Step();
    StartBattle();
    // The food pays for exactly one unit 1 and is also enough for unit 0. Either tap could be paid
    // alone, so only their order decides which one succeeds.
    const int32_t cost = Offer(1).foodCost();
    game().ReplaceFood(cost);
    Step();
    EXPECT_TRUE(Offer(0).isEnoughFood() && Offer(1).isEnoughFood());

    // Unit 1 is tapped first although its index is higher. If purchases went by index, unit 0
    // would be bought and the check of unitIdx below would fail.
    Offer(1).isTrySpawn(true);
    Offer(0).isTrySpawn(true);
    Step();
    EXPECT_EQ(game().food(), 0);
    ASSERT_EQ(UnitsOf(GameMatcher::Player()), 1u);
    const GameEntity& unit = *game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Player())).begin();
    EXPECT_EQ(unit.unitIdx(), 1);
    EXPECT_FALSE(Offer(0).isEnoughFood() || Offer(1).isEnoughFood());
    Step();
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 1u) << "a purchase that couldn't be paid isn't tried again";
}

TEST_F(BattleFlow, FullRoadTakesANewUnitWhenOneDies)
{
    game().GetEntityWithUnitProxy(1)->isClaim(true);
    Step();
    StartBattle();
    // The road holds 300 units, so 299 leave a single place for the two purchases that follow. The
    // food covers both, which makes room the only limit.
    Do("units player 0 299");
    game().ReplaceFood(1000);
    Step();
    Offer(0).isTrySpawn(true);
    Offer(1).isTrySpawn(true);
    Step();
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 300u) << "even if two buttons are tapped at once";
    // Only the first tap is charged; the purchase that found no place costs nothing.
    EXPECT_EQ(game().food(), 1000 - Offer(0).foodCost());

    game().autoBattleEntity()->isActive(true);
    Run(0.1f);
    // The amount is read with the road full and auto battle waiting. As production can only raise
    // it, a lower value later proves that a unit was paid for.
    const int32_t food = game().food();
    // There is plenty of food here, yet the flag is off: isEnoughFood also demands a free place on
    // the road.
    EXPECT_FALSE(Offer(0).isEnoughFood() || Offer(1).isEnoughFood());
    game().GetGroup(GameMatcher::UnitIdx()).entities().front()->isDead(true);
    EXPECT_TRUE(RunUntil(2, [&] { return game().food() < food; })) << "before the next piece of food comes";
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 300u);
}

TEST_F(BattleFlow, AFullRoadDoesNotLookLikeALackOfFood)
{
    StartBattle();
    const host::Object& button = Object("UnitBuyUiView");
    // The colour is read anew at each call, so the same lambda serves before and after the food
    // arrives.
    const auto costColor = [&] { return button.FindChild("CostLabel")->get<host::Text>()->color; };
    EXPECT_NE(costColor(), host::kWhite);
    Do("units player 0 300");
    game().ReplaceFood(1000);
    // The pop is still under way after 0.1 s. The longer run below lets it finish, so that a later
    // scale above 1 can only come from a new one.
    Run(0.1f);
    EXPECT_GT(button.scale().x, 1) << "the button pops";
    Run(0.4f);
    EXPECT_EQ(costColor(), host::kWhite);
    Do("arm Medusa 1");
    game().GetGroup(GameMatcher::UnitIdx()).entities().front()->isPetrified(true); // a statue takes no place
    // Each frame is checked, since a pop is short and could be missed between two samples. A place
    // that becomes free must not be shown as if food had just arrived.
    for (int i = 0; i < 12; ++i) {
        Step();
        EXPECT_EQ(button.scale().x, 1);
    }
    EXPECT_TRUE(Offer(0).isEnoughFood());
    Tap("UnitBuyUiView");
    Run(0.1f);
    EXPECT_GT(button.scale().x, 1) << "a unit was bought";
}

TEST_F(BattleFlow, AutoBattleBuysWithoutAFlashOfTheButton)
{
    StartBattle();
    // With the timer paused no wave comes during the 40 seconds, so the fight can't end early.
    game().GetEntityWithFeature(Features::Waves)->isPausedTimer(true);
    game().autoBattleEntity()->isActive(true);
    // The colour is taken while there is no food. The condition below is tested throughout the run
    // and is expected never to hold, so a single frame in another colour fails the test.
    const host::Color grey = Object("UnitBuyUiView/CostLabel").get<host::Text>()->color;
    ASSERT_FALSE(RunUntil(40, [&] {
        return IsVisible("UnitBuyUiView/TutorialIndicator") ||
               Object("UnitBuyUiView/CostLabel").get<host::Text>()->color != grey;
    }));
    // Without a purchase the button would have had no reason to flash, and the check above would
    // prove nothing.
    EXPECT_GT(UnitsOf(GameMatcher::Player()), 0u);
}

TEST_F(BattleFlow, WavesComeAtTheirConfiguredTime)
{
    StartBattle();
    const WavesConfig& config = GetWaveConfig(game(), 0);
    const GameEntity& waves = *game().GetEntityWithFeature(Features::Waves);
    const double speed = GetBattleSpeed(game());
    // SpawnTime is in the battle's own time and the timer in real seconds, hence the division. At
    // speed 2, a SpawnTime of 10 would leave 5 seconds.
    EXPECT_NEAR(waves.timer(), config.Waves[0].SpawnTime / speed, 0.02);
    ASSERT_TRUE(RunUntil(60, [&] { return waves.count() == 1; }));
    // Spawn times count from the start of the battle, but the timer only holds the wait for the
    // next wave. Times of 10 and 16 at speed 2 would set it to 3.
    EXPECT_NEAR(waves.timer(), (config.Waves[1].SpawnTime - config.Waves[0].SpawnTime) / speed, 0.02);
    EXPECT_EQ(UnitsOf(GameMatcher::Enemy()), size_t(config.Waves[0].Quantity));
    for (const GameEntity& enemy : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy())))
        EXPECT_EQ(enemy.reward()->rewardAmount(), Balancing::GetCoinsPerKill(config.Waves[0].UnitIdx, 0));
    EXPECT_FALSE(HaveAllWavesCome(game()));

    // The victory comes while waves are still due, so the check below shows that the end of the
    // fight removes their entity, not the arrival of the last wave.
    Fell(false);
    Run(0.1f);
    EXPECT_FALSE(game().GetEntityWithFeature(Features::Waves));
}

TEST_F(BattleFlow, WavesAreAnnouncedAtTheirConfiguredTime)
{
    StartBattle();
    Step();
    const std::vector<float>& times = GetWaveConfig(game(), 0).WaveIndicatorTimes;
    const GameEntity& indicator = *game().GetEntityWithFeature(Features::WaveIndicator);
    ASSERT_TRUE(RunUntil(60, [&] { return indicator.count() == 1; }));
    EXPECT_TRUE(IsVisible("WaveIndicatorUiView"));
    // After the first announcement the timer holds the gap to the second, scaled by the speed as
    // for the waves. A configuration with fewer than two times makes at() throw instead of reading
    // past the end.
    EXPECT_NEAR(indicator.timer(), (times.at(1) - times.at(0)) / GetBattleSpeed(game()), 0.02f);
}

TEST_F(BattleFlow, ABattleMayAnnounceNoWave)
{
    // The configurations are copied before they are changed. Only the first entry of the copied
    // world gets a new pointer, so the original waves keep their indicator times.
    WavesConfig waves = GetWaveConfig(game(), 0);
    waves.WaveIndicatorTimes.clear();
    WorldConfig world = *game().worldConfig();
    world.Waves.front() = std::make_shared<WavesConfig>(waves);
    game().ReplaceWorldConfig(&world);
    StartBattle();
    EXPECT_TRUE(game().GetEntityWithFeature(Features::Waves));
}

TEST(Waves, StandInARing)
{
    // The ring has a radius of 0.1 and starts at the top. Each of the four units follows a quarter
    // turn further, counterclockwise: index 1 stands at 180 degrees, which is x = 10 - 0.1 = 9.9.
    const host::Vec2 expected[]{{10, 0.1f}, {9.9f, 0}, {10, -0.1f}, {10.1f, 0}};
    for (int i = 0; i < 4; ++i) EXPECT_LT(host::Distance(PlaceInWave({10, 0}, i, 4), expected[i]), 1e-5f) << i;
}

TEST_F(BattleFlow, ADefeatEndsTheFightAndCounts)
{
    StartBattle();
    // This pays for one unit, so that somebody is on the road when the stronghold falls. The count
    // of 0 below then shows that the end of the fight clears it.
    game().ReplaceFood(Offer(0).foodCost());
    Step();
    Offer(0).isTrySpawn(true);
    Step();
    Fell(true);
    Step();
    EXPECT_TRUE(game().isBattleLost() && !game().isBattleWon() && !game().isActiveBattle());
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 0u);
    EXPECT_NEAR(game().battleSessionEntity()->timer(), 3, 0.05);

    GoHome();
    EXPECT_TRUE(game().isBattleLost()) << "it stays set on the home screen";
    // A defeat repeats the same battle but still counts as completed, and it raises the counters
    // for both the player's and the enemy's age.
    EXPECT_EQ(game().currentBattle(), 0);
    EXPECT_EQ(game().battlesCompletedCount(), 1);
    const AgeSavegame& age = GetCurrentAgeSavegame(game());
    EXPECT_EQ(age.BattlesPlayedInPlayerAge, 1);
    EXPECT_EQ(age.BattlesPlayedInEnemyAge, 1);
    EXPECT_EQ(coins(), 10) << "the first battle always pays something";
    // Only the next start clears the outcome.
    StartBattle();
    EXPECT_FALSE(game().isBattleLost());
}

TEST_F(BattleFlow, VictoriesLeadToTheNextBattle)
{
    struct Case {
        int32_t battle, max;         // before
        int32_t nextBattle, nextMax; // after the victory
        bool allWon;
    };
    // Battles are numbered from 0 with one for each age of the timeline, so six ages would make 5
    // the last index.
    const int32_t last = int32_t(GetCurrentTimeLineConfig(game()).Ages.size()) - 1;
    // The first case wins a new battle and raises both numbers. The second replays an old one, so
    // the next battle follows but the maximum stays 3. The third wins the last battle, where
    // neither number can grow and the timeline is complete instead.
    for (const Case& c : {Case{0, 0, 1, 1, false}, Case{0, 3, 1, 3, false}, Case{last, last, last, last, true}}) {
        game().ReplaceCurrentBattle(c.battle);
        game().ReplaceMaxBattle(c.max);
        // This is a reference into the savegame, so the checks after the battle read the updated
        // values.
        AgeSavegame& age = GetCurrentAgeSavegame(game());
        age.BattlesPlayedInEnemyAge = 5;
        SetBattlesCompleted(0); // pays at once
        StartBattle();
        Fell(false);
        GoHome();
        EXPECT_TRUE(game().isBattleWon());
        EXPECT_EQ(game().currentBattle(), c.nextBattle);
        EXPECT_EQ(game().maxBattle(), c.nextMax);
        EXPECT_EQ(age.MaxBattle, c.nextMax);
        // Reaching a new enemy age starts its count at 0. Otherwise this battle is added to the 5
        // set above, which gives 6.
        EXPECT_EQ(age.BattlesPlayedInEnemyAge, c.nextMax > c.max ? 0 : 6);
        EXPECT_EQ(age.AllBattlesWon, c.allWon);
        EXPECT_EQ(game().currentTimeLineEntity()->isComplete(), c.allWon) << "the next timeline is open";
    }
}

TEST_F(BattleFlow, EnemyKilledInTheLastFrameIsPaid)
{
    StartBattle();
    game().ReplaceCurrentBattle(1); // only the first battle always pays something
    const auto spawn = [&]() -> GameEntity& {
        GameEntity& enemy = SpawnMainBattleUnit(contexts(), {0, 0}, 0, false);
        // The reward is an entity of its own, linked to the enemy. Its type sends the amount to
        // the battle's cache, not straight to the coins owned.
        GameEntity& reward = CreateBattleSessionEntity(game());
        reward.AddRewardType(RewardType::BattleCurrencyCached);
        reward.AddCurrencyType(CurrencyType::Coins);
        reward.AddRewardAmount(12);
        enemy.AddReward(reward);
        return enemy;
    };
    // Two enemies stand there but only one is killed, so 12 and not 24 must reach the cache:
    // survivors pay nothing.
    GameEntity& fallen = spawn();
    spawn();
    Step();
    // Both the death and the fall are set before the same Step, so the kill has to be paid in the
    // very frame that ends the fight.
    fallen.isDead(true);
    Fell(false);
    Step();
    EXPECT_EQ(FindBattleCache(game(), CurrencyType::Coins)->currencyCache(), 12);
}

TEST_F(BattleFlow, PlayerUnitsGetStrongerAfterTheLastWave)
{
    StartBattle();
    GameEntity& friendly = SpawnMainBattleUnit(contexts(), {-9, 0}, 0, true);
    GameEntity &first = SpawnMainBattleUnit(contexts(), {9, 1}, 0, false),
               &second = SpawnMainBattleUnit(contexts(), {9, -1}, 0, false);
    const double damage = friendly.baseDamage();
    first.isDead(true);
    Step();
    EXPECT_EQ(friendly.baseDamage(), damage) << "more waves will come";
    // Without its timer the next wave is due at once, which spares the test the real waiting time.
    game().GetEntityWithFeature(Features::Waves)->RemoveTimer();
    // Marking units as dead inside the loop is possible because the group doesn't ask for Dead, so
    // its members don't change while it is walked.
    for (GameEntity& wave : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy()))) wave.isDead(true);
    second.isDead(true);
    Step(); // the wave whose timer was removed comes now
    // Each round brings another wave forward. The enemies must all die after the last one has
    // come, since a death before that strengthens nobody.
    while (!HaveAllWavesCome(game())) {
        game().GetEntityWithFeature(Features::Waves)->RemoveTimer();
        Step();
    }
    for (GameEntity& wave : game().GetGroup(ecs::AllOf(GameMatcher::Unit(), GameMatcher::Enemy()))) wave.isDead(true);
    Step();
    EXPECT_EQ(friendly.baseDamage(), 4 * damage);
    // The unit that was already fighting rose to 4 times its damage, while one spawned afterwards
    // gets 10 times.
    const GameEntity& late = SpawnMainBattleUnit(contexts(), {-9, 0}, 0, true);
    Step();
    EXPECT_EQ(late.baseDamage(), 10 * damage);
}

TEST_F(BattleFlow, FromTheThirdBattleOnEarningsAreOffered)
{
    Do("rune 4 3"); // videos pay x2.6
    SetBattlesCompleted(2);
    StartBattle();
    GameEntity& earned = *FindBattleCache(game(), CurrencyType::Coins);
    earned.ReplaceCurrencyCache(100);
    // A second currency with its own cache shows that one claim pays all the rewards on the panel.
    GameEntity& skulls = CreateCurrencyCache(game(), CurrencyType::Skulls, 5);
    skulls.isActiveBattleReward(true);
    Fell(false);
    ASSERT_TRUE(RunUntil(4, [&] { return IsVisible("BattleRewardUiView"); }));
    Run(0.1f);
    // Only about 0.1 s after the panel opens a tap must not close it, because the player was still
    // aiming at what was there before.
    Touch(PlaceOf("BattleRewardUiView/ExitButton"), 1, {});
    Run(0.2f);
    ASSERT_TRUE(GetUniqueView(contexts().ui, "BattleRewardUiView")) << "the tap was meant for VICTORY";
    EXPECT_EQ(coins(), 0);

    // Only the coins are claimed, but both caches are paid with the factor 2.6: 100 becomes 260
    // and 5 becomes 13.
    earned.isClaim(true); // a video was watched
    Step();
    EXPECT_EQ(coins(), 260);
    EXPECT_EQ(GetCurrencyAmountOwned(game(), CurrencyType::Skulls), 13);
    GoHome();
    EXPECT_FALSE(GetUniqueView(contexts().ui, "BattleRewardUiView"));
}

TEST_F(BattleFlow, QuickPlayerCollectsWithTheFirstTapButStartsNoVideoUnseen)
{
    WinCoins();
    ASSERT_TRUE(RunUntil(4, [&] { return IsVisible("BattleRewardUiView"); }));
    Run(0.22f);
    // After 0.22 s the video button still ignores taps while the exit button already takes them.
    // This order matters, as the second touch closes the panel.
    Touch(PlaceOf("BattleRewardUiView/RewardedAdUiButton"), 1, {});
    Touch(PlaceOf("BattleRewardUiView/ExitButton"), 1, {});
    EXPECT_FALSE(GetUniqueView(contexts().ui, "BattleRewardUiView"));
    EXPECT_FALSE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
}

TEST_F(BattleFlow, OnASlowDeviceTooTheButtonsAreSeenBeforeTapsCount)
{
    WinCoins();
    // From here each frame takes 0.1 s. The two steps below use up nearly the 0.22 s after which a
    // tap collects in the test above, yet the buttons have hardly been drawn, so elapsed time
    // alone can't decide.
    nextFrameSeconds = [] { return 0.1f; };
    ASSERT_TRUE(RunUntil(4, [&] { return IsVisible("BattleRewardUiView"); }));
    Step(); // their first picture
    Step();
    Touch(PlaceOf("BattleRewardUiView/ExitButton"), 1, {});
    ASSERT_TRUE(GetUniqueView(contexts().ui, "BattleRewardUiView"));
    Touch(PlaceOf("BattleRewardUiView/RewardedAdUiButton"), 1, {});
    EXPECT_FALSE(RunUntil(1, [&] { return game().isVideoAdPlaying(); }));
}

TEST_F(BattleFlow, GivingUpEndsTheBattleQuicklyWithoutAReward)
{
    StartBattle();
    EXPECT_FALSE(GetUniqueView(contexts().ui, "PauseButtonUiView")) << "not in the very first battle";
    GameEntity& session = *game().battleSessionEntity();
    // The stop flag and the outcome are set before the fight becomes inactive, and one Step
    // handles them together. The flag shortens the wait from 3 seconds to 0.3.
    session.isStopBattle(true);
    game().isBattleLost(true);
    game().isActiveBattle(false);
    Step();
    EXPECT_NEAR(session.timer(), 0.3, 0.02);
    GoHome();
    // Giving up doesn't even pay the 10 coins that a defeat in the first battle brings.
    EXPECT_EQ(coins(), 0);

    game().ReplaceMaxBattle(1);
    game().ReplaceMaxBattleInTimeline(1);
    Step();
    game().ReplaceMaxBattle(1);
    Step();
    StartBattle();
    EXPECT_TRUE(GetUniqueView(contexts().ui, "PauseButtonUiView"));
}

// ---- Speed

class BattleSpeed : public BattleFlow {
protected:
    // The reference leads into the savegame, so a test can set what was bought or what is left
    // without playing for it.
    BattleSpeedSavegame& record() { return game().gameSavegame()->BattleSpeedSavegame; }
};

TEST_F(BattleSpeed, StepsThroughWhatWasBought)
{
    for (const int32_t bought : {0, 1, 2}) {
        record().PermanentSpeedId = bought;
        record().AppliedSpeedIndex = 0;
        // There are always two more speeds than were bought, and the step after the last returns
        // to 0. With 1 bought the indices run 1, 2, 0.
        for (int32_t i = 1; i <= bought + 2; ++i) {
            StepToNextSpeed(game());
            EXPECT_EQ(GetCurrentBattleSpeedIndex(game()), i % (bought + 2));
        }
    }
}

TEST_F(BattleSpeed, ChangesRunningUnitsWavesAndFood)
{
    StartBattle();
    const double speed = GetBattleSpeed(game());
    // At a speed of 1 the change below would alter nothing, and every comparison would hold by
    // itself.
    ASSERT_GT(speed, 1);
    GameEntity& unit = SpawnMainBattleUnit(contexts(), {-9, 0}, 0, true);
    Step();
    Step();
    const GameEntity &food = *game().foodEntity(), &waves = *game().GetEntityWithFeature(Features::Waves);
    const float pace = unit.moveSpeed(), strikes = unit.attackSpeedMultiplier();
    // The share is the food timer relative to its period. A speed change has to keep it, or the
    // progress made would jump: 3 of 4 seconds at speed 1.5 must become 4.5 of 6 at speed 1.
    const double wave = waves.timer(), period = food.cooldown(), share = food.timer() / period;

    StepToNextSpeed(game()); // back to normal
    Step();
    Step();
    EXPECT_NEAR(GetBattleSpeed(game()), 1, 1e-6);
    EXPECT_NEAR(unit.moveSpeed(), pace / speed, 1e-5f);
    EXPECT_NEAR(unit.attackSpeedMultiplier(), strikes / speed, 1e-5f);
    // Slower battles wait longer in real seconds, so the time left is multiplied. The tolerance
    // covers the two frames that have passed meanwhile.
    EXPECT_NEAR(waves.timer(), wave * speed, 0.06);
    EXPECT_NEAR(game().GetEntityWithFeature(Features::WaveIndicator)->timer(), waves.timer(), 0.06);
    EXPECT_NEAR(food.cooldown(), period * speed, 1e-5);
    EXPECT_NEAR(food.timer() / food.cooldown(), share, 0.02);
}

TEST_F(BattleSpeed, RewardedSpeedRunsOutOnlyInBattle)
{
    const BattleSpeedConfig& config = *game().battleSpeedConfig();
    GameEntity& speed = *game().battleSpeedEntity();
    speed.isClaim(true);
    Step();
    EXPECT_EQ(GetCurrentBattleSpeedIndex(game()), 2);
    EXPECT_EQ(record().DurationLeft, config.Duration);
    // A second on the home screen must not use up any of the duration.
    Run(1);
    EXPECT_EQ(GetBattleSpeedAdDuration(game()), config.Duration);

    StartBattle();
    Run(2);
    EXPECT_NEAR(speed.timer(), config.Duration - 2, 0.1);
    EXPECT_NEAR(GetBattleSpeed(game()), config.SpeedMultipliers[2], 1e-6);
    Fell(true);
    Step();
    // The running timer exists only during the fight. At its end the rest is written to the
    // record, from which the next battle goes on.
    EXPECT_FALSE(speed.hasTimer());
    EXPECT_NEAR(record().DurationLeft, config.Duration - 2, 0.1);
    GoHome();
    EXPECT_NEAR(GetBattleSpeed(game()), config.SpeedMultipliers[2], 1e-6) << "the next battle is as fast";

    // Half a second is left for a run of one, so the speed expires in the middle of the battle. It
    // falls back to index 1, and the record stops at 0 instead of going below.
    record().DurationLeft = 0.5;
    StartBattle();
    Run(1);
    EXPECT_EQ(record().DurationLeft, 0);
    EXPECT_EQ(GetCurrentBattleSpeedIndex(game()), 1);
    EXPECT_NEAR(GetBattleSpeed(game()), config.SpeedMultipliers[1], 1e-6);
}

// ---- Auto battle and extra food

TEST_F(BattleFlow, AutoBattleSavesFoodForItsPreferredUnit)
{
    for (const int32_t unit : {1, 2}) game().GetEntityWithUnitProxy(unit)->isClaim(true);
    Step();
    StartBattle();
    game().autoBattleEntity()->isActive(true);
    GameEntity& shooter = Offer(1); // the highest type
    ASSERT_EQ(shooter.unitConfig()->UnitType, UnitType::Ranged);
    // One piece short of the shooter's cost, auto battle has to wait, even where the food would
    // buy a cheaper unit.
    game().ReplaceFood(shooter.foodCost() - 1);
    Run(0.1f);
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 0u) << "nothing cheaper instead";
    game().ReplaceFood(2 * shooter.foodCost());
    Run(0.1f);
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 2u);
}

TEST_F(BattleFlow, AutoBattleBeginsWithTheFoodThatIsThere)
{
    StartBattle();
    game().ReplaceFood(Offer(0).foodCost());
    // The food is already there while auto battle is still off. Once switched on, it must act on
    // the amount present and not wait for the next change.
    Run(0.1f);
    game().autoBattleEntity()->isActive(true);
    Run(0.1f);
    EXPECT_EQ(UnitsOf(GameMatcher::Player()), 1u);
}

TEST_F(BattleFlow, AutoBattleStartsTheNextBattle)
{
    SetBattlesCompleted(5);
    StartBattle();
    game().autoBattleEntity()->isActive(true);
    FindBattleCache(game(), CurrencyType::Coins)->ReplaceCurrencyCache(50);
    Fell(false);
    GoHome();
    EXPECT_EQ(coins(), 50);
    // The old session must be over first, or the wait below would succeed at once.
    EXPECT_FALSE(game().isBattleSession());
    EXPECT_TRUE(RunUntil(6, [&] { return game().isBattleSession(); }));
    EXPECT_TRUE(game().autoBattleEntity()->isActive());
}

TEST_F(BattleFlow, AutoBattleIsNotSwitchedByATapBesideTheOutcome)
{
    StartBattle();
    Run(0.5f);
    // The place is noted while the button is in use. One second after the victory the session
    // still runs, and a tap on the same spot must not switch anything.
    const host::Vec2 button = PlaceOf("BattleUiView/ToggleAutoBattleButton");
    Fell(false);
    Run(1);
    ASSERT_TRUE(game().isBattleSession());
    Touch(button, 1, {});
    EXPECT_FALSE(game().autoBattleEntity()->isActive());
}

TEST_F(BattleFlow, AutoBattleSaysInEachLanguageThatItIsOn)
{
    StartBattle();
    game().autoBattleEntity()->isActive(true);
    Step();
    host::Text& label = *Object("BattleUiView/ToggleAutoBattleButton/Label").get<host::Text>();
    for (const host::Locale& locale : host::texts().locales()) {
        host::texts().Select(locale);
        // The label takes the new language in a step, so it can't be compared right after Select.
        Step();
        EXPECT_EQ(label.text(), Translate("General", "AutoBattleOn"));
    }
}

TEST_F(BattleFlow, OnlyAWholeVideoIsRewarded)
{
    SetBattlesCompleted(2);
    Step();
    GameEntity& boost = *game().foodBoostEntity();
    using Answer = host::Ads::Answer;
    for (const Answer answer : {Answer::Cancelled, Answer::Fails, Answer::Watched}) {
        SCOPED_TRACE(int(answer));
        host::outside().ads.answer = answer;
        StartBattle();
        boost.isTryGetReward(true);
        Step();
        EXPECT_TRUE(game().isVideoAdPlaying());
        // The request has to be cleared whatever the answer was. A cancelled or failed video that
        // left it set would run into the time limit here.
        ASSERT_TRUE(RunUntil(4, [&] { return !boost.isTryGetReward() && !game().isVideoAdPlaying(); }));
        EXPECT_EQ(boost.isHidden(), answer == Answer::Watched) << "hidden once its food was given";
        // The stop flag ends the session after the short wait and without a reward, which brings
        // the next round on quickly.
        game().battleSessionEntity()->isStopBattle(true);
        Fell(true);
        GoHome();
    }
}

TEST_F(BattleFlow, ExtraFoodComesTwiceADay)
{
    SetBattlesCompleted(2);
    Step();
    GameEntity& boost = *game().foodBoostEntity();
    EXPECT_FALSE(boost.isLocked());
    for (int32_t left : {1, 0}) {
        StartBattle();
        EXPECT_FALSE(boost.isHidden());
        const int32_t food = game().food();
        boost.isClaim(true);
        Step();
        // 25 * 0.18 is 4.5, of which 4 whole pieces are given.
        EXPECT_EQ(game().food(), food + 4) << "25 seconds of 0.18, rounded down";
        EXPECT_TRUE(boost.isHidden()) << "once in a battle";
        EXPECT_EQ(boost.count(), left);
        game().battleSessionEntity()->isStopBattle(true);
        Fell(true);
        GoHome();
    }
    EXPECT_FALSE(boost.isActive());
    EXPECT_EQ(savegame().FoodBoostSavegame.DailyFoodBoostCount, 0);
    // A new supply needs both a later day on the clock and the end of the waiting timer, so the
    // test provides the two before it steps.
    host::clock().SetUtcNow(host::clock().utcNow() + host::TimeSpan::Days(1));
    boost.RemoveTimer(); // midnight
    Step();
    EXPECT_TRUE(boost.isActive());
    EXPECT_EQ(boost.count(), 2);
}

} // namespace
