// Balance: plays hundreds of battles by the game's own rules and reports whether they are fair:
//
//     balance [--seeds N] [--jobs N] [ladder] [histories] [campaign] [dungeons] [stories] [life] [pace] > FILE
//
// Without the name of a question, it answers all questions. Every battle that a campaign fights, and every day of a
// life, is a line on the error output. For lives: --days N, --plot FILE, and --savegames FOLDER to keep their data
// folders. The pace uses the first of these, or a life of its own.

#include "player.h"
#include "questions.h"

#include "ages/ages.h"
#include "app/feature_names.h"
#include "app/numbers.h"
#include "config/dungeons_config.h"
#include "config/world_config.h"
#include "host/data/enum_names.h"
#include "pilot/temp_folder.h"
#include "savegame/records/ages.h"
#include "unlocks/unlocks.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kAges = 6;

/// Finds the strength with which half of the battles are won: a victory makes the next battle harder and a defeat
/// easier, in smaller and smaller steps, until they stay around that point.
struct Search {
    // All four are on the scale of the search: levels of food in FoodLevelFor, logarithms of a
    // factor in StrengthIn and StrengthFor, where adding a step means multiplying the factor.
    double start;
    double firstStep;
    // The smallest step, and also the sign that the search has come close: from here on the
    // strengths are averaged.
    double lastStep;
    // The strength is held at this bound or above, so a row of victories can't drive a food level
    // below 0.
    double lowest;
};

// Each battle is fought at the strength that the last one led to. With start 5, first step 8, last
// step 1 and lowest 0, a win at 5 leads to 0, not -3. A defeat there halves the step to 4 and
// leads to 4, another defeat to 8, a win to 6 with step 2. A defeat at 6 brings the step to 1, and
// 6 is the first value in the mean.
double FindBalance(const Search& search, int battles, const std::function<bool(double)>& isWonWith)
{
    double strength = search.start, step = search.firstStep, sum = 0;
    int swings = 0;
    bool wonBefore = false;
    for (int i = 0; i < battles; ++i) {
        const bool won = isWonWith(strength);
        // Only a change between victory and defeat halves the step, so a bad start is left in big
        // strides. The first battle has nothing to differ from.
        if (i > 0 && won != wonBefore) step = std::max(step / 2, search.lastStep);
        wonBefore = won;
        if (step <= search.lastStep) {
            sum += strength;
            ++swings;
        }
        strength = std::max(strength + (won ? -step : step), search.lowest);
    }
    // With too few battles the step never gets small enough; then the last strength is the best
    // estimate, and nothing is divided by 0.
    return swings > 0 ? sum / swings : strength;
}

std::string AgeName(size_t age) { return "age " + std::to_string(age); }

// ---- Ladder

double FoodLevelFor(int age, const std::vector<int32_t>& army, int battles)
{
    // The seed depends on the age alone, so the four armies of an age start from the same game.
    Player player(uint64_t(age) + 1);
    GameContext& game = player.game();
    game.ReplaceCurrentAge(age);
    player.Step();
    for (const int32_t unit : {1, 2}) game.GetEntityWithUnitProxy(unit)->isClaim(true);
    player.army = army;
    return FindBalance({5 + 10.0 * age, 8, 1, 0}, battles, [&](double level) {
        // Set anew for every try, so each fight is the same battle whatever the last result has
        // changed.
        game.ReplaceCurrentBattle(age);
        game.ReplaceMaxBattle(age);
        // The cast loses nothing: the start is a whole number and the steps are 8, 4, 2 and 1.
        game.GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(int32_t(level));
        player.Step();
        return player.Fight().IsWon;
    });
}

