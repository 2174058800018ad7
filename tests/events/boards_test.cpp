// The rewards of leaderboards, and that each is paid once.

#include "account/operations.h"
#include "backend/local/rivals.h"
#include "calendar/records.h"
#include "config/event_configs.h"
#include "currency/currencies.h"
#include "events/boards/boards.h"
#include "events/boards/results.h"
#include "events/leagues/league_board.h"
#include "events/leagues/league_rewards.h"
#include "events/leagues/leagues.h"
#include "events/race/race.h"
#include "host/data/files.h"
#include "host/engine.h"
#include "host/language/format.h"
#include "host/outside/outside.h"
#include "host/widgets/scroll_view.h"
#include "rewards/reward_track.h"
#include "support/event_game.h"
#include "ui/popup.h"

namespace {

// The tests play weeks of the league and short races against a local backend, then compare gems,
// trophies, ranks and open popups. Most sign in first, since trophies and tables need an account,
// then set a score, give its upload some seconds and move the clock past the end of the week or
// race. Kill, Restart, sign-out and server faults are put between these steps, to show that a
// reward is neither lost nor paid twice. Scores are often fetched from the backend again, so that
// they prove an upload and not just a local value.
class BoardsTest : public EventGame {
protected:
    double gems() { return GetCurrencyAmountOwned(game(), CurrencyType::Gems); }
    double trophies() { return GetCurrencyAmountOwned(game(), CurrencyType::Trophy); }
    // Must be called while the league is running, as the result is dereferenced. It is looked up
    // anew each time, so it can be used after a Restart.
    GameEntity& league() { return *Running(EventNames::VanguardLeagues); }

    const EventVanguardLeaguesConfig& config() { return game().eventConfigs()->EventVanguardLeaguesConfig; }
    /// For the first place of a full table.
    int32_t GemsFor(LeagueReward kind)
    {
        // Bronze is the league the tests' player begins in; a first place there moves him to
        // Silver for the next week.
        return GetVanguardLeaguesEventRewardGems(game(), LeagueType::Bronze, kind, 1, 50);
    }

