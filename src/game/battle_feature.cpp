#include "game/battle_feature.h"

#include "app/barriers.h"
#include "app/feature_names.h"
#include "app/phase_logger.h"
#include "battle/combat/combat.h"
#include "battle/combat/combat_effects.h"
#include "battle/combat/damage_numbers.h"
#include "battle/combat/hit_points.h"
#include "battle/dungeons/fight.h"
#include "battle/earnings/earnings.h"
#include "battle/field/map.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_end.h"
#include "battle/flow/battle_speed.h"
#include "battle/flow/pause.h"
#include "battle/flow/session.h"
#include "battle/food/food.h"
#include "battle/units/units.h"
#include "relics/relics/relics.h"
#include "skills/unit/unit_skills.h"
#include "unlocks/unlocks.h"

BattleFeature::BattleFeature(Contexts& contexts)
{
    Barrier& afterGame = *contexts.app.afterGameBarrier();

    Add<StartBattleSystem>(contexts);
    Add<StartBattleSfxSystem>(contexts);
    AddNamed<PhaseLogger>("BeforeFoodFeatureSystemLogger", "Food Feature Start");
    Add<FoodFeature>(contexts);
    AddNamed<PhaseLogger>("AfterFoodFeatureSystemLogger", "Food Feature End");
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
    AddNamed<StrongholdFallSystem>("MainBattleEndSystem", contexts, IsMainGameBattle);
    AddNamed<DungeonBattleEndSystem>("ZombieRushBattleEndSystem", contexts, DungeonType::ZombieRush);
    AddNamed<DungeonBattleEndSystem>("StoriesBattleEndSystem", contexts, DungeonType::Stories);
    AddNamed<DungeonBattleEndSystem>("BossesBattleEndSystem", contexts, DungeonType::Bosses);
    AddNamed<StrongholdFallSystem>("EventBattleEndSystem", contexts, IsEventStoryBattle);
    Add<BattleEndSystem>(contexts);
    Add<BattleEndSfxSystem>(contexts);
    Add<BattleSessionEndSystem>(contexts);
    Add<BattleWinSavegameSystem>(contexts);
    Add<CurrentBattleWinSystem>(contexts);
    Add<BattleCountSystem>(contexts);
    Add<MapFeature>(contexts);
    Add<MainBattleAndEventAllEnemiesDefeated>(contexts);
    Add<MainBattleAndEventBoostOnAllEnemiesDefeatedSystem>(contexts);
    AddNamed<BattleSweepSystem>("BattleCleanupSystem", contexts, GameMatcher::ActiveBattle(),
                                GameMatcher::CleanupAfterBattle(), UiMatcher::CleanupAfterBattle());
    AddNamed<BattleSweepSystem>("BattleSessionCleanupSystem", contexts, GameMatcher::BattleSession(),
                                GameMatcher::CleanupAfterBattleSession(), UiMatcher::CleanupAfterBattleSession());
    afterGame.Add<CreateBattleUiSystem>(contexts);
    AddNamed<FeatureInitializeSystem>("PauseFeatureInitializeSystem", contexts, Features::Pause,
                                      &GameEntity::AddMaxBattleUnlock, MaxBattleUnlocks::Pause);
    afterGame.Add<PauseButtonUiCreateSystem>(contexts);
    Add<BattleSpeedFeature>(contexts);
}
