// Life: what months of free play bring, and whether the player makes progress every day.

#include "diary.h"

#include "app/numbers.h"
#include "balance/questions.h"
#include "config/relic_collection_config.h"
#include "host/data/enum_names.h"
#include "host/data/files.h"

namespace {

constexpr size_t kWeek = 7, kMonth = 30, kWholeLife = 90;
constexpr size_t kSeasonDays = 14;
constexpr int32_t kLastThirdOfTrack = 20; ///< of the tiers 0 to 28
// Evening::timeline counts from 0 and the reports add 1, so this 3 is the "timeline 4" of the
// messages.
constexpr int32_t kRelicsByTimeline = 3;  ///< from 0
constexpr int32_t kTasksADay = 3;         ///< of five
// In milliseconds, as the table of PrintAims shows them.
constexpr double kSignTime = 2, kLoadTime = 10;

/// The most evenings in one timeline, among the timelines that began in the first month.
size_t LongestEarlyTimeline(const Diary& diary)
{
    size_t longest = 0;
    // Only the start of the count is limited to the first 30 evenings: a timeline seen there is
    // counted over the whole diary. One that lasts from day 29 to day 35 gives 7, which Judge
    // still accepts.
    for (size_t day = 0; day < std::min(diary.size(), kMonth); ++day)
        longest = std::max(longest, size_t(std::ranges::count(diary, diary[day].timeline, &Evening::timeline)));
    return longest;
}

/// The longest time between two defeats in the campaign, in days.
size_t LongestBetweenDefeats(const Diary& diary)
{
    // The tally is a running sum, so evenings with the same number of defeats had none between
    // them. The totals 2, 5, 5, 5, 6 give 3. The time before the first defeat and after the last
    // one counts as well.
    const auto defeats = [](const Evening& evening) { return evening.tally.defeats; };
    size_t longest = 0;
    for (const Evening& evening : diary)
        longest = std::max(longest, size_t(std::ranges::count(diary, defeats(evening), defeats)));
    return longest;
}

/// Days count from 1. One more than the last day when it never happened.
size_t FirstDay(const Diary& diary, const auto& holds)
{
    // find_if returns the end when nothing matches, so 90 evenings without a match give 91;
    // dayText turns such a value into a dash.
    return size_t(std::ranges::find_if(diary, holds) - diary.begin()) + 1;
}

size_t DayOfThreeRelics(const Diary& diary)
{
    return FirstDay(diary, [](const Evening& evening) { return evening.unitsWithRelic == kRelicSlots; });
}

/// The last tier of each season that was played from its first day to its last. The first season opens too late to
/// count.
std::vector<int32_t> SeasonResults(const Diary& diary)
{
    std::vector<int32_t> tiers;
    size_t start = 0;
    // A falling tier marks the first day of a new season. As long as start is 0 none has fallen,
    // so the season that was running at the beginning is left out. A fall at index 10 gives a
    // result at index 23, the 14th day; a season cut off by the end of the life gives none.
    for (size_t day = 1; day < diary.size(); ++day) {
        if (diary[day].seasonTier < diary[day - 1].seasonTier) start = day;
        if (start > 0 && day + 1 == start + kSeasonDays) tiers.push_back(diary[day].seasonTier);
    }
    return tiers;
}

/// An aim is checked only when the life is long enough for it.
void Judge(Verdict& verdict, const std::string& who, const Diary& diary)
{
    // The first evening has nothing to be compared with. Index 1 is the second day, hence the 1
    // added in the message.
    for (size_t day = 1; day < diary.size(); ++day)
        verdict.Expect(diary[day].IsAheadOf(diary[day - 1]),
                       who + " gained nothing on day " + std::to_string(day + 1) + ".");
    verdict.Expect(LongestEarlyTimeline(diary) <= kWeek, who + " needed more than a week for an early timeline.");
    verdict.Expect(LongestBetweenDefeats(diary) <= 2 * kWeek, who + " lost no battle for more than two weeks.");
    // If timeline 4 is never reached, the right side is one more than the last day, and the aim
    // holds even without the relics.
    verdict.Expect(DayOfThreeRelics(diary) <=
                       FirstDay(diary, [](const Evening& evening) { return evening.timeline >= kRelicsByTimeline; }),
                   who + " came to timeline 4 without a relic for every unit.");
    // From 30 days on, a missing second effect counts as day 31 or later and fails.
    if (diary.size() >= kMonth)
        verdict.Expect(FirstDay(diary, &Evening::hasSecondEffect) <= kMonth,
                       who + " saw no second effect of a relic in the first month.");
    for (const int32_t tier : SeasonResults(diary))
        verdict.Expect(tier >= kLastThirdOfTrack, who + " didn't reach the last third of a season's track.");
    // The tasks are a sum over the life, so 90 days need at least 270. The times are those of the
    // last evening's savegame.
    if (diary.size() < kWholeLife) return;
    verdict.Expect(diary.back().tasks >= kTasksADay * int32_t(diary.size()),
                   who + " did fewer than three daily tasks a day.");
    verdict.Expect(diary.back().signTime <= kSignTime && diary.back().loadTime <= kLoadTime,
                   who + " has a savegame that is slow to sign or to load.");
}

void PrintWeeks(const Diary& diary)
{
    std::puts("The first of these players, at the end of each week and on the last day. For a collection, the table "
              "shows how many items the player owns, and in brackets the sum of their levels.\n\n"
              "| Day | Timeline | Power | Enemy | Battles lost | Cards | Skills | Relics | Items | Rune levels | "
              "Companions | Dungeon levels | Season tier | Badges | League |\n|-|-|-|-|-|-|-|-|-|-|-|-|-|-|-|");
    // The tally at the last printed row. The tallies are sums since day 1, so 12 defeats now and 9
    // before are shown as 3 for this row.
    FreePlayer::Tally before;
    for (size_t day = 1; day <= diary.size(); ++day) {
        // The last day gets a row even in the middle of a week: a life of 10 days prints days 7
        // and 10.
        if (day % kWeek != 0 && day != diary.size()) continue;
        const Evening& e = diary[day - 1];
        std::printf("| %zu | %d | %s | %s | %d of %d |", day, e.timeline + 1, FormatMultiplier(e.power, 1).c_str(),
                    FormatMultiplier(e.enemyPower, 1).c_str(), e.tally.defeats - before.defeats,
                    e.tally.battles - before.battles);
        before = e.tally;
        // This order must stay that of the headings Cards, Skills, Relics and Items above.
        for (const Collection& collection : {e.cards, e.skills, e.relics, e.items})
            std::printf(" %d (%d) |", collection.owned, collection.levels);
        std::printf(" %d | %d | %d, %d, %d | %d | %d | %s |\n", e.runeLevels, e.companions, e.dungeonLevels[0],
                    e.dungeonLevels[1], e.dungeonLevels[2], e.seasonTier, e.badges,
                    std::string(host::EnumName(LeagueType(e.league))).c_str());
    }
}

void PrintAims(const std::vector<Diary>& lives)
{
    std::puts(
        "\nThe rules for every player:\n"
        "- Each day brings a new age, or a new item or level in a collection.\n"
        "- No timeline of the first month takes more than a week, and there are never two weeks without a defeat.\n"
        "- By timeline 4, each unit has a relic, and within a month one relic has its second effect.\n"
        "- In each season that is played from start to end, the player reaches tier 20 of 28.\n"
        "- The player completes three of the five daily tasks on an average day.\n"
        "- The game logs no error. It signs the last savegame in 2 ms and loads it in 10 ms.\n\n"
        "| Seed | Last timeline | Longest early one, days | Longest between defeats, days | Three relics, day | "
        "Second effect, day | Seasons' tiers | Tasks a day | Minutes a day: campaign, dungeons, events | "
        "Savegame, kB | signed, ms | loaded, ms |\n"
        "|-|-|-|-|-|-|-|-|-|-|-|-|");
    for (size_t life = 0; life < lives.size(); ++life) {
        const Diary& diary = lives[life];
        const Evening& last = diary.back();
        // A double, so that the daily means below keep their fractions.
        const auto days = double(diary.size());
        const auto dayText = [&](size_t day) { return day <= diary.size() ? std::to_string(day) : "–"; };
        std::string tiers;
        for (const int32_t tier : SeasonResults(diary)) tiers += (tiers.empty() ? "" : ", ") + std::to_string(tier);
        std::printf("| %zu | %d | %zu | %zu | %s | %s | %s | %.1f | %.0f, %.0f, %.0f | %zu | %.2f | %.2f |\n", life + 1,
                    last.timeline + 1, LongestEarlyTimeline(diary), LongestBetweenDefeats(diary),
                    dayText(DayOfThreeRelics(diary)).c_str(),
                    dayText(FirstDay(diary, &Evening::hasSecondEffect)).c_str(), tiers.c_str(), last.tasks / days,
                    last.tally.campaign / days, last.tally.dungeons / days, last.tally.events / days,
                    last.savegameBytes / 1000, last.signTime, last.loadTime);
    }
}

} // namespace

