/*
 * Runs a dungeon battle from the stronghold to the result. Each system is built for one dungeon
 * type and ignores battles of another. Once the battle is active and a base may stand, the waves
 * are set up; from then on each loss of the waves entity's timer spawns the wave that is due and
 * arranges the next. Deaths are checked for a victory or defeat, which also ends the active
 * battle. The count view follows the session's kill count.
 */
#include "battle/dungeons/fight.h"

#include "ages/balancing.h"
#include "app/feature_names.h"
#include "app/translate.h"
#include "battle/dungeons/levels.h"
#include "battle/field/map.h"
#include "battle/field/waves.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/world_config.h"
#include "host/log.h"
#include "host/random.h"
#include "host/widgets/text.h"
#include "stats/stat_tree.h"
#include "ui/unique_views.h"
#include "ui/view.h"
#include "unlocks/unlocks.h"

namespace {

constexpr host::Vec2 kEnemySpawnPoint{13, 0};

// Only a zombie rush has waves of its own here; other types get those of the stories. The result
// is dereferenced unchecked, so the dungeon's entity must exist, or the lookup returns nullptr.
const WavesConfig& WavesOf(const GameContext& game, DungeonType type)
{
    return type == DungeonType::ZombieRush ? *TryGetCurrentZombieRushWavesConfig(game)
                                           : *TryGetCurrentStoriesWavesConfig(game);
}

} // namespace

void CreateDungeonBase(GameContext& game, DungeonType type)
{
    const int32_t level = game.GetEntityWithDungeonProxy(type)->level();
    // Levels count from 1, but the log counts from 0: level 3 appears as 2.
    host::log().Info(host::Format("Start {0} {1}", host::EnumName(type), level - 1));
    // The multiplier itself serves as the hit points, with no base value to multiply, which is why
    // they are so few.
    const double hp = GetTotalMultiplier(game, {StatType::StrongholdHealth});
    CreateBase(game, GetDungeonPlayerAgeConfig(game, type).BasePrefab, hp, {-kStrongholdX, 0}, true, false)
        .isCleanupAfterBattleSession(true);
}

// ---- The player's units

DungeonPlayerUnitSpawnSystem::DungeonPlayerUnitSpawnSystem(Contexts& all, DungeonType type)
    : GameReaction(all, Gained(GameMatcher::Spawn())),
      type_(type)
{}

bool DungeonPlayerUnitSpawnSystem::Accepts(const GameEntity& proxy) const
{
    // A proxy needs both a unit to spawn and a price, because Execute reads the food cost without
    // a check.
    return IsDungeonBattle(game, type_) && game.isActiveBattle() && proxy.hasUnitSpawnProxy() && proxy.hasFoodCost();
}

void DungeonPlayerUnitSpawnSystem::Execute(GameEntities proxies)
{
    const GameEntity* base = TryGetBase(game, true);
    // Without a stronghold there is no spawn point, so these requests lapse.
    if (!base) return;
    // Battle speed goes into both walking and attacking, so that a faster battle keeps the two in
    // step.
    const auto speed = float(GetBattleSpeed(game));
    for (const GameEntity* proxy : proxies) {
        const UnitConfig& config = *proxy->unitConfig();
        UnitStrength strength;
        strength.Hp = config.Hp * GetTotalMultiplier(game, {StatType::UnitHealthMultiplier});
        strength.Damage = config.Damage * GetTotalMultiplier(game, {StatType::UnitDamageMultiplier});
        strength.MoveSpeed = speed;
        strength.MoveOffset = float(host::random().Range(-1, 1)); // -1 or 0
        strength.FoodCost = proxy->foodCost();
        strength.AttackSpeedMulti = speed;
        SpawnUnit(contexts, base->spawnPoint(), config, strength, true);
    }
}

// ---- The enemy's waves

DungeonWaveSetupSystem::DungeonWaveSetupSystem(Contexts& all, DungeonType type)
    : GameReaction(all, Added(GameMatcher::ActiveBattle()), Added(GameMatcher::Base())),
      type_(type)
{}

bool DungeonWaveSetupSystem::Accepts(const GameEntity& entity) const
{
    return !entity.isMapPreview() && game.isActiveBattle() && IsDungeonBattle(game, type_);
}

void DungeonWaveSetupSystem::Execute(GameEntities) { BeginWaves(game, WavesOf(game, type_), kEnemySpawnPoint); }