    /// Earns enough trophies for the first place, and sends them.
    void LeadTheLeague()
    {
        SignIn();
        // The command sets the amount and doesn't add to it: 150 followed by 210 gives a score of
        // 210, not 360.
        Do("currency Trophy 150");
        Run(6);
    }
    int64_t lastWeeksTrophies()
    {
        // front() needs a finished week, so the tests call this only after the clock has passed
        // the week's end.
        const PastEventSavegame& week = *GetAllPastSavegamesForEvent(game(), EventNames::VanguardLeagues).front();
        return week.LeaderBoardSavegame->FinalScores.front();
    }
    void Claim()
    {
        // A popup ignores taps for a moment after it opens; without the wait the tap would be
        // lost.
        Run(0.7f);
        Tap("VanguardLeaguesEventRewardPanel/ClaimButton");
        Run(0.5f);
    }
    // Returns the new record so that a test can change it, for example set RewardsClaimed to false
    // for a week still to be paid. The savegame owns it, so the reference ends when PastEvents is
    // cleared.
    PastEventSavegame& AddWeek(LeagueType type, int32_t rank, int32_t score)
    {
        auto& week = *savegame().EventsSavegame.PastEvents.emplace_back(std::make_shared<PastEventSavegame>());
        week.EventName = EventNames::VanguardLeagues;
        week.EventVanguardLeaguesPastSavegame.emplace().LeagueType = type;
        // The values are given by position and depend on the order of the fields in
        // LeaderBoardSavegame.
        week.LeaderBoardSavegame =
            std::make_shared<LeaderBoardSavegame>(LeaderBoardSavegame{"old", true, {}, rank, {score}});
        return week;
    }
};

// The ranks lie on both sides of each limit: 1 gives tier 3, 2 and 3 give tier 2, 4 to 10 give
// tier 1, and 11 gives none. Gems also depend on the table's size: they are halved at 25 rows and
// again at 12, so 25 becomes 12 and then 6.
TEST_F(BoardsTest, RankAndNumberOfPlayersDecideTheReward)
{
    for (const auto& [rank, tier] : {std::pair{1, 3}, {2, 2}, {3, 2}, {4, 1}, {10, 1}, {11, 0}})
        EXPECT_EQ(GetBadgeTier(rank), tier) << rank;
    // Rank 11 of the race is worth 25; halves go to the even neighbour.
    for (const auto& [rows, paid] : {std::pair{50u, 25}, {26u, 25}, {25u, 12}, {13u, 12}, {12u, 6}})
        EXPECT_EQ(GetRaceEventRewardGems(game(), 11, rows), paid) << rows;
    // Ranks this low earn nothing even in a full table.
    EXPECT_EQ(GetRaceEventRewardGems(game(), 21, 50), 0);
    EXPECT_EQ(GetVanguardLeaguesEventRewardGems(game(), LeagueType::Gold, LeagueReward::Daily, 1, 25), 19);
    EXPECT_EQ(GetVanguardLeaguesEventRewardGems(game(), LeagueType::Bronze, LeagueReward::Daily, 10, 13), 2);
    EXPECT_EQ(GetVanguardLeaguesEventRewardGems(game(), LeagueType::Bronze, LeagueReward::Final, 1, 12), 40);
}

// Plays ten weeks in each league against the local backend's rivals and adds up the gems. A higher
// league has stronger rivals but better rewards, and the two must about balance.
TEST_F(BoardsTest, APromotionCostsNoGems)
{
    // The player's trophies grow evenly through the week: with 150 a week he has about 64 after
    // day 3, and his rank is one more than the number of rivals above that.
    const auto gemsOfTenWeeks = [&](LeagueType league, double trophiesAWeek) {
        int32_t sum = 0;
        for (int day = 0; day < 70; ++day) {
            // Integer division finds the start of the week: day 16 gives 16 / 7 * 7 = 14, so its
            // week starts on January 19, and the next line but one makes it day 3 of that week.
            const host::DateTime start = host::DateTime::Utc(2026, 1, 5) + host::TimeSpan::Days(day / 7 * 7);
            const host::DateTime end = start + host::TimeSpan::Days(7);
            const int days = day % 7 + 1;
            // The league reaches the rivals only through this name; every other argument is the
            // same for all leagues.
            const std::string name = host::Format("_{0}_", host::EnumName(league));
            // 49 rivals and the player make the 50 rows used for the reward below.
            const auto rivals =
                RivalsAt(start.text(), {name, {{"Trophy"}}, start, end}, 49, start + host::TimeSpan::Days(days));
            // Only a higher score counts as ahead, so a tie gives the player the better rank.
            const auto ahead = std::ranges::count_if(
                rivals, [&](const LeaderboardScore& rival) { return rival.Scores[0] > trophiesAWeek * days / 7; });
            // The first six days of a week pay the daily reward, and the seventh pays the final
            // one instead.
            sum += GetVanguardLeaguesEventRewardGems(
                game(), league, days < 7 ? LeagueReward::Daily : LeagueReward::Final, int32_t(ahead) + 1, 50);
        }
        return sum;
    };
    // Each league is compared with the one below it, which relies on the enum's values being
    // consecutive; Bronze has none below and is left out. The factor allows a loss of up to a
    // tenth: against 200 gems below, more than 180 are needed.
    for (const double trophies : {150., 190.}) // of a free player who plays every evening
        for (const LeagueType league : {LeagueType::Silver, LeagueType::Gold, LeagueType::Diamond})
            EXPECT_GT(gemsOfTenWeeks(league, trophies), gemsOfTenWeeks(LeagueType(int32_t(league) - 1), trophies) * 0.9)
                << trophies << " in " << host::EnumName(league);
}

// A limit belongs to the lower bracket: a power of exactly 2 is still in bracket 0 and 2.01 is in
// 1, just as 1000 is in 7 and 1001 in 8.
TEST_F(BoardsTest, BracketsBeginExactlyAtTheirLimits)
{
    RunesSavegame& runes = savegame().RunesSavegame;
    for (const auto& [power, bracket] : {std::pair{2., 0}, {2.01, 1}, {1000., 7}, {1001., 8}}) {
        runes.MaxUnitDamage = runes.MaxUnitHealth = power;
        EXPECT_EQ(GetRaceBracket(game()), bracket) << power;
    }
    // The league's bracket follows the timeline and is unaffected by the rune power set above,
    // which would otherwise have to be reset first.
    EXPECT_EQ(GetLeagueBracket(game(), LeagueType::Gold), "Gold_1");
    Do("timeline 3");
    EXPECT_EQ(GetLeagueBracket(game(), LeagueType::Gold), "Gold_2");
}

TEST_F(BoardsTest, WhoEnteredTheRaceOfflineMeetsHisEqualsAfterTheNextStart)
{
    Do("skills most most"); // the board is joined in one of the first frames, before their systems have run
    SignIn();
    ComeBackAt("2026-01-06T10:00:00Z");
    Do("offline");
    Enter("Race");
    // No "online" is needed after the Restart: the board is joined within the two seconds that
    // follow.
    Restart();
    Run(2);
    ASSERT_TRUE(HasLeaderboard(RecordOf("Race")));
    // The name of the table holds the day and the bracket. Had the game joined before the player's
    // skills counted, the backend's file would have a table with another bracket instead.
    const std::string board = host::Format("Race_2026-01-06_{0}_", GetRaceBracket(game()));
    EXPECT_NE(host::ReadFile(dataFolder() / "cloud/boards.json").value().find(board), std::string::npos) << board;
}

// From Silver, rank 10 still rises and 11 stays, 30 still stays and 31 falls. Rank 0 means no
// place in the table and must not be read as better than 1. Diamond has no league above it and
// Bronze none below.
TEST_F(BoardsTest, TheFinalRankPromotesOrRelegatesThePlayer)
{
    using enum LeagueType;
    for (const auto& [played, rank, next] : {std::tuple{Silver, 10, Gold},
                                             {Silver, 11, Silver},
                                             {Silver, 30, Silver},
                                             {Silver, 31, Bronze},
                                             {Silver, 0, Silver},
                                             {Diamond, 1, Diamond},
                                             {Bronze, 50, Bronze}})
        EXPECT_EQ(GetLeagueAfter(game(), AddWeek(played, rank, 0)), next) << rank;
}

TEST_F(BoardsTest, MoreTrophiesThanCanBeEarnedPayNothing)
{
    const int32_t timeline = config().TrophiesForTimelineEvolve + 5 * config().TrophiesForNormalEvolve;
    // The highest score still accepted; one trophy more makes the week invalid.
    const int32_t most = 3 * timeline + 3 * config().TrophiesForStoryEventEvolve + 100;
    PastEventSavegame& week = AddWeek(LeagueType::Bronze, 1, most);
    EXPECT_TRUE(IsPlayerScoreValid(game()));
    week.LeaderBoardSavegame->FinalScores = {most + 1};
    EXPECT_FALSE(IsPlayerScoreValid(game()));
    // The check takes no record and finds the week in the savegame, so the invented one must go
    // before a real week is played. The reference to it must not be used from here on.
    savegame().EventsSavegame.PastEvents.clear();

    SignIn();
    Do("currency Trophy 5000");
    Run(6);
    const double before = gems();
    ComeBackAt("2026-01-12T10:00:00Z");
    Run(1);
    // Such a result has a button to dismiss it where others have one to claim.
    Tap("DismissButton");
    Run(1);
    EXPECT_EQ(gems(), before);
    // The week must count as settled although it paid nothing, or its result would come back.
    EXPECT_FALSE(HasUnclaimedVanguardLeaguesPastEvents(game()));
}

TEST_F(BoardsTest, TrophiesNeedTheMainGameAndAnAccount)
{
    // Sets the coins far above any price, so that a missing trophy can't be due to an evolve the
    // player couldn't afford.
    const auto evolve = [&] {
        Do("currency Coins 1e12");
        game().GetEntityWithFeature("Evolve")->isClaim(true);
        Run(0.1f);
    };
    evolve();
    EXPECT_EQ(trophies(), 0);
    SignIn();
    evolve();
    const double normal = config().TrophiesForNormalEvolve;
    EXPECT_EQ(trophies(), normal);
    Do("event Race 1");
    Enter("Race");
    // An evolve inside the race belongs to the race and leaves the league's trophies as they were.
    evolve();
    Leave();
    EXPECT_EQ(trophies(), normal);
    Do("battle 6");
    game().currentTimeLineEntity()->isClaim(true);
    Run(0.1f);
    // One normal amount was there before. The two steps above bring three more and the one for the
    // timeline.
    const double all = 4 * normal + config().TrophiesForTimelineEvolve;
    EXPECT_EQ(trophies(), all);
    Restart();
    EXPECT_EQ(trophies(), all);
}

TEST_F(BoardsTest, TrophiesEarnedOfflineCount)
{
    // The backend already has 150, so a final 210 can only come from an upload made after the
    // connection returned.
    LeadTheLeague();
    Do("offline");
    Run(2);
    Do("currency Trophy 210");
    Run(8); // its upload fails
    Do("online");
    Run(15);
    ComeBackAt("2026-01-12T10:00:00Z");
    Run(3);
    EXPECT_EQ(lastWeeksTrophies(), 210);
}

TEST_F(BoardsTest, TrophiesEarnedJustBeforeClosingCount)
{
    LeadTheLeague();
    Do("timeline 3"); // this is also sent to the world ranking
    Do("currency Trophy 210");
    // No time runs between the new amount and the return in the next week, so the usual upload a
    // few seconds later never gets its chance.
    ComeBackAt("2026-01-12T10:00:00Z");
    Run(3);
    EXPECT_EQ(lastWeeksTrophies(), 210);
}

TEST_F(BoardsTest, TrophiesEarnedInTheLastSecondsOfAWeekCount)
{
    LeadTheLeague();
    ComeBackAt("2026-01-11T23:59:50Z");
    const host::DateTime end = league().endTimeRef().EndTimeUtc;
    // Fewer than three seconds are left, less than the six the other tests give an upload, so
    // waiting for the usual moment would miss the end of the week.
    ASSERT_TRUE(RunUntil(10, [&] { return end - DateTimeProvider::UtcNow() < host::TimeSpan::Seconds(3); }));
    Do("currency Trophy 210");
    Run(6);
    EXPECT_EQ(lastWeeksTrophies(), 210);
}

/// It was left open, and waits for the restart that brings the other one's progress.
TEST_F(BoardsTest, ADeviceWithOlderProgressDoesNotReplaceTheScoreOfAnother)
{
    LeadTheLeague();
    // While the cloud save is pending, this device doesn't know yet whether its own progress is
    // the latest.
    game().cloudSaveFeatureEntity()->isPending(true);
    // Stands for the older progress. Both triggers below would send a score, and neither may put
    // 10 in place of the 150 on the server.
    RecordOf(EventNames::VanguardLeagues).LeaderBoardSavegame->FinalScores = {10};
    game().ReplacePlayerOnline(true); // as after each answer with the time
    league().isRefresh(true);         // as when its table opens
    Run(6);
    // The file is written in the background, and reading it earlier could show an old state.
    host::fileWriter().Wait();
    EXPECT_NE(host::ReadFile(dataFolder() / "cloud/boards.json")->find("\"Scores\":[150]"), std::string::npos);
}

/// Its board is joined only when the old week's result was taken, at home.
TEST_F(BoardsTest, TrophiesEarnedInAStoryWhileTheWeekTurnsCount)
{
    LeadTheLeague();
    ComeBackAt("2026-01-11T23:59:50Z");
    Enter("Candy");
    // The week ends ten seconds after the return, so it turns while the player is in the story.
    Run(15);
    ASSERT_FALSE(league().hasDivisionId());
    for (int32_t age = 0; age < 2; ++age) {
        game().GetEntityWithFeature("Evolve")->isClaim(true);
        Run(0.1f);
    }
    // The reward grows with the age: the first evolve pays the amount once and the second twice,
    // which makes three times the amount.
    const double earned = config().TrophiesForStoryEventEvolve * (1 + 2);
    EXPECT_EQ(trophies(), earned);
    Leave();
    // Taking the old result lets the game join the new board, and the trophies earned before that
    // must be carried into it.
    Claim();
    ASSERT_TRUE(RunUntil(5, [&] { return league().hasDivisionId(); }));
    Restart();
    EXPECT_EQ(trophies(), earned);
}

/// The league runs on until the servers have said whether the clock is right.
TEST_F(BoardsTest, TrophiesEarnedJustAfterAChangeOfTheClockCount)
{
    SignIn();
    Do("servers well 3");
    // The device shows January 13 while the error tells the outside world that this is eight days
    // too far. The true week is therefore still the first, and its trophies must not be lost.
    host::outside().deviceClockError = host::TimeSpan::Days(8);
    SetClock("2026-01-13T10:00:00Z");
    Run(1);
    game().GetEntityWithFeature("Evolve")->isClaim(true);
    Run(8);
    EXPECT_EQ(trophies(), config().TrophiesForNormalEvolve);
}

TEST_F(BoardsTest, ARaceClosedOfflineKeepsItsScore)
{
    ComeBackAt("2026-01-06T10:00:00Z");
    SignIn();
    Enter("Race");
    Run(6);
    Do("offline");
    Do("currency Coins 1e12");
    game().GetEntityWithFeature("Evolve")->isClaim(true);
    Run(0.1f);
    // The score was earned without a connection, so only the eight seconds after the new start can
    // bring it to the server.
    Restart();
    Run(8);
    ComeBackAt("2026-01-08T10:00:00Z");
    Run(3);
    const PastEventSavegame& race = *GetAllPastSavegamesForEvent(game(), EventNames::Race).front();
    // The one evolve shows in the second of the three scores.
    EXPECT_EQ(race.LeaderBoardSavegame->FinalScores, (std::vector{0, 1, 0}));
}

// On January 8 three days are over, the 5th to the 7th, and each has its own result, opened one
// after the other.
TEST_F(BoardsTest, EachDayIsPaidOnceDespiteAKill)
{
    LeadTheLeague();
    const double before = gems();
    ComeBackAt("2026-01-08T10:00:00Z");
    OpenMostRelevantEventPopup(contexts());
    Claim();
    EXPECT_EQ(TextOf("VanguardLeaguesEventRewardPanel/Ribbon"), "Day 2: result");
    // Comes right after the first claim. Gems and the mark of the paid day must both be saved by
    // then: without the mark day 1 would be paid again, and without the gems it would be lost.
    Kill();
    AwaitServerTime();
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Daily));

    OpenMostRelevantEventPopup(contexts());
    Claim();
    Claim();
    Run(1);
    EXPECT_EQ(gems(), before + 3 * GemsFor(LeagueReward::Daily));
    // With all three days paid there is nothing left to open, and the button to the league shows
    // no sign of news.
    EXPECT_FALSE(IsOpen(EventPanels::LeagueResult));
    EXPECT_FALSE(game().GetEntityWithFeature("VanguardLeagues")->isNotification());
}

