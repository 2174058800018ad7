/*
 * Runs leaderboards locally, with generated rivals in place of other players. A player joins a
 * board by name and gets a division id; that id then serves to update scores, read rankings at a
 * given moment and fetch snapshots. Each call is handed its own time, so the tests can jump
 * through weeks without waiting. They check that rivals behave consistently, and that boards end,
 * persist and are cleared away.
 */
#include "backend/local/local_boards.h"

#include "backend/errors.h"
#include "support/app_test.h"

using host::DateTime;
using host::TimeSpan;

namespace {

// The end lies one second before the seventh day is over, so Day(7) is already past it.
const DateTime kStart = DateTime::Utc(2026, 1, 5), kEnd = kStart + TimeSpan::Days(7) - TimeSpan::Seconds(1);

class LocalBoardsTest : public AppTest {
protected:
    static DateTime Day(double days) { return kStart + TimeSpan::Days(days); }
    std::string JoinLeague(const std::string& name, DateTime now = kStart, const char* player = "me")
    {
        return boards.Join({player, {name, {{"Trophy"}}, kStart, kEnd, TimeSpan::Hours(24), 50}}, now).DivisionId;
    }
    ScoreRows Top(const std::string& id, DateTime now)
    {
        return boards.GetScores({id, "me", 50, {}}, false, now).Scores;
    }
    // A player who isn't listed gives a default score rather than an end iterator, so the checks
    // can read it directly.
    static LeaderboardScore Own(const ScoreRows& rows)
    {
        const auto row = std::ranges::find(rows, "me", &LeaderboardScore::ParticipantId);
        return row == rows.end() ? LeaderboardScore{} : **row;
    }