void AnswerLadder(const Settings& settings)
{
    const std::vector<std::vector<int32_t>> armies{{0}, {1}, {2}, {0, 1, 2}};
    const auto found = PlayAll<double>(settings, kAges * int(armies.size()), [&](int task) {
        // Tasks are numbered row by row: with four armies, task 9 is age 2 with army 1. The table
        // reads found[age * 4 + army] in the same way.
        const int age = task / int(armies.size());
        return std::vector{FoodLevelFor(age, armies[size_t(task) % armies.size()], settings.seeds)};
    });

    std::printf("## The ladder\n\n"
                "The level of food production at which the player wins half of the battles against units of the same "
                "age, with one kind of unit or with all three. Each number comes from %d battles.\n\n"
                "| Age | only fighters | only shooters | only heavies | all |\n|-|-|-|-|-|\n",
                settings.seeds);
    Verdict verdict;
    // Below any level that the search can give, so age 0 passes the comparison with an age before
    // it.
    double before = -1;
    for (size_t age = 0; age < kAges; ++age) {
        const auto level = [&](size_t army) { return found[age * armies.size() + army][0]; };
        std::printf("| %zu | %.1f | %.1f | %.1f | %.1f |\n", age, level(0), level(1), level(2), level(3));
        // The braces matter: with an initializer list, minmax returns copies and not references to
        // temporaries. A higher level means an army that is harder to win with, so if the hardest
        // needs 20, the easiest must need at least 13; age 0 allows a distance of 4 levels
        // instead.
        const auto [easiest, hardest] = std::minmax({level(0), level(1), level(2)});
        // The very first battle is made for the first unit: the player has no other yet.
        verdict.Expect(age == 0 ? hardest - easiest <= 4 : easiest >= 0.65 * hardest,
                       "one unit of " + AgeName(age) + " needs more than a third less food than another.");
        verdict.Expect(level(3) <= hardest, "in " + AgeName(age) + " all units are worse than the worst of them.");
        verdict.Expect(level(3) > before, AgeName(age) + " is no harder than the one before.");
        before = level(3);
    }
    verdict.Print();
}

// ---- Histories

/// Plays the ages of that timeline with the prices and the difficulty of the first one.
double StrengthIn(int timeline, int age, int battles)
{
    WorldConfig world; // outlives the game that reads it
    Player player(uint64_t(age) + 1);
    GameContext& game = player.game();
    world = *game.worldConfig();
    // A new game begins at the first position, so the wanted timeline is put there. For timeline 0
    // the swap changes nothing; at() throws if there is no such timeline.
    std::swap(world.TimeLines.front(), world.TimeLines.at(size_t(timeline)));
    game.ReplaceWorldConfig(&world);
    game.ReplaceCurrentAge(age);
    player.Step();
    for (const int32_t unit : {1, 2}) game.GetEntityWithUnitProxy(unit)->isClaim(true);
    if (age == 0) player.army = {0}; // chance decides whether the others come in time
    // The search runs on logarithms: 0 is the factor 1, the first step multiplies or divides by
    // 1.5, the last by 1.05, and the factor never falls below 0.01. Halving a logarithmic step
    // takes the root of the factor, and exp() of the mean is the geometric mean.
    return std::exp(FindBalance({0, std::log(1.5), std::log(1.05), std::log(0.01)}, battles, [&](double strength) {
        game.ReplaceCurrentBattle(age);
        game.ReplaceMaxBattle(age);
        game.GetEntityWithUpgradeStat(StatType::FoodProduction)->ReplaceLevel(5 + 10 * age);
        player.SetStrength(std::exp(strength));
        return player.Fight().IsWon;
    }));
}

void AnswerHistories(const Settings& settings)
{
    constexpr int kHistories = 9;
    const auto found = PlayAll<double>(settings, kHistories * kAges, [&](int task) {
        // Nine histories of six ages make 54 tasks: task 20 is history 3 in age 2, both from 0.
        // The loops below use history * kAges + age to find it again.
        return std::vector{StrengthIn(task / kAges, task % kAges, settings.seeds)};
    });

    std::printf(
        "## The histories\n\n"
        "The timelines take turns with nine histories. The first three have ages of their own, the others mix these "
        "ages. Under the conditions of the first timeline, the player wins half of the battles against units of the "
        "same age when the health and the damage of the own units are multiplied by this factor. Food production is at "
        "level 5 in age 0, and 10 levels higher in each later age. In age 0, the player sends only fighters. Within an "
        "age, the histories may differ by a tenth. Each number comes from %d battles.\n\n"
        "| Age | 1 | 2 | 3 | 4 | 5 | 6 | 7 | 8 | 9 |\n|-|-|-|-|-|-|-|-|-|-|\n",
        settings.seeds);
    Verdict verdict;
    for (size_t age = 0; age < kAges; ++age) {
        std::vector<double> strengths;
        std::printf("| %zu |", age);
        for (size_t history = 0; history < kHistories; ++history)
            std::printf(" %.2f |", strengths.emplace_back(found[history * kAges + age][0]));
        std::putchar('\n');
        const auto [easiest, hardest] = std::ranges::minmax(strengths);
        verdict.Expect(easiest >= 0.9 * hardest, AgeName(age) + " isn't equally hard in all histories.");
    }
    verdict.Print();
}

