// The stories: how long a run takes at each difficulty, and which skills it needs.

#include "app/event_names.h"
#include "app/game_mode.h"
#include "player.h"
#include "questions.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/lists.h"
#include "battle/flow/battle_speed.h"
#include "events/entering.h"
#include "events/panels.h"
#include "host/clock.h"
#include "savegame/records/savegame.h"

#include <cmath>

namespace {

/// The player's skills. Three of them are equipped, and each is cast once in a battle.
struct Skills {
    const char* text;
    int32_t level; ///< 0: no skills
    int32_t ascension;
};
// Ordered from weak to strong. PlayDifficulties relies on this order when it stops at the first
// skills that are good enough, and Judge expects the entry without skills in front.
constexpr Skills kSkills[]{{"none", 0, 0},
                           {"level 1", 1, 0},
                           {"level 3", 3, 0},
                           {"level 5", 5, 0},
                           {"level 7", 7, 0},
                           {"level 10", 10, 0},
                           {"ascended once, level 5", 5, 1},
                           {"ascended once, level 10", 10, 1},
                           {"ascended twice, level 5", 5, 2},
                           {"ascended twice, level 10", 10, 2}};
/// Three of the skills that every player gets first.
constexpr ActiveSkill kEquipped[]{ActiveSkill::Meteorite, ActiveSkill::Morale, ActiveSkill::Decoy};

constexpr float kSecondsAtHome = 5;  ///< between two battles
constexpr double kGivesUpAfter = 60; ///< minutes
constexpr double kPrestigeMinutes = 30;

// PlayAll passes results between processes as raw bytes, so this must stay a plain value without
// pointers, strings or vectors.
struct Result {
    Prestige prestige;
    size_t skills; ///< an index into kSkills
    double minutes;
};

// Gives the player all skills at one level, but equips only those in kEquipped, whose position
// there is the slot: Meteorite 0, Morale 1, Decoy 2, and -1 for the others. It appends without
// looking for existing records, so it belongs in a new game.
void GiveSkills(VanguardsSavegame& savegame, const Skills& skills)
{
    if (skills.level == 0) return;
    for (const host::EnumEntry& entry : EnumEntries(ActiveSkill{})) {
        const auto record = std::make_shared<ActiveSkillSavegame>();
        record->ActiveSkill = ActiveSkill(entry.value);
        record->Level = skills.level;
        record->AscensionLevel = skills.ascension;
        const auto slot = std::ranges::find(kEquipped, record->ActiveSkill);
        record->Equipped = slot != std::end(kEquipped);
        record->EquipSlot = record->Equipped ? int32_t(slot - std::begin(kEquipped)) : -1;
        savegame.SkillCollectionSavegame.ActiveSkills.push_back(record);
    }
}

// Prepares the savegame first and then restarts, so that the game comes up with the skills, the
// difficulty and the date of the event. Everything after the restart asks the player for its game
// again. The battle speed is turned down once more, so that the minutes are those of a player
// without a faster speed.
GameEntity& EnterStory(Player& player, int week, Prestige prestige, const Skills& skills)
{
    player.Do("timeline 9");
    VanguardsSavegame& savegame = *player.game().gameSavegame();
    GiveSkills(savegame, skills);
    savegame.EventsSavegame.PrestigeByEventName[std::string(EventNames::EventStories[week])] = prestige;
    // Week 0 starts 5 days later, week 2 starts 19 days later.
    player.Restart(host::TimeSpan::Days(5 + 7 * week)); // on the Saturday of the event
    player.RunToHomeScreen();
    player.Run(1);
    while (IsBattleSpeedApplied(player.game())) StepToNextSpeed(player.game());
    GameEntity& story = *TryGetStoryEventEntity(player.game());
    EnterEvent(player.contexts(), story);
    player.Run(1.5f);
    const auto equipped = ecs::AllOf(GameMatcher::ActiveSkillProxy(), GameMatcher::Equipped());
    // Without this check, a run whose skills got lost would pass for one that was played with
    // them, and the table would be wrong without a sign.
    if (skills.level > 0 && player.game().GetGroup(equipped).size() != std::ssize(kEquipped))
        throw std::logic_error("the skills haven't reached their slots");
    return story;
}

/// The minutes until the badge; infinite when the player gives up.
double PlayStory(int week, Prestige prestige, const Skills& skills, uint64_t seed)
{
    Player player(seed);
    const GameEntity& story = EnterStory(player, week, prestige, skills);
    GameContext& game = player.game();
    // The host's clock runs on during fights, purchases and the time at home, so all of them
    // count.
    const double start = host::clock().time();
    const auto minutes = [&] { return (host::clock().time() - start) / 60; };
    // The time is checked only between battles. A story that is completed in a battle which began
    // at 59 minutes and ended at 61 counts as finished, with 61 minutes.
    while (!story.isComplete() && minutes() < kGivesUpAfter) {
        player.Fight();
        // Comes before the other upgrades, which would spend the coins that the quest needs.
        player.BuyHealthForQuests(story);
        player.BuyUpgrades();
        // Evolves only when the player has reached a battle with a higher number than its own age:
        // in age 2, battle 3 must have been reached.
        if (HasNextAge(game) && game.currentAge() < game.maxBattle())
            game.GetEntityWithFeature(Features::Evolve)->isClaim(true);
        player.Run(kSecondsAtHome);
    }
    // Infinity sorts behind every finished run and fails every comparison with a limit, so the
    // callers need no special case for giving up.
    return story.isComplete() ? minutes() : HUGE_VAL;
}

/// The median of so many runs. Stops as soon as most of them were given up.
double MedianMinutes(int week, Prestige prestige, const Skills& skills, int runs)
{
    std::vector<double> minutes;
    for (int run = 1; run <= runs; ++run) {
        minutes.push_back(PlayStory(week, prestige, skills, uint64_t(run)));
        // With 5 runs, the third that is given up settles it, since 2 · 3 > 5: the median is
        // infinite whatever the rest would bring.
        if (2 * std::ranges::count(minutes, HUGE_VAL) > runs) return HUGE_VAL;
    }
    std::ranges::sort(minutes);
    // For an even number of runs this is the upper of the two middle values: with 4 runs, the
    // third.
    return minutes[minutes.size() / 2];
}

/// Tries weaker skills first, and stops when a run is finished in time. Each difficulty begins with the weakest skills
/// that could finish the one before.
std::vector<Result> PlayDifficulties(int week, int runs)
{
    std::vector<Result> results;
    size_t weakest = 0;
    for (const Prestige prestige : enumValues<Prestige>()) {
        bool wasFinished = false;
        // An example: Normal takes 24 minutes without skills, so Hard begins there too. Hard is
        // given up at index 0, takes 45 minutes at index 1 and 28 at index 2, where it stops.
        // Extreme then begins at index 1, the first that finished at all. If no skills finish a
        // difficulty, the next one begins where this one did.
        for (size_t skills = weakest; skills < std::size(kSkills); ++skills) {
            const double minutes = MedianMinutes(week, prestige, kSkills[skills], runs);
            results.push_back({prestige, skills, minutes});
            // The exchange lets only the first finished entry set `weakest`; later ones are
            // stronger. The running loop has already taken its start from it, so the change
            // affects only the next difficulty.
            if (minutes < HUGE_VAL && !std::exchange(wasFinished, true)) weakest = skills;
            if (minutes <= kPrestigeMinutes) break;
        }
    }
    return results;
}

// Prints one row with a cell for each story. A cell stays empty if the story wasn't tried with
// these skills, and the row is left out if none was.
void PrintRow(std::span<const std::vector<Result>> stories, Prestige prestige, size_t skills)
{
    std::string cells;
    bool wasPlayed = false;
    for (const std::vector<Result>& results : stories) {
        const auto cell = std::ranges::find_if(
            results, [&](const Result& result) { return result.prestige == prestige && result.skills == skills; });
        wasPlayed |= cell != results.end();
        if (cell != results.end())
            cells += cell->minutes < HUGE_VAL ? " " + std::to_string(std::lround(cell->minutes)) : " –";
        cells += " |";
    }
    if (wasPlayed)
        std::puts(host::Format("| {0} | {1} |{2}", host::EnumName(prestige), kSkills[skills].text, cells).c_str());
}

void Judge(Verdict& verdict, std::string_view story, std::span<const Result> results)
{
    const auto name = [&](Prestige prestige) { return host::Format("{0} on {1}", story, host::EnumName(prestige)); };
    // The first result is the first difficulty without skills, because PlayDifficulties begins
    // there.
    const double plain = results.front().minutes;
    verdict.Expect(plain >= 18 && plain <= 28, name(Prestige::Normal) + " should take 18 to 28 minutes.");
    for (const Prestige prestige : {Prestige::Hard, Prestige::Extreme, Prestige::Nightmare}) {
        // Hard and Extreme must be done within 30 minutes with some of the skills tried; for
        // Nightmare it is enough to finish within 60.
        const double limit = prestige == Prestige::Nightmare ? kGivesUpAfter : kPrestigeMinutes;
        const auto isInTime = [&](const Result& run) { return run.prestige == prestige && run.minutes <= limit; };
        verdict.Expect(std::ranges::any_of(results, isInTime), name(prestige) + " can't be finished in time.");
    }
}

} // namespace

