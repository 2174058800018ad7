// Diary: the progress of a free player on the evening of each day.
#pragma once

#include "free_player.h"

#include <string>
#include <vector>

struct Collection {
    int32_t owned = 0;
    int32_t levels = 0; ///< the sum of all levels; an ascension counts as the levels that it took
};

/// Plain values, so that it can pass from one process to another.
struct Evening {
    int32_t timeline = 0; ///< from 0, as age and tier
    int32_t age = 0;
    double power = 1;
    double enemyPower = 1;
    Collection cards, skills, relics, items;
    int32_t runeLevels = 0;
    int32_t companions = 0;
    int32_t unitsWithRelic = 0;
    bool hasSecondEffect = false; ///< on a relic that is worn
    int32_t dungeonLevels[3]{};
    int32_t tasks = 0; ///< daily ones that the player has ever completed
    int32_t seasonTier = 0;
    int32_t badges = 0;
    int32_t league = 0;
    FreePlayer::Tally tally;

    // Only on the last evening, in milliseconds of processor time.
    double signTime = 0;
    double loadTime = 0;
    size_t savegameBytes = 0;

    /// True after a new age, a new item or a new level in a collection. Coins, food and gems don't count.
    bool IsAheadOf(const Evening& before) const;
};
using Diary = std::vector<Evening>;

/// Throws when the game logs an error. The data folder is copied to `keptIn`, unless that is empty.
Diary Live(uint64_t seed, int days, const std::string& keptIn);

/// An SVG with a line for each life.
std::string Plot(const std::vector<Diary>& lives);