DungeonWaveSpawnSystem::DungeonWaveSpawnSystem(Contexts& all, DungeonType type)
    : GameReaction(all, Lost(GameMatcher::Timer())),
      type_(type)
{}

bool DungeonWaveSpawnSystem::Accepts(const GameEntity& entity) const
{
    // Timers run out on other entities too; only the one that carries the waves counts.
    return IsFeature(entity, Features::Waves) && IsDungeonBattle(game, type_);
}

void DungeonWaveSpawnSystem::Execute(GameEntities entities)
{
    constexpr float kZombieRing = 0.5f, kStoryRing = 0.1f;
    // Only the first entity is handled, so this relies on a single waves entity at a time.
    GameEntity& entity = *entities.front();
    const WavesConfig& waves = WavesOf(game, type_);
    const auto index = size_t(entity.count());
    // The count is the index of the wave that is due. With three waves, a count of 3 returns here,
    // and no further wait is arranged.
    if (index >= waves.Waves.size()) return;

    const WaveData& wave = waves.Waves[index];
    for (int32_t i = 0; i < wave.Quantity; ++i) {
        if (type_ == DungeonType::ZombieRush)
            SpawnZombie(wave.UnitIdx, PlaceInWave(entity.spawnPoint(), i, wave.Quantity, kZombieRing));
        else
            SpawnStoryEnemy(wave.UnitIdx, PlaceInWave(entity.spawnPoint(), i, wave.Quantity, kStoryRing));
    }
    // Comes after the spawning, which still reads the entity's count as it was for this wave's
    // index.
    AwaitNextWave(entity, waves);
}

// The integer division keeps strength level within a bracket. In the first one the exponent is -2,
// so enemies have 1 / 1.44, or about 0.69, of their configured values; each further bracket
// multiplies that by 1.2 to the power of kLevelsPerAge.
double DungeonWaveSpawnSystem::strength() const
{
    const int32_t bracket = (game.GetEntityWithDungeonProxy(type_)->level() - 1) / kLevelsPerAge;
    return std::pow(1.2, kLevelsPerAge * bracket - 2);
}

/// They come in a broad front, and no stat makes them stronger.
void DungeonWaveSpawnSystem::SpawnZombie(int32_t unitIdx, host::Vec2 place)
{
    constexpr float kFront = 6;
    const ZombieRushConfig& config = game.worldConfig()->Dungeons.ZombieRushConfig;
    const int32_t level = game.GetEntityWithDungeonProxy(type_)->level();
    const UnitConfig& unit = *BracketOf(config.ZombieRushBrackets, level).EnemyUnits.at(size_t(unitIdx));
    // Later unit kinds are much tougher: index 0 gets a factor of 1, index 1 gets 2.2 and index 2
    // gets 4.84, each times the bracket's strength.
    const double factor = strength() * std::pow(2.2, unitIdx);
    const auto speed = float(GetBattleSpeed(game));

    UnitStrength zombie;
    zombie.Hp = unit.Hp * factor;
    zombie.Damage = unit.Damage * factor;
    zombie.MoveSpeed = speed;
    zombie.MoveOffset = host::random().Range(-kFront, kFront);
    zombie.FoodCost = kEnemyFoodCost;
    zombie.AttackSpeedMulti = speed;
    GameEntity& entity = CreateBattleSessionEntity(game);
    // EnemiesIn counts only units with this flag in a zombie rush. Without it the battle could be
    // won while they still stand.
    entity.isZombie(true);
    // The random offset goes into the starting place as well as the strength values, so a zombie
    // already starts at its own height of the front.
    AddUnitComponents(entity, place + host::Vec2{0, zombie.MoveOffset}, unit, zombie, false);
}

// Unlike zombies, these are scaled by three factors: the bracket's strength, the general unit
// multiplier of Balancing, and the stat for this unit index.
void DungeonWaveSpawnSystem::SpawnStoryEnemy(int32_t unitIdx, host::Vec2 place)
{
    const UnitConfig& unit = *GetCurrentStoriesBracketConfig(game).EnemyAge->Units.at(size_t(unitIdx));
    const int32_t timeLine = TimeLineCountUnlocks::DungeonStories;
    const auto stat = [&](StatType type) { return GetTotalMultiplier(game, OfUnit(type, unitIdx, false)); };
    const auto speed = float(GetBattleSpeed(game));

    UnitStrength enemy;
    enemy.Hp = unit.Hp * strength() * Balancing::UnitHpMultiplier(game, 0, timeLine, false, 0) *
               stat(StatType::UnitHealthMultiplier);
    enemy.Damage = unit.Damage * strength() * Balancing::UnitDamageMultiplier(game, 0, timeLine, false, 0) *
                   stat(StatType::UnitDamageMultiplier);
    enemy.MoveSpeed = speed;
    enemy.MoveOffset = host::random().Range(-kLaneSpread, kLaneSpread);
    enemy.FoodCost = kEnemyFoodCost;
    enemy.AttackSpeedMulti = speed;
    SpawnUnit(contexts, place, unit, enemy, false);
}

