// Badges: how they are counted, and where they count.

#include "calendar/records.h"
#include "events/badges/badge_looks.h"
#include "host/language/texts.h"
#include "stats/stat_tree.h"
#include "support/event_game.h"

using host::TimeSpan;

namespace {

// Badge progress goes in by one of two ways and is read back from the badge entities and the
// damage multiplier. Earned writes finished events straight into the savegame, and they count
// after a Restart. FinishStory and Claim flag an entity as claimed and run the game for a moment,
// so that its own systems count the badge. Several tests read the same values again after a
// Restart, because what the running game has counted must equal what it rebuilds from the
// savegame.
class BadgesTest : public EventGame {
protected:
    // Without badges the multiplier is 1, so the tests read 1 as "no bonus".
    double bonus() { return GetTotalMultiplier(game(), {StatType::UnitDamageMultiplier}); }
    GameEntity& Badge(std::string_view name)
    {
        for (GameEntity& badge : game().GetGroup(GameMatcher::EventBadge()))
            if (badge.eventBadge() == name) return badge;
        // GoogleTest reports the exception as a failure of the running test, so a missing badge
        // can't pass for one without a count.
        throw std::runtime_error("no such badge");
    }
    void Earned(std::string name, int32_t tier)
    {
        // The reference is to the record on the heap, not to its pointer in the list, so it stays
        // valid when the list grows.
        auto& past = *savegame().EventsSavegame.PastEvents.emplace_back(std::make_shared<PastEventSavegame>());
        past.EventName = std::move(name);
        past.BadgeTier = tier;
    }
    /// Claims a badge later in the frame than the badges' systems run, as the game does.
    void Claim(std::string eventName)
    {
        GameEntity& reward = game().CreateEntity();
        reward.AddRewardType(RewardType::Badge);
        reward.AddEventBadge(std::move(eventName));
        GameEntity& owner = game().CreateEntity();
        owner.AddReward(reward);
        // The owner is claimed, not the reward, and only after the reward has its type and event
        // and is linked to it.
        owner.isClaim(true);
        Run(0.1f);
    }
    // Negative minutes give a story that starts after its own end, as when the clock is set back.
    void FinishStory(Prestige prestige, double minutes)
    {
        Do("event Candy 1");
        EventSavegame& record = RecordOf("Candy");
        // Read once, so that end minus start is exactly the given number of minutes.
        const host::DateTime now = DateTimeProvider::UtcNow();
        record.EventStorySavegame->EventStoryCompletionSavegame = {now - TimeSpan::Minutes(minutes), now, prestige};
        record.BadgeTier = 1;
        // A record among the past events doesn't give the badge its count yet; the claim of the
        // last quest below does.
        AddToPastEvents(game(), record);
        GameEntity& lastQuest = game().CreateEntity();
        lastQuest.AddEventQuestType(EventQuestType::CompleteAllQuests);
        lastQuest.isClaim(true);
        Run(0.1f);
    }
};

TEST_F(BadgesTest, PastEventsRaiseTheStatsOfTheNormalGame)
{
    EXPECT_EQ(bonus(), 1);
    // Candy is there twice: equal events must add up to a count of 2 in one badge.
    for (const char* story : {"Candy", "Candy", "Chess", "UnderWater"}) Earned(story, 1);
    Earned("RaceSeason", 3);
    Earned("SlayerSeason", 1);
    Earned("VanguardLeagues", 0);
    Restart();
    EXPECT_DOUBLE_EQ(bonus(), 1.4);
    EXPECT_EQ(Badge("Candy").count(), 2);

    SignIn();
    Do("event Race 1");
    Enter("Race");
    // Inside an event the badges don't count; the 1.4 returns on leaving.
    EXPECT_EQ(bonus(), 1);
    Leave();
    EXPECT_DOUBLE_EQ(bonus(), 1.4);
}

/// After a change of the clock, two records may share a board.
TEST_F(BadgesTest, ARaceWithTwoRecordsBringsItsBadgeOnce)
{
    SignIn();
    Do("event Race 0.002");
    Enter("Race");
    auto& past = savegame().EventsSavegame.PastEvents;
    // The copy is complete before push_back can move the list's elements, so taking back() as its
    // source works.
    past.push_back(std::make_shared<PastEventSavegame>(*past.back()));
    ASSERT_TRUE(RunUntil(15, [&] { return IsVisible("EventRaceRewardUiView/ClaimButton"); }));
    Run(1);
    Tap("EventRaceRewardUiView/ClaimButton");
    Run(0.5f);
    // If both records were counted, the value after the Restart would be higher than this one.
    const double earned = bonus();
    EXPECT_GT(earned, 1);
    Restart();
    EXPECT_EQ(bonus(), earned);
}

/// A race that begins again on the same day has the board of the first one.
TEST_F(BadgesTest, ABoardIsPaidOnce)
{
    SignIn();
    // Returns false when no claim button shows within 15 seconds, so the second call below passes
    // only after that whole wait.
    const auto race = [&] {
        Do("event Race 0.002");
        Enter("Race");
        if (!RunUntil(15, [&] { return IsVisible("EventRaceRewardUiView/ClaimButton"); })) return false;
        Run(1);
        Tap("EventRaceRewardUiView/ClaimButton");
        Run(0.5f);
        return true;
    };
    EXPECT_TRUE(race());
    const double earned = bonus();
    EXPECT_FALSE(race());
    EXPECT_EQ(bonus(), earned);
    // The unpaid second race must not show its result after a new start either.
    Restart();
    Run(1);
    EXPECT_FALSE(IsVisible("EventRaceRewardUiView"));
    EXPECT_EQ(bonus(), earned);
}

// Normal in 25 minutes gives way to Hard in 40. A later Normal in 20 lowers the time but leaves
// Hard, so the pair at the end comes from two different runs.
TEST_F(BadgesTest, AHarderRunSetsTheBestTimeEvenWhenSlower)
{
    // Looks the badge up on each call, since a Restart lies between the readings.
    const auto best = [&] { return std::pair(Badge("Candy").prestige(), Badge("Candy").timeSpan().totalMinutes()); };
    FinishStory(Prestige::Normal, 25);
    FinishStory(Prestige::Hard, 40);
    EXPECT_EQ(best(), std::pair(Prestige::Hard, 40.));
    Restart();
    EXPECT_EQ(best(), std::pair(Prestige::Hard, 40.));
    FinishStory(Prestige::Normal, 20);
    EXPECT_EQ(best(), std::pair(Prestige::Hard, 20.));
    EXPECT_EQ(Badge("Candy").count(), 3);
}

TEST_F(BadgesTest, AStoryCountsAtOnceWhenTheClockWasSetBackInIt)
{
    // The start lies five minutes after the end. The run still counts, but gives no best time.
    FinishStory(Prestige::Normal, -5);
    EXPECT_EQ(Badge("Candy").countOr(0), 1);
    EXPECT_FALSE(Badge("Candy").hasTimeSpan());
}

// Candy's record is already among the past events, so a claim that didn't look at the event's name
// would count it too.
TEST_F(BadgesTest, AnotherEventsBadgeDoesNotFinishAStory)
{
    Do("event Candy 1");
    AddToPastEvents(game(), RecordOf("Candy"));
    Claim("SlayerSeason");
    EXPECT_EQ(Badge("SlayerSeason").count(), 1);
    EXPECT_FALSE(Badge("Candy").hasCount());
}

TEST_F(BadgesTest, DaysHaveTheirSuffixes)
{
    std::string days;
    // 11, 12 and 13 take "th" although they end in 1, 2 and 3; 21, 22, 23 and 31 follow their last
    // digit again.
    for (const int day : {1, 2, 3, 4, 11, 12, 13, 21, 22, 23, 31}) {
        PastEventSavegame past;
        past.EndDateUtc = host::DateTime::Utc(2026, 7, day);
        const std::string date = FormatBadgeDate(past);
        // Cuts the four letters of "July" and the five characters of " 2026". "July 1st 2026" has
        // 13 characters, so 4 remain from index 4: " 1st". A month with a longer or shorter name
        // would need other numbers.
        days += date.substr(4, date.size() - 9);
    }
    EXPECT_EQ(days, " 1st 2nd 3rd 4th 11th 12th 13th 21st 22nd 23rd 31st");
}

TEST_F(BadgesTest, InFrenchOnlyTheFirstDayHasASuffix)
{
    host::texts().Select(*host::texts().FindLocale("fr"));
    PastEventSavegame past;
    past.EndDateUtc = host::DateTime::Utc(2026, 7, 1);
    EXPECT_EQ(FormatBadgeDate(past), "1er juillet 2026");
    // 21 ends in 1 as well, and has a suffix in English but none in French.
    past.EndDateUtc = host::DateTime::Utc(2026, 7, 21);
    EXPECT_EQ(FormatBadgeDate(past), "21 juillet 2026");
}

} // namespace
