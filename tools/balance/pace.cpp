// The pace: whether the same late battle needs equally strong units at every frame rate and every battle speed.

#include "life/diary.h"
#include "player.h"
#include "questions.h"

#include "battle/flow/battle_speed.h"
#include "host/data/enum_names.h"
#include "pilot/temp_folder.h"
#include "stats/stat_tree.h"

#include <array>
#include <cmath>

namespace {

constexpr double kFoodPerSecond = 10;
constexpr double kShareWon = 0.85;
constexpr double kMostApart = 0.05; // between the strengths of two paces

struct Pace {
    int framesPerSecond;
    float speed;
};
// Each rate is paired with each speed, which makes 3 · 2 = 6 paces. AnswerPace numbers them with
// the speed counting up first.
constexpr std::array kRates{30, 60, 144};
constexpr std::array kSpeeds{1, 2};

std::filesystem::path SavegameOf(const Settings& settings)
{
    return std::filesystem::path(settings.savegames) / "seed-1";
}

/// Fights the same battle again and again, and buys nothing in between.
class Veteran {
public:
    Veteran(const Settings& settings, uint64_t seed, Pace pace)
    {
        namespace fs = std::filesystem;
        // Plays on a copy of the life's folder, since many games start from the same savegame,
        // several of them at a time, and what one saves mustn't reach another.
        fs::copy(SavegameOf(settings), folder_.path, fs::copy_options::recursive);
        host::Options options = HeadlessGame::Seeded(seed);
        options.data = folder_.path;
        // Moves the clock on by the length of the life, so that the game doesn't begin before its
        // own savegame was written.
        options.start = options.start + host::TimeSpan::Days(settings.days);
        player_.emplace(options);
        GameContext& game = player_->game();
        battle_ = game.currentBattle();
        player_->frameSeconds = 1 / float(pace.framesPerSecond);
        // That is 800 s at x1 and 400 s at x2.
        player_->patience = 2 * kStuckSeconds / pace.speed; // the same time of the battle at each speed
        // The factor is the wanted value over the present one, so that whatever the savegame
        // brings along cancels out: a present production of 4 gives 10 / 4 = 2.5.
        Boost(StatType::FoodProduction, kFoodPerSecond / GetStatValue(game, {StatType::FoodProduction}));
        Boost(StatType::BattleSpeed, double(pace.speed) / GetBattleSpeed(game));
    }
    Battle Fight(double strength)
    {
        GameContext& game = player_->game();
        // Undoes what the fight before has changed: without this, a victory could lead on to the
        // next battle, and the strengths would belong to different enemies.
        game.ReplaceCurrentBattle(battle_);
        game.ReplaceMaxBattle(battle_);
        player_->SetStrength(strength);
        return player_->Fight();
    }

private:
    void Boost(StatType stat, double factor)
    {
        player_->Do("boost " + std::string(host::EnumName(stat)) + " " + std::to_string(factor));
    }
    // Must stay above player_: members are destroyed in reverse order, so the folder outlives the
    // game that uses it.
    const TempFolder folder_;
    std::optional<Player> player_;
    int32_t battle_ = 0;
};

/// The strength at which kShareWon of the battles are won, as a logarithm. A defeat raises it more than a victory
/// lowers it, so that both cancel out at this share.
double FindStrength(const Settings& settings, uint64_t seed, Pace pace)
{
    constexpr double kFirstStep = 0.5;
    const int battles = 2 * settings.seeds;
    Veteran veteran(settings, seed, pace);
    double strength = 0, sum = 0;
    for (int i = 0; i < battles; ++i) {
        // The division is one of integers, so the step is 0.5 for three battles, then 0.25, then
        // 0.167. At 0.5, a victory lowers the strength by 0.075 and a defeat raises it by 0.425.
        const double step = kFirstStep / (1 + i / 3);
        const bool isWon = veteran.Fight(std::exp(strength)).IsWon;
        strength += isWon ? -step * (1 - kShareWon) : step * kShareWon;
        // Only the second half counts, when the search has left its starting point behind: with
        // 100 seeds, the mean of the last 100 of 200 strengths.
        if (i >= battles / 2) sum += strength;
    }
    return sum / (battles - battles / 2);
}

} // namespace

void AnswerPace(const Settings& settings)
{
    if (!std::filesystem::exists(SavegameOf(settings)))
        PlayAll<Evening>(settings, 1, [&](int) { return Live(1, settings.days, settings.savegames); });

    constexpr size_t kGames = 8; // at each pace; with four, chance alone once made 5 %
    const auto found = PlayAll<double>(settings, int(kRates.size() * kSpeeds.size() * kGames), [&](int task) {
        // Task 29 is game 5 of pace 3, which means 60 frames at x2, with seed 30. The table below
        // reads the answers by the same numbering.
        const size_t pace = size_t(task) / kGames;
        const Pace its{kRates[pace / kSpeeds.size()], float(kSpeeds[pace % kSpeeds.size()])};
        const double strength = FindStrength(settings, uint64_t(task) + 1, its);
        std::fprintf(stderr, "%d frames/s, x%.0f: strength %.3f\n", its.framesPerSecond, double(its.speed),
                     std::exp(strength));
        return std::vector{strength};
    });

    std::printf("## The pace\n\n"
                "Neither the frame rate nor the battle speed that a player has bought may decide a battle. After a "
                "life of %d days, the player fights the same battle again and again, with %.0f pieces of food a "
                "second. Each number is the factor on the strength of the army that is needed to win %.0f %% of the "
                "battles. The highest number may be at most %.0f %% above the lowest.\n\n"
                "| Frames a second |",
                settings.days, kFoodPerSecond, 100 * kShareWon, 100 * kMostApart);
    for (const int speed : kSpeeds) std::printf(" at x%d |", speed);
    // One column for the frame rate and one for each of kSpeeds; another speed needs another
    // column here.
    std::puts("\n|-|-|-|");
    std::vector<double> strengths;
    for (size_t pace = 0; pace < kRates.size() * kSpeeds.size(); ++pace) {
        double sum = 0;
        // The mean of logarithms is the geometric mean of the factors, so 0.5 and 2 average to 1.
        for (size_t game = 0; game < kGames; ++game) sum += found[pace * kGames + game][0];
        strengths.push_back(std::exp(sum / kGames));
        if (pace % kSpeeds.size() == 0) std::printf("| %d |", kRates[pace / kSpeeds.size()]);
        std::printf(" %.3f |%s", strengths.back(), (pace + 1) % kSpeeds.size() == 0 ? "\n" : "");
    }
    const auto [least, most] = std::ranges::minmax(strengths);
    Verdict verdict;
    verdict.Expect(most / least <= 1 + kMostApart, "the pace decides battles.");
    verdict.Print();
}
