/*
 * Plays seasons from the first skull to the offers after their end, mostly in the running game and
 * with a clock the tests set. Skulls open tiers, tiers are claimed from a free and a paid track,
 * and what is left unclaimed is paid from the past record once the season is over. The fixtures
 * build on SeasonTest and add a way to claim tiers, a battle with scripted drops, a wrong clock or
 * an ended season. Changes are handled by the game's own systems, so a test steps or runs the game
 * before it looks, and it asks again for entities after coming back.
 */
#include "support/season_test.h"

#include "analytics/tracking_service.h"
#include "app/date_time_provider.h"
#include "battle/earnings/earnings.h"
#include "calendar/events.h"
#include "calendar/records.h"
#include "calendar/season_look.h"
#include "config/event_configs.h"
#include "host/engine.h"
#include "host/outside/outside.h"
#include "host/random.h"
#include "rewards/rewards.h"
#include "season/last_chance.h"
#include "season/reward_sums.h"
#include "season/track_rolls.h"
#include "season/unclaimed.h"
#include "ui/button.h"

namespace {

TEST(TiersTest, OpenAtTheirThresholdAndTheLastStepStaysFull)
{
    const double thresholds[]{0, 10, 25};
    // Progress counts from the threshold of the current step. With 24 skulls that is 14 of the 15
    // between 10 and 25. The last tier has no next threshold and keeps the step before it: 25
    // skulls give 15 of 15, and 40 give 30 of 15, as the value is not capped.
    const struct {
        double skulls;
        TierProgress expected;
    } cases[]{{0, {0, 0, 10}}, {10, {1, 0, 15}}, {24, {1, 14, 15}}, {25, {2, 15, 15, true}}, {40, {2, 30, 15, true}}};
    for (const auto& [skulls, expected] : cases) {
        const TierProgress found = GetSlayerSeasonTierValues(skulls, thresholds);
        EXPECT_EQ(std::tie(found.tier, found.current, found.required, found.isLast),
                  std::tie(expected.tier, expected.current, expected.required, expected.isLast))
            << skulls;
    }
}

// Makes lists comparable in one expectation with a readable failure. Amounts have to be integers
// here: a double would become "2.000000" and not match the texts expected below.
std::vector<std::string> Texts(const std::vector<Reward>& rewards)
{
    std::vector<std::string> all;
    for (const Reward& reward : rewards) all.push_back(reward.Type + " " + std::to_string(reward.Amount));
    return all;
}

class TracksTest : public SeasonTest {
protected:
    GameEntity& Tier(bool isPaid, size_t index)
    {
        // Throws for an index beyond the track. Call it again after coming back instead of keeping
        // the reference.
        const RewardTracksComponent& tracks = season().rewardTracks();
        return *(isPaid ? tracks.PaidTrackRewards : tracks.FreeTrackRewards)->rewards().at(index).get();
    }
    /// Claims a tier. Returns how often it gives its gems.
    double Claim(bool isPaid, size_t index)
    {
        // The gain divided by the reward: 0 means refused, 1 paid once. This works for gem tiers
        // alone, since a card leaves the gems as they were and would look refused.
        const double before = Owned(CurrencyType::Gems);
        // This only asks for the claim. The run gives the game time to pay it.
        Tier(isPaid, index).isTryClaim(true);
        Run(0.1f);
        return (Owned(CurrencyType::Gems) - before) / Tier(isPaid, index).reward()->rewardAmount();
    }
    // The badge of the tracks. The quests have a feature and a badge of their own.
    bool hasBadge() { return game().GetEntityWithFeature("SlayerSeason")->isNotification(); }
};

TEST_F(TracksTest, RollsDependOnTheSeasonNotOnTheGamesRandom)
{
    const host::DateTime start = season().startTimeRef().StartTimeUtc;
    for (const RollOrder order : {RollOrder::ByTrack, RollOrder::SkillsFirst}) {
        // An unchanged state proves that rolling draws nothing from the game's random numbers.
        const uint64_t chance = host::random().state();
        const RolledTracks first = RollSlayerRewards(game(), start, order);
        EXPECT_EQ(host::random().state(), chance);
        // Two weeks later is the start of the next season, which must get other rewards.
        EXPECT_NE(Texts(RollSlayerRewards(game(), start + host::TimeSpan::Days(14), order).free), Texts(first.free));
        // Moves the game's random numbers on. The same start must still give the same rewards.
        host::random().Uniform01();
        EXPECT_EQ(Texts(RollSlayerRewards(game(), start, order).paid), Texts(first.paid));
        // At these tiers both tracks give the same kind of reward in either order. The test of
        // unclaimed rewards relies on it for tier 1, whose two cards become one reward.
        for (const size_t alike : {1, 4, 19}) EXPECT_EQ(first.paid[alike].Type, first.free[alike].Type);
    }
}

TEST_F(TracksTest, RewardsLockedAtTheStartStayGems)
{
    constexpr size_t kRunePotions = 13;
    const std::vector<std::string> rolled = Texts(*record().FreeRewards);
    EXPECT_EQ(record().FreeRewards->at(kRunePotions).Type, "currency-Gems");
    // Moves the player on after the rolls were stored. Coming back must read the stored rewards
    // and not roll again with what is open now.
    Do("timeline 7");
    ComeBackAfterDays(1);
    EXPECT_EQ(Texts(*record().FreeRewards), rolled);
    EXPECT_EQ(Tier(false, kRunePotions).reward()->currencyType(), CurrencyType::Gems);
}

TEST_F(TracksTest, RewardsWithoutAGemValueStayAsTheyAre)
{
    EXPECT_EQ(Texts({InGems(contexts(), {"dungeonkey-Stories", 2}), InGems(contexts(), {"currency-Gems", 2})}),
              (std::vector<std::string>{"dungeonkey-Stories 2", "currency-Gems 2"}));
    // The counterpart: these keys do have a value in gems and are exchanged.
    EXPECT_EQ(InGems(contexts(), {"dungeonkey-Bosses", 2}).Type, "currency-Gems");
}

TEST_F(TracksTest, LeftoverRewardsKeepTypeAndAmount)
{
    for (const Reward& tier :
         RollSlayerRewards(game(), season().startTimeRef().StartTimeUtc, RollOrder::ByTrack).paid) {
        SCOPED_TRACE(tier.Type);
        // The same tier is passed twice, so one reward with double the amount must come out. Its
        // type has to survive the way from text to entity, for each kind of reward on the track.
        const auto& left = CreateLeftoverRewards(contexts(), std::array{tier, tier}).rewards();
        ASSERT_EQ(left.size(), 1u);
        EXPECT_TRUE(AreSameRewards(*left.front().get(), *CreateReward(contexts(), tier)));
        EXPECT_EQ(left.front()->rewardAmount(), 2 * tier.Amount);
    }
}

TEST_F(TracksTest, ATierPaysOnceWhenItIsReachedAndOpen)
{
    // The first tier is open at zero skulls, so there is something to claim from the start.
    EXPECT_TRUE(hasBadge());
    // Tier 3 is refused for lack of skulls, the first paid tier for lack of the pass.
    EXPECT_EQ(Claim(false, 3), 0);
    EXPECT_EQ(Claim(true, 0), 0);
    EXPECT_EQ(Claim(false, 0), 1);
    EXPECT_FALSE(hasBadge());
    GrantPass();
    EXPECT_TRUE(hasBadge());
    EXPECT_EQ(Claim(true, 0), 1);
    SetSkulls(SkullsOf(3));
    // The claims must be on the record by now, or the first tiers would pay again below.
    ComeBackAfterDays(0);
    EXPECT_EQ(Claim(false, 0) + Claim(true, 0), 0);
    // One payment from each track.
    EXPECT_EQ(Claim(false, 3) + Claim(true, 3), 2);
}

TEST_F(TracksTest, TheLastTierBringsOneBadgeAndEveryTierIsReported)
{
    std::vector<int32_t> reported;
    contexts().service.trackingService()->TrackRewardTrackTierUnlocked.Listen(
        [&](std::string_view, int32_t tier) { reported.push_back(tier); });
    SetSkulls(SkullsOf(3));
    // A jump over several tiers reports each of them in order. Tier 0 is not among them.
    EXPECT_EQ(reported, (std::vector{1, 2, 3}));
    SetSkulls(SkullsOf(28));
    EXPECT_TRUE(season().isMaxed());
    ComeBackAfterDays(0);
    // Reaching the end is noticed again when the full season is loaded. That must not add a second
    // badge, which the count over all past events would show.
    EXPECT_TRUE(season().isMaxed());
    const auto& past = savegame().EventsSavegame.PastEvents;
    EXPECT_EQ(std::ranges::count(past, 1, &PastEventSavegame::BadgeTier), 1);
}

// ---- Skulls

class SkullsTest : public SeasonTest {
protected:
    // The cache that Slay reads belongs to a battle, so one has to run before the first kill.
    SkullsTest() { StartBattle(); }
    /// Kills an enemy with this roll for the drop. Returns its skulls.
    double Slay(float die, const std::function<void(GameEntity&)>& mark = nullptr)
    {
        // Measures the cache of the battle, since the player owns the skulls only after collecting
        // them.
        const double before = FindBattleCache(game(), CurrencyType::Skulls)->currencyCache();
        GameEntity& enemy = CreateBattleSessionEntity(game());
        enemy.isEnemy(true);
        // The kind of enemy has to be set before its death is handled in the step below.
        if (mark) mark(enemy);
        enemy.isDead(true);
        // The generator is put back after the step, so scripted values that nobody drew cannot
        // leak into later draws.
        const host::Random chance = host::random();
        host::random().Script({die, die, die, die}); // other systems also draw at a death
        Step();
        host::random() = chance;
        return FindBattleCache(game(), CurrencyType::Skulls)->currencyCache() - before;
    }
};

TEST_F(SkullsTest, TheChanceFillsWithTimeAndFallsWithADrop)
{
    // Five seconds fill the chance to 0.25. A roll of 0.3 misses and leaves it there, 0.2 hits and
    // lowers it to 0.075.
    Run(5);
    EXPECT_EQ(Slay(0.3f), 0);
    EXPECT_NEAR(record().DropChance, 0.25, 0.002);
    EXPECT_EQ(Slay(0.2f), 1);
    EXPECT_NEAR(record().DropChance, 0.075, 0.002);
    Run(3);
    // Three more seconds at 0.05 each would have raised the chance to about 0.225, and 0.09 would
    // hit. It misses because the chance is still 0.075.
    EXPECT_EQ(Slay(0.09f), 0) << "the first kill after a drop refills nothing";
    // A minion drops nothing even with the best roll, and a boss gives its three with nearly the
    // worst.
    EXPECT_EQ(Slay(0, [](GameEntity& enemy) { enemy.isMinion(true); }), 0);
    EXPECT_EQ(Slay(0.99f, [](GameEntity& enemy) { enemy.isBoss(true); }), 3);

    // One skull and the boss's three wait in the battle until its rewards are collected. Then the
    // record has all 4.
    EXPECT_EQ(Owned(CurrencyType::Skulls), 0);
    Fell(true);
    Run(4);
    CollectBattleRewards(game());
    GoHome();
    EXPECT_EQ(record().SkullAmount, 4);
}

TEST_F(SkullsTest, TheReportOfABattleHasThoseOfItsLastBlow)
{
    double skulls = 0;
    // The result of find is used at once, so the report has to contain this entry.
    contexts().service.trackingService()->TrackOnContentCompleted.Listen(
        [&](const ContentId&, const ContentData& battle) { skulls = *battle.AttachedData.find("SeasonSkulls"); });
    ASSERT_EQ(Slay(0), 1);
    // The battle is decided before the boss dies, yet its three skulls must be in the report: 1 +
    // 3 = 4.
    Fell(false);
    EXPECT_EQ(Slay(0.99f, [](GameEntity& enemy) { enemy.isBoss(true); }), 3);
    EXPECT_EQ(skulls, 4);
}

TEST_F(SkullsTest, WhoeverFallsAfterADefeatTakesNoChanceAlong)
{
    // Fills the chance first, so that a roll of 0 would surely drop a skull if the kill still
    // counted.
    Run(5);
    Fell(true);
    Run(0.1f);
    // Read after a short run, when the defeat has been handled. From here on the chance must not
    // move at all, hence the exact comparison.
    const float chance = record().DropChance;
    EXPECT_EQ(Slay(0), 0);
    EXPECT_EQ(record().DropChance, chance);
    EXPECT_TRUE(game().GetGroup(GameMatcher::Skull()).isEmpty());
}

TEST_F(SkullsTest, SkullsOfABattleOpenTheLastTierAtOnce)
{
    // One skull short of the last tier, which the single kill below provides.
    SetSkulls(int32_t(TierThresholds(game()).back()) - 1);
    ASSERT_EQ(Slay(0), 1);
    Fell(true);
    Run(4);
    CollectBattleRewards(game());
    GoHome();
    EXPECT_TRUE(season().isMaxed());
    // The badge is already among the past events although the season still runs, with one free
    // reward for each threshold.
    const PastEventSavegame& past = *savegame().EventsSavegame.PastEvents.back();
    EXPECT_EQ(past.BadgeTier, 1);
    EXPECT_EQ(past.SlayerSeasonSavegame->FreeRewards.size(), TierThresholds(game()).size());
}

TEST_F(SeasonTest, SkullsSurviveAStartWithAWrongClock)
{
    SetSkulls(5);
    SetClock("2026-01-03T10:00:00Z"); // before the season's start
    ComeBackAfterDays(0);
    // The clock is corrected while the game is paused, as when a player leaves it for the device's
    // settings. Skulls have to be right in both places afterwards, with the player and on the
    // record.
    root().Pause(true);
    SetClock("2026-01-05T11:00:00Z");
    root().Pause(false);
    Run(3);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 5);
    EXPECT_EQ(record().SkullAmount, 5);
}