// What the player does in the moment the week ends while a daily result is still open.
enum class AtTheEnd { Looks, Taps, Quits, IsKilled };

class AnOpenDailyResult : public BoardsTest, public testing::WithParamInterface<AtTheEnd> {};

// However the player acts, the total is one daily and one final reward. The daily one is paid even
// if he never taps, and the final result follows it.
TEST_P(AnOpenDailyResult, IsPaidOnceWhenItsWeekEnds)
{
    LeadTheLeague();
    const double before = gems();
    ComeBackAt("2026-01-11T23:59:40Z");
    OpenMostRelevantEventPopup(contexts());
    // Stops about a frame before the end, so that the tap, the restart or the kill falls together
    // with the turn of the week.
    RunUntil(30, [&] {
        return league().endTimeRef().EndTimeUtc - DateTimeProvider::UtcNow() < host::TimeSpan::Seconds(0.02);
    });
    ASSERT_EQ(TextOf("VanguardLeaguesEventRewardPanel/Ribbon"), "Day 1: result");
    if (GetParam() == AtTheEnd::Taps) Tap("VanguardLeaguesEventRewardPanel/ClaimButton");
    if (GetParam() == AtTheEnd::Quits) Restart(host::TimeSpan::Hours(1));
    if (GetParam() == AtTheEnd::IsKilled) Kill(host::TimeSpan::Hours(1));
    AwaitServerTime();
    Run(2);
    // Checked before the final result is claimed, to show that the daily reward was already paid,
    // and only once.
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Daily));
    EXPECT_EQ(TextOf("VanguardLeaguesEventRewardPanel/Ribbon"), "Final result");
    Claim();
    // A new start must find both rewards settled.
    Restart();
    AwaitServerTime();
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Daily) + GemsFor(LeagueReward::Final));
}

