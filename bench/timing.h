// Timing: what all measurements need.
#pragma once

#include <algorithm>
#include <chrono>
#include <cmath>
#include <vector>

inline double SecondsSince(std::chrono::steady_clock::time_point start)
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// The median, since other programs disturb only single frames.
inline double Median(std::vector<double> times)
{
    std::ranges::nth_element(times, times.begin() + std::ptrdiff_t(times.size() / 2));
    return times[times.size() / 2];
}

/// The seconds of the fastest round: other programs can only make it slower.
template <class Work>
double QuickestOf(int rounds, Work work)
{
    double best = HUGE_VAL;
    for (int round = 0; round < rounds; ++round) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, SecondsSince(start));
    }
    return best;
}