TEST_F(SeasonTest, SettingTheClockAheadEndsNoSeason)
{
    SetSkulls(5);
    GrantPass();
    // Fifteen days lead past the end of a season of two weeks.
    const host::TimeSpan ahead = host::TimeSpan::Days(15);
    root().Pause(true);
    SetClock((DateTimeProvider::UtcNow() + ahead).text());
    // Set before the game resumes, so the first answer of the servers already contradicts the
    // device.
    host::outside().deviceClockError = ahead; // the server time is right
    root().Pause(false);
    Run(3);
    EXPECT_EQ(season().count(), 19);
    EXPECT_TRUE(record().PaidTrackUnlocked);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 5);
}

/// Until the servers answer, a later season seems to run. It has its own skulls.
TEST_F(SeasonTest, SettingTheClockRightMixesNoSeasons)
{
    SetSkulls(5);
    Do("servers well 3");
    root().Pause(true);
    // Six weeks after January 5 are three seasons of 14 days, so season 19 becomes 22.
    SetClock("2026-02-16T10:00:00Z");
    root().Pause(false);
    Step();
    SetClock("2026-01-05T11:00:00Z");
    // One step is too short for the servers' answer: the later season is still there, but it has
    // no running record at this date.
    Step();
    ASSERT_EQ(season().count(), 22);
    EXPECT_FALSE(GetEventSavegame(season())) << "only the one of January is running now";
    // These go to the later season and must not replace the 5 of January.
    SetSkulls(1);
    Run(8);
    EXPECT_EQ(season().count(), 19);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 5);
    EXPECT_EQ(record().SkullAmount, 5);
}