    LocalBoards boards;
};

TEST_F(LocalBoardsTest, RivalScoresOnlyRiseUntilTheDivisionEnds)
{
    const std::string id = JoinLeague("L_Silver_0");
    // Joining again while the league runs returns the same division instead of opening another.
    EXPECT_EQ(JoinLeague("L_Silver_0", Day(1)), id);
    std::map<std::string, int32_t> trophies;
    for (double days = 0; days < 7; days += 0.25)
        for (const auto& row : Top(id, Day(days))) {
            // exchange stores the new score and returns the one from six hours earlier, so a
            // single line both compares and remembers. The first visit compares with 0.
            EXPECT_GE(row->Score(0), std::exchange(trophies[row->ParticipantName], row->Score(0)));
            EXPECT_LE(row->LastUpdated.utc(), Day(days));
        }
    // The map is keyed by name over the whole week, so a rival who changed name, or two who shared
    // one, would alter the count.
    EXPECT_EQ(trophies.size(), 50u);
    EXPECT_EQ(Own(Top(id, kEnd)).Rank, 50);

    EXPECT_THROW(boards.UpdateScore({id, {"you", "You", {1}}}, Day(1)), AppSpecificBadRequestException);
    EXPECT_THROW(boards.UpdateScore({id, {"me", "Me", {999}}}, Day(8)), AppSpecificBadRequestException);
    EXPECT_THROW(JoinLeague("L_Gold_0", Day(8)), AppSpecificBadRequestException);
    EXPECT_THROW(Top("unknown", Day(1)), NotFoundException);
    // A score sent along after the end must change nothing: the board on day 90 equals the one at
    // its end. The rows are pointers, so they are compared as JSON.
    EXPECT_EQ(host::ToJson(boards.GetScores({id, "me", 50, ScoreData{"me", "Me", {999}}}, false, Day(90)).Scores),
              host::ToJson(Top(id, kEnd)));
}

TEST_F(LocalBoardsTest, ReadingTheBoardKeepsTheRankAmongEqualScores)
{
    const std::string id = JoinLeague("L_Bronze_0");
    const ScoreData score{"me", "Me", {Top(id, kEnd)[24]->Score(0)}}; // as many as a rival will have
    boards.UpdateScore({id, score}, kStart);
    const int32_t rank = Own(Top(id, kEnd)).Rank;
    // Sending the same score again while reading must not count as a newer update, which could
    // change the order among equals.
    EXPECT_EQ(Own(boards.GetScores({id, "me", 50, score}, false, kEnd).Scores).Rank, rank);
}

TEST_F(LocalBoardsTest, RivalsKeepTheirNamesWhenAPlayerJoins)
{
    const std::string leader = Top(JoinLeague("L_Bronze_0"), kEnd).front()->ParticipantName;
    EXPECT_EQ(Top(JoinLeague("L_Bronze_0", Day(1), "you"), kEnd).front()->ParticipantName, leader);
}

TEST_F(LocalBoardsTest, ScoreStaysWhenTheClockIsSetBack)
{
    const std::string id = JoinLeague("L_Bronze_0", Day(2));
    const ScoreData score{"me", "Me", {7}};
    boards.UpdateScore({id, score}, Day(2));
    // The second update carries an earlier time than the first, yet the score must still be there
    // when read at that earlier time.
    boards.UpdateScore({id, score}, Day(1));
    EXPECT_EQ(Own(Top(id, Day(1))).Score(0), 7);
}

TEST_F(LocalBoardsTest, EachLeagueIsHarderThanTheLast)
{
    for (const auto& [league, usual] : {std::pair{"Bronze", 25}, {"Silver", 32}, {"Gold", 42}, {"Diamond", 55}}) {
        double middle = 0;
        // A single week's score varies, so the 25th place is averaged over 20 boards before it is
        // compared, within a tenth of the usual value.
        for (int week = 0; week < 20; ++week)
            middle += Top(JoinLeague(host::Format("L_{0}_{1}", league, week)), kEnd)[24]->Score(0) / 20.;
        EXPECT_NEAR(middle, usual, usual * 0.1) << league;
    }
}

TEST_F(LocalBoardsTest, RaceRivalsFollowThePlayersTimelineAndSkipping)
{
    const auto leader = [&](const char* name) {
        // The boards differ only in name, so any difference in the leading score comes from what
        // the name carries.
        const LeaderboardInfo race{name, {{"Timeline"}, {"Age"}, {"Food"}}, kStart, kEnd};
        return Top(boards.Join({"me", race}, kStart).DivisionId, kEnd).front()->Score(0);
    };
    EXPECT_GT(leader("Race_0_True_1"), leader("Race_0_False_1"));
    EXPECT_GT(leader("Race_8_True_1"), 2 * leader("Race_0_True_1"));
}

TEST_F(LocalBoardsTest, SnapshotsKeepTheScoreOfTheirMoment)
{
    const std::string id = JoinLeague("L_Bronze_0", Day(1.5));
    for (const auto& [days, score] : {std::pair{1.6, 5}, {1.9, 10}, {3.5, 30}})
        boards.UpdateScore({id, {"me", "Me", {score}}}, Day(days));
    // The board is written out and read into a new object, so its score history has to survive
    // along with the latest score.
    LocalBoards restarted;
    host::FromJson(host::ToJson(boards), restarted);

    std::vector<std::pair<DateTime, int32_t>> seen;
    for (const auto& snapshot : restarted.GetSnapshots({id, Day(1), 50}, Day(4)).Snapshots)
        seen.emplace_back(snapshot->Timestamp.utc(), Own(snapshot->Scores).Score(0));
    // Each daily snapshot shows the last score set before it: day 2 has the 10 from day 1.9 and
    // not the 5 from 1.6, day 3 repeats it, and day 4 has the 30 from day 3.5.
    EXPECT_EQ(seen, (decltype(seen){{Day(2), 10}, {Day(3), 10}, {Day(4), 30}}));
    // Snapshots stop with the board, so asking on day 30 still gives six.
    EXPECT_EQ(restarted.GetSnapshots({id, {}, 50}, Day(30)).Snapshots.size(), 6u);
}

TEST_F(LocalBoardsTest, EachPlayersLastElevenBoardsAreKept)
{
    const auto join = [&](const char* player, int week) {
        const DateTime start = Day(7 * week);
        const LeaderboardInfo board{"L_Bronze_" + std::to_string(week), {{"Trophy"}}, start, start + TimeSpan::Days(7)};
        return boards.Join({player, board}, start + TimeSpan::Hours(1)).DivisionId;
    };
    const auto readable = [&](const std::vector<std::string>& ids) {
        return std::ranges::count_if(ids, [&](const std::string& id) {
            try {
                // Day 10,000 lies beyond the end of the last board, which starts on day 2100, so
                // all are read as finished. A board that was removed throws instead.
                return !Top(id, Day(10'000)).empty();
            } catch (const NotFoundException&) {
                return false;
            }
        });
    };
    // This is the oldest board, but it belongs to another player, so the 300 that follow must not
    // push it out.
    const std::string friends = join("you", 0);
    std::vector<std::string> own;
    for (int week = 1; week <= 300; ++week) own.push_back(join("me", week));
    EXPECT_EQ(readable(own), 11); // ten that are over, and the one that runs
    EXPECT_EQ(readable({own.begin(), own.end() - 11}), 0);
    EXPECT_EQ(readable({friends}), 1);
}

TEST_F(LocalBoardsTest, TheWorldHasThreeHundredRivalsAroundThePlayer)
{
    // The board has no dates and allows a million places, but holds only 300 rivals and the
    // player.
    const std::string id =
        boards.Join({"me", {"World", {{"Timeline"}, {"Age"}}, {}, {}, {}, 1'000'000}}, kStart).DivisionId;
    const ScoreRows around = boards.GetScores({id, "me", 50, ScoreData{"me", "Me", {8, 2}}}, true, kStart).Scores;
    ASSERT_EQ(around.size(), 50u);
    // Reading around the player puts them in the middle of the 50 rows, with 25 above.
    EXPECT_EQ(around[25]->ParticipantId, "me");
    const ScoreRows all = boards.GetScores({id, "me", 1000, {}}, false, kStart).Scores;
    EXPECT_EQ(all.size(), 301u);
    EXPECT_NEAR(double(all.front()->Score(0)), 147, 3);
    EXPECT_EQ(all.back()->Score(0), 0);

    const ScoreRows later = boards.GetScores({id, "me", 1000, {}}, false, Day(30)).Scores;
    const auto& middle = all[150];
    const auto moved = std::ranges::find(later, middle->ParticipantId, &LeaderboardScore::ParticipantId);
    // The same rival has climbed in a month, while the score at the middle place stays within 5:
    // individuals advance, but the field as a whole doesn't run away from the player.
    EXPECT_GT((*moved)->Score(0), middle->Score(0));
    EXPECT_NEAR(double(later[150]->Score(0)), double(middle->Score(0)), 5);
}

} // namespace
