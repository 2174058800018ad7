/*
 * Puts the strongholds and the landscape into the world, both for a battle and as a preview behind
 * the home screen. A StartBattle entity sets off separate systems for the strongholds and the map,
 * and the flags on that entity decide what is built. Previews are marked as MapPreview and are
 * kept per side, so a new age replaces the player's half and a new battle the enemy's. They go
 * when the game mode is removed or a battle session is there, and missing ones come back once it
 * has ended. The constructor at the end ties these functions to the components they react to.
 */
#include "battle/field/map.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "app/camera.h"
#include "battle/dungeons/levels.h"
#include "battle/field/layers.h"
#include "battle/flow/battle.h"
#include "config/world_config.h"
#include "ecs/bases.h"
#include "host/errors.h"
#include "host/world/battlefield.h"
#include "host/world/stronghold.h"
#include "sound/audio.h"
#include "stats/stat_tree.h"
#include "ui/prefabs.h"

// Previews carry Base and a side as well, so they have to be shut out here; otherwise battle code
// could take the picture behind the home screen for a target.
GameEntity* TryGetBase(GameContext& game, bool isPlayer)
{
    const ecs::Matcher side = isPlayer ? GameMatcher::Player() : GameMatcher::Enemy();
    return game.GetGroup(ecs::AllOf(GameMatcher::Base(), side).NoneOf(GameMatcher::MapPreview(), GameMatcher::Dead()))
        .GetSingle(game);
}

namespace {

// Takes the first path of the collider, which must exist, and turns its corners from local into
// world coordinates. The result is a snapshot: it would no longer fit if the stronghold were moved
// afterwards.
std::vector<host::Vec2> OutlineOf(const host::Object& stronghold)
{
    std::vector<host::Vec2> corners;
    for (const host::Vec2 corner : stronghold.get<host::PolygonCollider>()->paths().front())
        corners.push_back(stronghold.toWorld()(corner));
    return corners;
}

} // namespace

// Builds the entity in two steps: first the plain values, then the prefab and what is measured on
// it. Hit points and their maximum start equal. The entity is returned so that the caller can add
// how long it is to live; nothing here marks it for cleanup.
GameEntity& CreateBase(GameContext& game, std::string_view picture, double hp, host::Vec2 position, bool isPlayer,
                       bool isPreview)
{
    GameEntity& base = game.CreateEntity();
    base.isBase(true);
    (isPlayer ? base.isPlayer(true) : base.isEnemy(true));
    base.AddHp(hp);
    base.AddMaxHp(hp);
    base.AddSpawnPoint(position);
    base.isMapPreview(isPreview);

    host::Object& object = AddPrefab(base, isPlayer ? "PlayerStronghold" : "EnemyStronghold", position);
    object.get<host::Stronghold>()->SetPicture(picture, isPlayer ? host::Side::Player : host::Side::Enemy);
    const host::Object& effects = object.GetChild("EffectPosition");
    // Kept as an offset from the stronghold, not as a place in the world: with the stronghold at x
    // = -10 and the child at x = -9, it is 1.
    base.AddEffectPosition(effects.worldPosition() - object.worldPosition());
    base.AddPolygon(OutlineOf(object));
    return base;
}

GameEntity& CreatePlayerBase(GameContext& game, bool isPreview)
{
    // A preview is never fought over, so it gets 1 hit point and the stat tree isn't asked.
    const double hp = isPreview ? 1 : GetStatValue(game, {StatType::StrongholdHealth});
    return CreateBase(game, GetCurrentPlayerAgeConfig(game).BasePrefab, hp, {-kStrongholdX, 0}, true, isPreview);
}