TEST_F(SeasonTest, HolidayLookNeedsMoreThanFiveOfItsDays)
{
    // Seasons start every 14 days, so each date is the second day of one. October 27 lies in that
    // of October 26, November 10 in the next, which no longer has enough of the autumn days.
    const std::pair<const char*, const char*> cases[]{{"2026-01-06T00:00:00Z", "ui/parts/icon-season"}, // five days
                                                      {"2026-10-27T00:00:00Z", "ui/parts/icon-season-autumn"},
                                                      {"2026-11-10T00:00:00Z", "ui/parts/icon-season"},
                                                      {"2026-12-08T00:00:00Z", "ui/parts/icon-season-winter"}};
    for (const auto& [date, icon] : cases) {
        SetClock(date);
        ComeBackAfterDays(0);
        EXPECT_TRUE(GetSeasonalSlayerSeasonConfig(game()).EventIcon == host::Sprite::Find(icon)) << date;
    }
}

// ---- The pass

TEST_F(RunningGame, PaidPassStaysPendingUntilASeasonRuns)
{
    SlayerPassProduct(game()).isIapPurchase(true);
    Run(0.3f);
    Tap("TestStoreView/Take");
    Run(1);
    // The payment is made but no season can take it. It has to outlast a restart in the store's
    // list.
    Restart();
    Run(1);
    ASSERT_EQ(host::outside().store.pending().size(), 1u);
    Do("timeline 1");
    Run(1);
    // With a running season the pass goes onto its record, and only then may the purchase leave
    // the store's list. Otherwise a paid pass could be lost.
    EXPECT_TRUE(GetRunningSeason(game()).record->PaidTrackUnlocked);
    EXPECT_TRUE(host::outside().store.pending().empty());
}

