/*
 * Builds the run order of a battle's systems, from its start through food, combat, waves and units
 * to its end, pause and speed.
 */
#include "game/battle_feature.h"

#include "app/phase_logger.h"
#include "battle/combat/combat.h"
#include "battle/combat/combat_effects.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/hit_points.h"
#include "battle/earnings/earnings.h"
#include "battle/field/map.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_end.h"
#include "battle/flow/battle_speed.h"
#include "battle/flow/pause.h"
#include "battle/food/food.h"
#include "battle/units/units.h"
#include "relics/relics/relics.h"
#include "skills/unit/unit_skills.h"

BattleFeature::BattleFeature(Contexts& contexts)
{
    AddBattleStartSystems(*this, contexts);
    // The same logger type is added twice around the food feature, so each gets a name of its own.
    AddNamed<PhaseLogger>("BeforeFoodFeatureSystemLogger", "Food Feature Start");
    Add<FoodFeature>(contexts);
    AddNamed<PhaseLogger>("AfterFoodFeatureSystemLogger", "Food Feature End");
    // Combat stands above hit points, so what it sets can reach them in the same frame; swapped,
    // it would wait for the next.
    Add<CombatFeature>(contexts);
    Add<HpFeature>(contexts);
    Add<RelicsFeature>(contexts);
    Add<UnitSkillsFeature>(contexts);
    Add<CombatEffectsFeature>(contexts);
    Add<CombatEffectFeature>(contexts);
    Add<BattleRewardsFeature>(contexts);
    Add<WaveFeature>(contexts);
    Add<WaveIndicatorFeature>(contexts);
    Add<UnitFeature>(contexts);
    // Below waves and units, so the end of a battle is judged on what they set in this frame.
    AddBattleEndSystems(*this, contexts);
    Add<MapFeature>(contexts);
    AddAllEnemiesDefeatedSystems(*this, contexts);
    AddBattleSessionSystems(*this, contexts);
    AddPauseSystems(*this, contexts);
    Add<BattleSpeedFeature>(contexts);
}