INSTANTIATE_TEST_SUITE_P(ByAPlayerWho, AnOpenDailyResult,
                         testing::Values(AtTheEnd::Looks, AtTheEnd::Taps, AtTheEnd::Quits, AtTheEnd::IsKilled));

TEST_F(BoardsTest, OldWeekIsPaidBeforeTheNextIsJoined)
{
    LeadTheLeague();
    ComeBackAt("2027-01-05T10:00:00Z");
    // Everything but the main screens and the league's result is removed, since those popups could
    // cover the claim button.
    for (UiEntity& news : ui().GetGroup(UiMatcher::Open())) // popups of the season and the fund
        if (!news.hasMainScreenType() && !IsUniqueView(news, EventPanels::LeagueResult)) news.isDestroyed(true);
    Run(1);
    const double before = gems();
    // No new board is joined while the old result is unclaimed, since the claim decides the league
    // of the next one.
    EXPECT_FALSE(league().hasDivisionId());
    Claim();
    Run(1);
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Final));
    EXPECT_EQ(league().leagueType(), LeagueType::Silver);
    EXPECT_TRUE(league().hasDivisionId());
    EXPECT_EQ(trophies(), 0);

    // The promotion must be saved together with the payment, or the kill would undo the one and
    // keep the other.
    Kill();
    AwaitServerTime();
    EXPECT_FALSE(IsOpen(EventPanels::LeagueResult));
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Final));
    EXPECT_EQ(league().leagueType(), LeagueType::Silver);
}