// ---- The end

namespace {

/// Units that the player has possessed must fall, too. In a zombie rush only zombies count.
ecs::Matcher EnemiesIn(DungeonType type)
{
    // Leaving out the dead makes the group shrink as soon as a unit is marked, so the end check
    // doesn't count the one that has just fallen.
    if (type == DungeonType::ZombieRush)
        return ecs::AllOf(GameMatcher::Unit(), GameMatcher::Zombie()).NoneOf(GameMatcher::Dead());
    return ecs::AllOf(GameMatcher::Unit())
        .WithAny({GameMatcher::Enemy(), GameMatcher::Possessed()})
        .NoneOf(GameMatcher::Dead());
}

} // namespace

DungeonBattleEndSystem::DungeonBattleEndSystem(Contexts& all, DungeonType type)
    : GameReaction(all, Added(GameMatcher::Dead())),
      type_(type),
      livingEnemies_(game.GetGroup(EnemiesIn(type)))
{}

bool DungeonBattleEndSystem::Accepts(const GameEntity& entity) const
{
    return (entity.isUnit() || entity.isBase()) && game.isActiveBattle() && IsDungeonBattle(game, type_);
}

void DungeonBattleEndSystem::Execute(GameEntities)
{
    // After the first death, nobody begins to talk any more.
    if (type_ == DungeonType::Stories && game.hasStoriesSpeechLines()) game.RemoveStoriesSpeechLines();
    // Between two waves the field may be empty, which must not count as a victory. Bosses don't
    // come in waves, so for them an empty field is enough.
    const bool allHaveCome = type_ == DungeonType::Bosses || HaveAllWavesCome(game);
    // Defeat is checked first: if the stronghold and the last enemy fall in the same pass, the
    // battle is lost.
    if (!TryGetBase(game, true))
        game.isBattleLost(true);
    else if (livingEnemies_.isEmpty() && allHaveCome)
        game.isBattleWon(true);
    else
        return;
    // From here on Accepts refuses further deaths, so the result isn't decided twice.
    game.isActiveBattle(false);
}

// ---- The count

DungeonCountUiCreateSystem::DungeonCountUiCreateSystem(Contexts& all, DungeonType type)
    : GameReaction(all, Added(GameMatcher::BattleSession())),
      type_(type)
{}

bool DungeonCountUiCreateSystem::Accepts(const GameEntity&) const { return IsDungeonBattle(game, type_); }

void DungeonCountUiCreateSystem::Execute(GameEntities)
{
    // The view is found by name: the dungeon type's enum name followed by the suffix, so a new
    // type needs a view named to match.
    GetOrCreateUniqueView(ui, std::string(host::EnumName(type_)) + "CountUiView").isCleanupAfterBattleSession(true);
}

namespace {

/// "Zombies defeated: 3/12"
class DungeonCountUiView final : public UiPrismView {
    void Setup() override
    {
        // The text is rebuilt in full whenever the kill count of this session changes.
        Watch<IKillCountListener>(*contexts().game.battleSessionEntity(), [this] { Update(); });
    }
    void Update()
    {
        const GameContext& game = contexts().game;
        const GameEntity& session = *game.battleSessionEntity();
        const DungeonType type = session.dungeonType();
        const std::string enemies = type == DungeonType::ZombieRush
                                        ? Translate("Units", "Zombies")
                                        : GetCurrentStoriesBracketConfig(game).EnemyUnitsName.Text();
        const int32_t total = WavesOf(game, type).totalUnitCount();
        // Before the first kill the session may have no count yet, which reads as 0. The total
        // covers all waves, including those still to come.
        countLabel_->SetText(Translate("Dungeons", "XDefeatedYZ", enemies, session.killCountOr(0), total));
    }
    host::Child<host::Text> countLabel_{*this, "CountLabel"};
};

HOST_BEHAVIOUR(DungeonCountUiView);

} // namespace