// ---- Campaign

/// Plays from a new savegame through the first timeline.
std::vector<Battle> PlayCampaign(uint64_t seed)
{
    constexpr size_t kEnough = 200; // a real player would have given up long before
    Player player(seed);
    GameContext& game = player.game();
    std::vector<Battle> battles;
    while (!AllMainGameBattlesWon(game) && battles.size() < kEnough) {
        const Battle& battle = battles.emplace_back(player.Fight());
        std::fprintf(stderr, "seed %llu age %d battle %d %s %.0f s, %.0f coins, %d units bought, %d kills\n",
                     static_cast<unsigned long long>(seed), battle.Age, battle.Number, battle.IsWon ? "won " : "lost",
                     battle.Seconds, battle.Coins, battle.Bought, battle.Kills);
        player.BuyUpgrades();
        GameEntity& evolve = *game.GetEntityWithFeature(Features::Evolve);
        // The age is left only when evolving is unlocked, has no price and leads to another age;
        // otherwise the next battle is fought in the present one.
        if (evolve.isLocked() || evolve.hasPrice() || !HasNextAge(game)) continue;
        evolve.isClaim(true); // free after a victory over the present age
        player.Step();
        player.Step();
    }
    return battles;
}

void AnswerCampaign(const Settings& settings)
{
    const auto campaigns =
        PlayAll<Battle>(settings, settings.seeds, [](int seed) { return PlayCampaign(uint64_t(seed) + 1); });

    std::vector<double> firstWins, totals;
    std::vector<std::vector<double>> perAge(kAges), wins(kAges), losses(kAges);
    for (const std::vector<Battle>& campaign : campaigns) {
        totals.push_back(double(campaign.size()));
        const auto first = std::ranges::find(campaign, true, &Battle::IsWon);
        // A campaign without a victory counts as one battle more than it had, since find then
        // returns the end.
        firstWins.push_back(double(first - campaign.begin()) + 1);
        // A campaign that never reached an age adds a 0, so the mean is over all campaigns.
        for (int age = 0; age < kAges; ++age)
            perAge[size_t(age)].push_back(double(std::ranges::count(campaign, age, &Battle::Age)));
        // Battles whose number differs from the player's age are left out, because only equal ones
        // are fought against units of the same age. That is what the two columns of seconds
        // promise.
        for (const Battle& battle : campaign)
            if (battle.Number == battle.Age)
                (battle.IsWon ? wins : losses)[size_t(battle.Age)].push_back(double(battle.Seconds));
    }

    std::printf("## The campaign\n\n"
                "A new player fights through the first timeline. After each battle, the player buys the next unit if "
                "the coins are enough, otherwise food production, and evolves as soon as that is free. The first "
                "victory comes in battle %.1f, and the timeline takes %.0f battles. All numbers are means of %d "
                "campaigns; in brackets are the lowest and the highest.\n\n"
                "| Age | battles | seconds until a victory over units of the same age | until a defeat |\n|-|-|-|-|\n",
                Mean(firstWins), Mean(totals), settings.seeds);
    Verdict verdict;
    verdict.Expect(Mean(firstWins) >= 2.5 && Mean(firstWins) <= 4, "the first victory should come in battle 3 or 4.");
    const auto range = [](const std::vector<double>& values) -> std::string {
        if (values.empty()) return "–";
        const auto [low, high] = std::ranges::minmax(values);
        char text[64];
        std::snprintf(text, sizeof text, "%.0f (%.0f to %.0f)", Mean(values), low, high);
        return text;
    };
    for (size_t age = 0; age < kAges; ++age) {
        std::printf("| %zu | %s | %s | %s |\n", age, range(perAge[age]).c_str(), range(wins[age]).c_str(),
                    range(losses[age]).c_str());
        const double battles = Mean(perAge[age]);
        const bool isLast = age + 1 == kAges;
        // This gives 3 to 10 battles for age 0, 4 to 10 for ages 1 to 4, and 8 to 16 for age 5.
        const int fewest = age == 0 ? 3 : isLast ? 8 : 4, most = isLast ? 16 : 10;
        verdict.Expect(battles >= fewest && battles <= most, AgeName(age) + " should take " + std::to_string(fewest) +
                                                                 " to " + std::to_string(most) + " battles.");
        verdict.Expect(wins[age].empty() || (Mean(wins[age]) >= 90 && Mean(wins[age]) <= 180),
                       "victories in " + AgeName(age) + " should take 90 to 180 seconds.");
        verdict.Expect(losses[age].empty() || std::ranges::min(losses[age]) >= 30,
                       "a defeat in " + AgeName(age) + " came within 30 seconds.");
    }
    for (const std::vector<Battle>& campaign : campaigns)
        verdict.Expect(std::ranges::none_of(campaign, [](const Battle& b) { return b.Seconds >= kStuckSeconds; }),
                       "a battle never ended.");
    verdict.Print();
}