void AnswerLife(const Settings& settings)
{
    constexpr int kMostLives = 3; // each takes minutes
    // Life i uses seed i + 1, the number that the tables and messages show. The cap makes 3 lives
    // of the 100 seeds that are the default.
    const std::vector<Diary> lives = PlayAll<Evening>(settings, std::min(settings.seeds, kMostLives), [&](int life) {
        return Live(uint64_t(life) + 1, settings.days, settings.savegames);
    });

    std::printf(
        "## A life\n\n"
        "Players who never pay play for half an hour on each of %d days. They have collections, and the battle speed "
        "that a new player gets. All tests above are played at normal speed and, except for the skills in stories, "
        "without collections.\n\n"
        "The players take every gift, watch the videos for gems, spins and keys, and double the earnings of every "
        "second battle. They spend up to 12 minutes a day in the dungeons and 8 in a race. In a story they spend up to "
        "15 minutes, until they have its badge on Normal and then on Hard. The rest of the time is for the campaign. "
        "All gems are spent on cards. Power is the mean of the factors of health and damage.\n\n",
        settings.days);
    if (!settings.plot.empty()) {
        host::WriteFile(settings.plot, Plot(lives));
        // The link holds only the file name, so the picture is found when the report lies in the
        // same folder.
        std::printf("![Timeline, power and season tier by day](%s)\n\n",
                    std::filesystem::path(settings.plot).filename().c_str());
    }
    // Needs at least one life, and with it a seed count of 1 or more.
    PrintWeeks(lives.front());
    // Seen in two lives, up to day 142, with more patience than kStuckSeconds.
    std::puts("\nAfter 90 days, players continue at one timeline a day, and from timeline 180 on at three in five "
              "days. Then they have food for more fighters than the enemy can beat, but these are weak. So the last "
              "battle of a timeline may take ten to fifteen minutes until the player wins.");
    PrintAims(lives);
    Verdict verdict;
    for (size_t life = 0; life < lives.size(); ++life) Judge(verdict, "Seed " + std::to_string(life + 1), lives[life]);
    verdict.Print();
    // Thrown only after the tables and the verdict are printed, so the report shows what failed.
    // In main this ends the run with exit code 1, and later questions stay unanswered.
    if (!verdict.isGood()) throw std::runtime_error("a life isn't as it should be");
}