TEST_F(BoardsTest, OnATallScreenClaimLiesBelowTheBattleButton)
{
    LeadTheLeague();
    ComeBackAt("2026-01-12T10:00:00Z");
    host::engine().SetScreenSize(540, 1170);
    Run(3);
    const host::Rect battle = RectOnScreen(Object("StartMatchButton"));
    // y grows downwards, so the battle button's lower edge is its y plus its height.
    EXPECT_GT(PlaceOf("VanguardLeaguesEventRewardPanel/ClaimButton").y, battle.y + battle.h);
}

/// A player who is signed out has no row in any table, and so no reward.
TEST_F(BoardsTest, WeekEndedWhileSignedOutIsPaidAfterSignIn)
{
    LeadTheLeague();
    LogOutCurrentUser(contexts());
    ComeBackAt("2026-01-12T10:00:00Z");
    Run(2);
    EXPECT_FALSE(IsOpen(EventPanels::LeagueResult));
    const double before = gems();
    Do("signin");
    Run(3);
    Claim();
    Run(1);
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Final));
    EXPECT_TRUE(league().hasDivisionId()) << "the player has joined the next week";
}

/// The game itself signs the player out again when the cloud save can't be reached.
TEST_F(BoardsTest, ResultReceivedAfterSigningOutIsPaidLater)
{
    LeadTheLeague();
    LogOutCurrentUser(contexts());
    ComeBackAt("2026-01-12T10:00:00Z");
    const double before = gems();
    Do("servers well 1");
    Do("signin");
    // Stops in the first frame in which the player is logged in, so he is signed out again while
    // the result is still on its way.
    ASSERT_TRUE(RunUntil(5, [&] { return contexts().app.isLoggedIn(); }));
    LogOutCurrentUser(contexts());
    Run(3);
    // The late answer reaches a player without an account. It must neither open the result nor use
    // up the reward.
    EXPECT_FALSE(IsOpen(EventPanels::LeagueResult));
    Do("servers well");
    Do("signin");
    Run(3);
    Claim();
    Run(1);
    EXPECT_EQ(gems(), before + GemsFor(LeagueReward::Final));
}

/// A phone that wakes up under the player's finger may do both in one frame.
TEST_F(BoardsTest, ASeasonsRewardIsClaimedWhileTheGameLooksForAResult)
{
    SignIn();
    // An unpaid week gives the game a reason to look for a result when it resumes.
    AddWeek(LeagueType::Bronze, 1, 20).LeaderBoardSavegame->RewardsClaimed = false;
    GameEntity& tier = *TiersOf(*Running(EventNames::SlayerSeason)).front();
    tier.isTryClaim(true);
    // Pause and return are set before the same Step as the claim, so that one frame has to handle
    // both.
    contexts().app.isAppPaused(true);
    contexts().app.isAppPaused(false);
    Step();
    EXPECT_TRUE(tier.isClaimed());
}

// Signed out, the result can't be shown, and the league's button must then lead to the sign-in
// panel.
TEST_F(BoardsTest, UnclaimedWeekDoesntHideTheLeagueWhenSignedOut)
{
    AddWeek(LeagueType::Bronze, 1, 20).LeaderBoardSavegame->RewardsClaimed = false;
    Restart();
    AwaitServerTime();
    Run(1);
    Tap(std::string(kLeagueButtonView) + "/Button");
    EXPECT_TRUE(RunUntil(1, [&] { return IsOpen(EventPanels::SignIn); }));
}

// Each answer with the server time may open the story's reminder. The first comes while the
// league's panel is open and must leave it alone; the second, after it is closed, opens the story.
TEST_F(BoardsTest, StoryReminderWaitsUntilTheLeaguePanelCloses)
{
    SignIn();
    Do("event Candy 5");
    OpenEventPanel(ui(), league());
    Do("online"); // asks for the server time
    Run(2);
    EXPECT_TRUE(IsOpen(EventPanels::League));
    TryCloseCurrentEventPanel(ui());
    Do("online");
    EXPECT_TRUE(RunUntil(2, [&] { return IsOpen(EventPanels::Story); }));
}

// The panel that announces a new story has just been seen, so the next server time must not show
// it again as a reminder.
TEST_F(BoardsTest, StoryThatHasJustBegunHasNoReminder)
{
    Restart(host::TimeSpan::Days(4.5)); // a story has begun
    AwaitServerTime();
    ASSERT_TRUE(IsOpen(EventPanels::Story));
    TryCloseCurrentEventPanel(ui());
    Do("online");
    EXPECT_FALSE(RunUntil(2, [&] { return IsOpen(EventPanels::Story); }));
}