namespace {

// Unlike the player's, the enemy's preview gets the full hit points of the current battle. It
// stands at +10, mirroring the player's -10.
GameEntity& CreateEnemyBase(GameContext& game, bool isPreview)
{
    const double hp = Balancing::EnemyStrongholdHp(game, game.currentBattle(), game.currentTimeLine());
    return CreateBase(game, GetCurrentBattleAgeConfig(game).BasePrefab, hp, {kStrongholdX, 0}, false, isPreview);
}

// Differs from the main battle's in where the hit points come from; the picture is again that of
// the current battle's age.
GameEntity& CreateEventStoryEnemyBase(GameContext& game)
{
    const double hp = EventBattleBalancing::EnemyStrongholdHp(game, game.currentBattle());
    return CreateBase(game, GetCurrentBattleAgeConfig(game).BasePrefab, hp, {kStrongholdX, 0}, false, false);
}

// The template must have a host::Battlefield, since the map is set on it straight away.
void ShowMap(GameEntity& entity, std::string_view map, std::string_view templateId = "MapView")
{
    AddPrefab(entity, templateId).get<host::Battlefield>()->SetMap(map);
}

// ---- Previews: behind the home screen stand both strongholds, on the field of the battle that comes next.

ecs::Group<GameEntity>& PreviewsOf(GameContext& game, const ecs::Matcher& side)
{
    // Destroyed previews are left out although their entities last until the end of the frame. So
    // a side counts as empty as soon as it has been ended, and can be filled again in the same
    // frame.
    return game.GetGroup(ecs::AllOf(GameMatcher::MapPreview(), side).NoneOf(GameMatcher::Destroyed()));
}

void EndPreviews(GameContext& game, const ecs::Matcher& side)
{
    for (GameEntity& preview : PreviewsOf(game, side)) {
        preview.isBase(false); // at once; the entity stays until the end of the frame
        preview.isDestroyed(true);
    }
}

void EndAllPreviews(Contexts& contexts)
{
    EndPreviews(contexts.game, GameMatcher::Player());
    EndPreviews(contexts.game, GameMatcher::Enemy());
}

// Ends the old preview first, so that a change of age doesn't leave two strongholds in one place.
void PreviewPlayerSide(Contexts& contexts)
{
    EndPreviews(contexts.game, GameMatcher::Player());
    CreatePlayerBase(contexts.game, true);
}

void PreviewEnemySide(Contexts& contexts)
{
    GameContext& game = contexts.game;
    EndPreviews(game, GameMatcher::Enemy());
    CreateEnemyBase(game, true);
    GameEntity& map = game.CreateEntity();
    map.isMapPreview(true);
    // The landscape belongs to the enemy's side, because both depend on the current battle. This
    // mark lets EndPreviews remove it together with the enemy's stronghold.
    map.isEnemy(true);
    ShowMap(map, GetCurrentBattleAgeConfig(game).MapPrefab);
}

void EndPreviewsInBattle(Contexts& contexts)
{
    // The trigger also fires when the session is removed; then there is nothing to end, and
    // ShowMissingPreviews has its turn.
    if (contexts.game.isBattleSession()) EndAllPreviews(contexts);
}

/// Only what isn't there: other systems may have shown it in this frame.
void ShowMissingPreviews(Contexts& contexts)
{
    if (contexts.game.isBattleSession()) return;
    // The sides are checked one by one: if the player's preview was already made for a new age,
    // the enemy's alone is added.
    if (PreviewsOf(contexts.game, GameMatcher::Player()).isEmpty()) PreviewPlayerSide(contexts);
    if (PreviewsOf(contexts.game, GameMatcher::Enemy()).isEmpty()) PreviewEnemySide(contexts);
}

// ---- The field of a battle

struct CreateMainBattleBasesSystem final : GameReaction {
    explicit CreateMainBattleBasesSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.isMainGameBattle(); }
    void Execute(GameEntities) override
    {
        // The mark ties the stronghold to the battle session. Previews don't get it, as
        // EndPreviews removes them.
        CreatePlayerBase(game, false).isCleanupAfterBattleSession(true);
        CreateEnemyBase(game, false).isCleanupAfterBattleSession(true);
    }
};

struct CreateEventStoryBattleBasesSystem final : GameReaction {
    explicit CreateEventStoryBattleBasesSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.isEventStoryBattle(); }
    void Execute(GameEntities) override
    {
        CreatePlayerBase(game, false).isCleanupAfterBattleSession(true);
        CreateEventStoryEnemyBase(game).isCleanupAfterBattleSession(true);
    }
};

// Makes one map for the batch, from the first start entity. Main and story battles take the map of
// the current battle's age, dungeons choose by their type. A start with neither leaves a map
// entity without a picture.
struct CreateMapSystem final : GameReaction {
    explicit CreateMapSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    void Execute(GameEntities starts) override
    {
        const GameEntity& start = *starts.front();
        GameEntity& map = CreateBattleSessionEntity(game);
        map.isMap(true);
        if (start.isMainGameBattle() || start.isEventStoryBattle())
            ShowMap(map, GetCurrentBattleAgeConfig(game).MapPrefab);
        else if (start.hasDungeonType())
            ShowDungeon(map, start.dungeonType());
    }
    void ShowDungeon(GameEntity& map, DungeonType type)
    {
        switch (type) {
        case DungeonType::Bosses:
            // The boss dungeon shows the map of the player's age in a template of its own; the
            // stories dungeon uses the default template.
            return ShowMap(map, GetCurrentBossDungeonConfig(game).PlayerAge->MapPrefab, "BossesMap");
        case DungeonType::Stories:
            return ShowMap(map, GetCurrentStoriesBracketConfig(game).MapPrefab);
        case DungeonType::ZombieRush:
            // This prefab is used as it is, without a map being set on it.
            AddPrefab(map, "ZombieRushMap");
            return;
        }
        throw host::ArgumentOutOfRangeError("DungeonType");
    }
};

/// Lets the player feel every hit on the player's stronghold.
struct BaseHitEffectsSystem final : GameReaction {
    explicit BaseHitEffectsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ProcessedHitDamage())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBase() && entity.isPlayer(); }
    void Execute(GameEntities) override
    {
        // The entities aren't looked at, so hits collected for the same run give one shake and one
        // haptic pulse.
        CameraShake(game, 0.2f, 0.2f);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
    }
};

} // namespace

MapFeature::MapFeature(Contexts& contexts)
{
    layers::SetUp(host::physics());
    // Unlike MapPreviewCleanupSystem below, this one clears both sides without asking for a battle
    // session.
    AddNamed<GameCall>("MapPreviewCleanupOnGameModeSystem", contexts, EndAllPreviews, Removed(GameMatcher::GameMode()));
    Add<CreateMainBattleBasesSystem>(contexts);
    Add<CreateEventStoryBattleBasesSystem>(contexts);
    Add<CreateMapSystem>(contexts);
    AddNamed<GameCall>("CreateCurrentAgePreviewsSystem", contexts, PreviewPlayerSide,
                       Gained(GameMatcher::CurrentAge()));
    AddNamed<GameCall>("CreateCurrentBattlePreviewsSystem", contexts, PreviewEnemySide,
                       Gained(GameMatcher::CurrentBattle()));
    AddNamed<GameCall>("MapPreviewCleanupSystem", contexts, EndPreviewsInBattle,
                       AddedOrRemoved(GameMatcher::BattleSession()), Added(GameMatcher::GameMode()));
    AddNamed<GameCall>("MapPreviewUpdateSystem", contexts, ShowMissingPreviews, Removed(GameMatcher::BattleSession()),
                       Added(GameMatcher::GameMode()));
    Add<BaseHitEffectsSystem>(contexts);
}