TEST_F(SeasonTest, ThePassBringsAThirdKeyEachDayOfItsSeason)
{
    const auto keys = [&] {
        const GameEntity& dungeon = *game().GetEntityWithDungeonProxy(DungeonType::ZombieRush);
        return std::pair(dungeon.count(), dungeon.maxCount());
    };
    const auto useKeys = [&] {
        // Written straight to the savegame, so that no dungeon has to be played.
        game().GetEntityWithDungeonProxy(DungeonType::ZombieRush)->dungeonSavegame()->KeysCount = 0;
    };
    useKeys();
    GrantPass();
    // From 0 of 2 the pass leads to 1 of 3 at once: it adds its own key and does not refill the
    // others.
    EXPECT_EQ(keys(), std::pair(1, 3));
    ComeBackAfterDays(0);
    // Coming back on the same day must not add the key again.
    EXPECT_EQ(keys(), std::pair(1, 3));
    ComeBackAfterDays(1);
    EXPECT_EQ(keys(), std::pair(3, 3));
    useKeys();
    ComeBackAfterDays(14);
    // The next season runs without a pass, so the limit is two again and no third key is left
    // over.
    EXPECT_EQ(keys(), std::pair(2, 2));
}

TEST_F(SeasonTest, YesterdaysVictoryCostsNoneOfTheThreeKeys)
{
    record().PaidTrackUnlocked = true;
    // The day changes while the end of the dungeon is on screen, once with the game killed and
    // once with it paused. In both cases the key belongs to yesterday and today's three stay
    // complete.
    for (const bool isKilled : {true, false}) {
        StartBattle(DungeonType::Stories);
        // The victory is set before the battle stops, so that its end is handled as a won one.
        game().isBattleWon(true);
        game().isActiveBattle(false);
        ASSERT_TRUE(RunUntil(5, [this] { return IsOpen("DungeonEndUiView"); }));
        engine().Pause(true);
        if (isKilled) {
            Kill(host::TimeSpan::Days(1));
        } else {
            host::clock().SetUtcNow(host::clock().utcNow() + host::TimeSpan::Days(1));
            engine().Pause(false);
            Run(1);
            Tap("DungeonEndUiView/ExitButton");
            GoHome();
        }
        Run(1);
        EXPECT_EQ(game().GetEntityWithDungeonProxy(DungeonType::Stories)->count(), 3) << isKilled;
    }
}

TEST_F(RunningGame, NoPassIsOfferedForASeasonThatIsStillLocked)
{
    // Enough skulls for many prompts, and then a battle and the way home, where one would open.
    // The locked season must prevent it.
    Do("currency Skulls 900");
    Run(1);
    StartBattle();
    Fell(true);
    GoHome();
    Run(1);
    EXPECT_FALSE(IsOpen(kPassPromptView));
}