// ---- Dungeons

bool WinsDungeon(Player& player, DungeonType type, int level, double strength)
{
    GameEntity& dungeon = *player.game().GetEntityWithDungeonProxy(type);
    dungeon.ReplaceMaxLevel(level);
    dungeon.ReplaceLevel(level);
    player.SetStrength(strength);
    return player.Fight(type).IsWon;
}

/// 0 if there is no such level.
double StrengthFor(DungeonType type, int level, int battles)
{
    auto seed = uint64_t(level);
    std::optional<Player> player(seed);
    // Only the bosses have a highest level here. The 0 becomes an empty cell in the table and is
    // left out of the comparisons.
    if (type == DungeonType::Bosses && level > player->game().worldConfig()->Dungeons.BossesConfig.MaxLevel) return 0;
    // At level 11 this is 6 * 1.2^10, about 37, for the bosses and about 3.7 for the others. The
    // search corrects the guess, but a good one saves battles.
    const double start = (type == DungeonType::Bosses ? 6 : 0.6) * std::pow(1.2, level - 1); // a rough guess
    const Search search{std::log(start), std::log(1.5), std::log(1.05), std::log(0.01)};
    return std::exp(FindBalance(search, battles, [&](double strength) {
        const bool isWon = WinsDungeon(*player, type, level, std::exp(strength));
        if (isWon && type == DungeonType::Bosses) player.emplace(++seed); // the treasure has made the old one stronger
        return isWon;
    }));
}

/// The first ten, and the levels at which other enemies begin.
constexpr int kLevels[]{1,  2,  3,  4,  5,  6,  7,  8,  9,  10, 11, 20,  21,  30,  31, 40,
                        41, 50, 51, 60, 61, 70, 71, 80, 81, 90, 91, 100, 101, 110, 111};

void AnswerDungeons(const Settings& settings)
{
    const auto types = EnumEntries(DungeonType{});
    const auto found = PlayAll<double>(settings, int(std::size(kLevels) * types.size()), [&](int task) {
        const size_t level = size_t(task) / types.size(), type = size_t(task) % types.size();
        return std::vector{StrengthFor(DungeonType(types[type].value), kLevels[level], settings.seeds)};
    });

    std::printf("## The dungeons\n\n"
                "Units win half of the battles of a level when the health and the damage that they have at the start "
                "are multiplied by this factor. Each number comes from %d battles.\n\n"
                "| Level |",
                settings.seeds);
    for (const host::EnumEntry& type : types) std::printf(" %s |", std::string(type.name).c_str());
    // One column for the level and three for the types; another DungeonType would need one more
    // here.
    std::puts("\n|-|-|-|-|");
    Verdict verdict;
    for (size_t i = 0; i < std::size(kLevels); ++i) {
        std::printf("| %d |", kLevels[i]);
        for (size_t type = 0; type < types.size(); ++type) {
            const double strength = found[i * types.size() + type][0];
            std::printf(" %s |", strength > 0 ? FormatMultiplier(strength, 2).c_str() : "");
            // Only neighbouring levels can be compared: 11 with 10 and 21 with 20, but not 20 with
            // 11.
            if (strength == 0 || i == 0 || kLevels[i] != kLevels[i - 1] + 1) continue;
            const double step = strength / found[(i - 1) * types.size() + type][0];
            const std::string place = std::string(types[type].name) + " " + std::to_string(kLevels[i]);
            // A remainder of 1 marks the first level of a bracket, where other enemies begin.
            // There the factor may drop by a tenth, elsewhere by a twentieth.
            const bool isNewBracket = kLevels[i] % kLevelsPerAge == 1;
            verdict.Expect(step >= (isNewBracket ? 0.9 : 0.95), place + " is easier than the level before.");
            verdict.Expect(step <= 1.5, place + " is much harder than the level before.");
        }
        std::puts("");
    }
    verdict.Print();
}