TEST_F(BoardsTest, AResultWaitsForTheEndOfABattle)
{
    SignIn();
    Do("event Race 0.002");
    Enter("Race");
    Leave();
    StartBattle();
    // Long enough for the race to end during the battle.
    Run(8);
    EXPECT_FALSE(Running("Race"));
    EXPECT_FALSE(IsVisible(EventPanels::RaceResult));
    Fell(true);
    GoHome();
    EXPECT_TRUE(RunUntil(1, [&] { return IsVisible(EventPanels::RaceResult); }));
    // A scale of 0 is the start of the animation, so the badge is still to fall before the
    // player's eyes.
    EXPECT_EQ(Object("EventRaceRewardUiView/Prize").scale().x, 0) << "its badge's animation has ended unseen";
}

TEST_F(BoardsTest, ABadgeFallsOnlyOnceTheLoadingScreenIsGone)
{
    SignIn();
    Do("event Race 1");
    Enter("Race");
    Do("timeline 9");
    Run(6);
    // Two hours later the one-hour race is over, so its result is ready while the game is still
    // loading.
    Restart(host::TimeSpan::Hours(2));
    ASSERT_TRUE(RunUntil(2, [&] { return !IsVisible("LoadingScreenView"); }));
    // An assertion in the first frame without the loading screen; a few frames later the badge
    // could already have grown.
    ASSERT_TRUE(IsVisible("EventRaceRewardUiView/Prize"));
    EXPECT_EQ(Object("EventRaceRewardUiView/Prize").scale().x, 0);
}

TEST_F(BoardsTest, ResultWaitsUntilTheRacesSummonIsClosed)
{
    SignIn();
    Do("event Race 0.002");
    Enter("Race");
    Do("reward skills 1");
    // Open isn't the same as visible: the popup exists from here on but stays hidden behind the
    // summon.
    ASSERT_TRUE(RunUntil(10, [&] { return IsOpen(EventPanels::RaceResult); }));
    Run(2);
    EXPECT_FALSE(IsVisible(EventPanels::RaceResult)) << "its badge's animation has ended unseen";
    Tap("SummonAnimationUiView/ClickButton");
    EXPECT_TRUE(RunUntil(1, [&] { return IsVisible(EventPanels::RaceResult); }));
}

/// After a month away, popups open one after the other, and no battle begins in between.
TEST_F(BoardsTest, PopupsThatOpenByThemselvesComeOneByOne)
{
    LeadTheLeague();
    Do("currency Skulls 143");
    Do("event Race 1");
    Enter("Race");
    Leave();
    // After thirty days the season, the league's week and the race have all ended, and each has
    // something to show.
    Restart(host::TimeSpan::Days(30));
    Run(1);
    std::vector<std::string> seen;
    // The limit on the rounds ends the test if a popup never closes.
    for (int frame = 0; IsPopupOpen(ui()) && frame < 600; ++frame) {
        // Finds the one popup the player can see; a second active one in the same frame is a
        // failure.
        const UiEntity* inSight = nullptr;
        for (const UiEntity& view : ui().GetGroup(UiMatcher::Open())) {
            if (!IsPopup(view) || !view.gameObjectLink()->isActive()) continue;
            EXPECT_FALSE(inSight) << view.prefabId() << " lies on " << inSight->prefabId();
            inSight = &view;
        }
        // Tried in every round, also in the gaps where one popup has closed and the next isn't
        // there yet.
        EXPECT_FALSE(TryStartABattle(contexts(), GameMode::Normal));
        if (!inSight) {
            Step();
            continue;
        }
        seen.push_back(inSight->prefabId());
        Run(0.6f);
        if (seen.back() != EventPanels::RaceWelcome) {
            EXPECT_FALSE(IsVisible("ToastsParent/IncreaseText")) << "toasts cover the badge of " << seen.back();
        }
        const char* const buttons[]{"/ClaimButton", "/DismissButton", "/CloseButton"};
        // Takes the first visible button in the order claim, dismiss, close. Each popup in the
        // list must have one of them.
        Tap(seen.back() +
            *std::ranges::find_if(buttons, [&](auto* button) { return IsVisible(seen.back() + button); }));
    }
    EXPECT_EQ(seen,
              (std::vector<std::string>{"SlayerSeasonEndedUiView", EventPanels::LeagueResult, EventPanels::LeagueChange,
                                        EventPanels::RaceResult, EventPanels::RaceWelcome}));
}

/// The server time may arrive when the player is already tapping BATTLE.
TEST_F(BoardsTest, PopupThatOpensUnderAFingerIgnoresItsTaps)
{
    SignIn();
    Do("event Race 1");
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("EventRaceWelcomePanel"); }));
    const host::Vec2 place = PlaceOf("StartMatchButton");
    // The taps come 0, 0.2 and 0.4 seconds after the popup has appeared and are all ignored. The
    // next one comes at 0.8 seconds and is accepted.
    for (int taps = 0; taps < 3; ++taps, Run(0.2f)) Touch(place, 1, {});
    EXPECT_TRUE(IsOpen(EventPanels::RaceWelcome));
    Run(0.2f);
    Touch(place, 1, {});
    EXPECT_FALSE(IsOpen(EventPanels::RaceWelcome));
    Run(2);
    // The accepted tap only closed the popup: the player was neither taken into the race nor into
    // a battle.
    EXPECT_TRUE(IsGameMode(game(), GameMode::Normal)) << "the popup's button doesn't lie there";
}

