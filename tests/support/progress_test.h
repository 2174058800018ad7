// The running game, with short cuts to any point of a player's progress.
#pragma once

#include "ages/ages.h"
#include "app/feature_names.h"
#include "support/running_game.h"
#include "unlocks/unlocks.h"

class ProgressTest : public RunningGame {
protected:
    ProgressTest() : RunningGame(Seeded(7)) { Run(0.1f); }

    AgeSavegame& ageRecord() { return savegame().AgesSavegame.CurrentAge; }

    /// Unlocks or locks the feature, whatever the player has reached.
    GameEntity& Feature(const char* name, bool isUnlocked = true)
    {
        GameEntity* known = game().GetEntityWithFeature(name);
        GameEntity& feature = known ? *known : game().CreateEntity();
        if (!known) feature.AddFeature(name);
        feature.isLocked(!isUnlocked);
        return feature;
    }
    void ApplyRune(RuneType type)
    {
        GameEntity& rune = game().CreateEntity();
        rune.AddRuneType(type);
        rune.isRune(true);
        rune.isApply(true);
    }
    void GoTo(int32_t age, int32_t battle)
    {
        game().ReplaceCurrentAge(age);
        game().ReplaceCurrentBattle(battle);
        game().ReplaceMaxBattle(battle);
        Step();
    }
};
