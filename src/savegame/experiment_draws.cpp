/*
 * Draws experiment variants from a savegame's id alone. The id is hashed to a seed, the seed
 * starts a generator, and each experiment takes the draw at the place of its enum value. Changing
 * the hash, the generator or those values would move players to other variants.
 */
#include "savegame/experiment_draws.h"

#include "host/errors.h"

#include <array>

namespace {

// The order here is free, as the enum value picks the draw. Each value has to stay below
// kDrawCount.
constexpr Experiment kDrawn[] = {
    Experiment::SlayerLessRewards,       Experiment::ShopIconReplacer, Experiment::SlayerSeasonLastChance,
    Experiment::RelicShardsInRaceOffers, Experiment::EvolveOnHomeV2,
};
constexpr size_t kDrawCount = 97;

/// The subtractive generator behind all draws ever made: it must always give the same numbers, overflows included.
class DrawGenerator {
public:
    explicit DrawGenerator(int32_t seed)
    {
        // INT32_MIN has no positive counterpart, so the largest number takes its place. Seeds 5
        // and -5 give the same draws.
        int32_t value = Minus(161803398, seed == INT32_MIN ? kLargest : std::abs(seed));
        numbers_[55] = value;
        int32_t next = 1;
        for (int i = 1; i < 55; ++i) {
            // 21 and 55 share no factor, so the places 21, 42, 8 and so on cover 1 to 54 once
            // each; 55 was filled above.
            int32_t& number = numbers_[21 * i % 55];
            number = next;
            next = Wrap(Minus(value, next));
            value = number;
        }
        for (int round = 0; round < 4; ++round)
            for (int i = 1; i < 56; ++i) numbers_[i] = Wrap(Minus(numbers_[i], numbers_[1 + (i + 30) % 55]));
    }

    /// From 0, below 1.
    double Next()
    {
        if (++first_ == 56) first_ = 1;
        if (++second_ == 56) second_ = 1;
        int32_t number = Minus(numbers_[first_], numbers_[second_]);
        // Keeps the quotient below 1, on which the variants rely.
        if (number == kLargest) --number;
        numbers_[first_] = Wrap(number);
        return numbers_[first_] * (1.0 / kLargest);
    }

private:
    static constexpr int32_t kLargest = INT32_MAX;

    static int32_t Minus(int32_t a, int32_t b) { return int32_t(uint32_t(a) - uint32_t(b)); }
    static int32_t Wrap(int32_t number) { return number < 0 ? number + kLargest : number; }

    std::array<int32_t, 56> numbers_{}; // from 1
    int first_ = 0;
    int second_ = 21;
};

} // namespace

int32_t GetStableHashCode(std::string_view guid)
{
    // The places of the bytes' digits: the first three groups are numbers, stored from their last byte.
    static constexpr uint8_t kPlaces[] = {6, 4, 2, 0, 11, 9, 16, 14, 19, 21, 24, 26, 28, 30, 32, 34};
    const auto digit = [&](size_t place) {
        const char c = guid[place];
        if (c >= '0' && c <= '9') return c - '0';
        if (c >= 'a' && c <= 'f') return c - 'a' + 10;
        if (c >= 'A' && c <= 'F') return c - 'A' + 10;
        throw host::ArgumentError("guid");
    };
    if (guid.size() != 36) throw host::ArgumentError("guid");

    uint32_t hash = 17;
    // Unsigned, so that overflow wraps in a defined way. An id that starts with "01020304" begins
    // with the byte 04: 17 * 31 + 4 = 531.
    for (const uint8_t place : kPlaces) hash = hash * 31 + uint32_t(digit(place) * 16 + digit(place + 1));
    return int32_t(hash);
}

std::vector<double> CreateDraws(int32_t seed)
{
    DrawGenerator generator(seed);
    std::vector<double> draws(kDrawCount);
    for (double& draw : draws) draw = generator.Next();
    return draws;
}

std::optional<int32_t> TryGetVariant(double draw, double audience, int32_t variantCount)
{
    // Also keeps an audience of 0 from being divided by. With audience 0.5 and two variants, draw
    // 0.1 gives 0, 0.3 gives 1 (0.6 * 2 = 1.2), and 0.7 gives none.
    if (draw >= audience) return {};
    return int32_t(draw / audience * variantCount);
}

std::map<Experiment, int32_t> GetPossibleAssignments(int32_t seed)
{
    const std::vector<double> draws = CreateDraws(seed);
    std::map<Experiment, int32_t> variants;
    // Everybody takes part: a draw below 0.5 gives variant 0, the others variant 1.
    for (const Experiment experiment : kDrawn)
        if (const auto variant = TryGetVariant(draws[size_t(experiment)], 1, 2)) variants[experiment] = *variant;
    return variants;
}
