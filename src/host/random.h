// Random: random numbers that can be repeated.
#pragma once

#include "host/math.h"
#include "host/service.h"

#include <deque>
#include <initializer_list>
#include <utility>

namespace host {

/// The same seed gives the same numbers on every machine. Every call draws once, whatever its range.
class Random {
public:
    explicit Random(uint64_t seed = 0) { Seed(seed); }

    void Seed(uint64_t seed);
    /// For continuing the same numbers later.
    uint64_t state() const { return state_; }
    void Restore(uint64_t state) { state_ = state; }

    float Uniform01(); ///< from 0, below 1
    /// From `low`, below `high`; `low` when there is nothing between them.
    int32_t Range(int32_t low, int32_t high);
    float Range(float low, float high) { return low + (high - low) * Uniform01(); }
    Vec2 InUnitCircle(); ///< draws twice

    /// Starts with the last element.
    template <class List>
    void Shuffle(List&& list)
    {
        for (size_t n = list.size(); n > 1; --n) std::swap(list[n - 1], list[size_t(Range(0, int32_t(n)))]);
    }

    /// The next draws: numbers from 0 to 1, as Uniform01 would give them.
    void Script(std::initializer_list<float> draws) { script_.insert(script_.end(), draws); }

private:
    uint32_t Next();

    uint64_t state_ = 0;
    std::deque<float> script_;
};

/// Rules and looks draw from different streams, so that a battle runs the same without its pictures.
class Chance : public Service<Chance> {
public:
    /// `moment` makes the ids of a later start differ from those of an earlier one with the same seed.
    explicit Chance(uint64_t seed, uint64_t moment = 0) : rules(seed), looks(seed + 1), ids((seed + 2) ^ moment) {}
    Random rules;
    Random looks;
    Random ids;
};

inline Random& random() { return Chance::current().rules; }
inline Random& looksRandom() { return Chance::current().looks; }
/// Like newGuid, but the same seed gives the same ids: not secret.
std::string newId();

} // namespace host