TEST_F(TracksTest, PanelOpensTheTracksEvenForAFinishedQuest)
{
    // Takes the only open reward, so the quest finished next is the only thing that asks for
    // attention. The panel must open on the tracks all the same.
    Claim(false, 0);
    Do("quest 0 1");
    Run(0.1f);
    ASSERT_TRUE(!hasBadge() && game().GetEntityWithFeature("SlayerSeasonQuests")->isNotification());
    Tap("SlayerSeasonEventBubble");
    Run(1);
    EXPECT_TRUE(IsVisible("SlayerSeasonEventPanel/Tier0"));
}

TEST_F(SeasonTest, TheTracksLineEndsBetweenTwoBubblesFromTheFirstSkullToTheLast)
{
    Do("open SlayerSeasonEventPanel");
    const auto endIn = [this](const std::string& tier) {
        const host::Object& line = Object(tier + "/LineFill");
        const host::Rect place = RectOnScreen(line);
        // Screen positions grow downwards, so the filled share of the height is added to the upper
        // edge.
        return place.y + place.h * line.get<host::Image>()->fillAmount;
    };
    // One skull past a tier must already show below its bubble, and one skull before the next must
    // still end above that one. Otherwise the bubbles would hide the first or the last step.
    SetSkulls(SkullsOf(3) + 1);
    Run(0.5f);
    const host::Rect bubble = RectOnScreen(Object("Tier3/Bubble"));
    EXPECT_GT(endIn("Tier3"), bubble.y + bubble.h);
    SetSkulls(SkullsOf(4) - 1);
    Run(0.5f);
    EXPECT_LT(endIn("Tier4"), RectOnScreen(Object("Tier4/Bubble")).y);
}

TEST_F(SeasonTest, ThePromptComesOnceAtEverySecondTier)
{
    // The tier that is reached decides, not those passed on the way: the jump from 3 to 5 skips
    // tier 4 and brings no prompt. One more skull within tier 2 brings none either.
    const std::pair<int32_t, bool> steps[]{{SkullsOf(1), false}, {SkullsOf(2), true},  {SkullsOf(2) + 1, false},
                                           {SkullsOf(3), false}, {SkullsOf(5), false}, {SkullsOf(6), true}};
    for (const auto& [skulls, isPrompted] : steps) {
        SetSkulls(skulls);
        Run(1);
        EXPECT_EQ(IsOpen(kPassPromptView), isPrompted) << skulls;
        // Closed after each step, so that an open prompt belongs to the current one.
        TryDestroyUniqueView(ui(), kPassPromptView);
    }
}

TEST_F(SeasonTest, ThePromptSaysHowLongThePassWillLast)
{
    SetSkulls(SkullsOf(2));
    Run(1);
    // The text shows one more than count(), which is 19 in this season.
    EXPECT_TRUE(TextOf("SlayerSeasonPassCallForActionUiView/Timer").starts_with("Season 20 ends in <color"));
}

TEST_F(SeasonTest, PromptPriceLiesAboveExitAndBattleButton)
{
    const auto place = [this](const char* name) { return RectOnScreen(Object(name)); };
    for (const int height : {960, 1170}) { // most phones are longer
        host::engine().SetScreenSize(540, height);
        OpenUniqueView(ui(), "BattleRewardUiView");
        Run(0.2f);
        // The higher of the two buttons a finger may be resting on. The price has to end above it,
        // or a tap meant for them would buy.
        const float finger = std::min(place("BattleRewardUiView/ExitButton").y, place("StartMatchButton").y);
        TryDestroyUniqueView(ui(), "BattleRewardUiView");
        for (const int32_t skulls : {SkullsOf(2), 900}) { // the box grows with its rewards
            // Forgets the last prompt, so that each round and each height gets one of its own.
            record().LastPassCallToActionTier = 0;
            SetSkulls(skulls);
            Run(1);
            const host::Rect price = place("SlayerSeasonPassCallForActionUiView/BuyPassButton");
            EXPECT_LE(price.y + price.h, finger) << skulls << " in " << height;
            TryDestroyUniqueView(ui(), kPassPromptView);
        }
    }
}

TEST_F(SeasonTest, TheNextTapOfAPlayerWhoClaimsQuestsDoesntBuyThePass)
{
    const char* price = "SlayerSeasonPassCallForActionUiView/BuyPassButton";
    SetSkulls(SkullsOf(2));
    ASSERT_TRUE(RunUntil(1, [&] { return IsVisible(price); }));
    // The first touch comes about 0.35 seconds after the price appears and must do nothing. The
    // second comes at about 1.2 seconds, when the player has seen it, and opens the store.
    for (const bool hasSeenIt : {false, true}) {
        Run(0.35f);
        Touch(PlaceOf(price), 1, {});
        Run(0.5f);
        EXPECT_EQ(IsVisible("TestStoreView"), hasSeenIt);
    }
}

TEST_F(SeasonTest, PromptIsSavedBeforeItOpensAndComesOnce)
{
    SetSkulls(SkullsOf(2));
    // The tier is on the record before the view is open. If the game ends in between, the prompt
    // is lost rather than shown twice.
    EXPECT_EQ(record().LastPassCallToActionTier, 2);
    Run(0.3f);
    SetSkulls(SkullsOf(3)); // the next tier, which has no prompt
    Run(0.3f);
    // Reaching a tier without a prompt must not cancel the one that is already on its way.
    EXPECT_TRUE(IsOpen(kPassPromptView));
    Restart();
    Run(1);
    EXPECT_FALSE(IsOpen(kPassPromptView));
}

