// The order of a battle. It is behaviour: what a system sets reaches those below it in the same frame.

#include "app/barriers.h"
#include "app/phase_logger.h"
#include "battle/battle.h"
#include "battle/combat.h"
#include "battle/combat_effects.h"
#include "battle/damage_numbers.h"
#include "battle/hit_points.h"
#include "battle/map.h"
#include "battle/session.h"
#include "battle/units.h"

BattleFeature::BattleFeature(Contexts& contexts)
{
    Barrier& afterGame = *contexts.app.afterGameBarrier();

    Add<StartBattleSystem>(contexts);
    Add<StartBattleSfxSystem>(contexts);
    AddNamed<PhaseLogger>("BeforeFoodFeatureSystemLogger", "Food Feature Start");
    AddNamed<PhaseLogger>("AfterFoodFeatureSystemLogger", "Food Feature End");
    Add<CombatFeature>(contexts);
    Add<HpFeature>(contexts);
    Add<CombatEffectsFeature>(contexts);
    Add<CombatEffectFeature>(contexts);
    Add<UnitFeature>(contexts);
    Add<BattleSessionEndSystem>(contexts);
    Add<MapFeature>(contexts);
    AddNamed<BattleSweepSystem>("BattleCleanupSystem", contexts, GameMatcher::ActiveBattle(),
                                GameMatcher::CleanupAfterBattle(), UiMatcher::CleanupAfterBattle());
    AddNamed<BattleSweepSystem>("BattleSessionCleanupSystem", contexts, GameMatcher::BattleSession(),
                                GameMatcher::CleanupAfterBattleSession(), UiMatcher::CleanupAfterBattleSession());
    afterGame.Add<CreateBattleUiSystem>(contexts);
}
