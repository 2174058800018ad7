// Dungeons' configuration: what waits in the three dungeons. Ten levels share one bracket.
#pragma once

#include "app/lists.h"
#include "config/age_config.h"
#include "config/boss_config.h"
#include "config/waves_config.h"

inline constexpr int32_t kLevelsPerAge = 10;

/// Levels count from 1. After the last bracket comes the first one again.
template <class Bracket>
const Bracket& BracketOf(const std::vector<Bracket>& brackets, int32_t level)
{
    // Integer division puts levels 1 to 10 at index 0 and 11 to 20 at index 1. With three
    // brackets, level 31 gives index 3, which wraps to the first bracket.
    return GetAtIndexWrapped(brackets, (level - 1) / kLevelsPerAge);
}

// One bracket of the zombie rush: the player fights with the units of an age, the enemy with a
// list of its own instead of an age.
struct ZombieRushContainer {
    std::shared_ptr<const AgeConfig> PlayerAge;
    std::vector<std::shared_ptr<const UnitConfig>> EnemyUnits;
    void Describe(auto& f)
    {
        f("PlayerAge", PlayerAge)("EnemyUnits", EnemyUnits);
        if (EnemyUnits.size() != 3) f.Fail("a zombie rush needs three EnemyUnits");
    }
};

struct ZombieRushConfig {
    float FoodPerSecond = 0;
    std::string Map; ///< unused: the template "ZombieRushMap" is shown
    std::vector<ZombieRushContainer> ZombieRushBrackets;
    std::vector<std::shared_ptr<const WavesConfig>> WavesConfigs; ///< one for each level of a bracket
    void Describe(auto& f)
    {
        f("FoodPerSecond", FoodPerSecond)("Map", Map);
        // An empty list fails here, so that a level finds at least one bracket and one set of
        // waves to pick from.
        f.NotEmpty("ZombieRushBrackets", ZombieRushBrackets).NotEmpty("WavesConfigs", WavesConfigs);
    }
};

struct SpeechLine {
    TextKey Text;
    void Describe(auto& f) { f("Text", Text); }
};

// One bracket of the stories. Here both sides have an age, and the story names its own map apart
// from the maps of those ages.
struct StoriesContainer {
    TextKey Name;
    TextKey Description;
    std::shared_ptr<const AgeConfig> PlayerAge;
    std::shared_ptr<const AgeConfig> EnemyAge;
    TextKey EnemyUnitsName;
    std::string MapPrefab;
    std::vector<SpeechLine> SpeechLines;
    void Describe(auto& f)
    {
        f("Name", Name)("Description", Description)("PlayerAge", PlayerAge)("EnemyAge", EnemyAge);
        f("EnemyUnitsName", EnemyUnitsName)("MapPrefab", MapPrefab)("SpeechLines", SpeechLines);
        // For "world/maps/clay" this needs a drawing "world/maps/clay/ground" or
        // "world/maps/clay/player/ground".
        CheckLayer(f, MapPrefab, "ground");
    }
};

struct StoriesConfig {
    float FoodPerSecond = 0;
    std::vector<StoriesContainer> Stories;
    std::vector<std::shared_ptr<const WavesConfig>> WavesConfigs; ///< one for each level of a bracket
    void Describe(auto& f)
    {
        f("FoodPerSecond", FoodPerSecond).NotEmpty("Stories", Stories).NotEmpty("WavesConfigs", WavesConfigs);
    }
};

// One bracket of the boss dungeon: a boss, and the age whose units the player brings against it.
struct BossDungeonContainer {
    std::shared_ptr<const BossConfig> Boss;
    std::shared_ptr<const AgeConfig> PlayerAge;
    void Describe(auto& f) { f("Boss", Boss)("PlayerAge", PlayerAge); }
};

// Has no waves, unlike the other two dungeons, but states a highest level.
struct BossesDungeonConfig {
    float FoodPerSecond = 1;
    std::vector<BossDungeonContainer> BossDungeons;
    int32_t MaxLevel = 0;
    void Describe(auto& f)
    {
        f("FoodPerSecond", FoodPerSecond).NotEmpty("BossDungeons", BossDungeons)("MaxLevel", MaxLevel);
    }
};

struct DungeonsConfig {
    ::ZombieRushConfig ZombieRushConfig;
    ::StoriesConfig StoriesConfig;
    // The members above need the leading :: because they bear the names of their types; this one
    // has a name of its own.
    BossesDungeonConfig BossesConfig;
    void Describe(auto& f)
    {
        f("ZombieRushConfig", ZombieRushConfig)("StoriesConfig", StoriesConfig)("BossesConfig", BossesConfig);
    }
};