TEST_F(SeasonTest, PromptDueAtTheStartWaitsForAMessage)
{
    // The battle holds the prompt back, so it is still due when the game starts again. There the
    // message goes first, and the prompt follows once it is closed.
    StartBattle();
    SetSkulls(SkullsOf(2));
    Do("mail currency-Gems 20 Hello");
    Restart();
    Run(1);
    EXPECT_FALSE(IsVisible(kPassPromptView));
    Tap("MessagePopupUiView/CloseButton");
    Run(1);
    EXPECT_TRUE(IsVisible(kPassPromptView));
}

TEST_F(SeasonTest, ThePromptDoesNotOpenInABattle)
{
    SetSkulls(SkullsOf(2));
    StartBattle();
    Run(1);
    EXPECT_FALSE(IsOpen(kPassPromptView));
}

// ---- After its end

TEST_F(TracksTest, UnclaimedRewardsArePaidOnceAfterTheEnd)
{
    // Opens tiers 0 and 1. With the free tier 0 claimed, the gems of the paid one and the cards of
    // both tracks at tier 1 remain.
    SetSkulls(SkullsOf(1));
    Claim(false, 0);
    GrantPass(); // last: a claim would save it, too
    // Both sums are taken now, as these tiers are gone once the season is over.
    const double gems = Owned(CurrencyType::Gems) + Tier(true, 0).reward()->rewardAmount();
    const double cards = Tier(false, 1).reward()->rewardAmount() + Tier(true, 1).reward()->rewardAmount();
    ComeBackAfterDays(400);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 0);
    EXPECT_EQ(TextOf("SlayerSeasonEndedUiView/Ribbon"), "Season 20 is over");
    // Leaving without a claim must neither pay the rewards nor lose them.
    ComeBackAfterDays(0); // without taking them
    const std::vector<GameEntityRef>& rewards = GetUniqueView(ui(), kSeasonEndedView)->gameEntityRef()->rewards();
    ASSERT_EQ(rewards.size(), 2u);
    EXPECT_EQ(rewards.front()->rewardAmount(), cards) << "the same card of both tracks";
    PrismButton& claim = *Object("SlayerSeasonEndedUiView/ClaimButton").get<PrismButton>();
    // Two clicks in quick succession, before the popup is gone, may pay only once.
    for (int taps = 0; taps < 2; ++taps) {
        claim.FakeClick();
        Step();
    }
    Run(1);
    EXPECT_EQ(Owned(CurrencyType::Gems), gems);
    ComeBackAfterDays(0);
    EXPECT_FALSE(IsOpen(kSeasonEndedView));
}

TEST_F(TracksTest, ATierClaimedJustBeforeTheEndIsNotPaidAgain)
{
    // Without skulls this is the only reward due. If the claim were not saved before the end, the
    // popup would offer it again.
    EXPECT_GT(Claim(false, 0), 0);
    ComeBackAfterDays(14);
    EXPECT_FALSE(IsOpen(kSeasonEndedView));
}

TEST_F(TracksTest, WithoutAnySkullTheFirstTierIsStillPaid)
{
    const double gems = Owned(CurrencyType::Gems) + Tier(false, 0).reward()->rewardAmount();
    // The same state as above but without the claim, so here the popup has to come and pay.
    ComeBackAfterDays(14);
    Object("SlayerSeasonEndedUiView/ClaimButton").get<PrismButton>()->FakeClick();
    Run(1);
    EXPECT_EQ(Owned(CurrencyType::Gems), gems);
    ComeBackAfterDays(0);
    EXPECT_FALSE(IsOpen(kSeasonEndedView));
}

/// Offline, with a clock that is two weeks ahead, the season seems over.
class WrongClockTest : public TracksTest {
protected:
    WrongClockTest()
    {
        // Ends on the home screen with the popup of the ended season open, from where both tests
        // go on.
        SetSkulls(1);
        Do("offline");
        ComeBackAt("2026-01-20T10:00:00Z");
        TryDestroyUniqueView(ui(), "OfflineErrorNoticePopup");
        Step();
        Tap("BottomUiView/Shop");
        Run(0.5f);
        Tap("BottomUiView/Home");
        Run(0.5f);
    }
    void ComeBackAt(std::string_view time)
    {
        // The same game goes on after a pause, unlike a return through ComeBackAfterDays.
        root().Pause(true);
        SetClock(time);
        root().Pause(false);
        Run(1);
    }
};

TEST_F(WrongClockTest, RewardsClaimedWithItAreNotPaidAgain)
{
    const double gems = Owned(CurrencyType::Gems) + Tier(false, 0).reward()->rewardAmount();
    Run(0.5f);
    Tap("SlayerSeasonEndedUiView/ClaimButton");
    Run(1);
    EXPECT_EQ(Owned(CurrencyType::Gems), gems);
    // Back in January the first tier must count as claimed, although it was paid through the popup
    // and not on the track.
    ComeBackAt("2026-01-05T11:00:00Z");
    ASSERT_EQ(season().count(), 19);
    EXPECT_EQ(Claim(false, 0), 0);
}