// Without an account, the invitation to log in opens where a signed-in player gets the welcome to
// the race.
TEST_F(BoardsTest, LogInButtonDoesntLieOverTheBattleButton)
{
    Do("event Race 1");
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("OnlineEventEnterPanel"); }));
    Run(0.5f);
    const host::Rect logIn = RectOnScreen(Object("OnlineEventEnterPanel/EventEnterButton"));
    EXPECT_LE(logIn.y + logIn.h, RectOnScreen(Object("StartMatchButton")).y);
}

TEST_F(BoardsTest, InvitationToLogInClosesWithItsRace)
{
    Do("event Race 0.002");
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("OnlineEventEnterPanel"); }));
    EXPECT_TRUE(RunUntil(10, [&] { return !IsOpen(EventPanels::SignIn); })) << "the race is over";
}

TEST_F(BoardsTest, InvitationToLogInStaysWhenAnotherEventEnds)
{
    // The story ends first, while the race goes on. A panel that closed at the end of just any
    // event would vanish here.
    Do("event Candy 0.003");
    Run(1);
    Do("event Race 1");
    ASSERT_TRUE(RunUntil(5, [&] { return IsVisible("OnlineEventEnterPanel"); }));
    ASSERT_TRUE(RunUntil(15, [&] { return !TryGetActiveEventEntity(game(), "Candy"); }));
    Run(0.5f);
    EXPECT_TRUE(IsOpen(EventPanels::SignIn));
}

TEST_F(BoardsTest, ResultOpensOnceWhenTheRaceEndsWhilePlayed)
{
    SignIn();
    Do("event Race 0.002");
    Enter("Race");
    ASSERT_TRUE(RunUntil(10, [&] { return IsOpen(EventPanels::RaceResult); }));
    // Watches for two seconds that the result is never closed, which would show if it were opened
    // a second time.
    EXPECT_FALSE(RunUntil(2, [&] { return !IsOpen(EventPanels::RaceResult); }));
}

TEST_F(BoardsTest, NewStoryPanelWaitsUntilTheResultIsClosed)
{
    SignIn();
    Do("event Race 0.002");
    Enter("Race");
    ASSERT_TRUE(RunUntil(15, [&] { return IsVisible(EventPanels::RaceResult); }));
    // The story begins while the race's result is in sight, so its panel has to wait for the
    // claim.
    Do("event Candy 1");
    Run(1);
    Tap("EventRaceRewardUiView/ClaimButton");
    EXPECT_TRUE(RunUntil(1, [&] { return IsVisible(EventPanels::Story); }));
}

TEST_F(BoardsTest, BoardLostByTheServerIsJoinedAgain)
{
    SignIn();
    Do("currency Trophy 120");
    // The server knows no board with this id, as if it had lost the player's.
    RecordOf(EventNames::VanguardLeagues).LeaderBoardSavegame->LeaderboardId = "lost";
    Restart();
    ASSERT_TRUE(RunUntil(10, [&] { return league().hasDivisionId() && league().divisionId() != "lost"; }));
    // Clearing up the old id must touch neither the new board nor the trophies, and the history
    // must list the lost board just once.
    PurgeSavedLeaderboardData(contexts(), "lost");
    EXPECT_TRUE(HasLeaderboard(RecordOf(EventNames::VanguardLeagues)));
    EXPECT_EQ(GetLeaguesTrophyAmount(&RecordOf(EventNames::VanguardLeagues)), 120);
    EXPECT_EQ(savegame().LeaderboardsHistorySavegame->PurgedLeaderboards.size(), 1u);
}

TEST_F(BoardsTest, ALostRaceBoardKeepsThePlayersScore)
{
    SignIn();
    Do("event Race 5");
    Enter("Race");
    Run(1);
    GameEntity& race = *Running("Race");
    // The id is kept both in the record and on the entity, so both have to change.
    const auto loseBoard = [&] {
        RecordOf("Race").LeaderBoardSavegame->LeaderboardId = "lost";
        race.ReplaceDivisionId("lost");
    };
    loseBoard();
    Do("timeline 9"); // the old board refuses this score
    ASSERT_TRUE(RunUntil(10, [&] { return race.hasDivisionId() && race.divisionId() != "lost"; }));
    Run(6);
    // Asks the backend for the result, so the rank below shows that the score has reached the new
    // board.
    FetchLeaderboardFinalScore(contexts(), race.divisionId());
    Run(1);
    EXPECT_EQ(RecordOf("Race").LeaderBoardSavegame->FinalRank, 1);

    loseBoard();
    race.isRefresh(true); // as an open table does, which waits for the rows of the new board
    EXPECT_TRUE(RunUntil(70, [&] { return race.hasLeaderboardScores(); }));
}

// The first upload is lost on its way. When the game gives it up or repeats it, the older 10 must
// not end up over the newer 12.
TEST_F(BoardsTest, LostUploadDoesNotBringBackAnOldScore)
{
    SignIn();
    Do("servers deaf 20");
    Do("currency Trophy 10");
    Run(6); // it is on its way, and never arrives
    Do("servers well");
    Do("currency Trophy 12");
    league().isRefresh(true); // as an open table does, which also sends the new score
    Run(50);
    FetchLeaderboardFinalScore(contexts(), league().divisionId());
    Run(1);
    EXPECT_EQ(RecordOf(EventNames::VanguardLeagues).LeaderBoardSavegame->FinalScores, std::vector{12});
}