void AnswerStories(const Settings& settings)
{
    // The default of 100 seeds makes 5 runs; fewer than 20 seeds still make one.
    const int runs = std::max(settings.seeds / 20, 1);
    // One task is a whole story with all its difficulties, since each difficulty depends on the
    // one before. More jobs than stories therefore gain nothing.
    const auto found = PlayAll<Result>(settings, int(std::size(EventNames::EventStories)),
                                       [&](int week) { return PlayDifficulties(week, runs); });

    std::printf("## The stories\n\n"
                "Minutes from the first entry to the badge. A player who needs at most %.0f minutes unlocks the next "
                "difficulty. The player buys as in the campaign, watches no videos, spends %.0f seconds between two "
                "battles, and owns all skills at the level in the second column, but casts only Meteorite, Morale and "
                "Decoy. Each number is the median of %d runs; – means that the player gave up after %.0f minutes.\n\n"
                "Each difficulty is tried with better and better skills until they are good enough. So the last number "
                "in a column shows the skills that the difficulty needs. Skills in an empty cell weren't tried.\n\n"
                "| Difficulty | Skills |",
                kPrestigeMinutes, double(kSecondsAtHome), runs, kGivesUpAfter);
    for (const std::string_view story : EventNames::EventStories) std::printf(" %s |", std::string(story).c_str());
    // Two columns for difficulty and skills, and one for each story: the number must follow
    // EventStories.
    std::puts("\n|-|-|-|-|-|-|");

    for (const Prestige prestige : enumValues<Prestige>())
        for (size_t skills = 0; skills < std::size(kSkills); ++skills) PrintRow(found, prestige, skills);

    Verdict verdict;
    // Judges the exact medians, not the rounded ones of the table: 28.3 minutes are printed as 28
    // but still break the limit of 28.
    for (size_t week = 0; week < found.size(); ++week) Judge(verdict, EventNames::EventStories[week], found[week]);
    verdict.Print();
}