TEST_F(WrongClockTest, ServerTimeClosesThePopupAndRestoresTheSeason)
{
    ASSERT_TRUE(IsOpen(kSeasonEndedView));
    // January 20 less 15 days is January 5. It is set before going online, so that the first
    // answer is already right.
    host::outside().deviceClockError = host::TimeSpan::Days(15);
    Do("online");
    Run(2);
    EXPECT_FALSE(IsOpen(kSeasonEndedView));
    ASSERT_EQ(season().count(), 19);
    // The popup closed without paying, so the reward must still be there on the track.
    EXPECT_EQ(Claim(false, 0), 1);
}

TEST_F(SeasonTest, ItsPanelStaysCompleteWhileItFadesOut)
{
    SetClock("2026-01-18T23:59:55Z");
    ComeBackAfterDays(0);
    Do("open SlayerSeasonEventPanel");
    // The panel stops being open when its fade begins, but its object stays until the fade is
    // over. Its rows have to remain for that time, or it would fade out empty.
    ASSERT_TRUE(RunUntil(10, [&] { return !IsOpen("SlayerSeasonEventPanel"); }));
    Run(0.05f);
    EXPECT_TRUE(IsVisible("SlayerSeasonEventPanel/Tier0"));
    Run(0.3f);
    EXPECT_FALSE(Find("SlayerSeasonEventPanel"));
}

TEST_F(SeasonTest, SeasonThatEndsWhileOpenIsReplacedByTheNext)
{
    SetSkulls(3);
    // Ten seconds before the end. The runs below last 13 seconds, so the season changes with both
    // the panel and the pass view open.
    SetClock("2026-01-18T23:59:50Z");
    ComeBackAfterDays(0);
    Tap("SlayerSeasonEventBubble");
    Run(1);
    TryDestroyUniqueView(ui(), "SlayerSeasonInfoUiView");
    Step();
    Tap("ActivatePassButton");
    Run(12);
    EXPECT_FALSE(IsOpen("SlayerSeasonEventPanel") || IsOpen(kPassView));
    EXPECT_EQ(season().count(), 20);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 0);
    // Three quests in all means that those of the old season are gone and the new first day's have
    // come.
    EXPECT_EQ(game().GetGroup(GameMatcher::SlayerSeasonQuest()).size(), 3u);
    EXPECT_TRUE(IsVisible("SlayerSeasonEventBubble"));
    EXPECT_EQ(
        savegame().EventsSavegame.PastEvents.at(size_t(EndedSeasons(game()).at(0)))->SlayerSeasonSavegame->SkullAmount,
        3);
}

TEST_F(SeasonTest, AMessageOpensBeforeTheEndedSeasonsRewards)
{
    SetSkulls(5);
    Do("mail currency-Gems 20 Hello");
    ComeBackAfterDays(20);
    ASSERT_TRUE(IsVisible("MessagePopupUiView"));
    EXPECT_FALSE(IsVisible(kSeasonEndedView));
    Tap("MessagePopupUiView/CloseButton");
    Run(0.5f);
    EXPECT_TRUE(IsVisible(kSeasonEndedView));
}

TEST_F(SeasonTest, SeasonEndingInAPauseLeavesNoRewardEntities)
{
    const auto rewards = [&] { return game().GetGroup(GameMatcher::RewardType()).size(); };
    SetSkulls(5);
    const size_t before = rewards();
    root().Pause(true);
    SetClock("2026-01-19T10:00:00Z");
    root().Pause(false);
    Run(3);
    EXPECT_EQ(season().count(), 20);
    EXPECT_EQ(Owned(CurrencyType::Skulls), 0);
    EXPECT_EQ(record().DisplayedSkullAmount, 0);
    // The popup and the new season may need some rewards of their own, but if the old tracks
    // stayed behind, the number would grow by at least a whole track.
    EXPECT_LT(rewards(), before + TierThresholds(game()).size());
    EXPECT_TRUE(IsVisible("SlayerSeasonEventBubble"));
    EXPECT_TRUE(TextOf("SlayerSeasonEventBubble/Counter").ends_with(" 0/3")) << "the last skulls still flew to it";
}

TEST_F(SeasonTest, ARecordWithoutStoredRollsKeepsItsRewards)
{
    const RolledTracks rolled = RollSlayerRewards(game(), season().startTimeRef().StartTimeUtc, RollOrder::SkillsFirst);
    // Turns the record into one without stored rolls. Its rewards must then be rolled with the
    // skills first, and be stored on the way.
    record().UseNewRewards = false;
    record().FreeRewards = record().PaidRewards = std::nullopt;
    ComeBackAfterDays(0);
    EXPECT_TRUE(record().UseNewRewards);
    EXPECT_EQ(record().FreeRewards->at(1).Type, rolled.free[1].Type);

    // Its past record names tiers: gems, a card that was locked, one that doesn't exist, and unpaid ones.
    ComeBackAfterDays(14);
    PastEventSlayerSeasonSavegame& past =
        *savegame().EventsSavegame.PastEvents.at(size_t(EndedSeasons(game()).at(0)))->SlayerSeasonSavegame;
    past.UseNewRewards = false;
    past.PaidRewards.clear();
    // The paid tiers give nothing without the pass, and 999 is skipped as it has no reward. That
    // leaves the free tiers 0 and 1.
    past.UnclaimedFreeRewards = past.UnclaimedPaidRewards = {0, 1, 999};
    past.FeatureLockedFreeTiers = {1};
    // Tier 1 was locked, so its card is paid as its value in gems.
    const double due = Owned(CurrencyType::Gems) + rolled.free[0].Amount + InGems(contexts(), rolled.free[1]).Amount;
    ComeBackAfterDays(0);
    Tap("SlayerSeasonEndedUiView/ClaimButton");
    Run(1);
    EXPECT_EQ(Owned(CurrencyType::Gems), due);
}