// Here the request arrives and only the answer is lost, so the game must ask again without knowing
// whether it has joined.
TEST_F(BoardsTest, JoiningIsRepeatedWhenTheAnswerWasLost)
{
    SignIn();
    Do("event Race 5");
    Do("servers mute");
    Enter("Race");
    ASSERT_FALSE(HasLeaderboard(RecordOf("Race")));
    Do("servers well");
    EXPECT_TRUE(RunUntil(70, [&] { return HasLeaderboard(RecordOf("Race")); }));
}

TEST_F(BoardsTest, TrophiesMoveToANewAccount)
{
    LeadTheLeague();
    SignUpWithEmail(contexts(), "pip@pebble.example", "pebbles");
    Run(10);
    // Taken only after the move, since the new account may have another board.
    const LeaderBoardSavegame& board = *RecordOf(EventNames::VanguardLeagues).LeaderBoardSavegame;
    FetchLeaderboardFinalScore(contexts(), board.LeaderboardId);
    Run(1);
    // The score comes from the backend, so the new account really has a row with all 150 trophies.
    EXPECT_EQ(board.FinalScores, std::vector{150});
}

/// It must move at once: the race may end before the next server time.
TEST_F(BoardsTest, ARacesScoreMovesToANewAccount)
{
    SignIn();
    Do("event Race 5");
    Enter("Race");
    Do("timeline 6");
    Leave();
    SignUpWithEmail(contexts(), "pip@pebble.example", "pebbles");
    Run(10);
    ASSERT_TRUE(HasLeaderboard(RecordOf("Race")));
    FetchLeaderboardFinalScore(contexts(), RecordOf("Race").LeaderBoardSavegame->LeaderboardId);
    Run(1);
    EXPECT_EQ(RecordOf("Race").LeaderBoardSavegame->FinalRank, 2)
        << "behind the player's old account with the same score";
}

// The player enters and leaves the race without ever having a board. It must still be joined
// later, although he is no longer in the race.
TEST_F(BoardsTest, ARaceLeftOfflineCountsOnceOnline)
{
    SignIn();
    Do("event Race 5");
    Do("offline");
    Enter("Race");
    Do("timeline 6");
    Leave();
    Do("online");
    Run(8);
    ASSERT_TRUE(HasLeaderboard(RecordOf("Race")));
    FetchLeaderboardFinalScore(contexts(), RecordOf("Race").LeaderBoardSavegame->LeaderboardId);
    Run(1);
    EXPECT_EQ(RecordOf("Race").LeaderBoardSavegame->FinalRank, 1);
}

TEST_F(BoardsTest, ATableOpenedOfflineFillsOnceOnline)
{
    SignIn();
    Do("event Race 5");
    Enter("Race");
    Restart();
    Do("offline");
    Run(1);
    // The notice would otherwise take the taps meant for the race.
    Tap("OfflineErrorNoticePopup/CloseButton");
    Enter("Race");
    Tap("EventStrip/Button");
    Run(1);
    ASSERT_FALSE(IsVisible("RaceLeaderboardEntryUiView"));
    Do("online");
    // The table stays open all the while and must fill without being opened again.
    EXPECT_TRUE(RunUntil(5, [&] { return IsVisible("RaceLeaderboardEntryUiView"); }));
}

// Errors from before must not delay the first request of a newly opened table, hence the short
// limit of three seconds.
TEST_F(BoardsTest, TableFillsAtOnceAfterEarlierServerErrors)
{
    SignIn();
    Do("event Race 5");
    Do("servers wrong");
    Do("online"); // asks for the server time
    Run(1);
    Tap("OfflineErrorNoticePopup/CloseButton");
    Do("servers well");
    Enter("Race");
    Tap("EventStrip/Button");
    ASSERT_TRUE(RunUntil(3, [&] { return IsVisible("RaceLeaderboardEntryUiView"); }));

    Run(1);
    host::ScrollView& table = *Object("EventRacePanel/Scroll").get<host::ScrollView>();
    EXPECT_LT(table.normalizedPosition().y, 0.9f) << "scrolled to the player's own row";
    // 1 is the top of the list. If the table kept scrolling to the player's own row, the position
    // would have changed half a second later.
    table.SetNormalizedPosition({0, 1});
    Run(0.5f);
    EXPECT_EQ(table.normalizedPosition().y, 1) << "the player can scroll to the others";
}

// The invitation comes with the second battle and is gone once the player signs in. The hint about
// the rank comes with the next start after a new score, and goes by itself within seven seconds.
TEST_F(BoardsTest, HintsInviteToTheLeagueAndReportANewRank)
{
    SetBattlesCompleted(1);
    Run(1);
    EXPECT_FALSE(IsVisible("VanguardLeaguesUpdateBubble Join/Hint"));
    SetBattlesCompleted(2);
    Run(1);
    EXPECT_TRUE(IsVisible("VanguardLeaguesUpdateBubble Join/Hint"));
    SignIn();
    EXPECT_FALSE(IsVisible("VanguardLeaguesUpdateBubble Join/Hint"));

    Do("currency Trophy 100");
    Restart();
    AwaitServerTime();
    EXPECT_TRUE(IsVisible("VanguardLeaguesUpdateBubble Rank/Hint"));
    Run(7);
    EXPECT_FALSE(IsVisible("VanguardLeaguesUpdateBubble Rank/Hint"));
}

} // namespace