struct Question {
    const char* name;
    void (*Answer)(const Settings&);
};
// The questions are answered in this order, whatever the order on the command line. The names are
// matched exactly.
constexpr Question kQuestions[]{{"ladder", AnswerLadder},     {"histories", AnswerHistories},
                                {"campaign", AnswerCampaign}, {"dungeons", AnswerDungeons},
                                {"stories", AnswerStories},   {"life", AnswerLife},
                                {"pace", AnswerPace}};

} // namespace

int main(int count, char** arguments)
{
    Settings settings;
    std::set<std::string> asked;
    // ++i takes the value together with its option. An option at the very end has no value, fails
    // its condition and falls through to the usage text.
    for (int i = 1; i < count; ++i) {
        const std::string word = arguments[i];
        if (word == "--seeds" && i + 1 < count) {
            settings.seeds = std::atoi(arguments[++i]);
        } else if (word == "--jobs" && i + 1 < count) {
            settings.jobs = std::atoi(arguments[++i]);
        } else if (word == "--days" && i + 1 < count) {
            // At least 1, because an empty diary has no last evening and the plot divides by the
            // number of days.
            settings.days = std::max(std::atoi(arguments[++i]), 1);
        } else if (word == "--plot" && i + 1 < count) {
            settings.plot = arguments[++i];
        } else if (word == "--savegames" && i + 1 < count) {
            settings.savegames = arguments[++i];
        } else if (std::ranges::find(kQuestions, word, &Question::name) != std::end(kQuestions)) {
            asked.insert(word);
        } else {
            std::fputs("usage: balance [OPTIONS] [ladder] [histories] [campaign] [dungeons] [stories] [life] [pace]\n"
                       "Without a name, it does all.\n"
                       "  --seeds N            battles for each number, 100 by default\n"
                       "  --jobs N             games at the same time\n"
                       "  --days N             length of a life\n"
                       "  --plot FILE          saves the picture of the lives\n"
                       "  --savegames FOLDER   keeps the data folders of the lives\n",
                       stderr);
            return 2;
        }
    }
    // Lives until main returns, since settings.savegames may point to its path for as long as
    // questions are answered.
    const TempFolder own;
    if (settings.savegames.empty()) settings.savegames = own.path.string();
    std::puts("# Is the game fair?\n"
              "`balance` plays the real game without a screen and checks the results. Run it after changes of the "
              "battle or its data:\n\n"
              "    cmake --build build/release --target balance\n"
              "    build/release/balance --jobs 4 --plot docs/life.svg > docs/balance.md\n\n"
              "All questions together may take hours. To ask only one, name it: `balance --help` lists them.\n");
    try {
        for (const Question& question : kQuestions) {
            if (!asked.empty() && !asked.contains(question.name)) continue;
            question.Answer(settings);
            // Hands over each finished answer before the next, long one begins.
            std::fflush(stdout);
        }
    } catch (const std::exception& error) {
        // The first failure ends the run: answers already printed stay, the remaining questions
        // are skipped. Code 1 tells this from the 2 for a wrong command line.
        std::fprintf(stderr, "balance: %s\n", error.what());
        return 1;
    }
}