class LastChanceTest : public SeasonTest {
protected:
    void EndSeasonWith(int32_t skulls, double daysLater = 14)
    {
        // The offer depends on this experiment, so it is assigned before the season ends. It
        // follows the popup of the ended season, whose rewards are therefore claimed here.
        contexts().app.CreateEntity().AddExperimentAssignment(int32_t(Experiment::SlayerSeasonLastChance), 1);
        SetSkulls(skulls);
        ComeBackAfterDays(daysLater);
        Tap("SlayerSeasonEndedUiView/ClaimButton");
        Run(1);
    }
};

TEST_F(LastChanceTest, ThePassIsForThePastSeasonAlone)
{
    // Two days into the next season, which by then has a pass quest of its own.
    EndSeasonWith(SkullsOf(11), 16);
    ASSERT_TRUE(IsOpen(kLastChanceView));
    const double gems = Owned(CurrencyType::Gems);
    GrantPass();
    Run(1);
    EXPECT_GE(Owned(CurrencyType::Gems), gems + 300);
    EXPECT_FALSE(IsOpen(kLastChanceView));
    // The pass pays for the past season while the new one stays without: its track is closed and
    // its pass quest locked.
    EXPECT_FALSE(record().PaidTrackUnlocked);
    ASSERT_EQ(game().GetGroup(GameMatcher::Premium()).size(), 1u);
    for (const GameEntity& quest : game().GetGroup(GameMatcher::Premium())) EXPECT_TRUE(quest.isLocked());
    ComeBackAfterDays(0);
    EXPECT_FALSE(IsOpen(kLastChanceView));
}

TEST_F(LastChanceTest, ItsPriceLiesAboveTheBattleButton)
{
    EndSeasonWith(900);
    const host::Rect price = RectOnScreen(Object("SlayerSeasonPassLastChanceView/BuyPassButton"));
    EXPECT_LE(price.y + price.h, RectOnScreen(Object("StartMatchButton")).y);
}

TEST_F(LastChanceTest, ItIsOfferedOnce)
{
    EndSeasonWith(SkullsOf(11));
    // Closing it without buying also uses up the offer.
    Tap("SlayerSeasonPassLastChanceView/CloseButton");
    Run(1);
    ComeBackAfterDays(0);
    EXPECT_FALSE(IsOpen(kLastChanceView));
}

/// It counts as seen once it has closed, also when an event begins.
TEST_F(LastChanceTest, ItComesBeforeAStorysPanel)
{
    Do("timeline 2");
    EndSeasonWith(SkullsOf(11), 18);
    EXPECT_TRUE(IsVisible("SlayerSeasonPassLastChanceView/CloseButton"));
}

TEST_F(LastChanceTest, ItIsDueForTwoWeeksAfterTheEndTime)
{
    contexts().app.CreateEntity().AddExperimentAssignment(int32_t(Experiment::SlayerSeasonLastChance), 1);
    Do("timeline 2");
    Do("battle 2");
    SetSkulls(SkullsOf(11));
    // Days since the end, with both limits included: at the moment of the end and exactly 14 days
    // later the offer is due, a day before or at 14.1 days it is not.
    for (const auto& [daysAgo, isDue] : {std::pair(-1., false), {0., true}, {14., true}, {14.1, false}}) {
        host::DateTime& end = season().EditEndTimeRef().EndTimeUtc;
        EventSavegame& running = *GetEventSavegameUntilStopped(season());
        // The end is moved instead of the clock, on the season and on its record alike, so that
        // both tell the same time.
        running.EndDateUtc = end = DateTimeProvider::UtcNow() - host::TimeSpan::Days(daysAgo);
        EXPECT_EQ(CheckSlayerSeasonPassLastChancePopup(contexts()) != nullptr, isDue) << daysAgo;
    }
}

TEST_F(LastChanceTest, NotBelowTierEleven)
{
    // A single skull short of the tier is enough to lose the offer.
    EndSeasonWith(SkullsOf(11) - 1);
    EXPECT_FALSE(IsOpen(kLastChanceView));
}

TEST_F(LastChanceTest, NotAfterTwoWeeks)
{
    // The season ends within the first 14 of these days, so more than two weeks have passed since.
    EndSeasonWith(SkullsOf(11), 28);
    EXPECT_FALSE(IsOpen(kLastChanceView));
}

} // namespace
