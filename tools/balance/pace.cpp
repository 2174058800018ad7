// The pace: whether one army wins the same late battle as often at every rate of frames and every speed of the battle.

#include "life/diary.h"
#include "player.h"
#include "questions.h"

#include "battle/flow/battle_speed.h"
#include "host/data/enum_names.h"
#include "pilot/temp_folder.h"
#include "progression/stats/stat_tree.h"

#include <array>
#include <cmath>

namespace {

constexpr double kFoodPerSecond = 10;
constexpr double kShareWon = 0.85; // at the usual pace
constexpr int kBattlesInAGame = 20;

struct Pace {
    int framesPerSecond = 60;
    float speed = 1;
};
constexpr std::array kRates{30, 60, 144};
constexpr std::array kSpeeds{1, 2};

std::filesystem::path savegameOf(const Settings& settings)
{
    return std::filesystem::path(settings.savegames) / "seed-1";
}

/// Fights the same battle again and again, and buys nothing in between.
class Veteran {
public:
    Veteran(const Settings& settings, uint64_t seed, Pace pace)
    {
        namespace fs = std::filesystem;
        fs::copy(savegameOf(settings), folder_.path, fs::copy_options::recursive);
        host::Options options = HeadlessGame::seeded(seed);
        options.data = folder_.path;
        options.start = options.start + host::TimeSpan::Days(settings.days);
        player_.emplace(options);
        GameContext& game = player_->game();
        battle_ = game.currentBattle();
        player_->frameSeconds = 1 / float(pace.framesPerSecond);
        Boost(StatType::FoodProduction, kFoodPerSecond / GetStatValue(game, {StatType::FoodProduction}));
        Boost(StatType::BattleSpeed, double(pace.speed) / battleSpeed(game));
    }
    Battle Fight(double strength)
    {
        GameContext& game = player_->game();
        game.ReplaceCurrentBattle(battle_);
        game.ReplaceMaxBattle(battle_);
        player_->SetStrength(strength);
        return player_->Fight();
    }

private:
    void Boost(StatType stat, double factor)
    {
        player_->Do("boost " + std::string(host::enumName(stat)) + " " + std::to_string(factor));
    }
    const TempFolder folder_;
    std::optional<Player> player_;
    int32_t battle_ = 0;
};

/// With which his army wins so often. A defeat weighs as much as the victories that go with it.
double FindStrength(const Settings& settings)
{
    constexpr double kFirstStep = 0.1, kLastStep = 0.01;
    const int battles = 2 * settings.seeds;
    Veteran veteran(settings, 1, {});
    double strength = 0, sum = 0; // of its logarithm
    for (int i = 0; i < battles; ++i) {
        const double step = std::max(kFirstStep / (1 + i / 10), kLastStep);
        const bool isWon = veteran.Fight(std::exp(strength)).IsWon;
        strength += isWon ? -step * (1 - kShareWon) : step * kShareWon;
        if (i >= battles / 2) sum += strength;
    }
    return std::exp(sum / (battles - battles / 2));
}

} // namespace

void AnswerPace(const Settings& settings)
{
    if (!std::filesystem::exists(savegameOf(settings)))
        PlayAll<Evening>(settings, 1, [&](int) { return Live(1, settings.days, settings.savegames); });

    const double strength =
        PlayAll<double>(settings, 1, [&](int) { return std::vector{FindStrength(settings)}; })[0][0];
    const int games = (4 * settings.seeds + kBattlesInAGame - 1) / kBattlesInAGame, battles = games * kBattlesInAGame;
    const auto results = PlayAll<char>(settings, int(kRates.size() * kSpeeds.size()) * games, [&](int task) {
        const auto pace = size_t(task / games);
        const Pace its{kRates[pace / kSpeeds.size()], float(kSpeeds[pace % kSpeeds.size()])};
        Veteran veteran(settings, uint64_t(task) + 2, its);
        std::vector<char> wins;
        float seconds = 0;
        for (int i = 0; i < kBattlesInAGame; ++i) {
            const Battle battle = veteran.Fight(strength);
            wins.push_back(battle.IsWon);
            seconds += battle.Seconds;
        }
        std::fprintf(stderr, "%d frames/s, x%.0f: %d of %d battles won, in %.0f s on average\n", its.framesPerSecond,
                     double(its.speed), int(std::ranges::count(wins, 1)), kBattlesInAGame,
                     double(seconds) / kBattlesInAGame);
        return wins;
    });

    std::printf(
        "## The pace\n\n"
        "Neither the screen nor the speed that he bought may decide a battle. After %d days of free play a player "
        "fights one battle again and again, with %.0f pieces of food a second and an army that wins about "
        "%.0f %%. Each number is the share of %d battles that he won.\n\n| Frames a second |",
        settings.days, kFoodPerSecond, 100 * kShareWon, battles);
    for (const int speed : kSpeeds) std::printf(" at x%d |", speed);
    std::puts("\n|-|-|-|");
    std::vector<double> shares;
    for (size_t pace = 0; pace < kRates.size() * kSpeeds.size(); ++pace) {
        int won = 0;
        for (size_t game = 0; game < size_t(games); ++game)
            won += int(std::ranges::count(results[pace * size_t(games) + game], 1));
        shares.push_back(100. * won / battles);
        if (pace % kSpeeds.size() == 0) std::printf("| %d |", kRates[pace / kSpeeds.size()]);
        std::printf(" %.0f %% |%s", shares.back(), (pace + 1) % kSpeeds.size() == 0 ? "\n" : "");
    }
    constexpr double kFarthest = 8;
    const auto [least, most] = std::ranges::minmax(shares);
    Verdict verdict;
    verdict.Expect(most - least <= kFarthest, "the pace decides battles.");
    verdict.Print();
}
