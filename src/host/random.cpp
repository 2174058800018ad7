/*
 * Draws repeatable numbers from a 64-bit state that Next moves on by one step. Uniform01 and the
 * integer Range use up scripted draws first, and only then call Next.
 */
#include "host/random.h"

#include "host/data/crypto.h"

namespace host {

void Random::Seed(uint64_t seed)
{
    state_ = seed + 1442695040888963407;
    Next();
}

/// PCG: a simple sequence whose top bits decide how the others are rotated.
uint32_t Random::Next()
{
    const uint64_t state = state_;
    state_ = state * 6364136223846793005 + 1442695040888963407;
    const uint32_t bits = uint32_t(((state >> 18) ^ state) >> 27);
    const uint32_t turn = uint32_t(state >> 59);
    // The mask keeps the shift below 32 when `turn` is 0.
    return bits >> turn | bits << (-turn & 31);
}

float Random::Uniform01()
{
    if (!script_.empty()) {
        const float draw = script_.front();
        script_.pop_front();
        return draw;
    }
    return float(Next() >> 8) * 0x1p-24f;
}

int32_t Random::Range(int32_t low, int32_t high)
{
    const int64_t count = std::max<int64_t>(int64_t(high) - low, 1);
    const bool scripted = !script_.empty();
    // From 3 to 7, `count` is 4: a scripted 0.5 gives 2, hence 5. A scripted 1 gives 4, which the
    // next line cuts to 3, hence 6.
    const int64_t drawn =
        scripted ? int64_t(double(Uniform01()) * double(count)) : int64_t((Next() * uint64_t(count)) >> 32);
    return int32_t(low + std::min(drawn, count - 1));
}

Vec2 Random::InUnitCircle()
{
    const float angle = Range(0.f, 2 * kPi);
    // Without the root, points would crowd at the centre.
    const float radius = std::sqrt(Uniform01());
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

std::string newId()
{
    std::string bytes(16, 0);
    for (char& byte : bytes) byte = char(Chance::current().ids.Range(0, 256));
    return GuidOf(bytes);
}

} // namespace host
