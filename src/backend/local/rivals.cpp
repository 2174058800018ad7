#include "backend/local/rivals.h"

#include "host/data/crypto.h"

#include <cmath>
#include <cstring>
#include <numbers>

struct RivalsConfig {
    std::vector<std::string> Names;
    int32_t SittingsPerDay = 0;
    double Spread = 0;                          ///< of the logarithm of the time that they play
    std::map<std::string, double> WeekTrophies; ///< of the middle rival, by the league in the board's name
    double MinutesPerTrophy = 0;
    double RaceMinutes = 0; ///< of the middle rival
    std::map<std::string, double> MinutesPerAge;
    std::vector<double> FoodLevels; ///< with which each age is left; see docs/balance.md
    uint32_t GlobalCount = 0;
    int32_t GlobalTimelines = 0;
    double GlobalDays = 0; ///< that these ages take

    void Describe(host::Fields& f)
    {
        f("Names", Names)("SittingsPerDay", SittingsPerDay)("Spread", Spread);
        if (Names.empty()) f.Fail("rivals need names");
        f.In("League", [&] { f("WeekTrophies", WeekTrophies)("MinutesPerTrophy", MinutesPerTrophy); });
        f.In("Race", [&] { f("Minutes", RaceMinutes)("MinutesPerAge", MinutesPerAge)("FoodLevels", FoodLevels); });
        f.In("Global", [&] { f("Count", GlobalCount)("Timelines", GlobalTimelines)("Days", GlobalDays); });
    }
};

const RivalsConfig& rivalsConfig() { return *host::LoadConfig<RivalsConfig>("RivalsConfig"); }

namespace {

using host::DateTime;
using host::TimeSpan;

/// The same numbers for the same text on every machine, and none taken from the game's own stream.
class Dice {
public:
    explicit Dice(std::string_view seed) { std::memcpy(&state_, host::Sha256(seed).data(), sizeof state_); }

    double uniform() ///< from 0 to below 1
    {
        state_ = state_ * 6364136223846793005u + 1442695040888963407u;
        return double(state_ >> 11) / double(uint64_t(1) << 53);
    }
    size_t Below(size_t count) { return size_t(uniform() * double(count)); }
    double LogNormal(double spread)
    {
        const double radius = std::sqrt(-2 * std::log(1 - uniform()));
        return std::exp(spread * radius * std::cos(2 * std::numbers::pi * uniform()));
    }

private:
    uint64_t state_;
};

/// All names differ: each further round through the list adds a number.
std::vector<std::string> RivalNames(const RivalsConfig& config, Dice dice, size_t count)
{
    std::vector<std::string> pool = config.Names, names;
    for (size_t i = pool.size(); i > 1; --i) std::swap(pool[i - 1], pool[dice.Below(i)]);
    for (size_t i = 0; i < count; ++i) {
        const size_t round = i / pool.size();
        names.push_back(pool[i % pool.size()] + (round ? std::to_string(round * 10 + dice.Below(10)) : ""));
    }
    return names;
}

struct Played {
    double minutes = 0;
    DateTime last;
};

/// Spreads a rival's minutes over a few sittings a day, each in its own part of the event.
Played PlayedUntil(const DateTime& time, const LeaderboardInfo& board, double allMinutes, int sittingsPerDay,
                   Dice& dice)
{
    const DateTime start = board.StartDate->utc();
    const TimeSpan length = *board.EndDate - *board.StartDate;
    std::vector<double> shares(size_t(std::clamp(std::round(length.totalDays() * sittingsPerDay), 1., 1000.)));
    double allShares = 0;
    for (double& share : shares) allShares += share = dice.uniform() + 0.1;

    const double stretch = length.totalMinutes() / double(shares.size()), now = (time - start).totalMinutes();
    Played played{0, start};
    for (size_t i = 0; i < shares.size(); ++i) {
        const double minutes = std::min(allMinutes * shares[i] / allShares, stretch);
        const double begin = double(i) * stretch + dice.uniform() * (stretch - minutes);
        if (now <= begin) break;
        const double spent = std::min(now - begin, minutes);
        played = {played.minutes + spent, start + TimeSpan::Minutes(begin + spent)};
    }
    return played;
}

/// The first value whose key is part of the board's name: as they are sorted, "0_True" comes before "True".
double OfBoard(const std::map<std::string, double>& values, const LeaderboardInfo& board)
{
    for (const auto& [part, value] : values)
        if (board.Name.find("_" + part + "_") != std::string::npos) return value;
    return 1;
}

/// Timeline, age and food level.
std::vector<int64_t> ProgressAfter(const RivalsConfig& config, double ages)
{
    const size_t whole = size_t(ages), age = whole % config.FoodLevels.size();
    return {int64_t(whole / config.FoodLevels.size()), int64_t(age),
            int64_t((ages - double(whole)) * config.FoodLevels[age])};
}

} // namespace

std::vector<LeaderboardScore> RivalsAt(const std::string& divisionId, const LeaderboardInfo& board, size_t places,
                                       const DateTime& time)
{
    const RivalsConfig& config = rivalsConfig();
    const bool isEvent = board.StartDate && board.EndDate;
    const bool isLeague = board.ScoreLayers.size() == 1;
    std::vector<LeaderboardScore> rivals;
    for (std::string& name : RivalNames(config, Dice(divisionId), std::min<size_t>(places, config.GlobalCount))) {
        LeaderboardScore& rival = rivals.emplace_back();
        rival.ParticipantId = "rival-" + std::to_string(rivals.size());
        rival.ParticipantName = std::move(name);
        Dice dice(divisionId + rival.ParticipantId);
        if (isEvent) {
            const double usual =
                isLeague ? OfBoard(config.WeekTrophies, board) * config.MinutesPerTrophy : config.RaceMinutes;
            const Played played =
                PlayedUntil(time, board, usual * dice.LogNormal(config.Spread), config.SittingsPerDay, dice);
            rival.Scores = isLeague ? std::vector{int64_t(played.minutes / config.MinutesPerTrophy)}
                                    : ProgressAfter(config, played.minutes / OfBoard(config.MinutesPerAge, board));
            rival.LastUpdated = played.last;
        } else { // most are near the beginning, few far ahead; a rival at the end begins again
            const double allAges = double(config.GlobalTimelines) * double(config.FoodLevels.size());
            const double played = dice.uniform() + (time - DateTime()).totalDays() / config.GlobalDays;
            rival.Scores = ProgressAfter(config, std::pow(played - std::floor(played), 2) * allAges);
            rival.LastUpdated = time.date() - TimeSpan::Days(dice.uniform());
        }
        rival.Scores.resize(board.ScoreLayers.size());
    }
    return rivals;
}
