#include "battle/field/map.h"

#include "ages/ages.h"
#include "ages/balancing.h"
#include "ages/event_battle_balancing.h"
#include "app/camera.h"
#include "battle/dungeons/levels.h"
#include "battle/field/layers.h"
#include "battle/flow/battle.h"
#include "config/world_config.h"
#include "host/errors.h"
#include "host/scene/screen.h"
#include "host/scene/tween.h"
#include "host/world/battlefield.h"
#include "host/world/particles.h"
#include "host/world/stronghold.h"
#include "sound/audio.h"
#include "sound/audio_config.h"
#include "stats/stat_tree.h"
#include "ui/prefabs.h"
#include "ui/view.h"

// ---- Views

namespace {

// On the home screen the player's own stronghold stands in the middle.
constexpr host::Vec2 kHomePlace{-0.6f, 0.5f};
constexpr float kHomeScale = 1.5f;

constexpr float kFallVolume = 0.7f;

/// Hides its object while the entity is `Hidden`.
class HideView final : public GamePrismView {
    void Setup() override
    {
        Watch<IHiddenListener, IHiddenRemovedListener>([this] { Refresh(); });
    }
    void Refresh() { object().SetActive(!entity().isHidden()); }
};

HOST_BEHAVIOUR(HideView);

/// Shots that leave the field touch its bounds. Its verges keep a crowd on the road, and in the graveyard, where
/// zombies rise beside it, on the screen.
class MapView final : public GamePrismView {
    void Setup() override
    {
        bounds_->SetLayer(layers::OutOfBounds);
        verges_->SetLayer(layers::PlayerBaseInside);
    }
    host::Child<host::PolygonCollider> bounds_{*this, "Bounds"};
    host::Child<host::PolygonCollider> verges_{*this, "Verges"};
};

HOST_BEHAVIOUR(MapView);

/// Turns the stronghold to its enemies. Its template has the outline of its body, the walls along the road, and the
/// display of its hit points, which hangs at the top of the screen while it is fought for.
class BaseView final : public GamePrismView, IDeadListener, IAnyActiveBattleRemovedListener {
public:
    std::vector<host::Vec2> outline() const
    {
        std::vector<host::Vec2> corners;
        for (const host::Vec2 corner : body_->paths().front()) corners.push_back(object().toWorld()(corner));
        return corners;
    }

private:
    void Setup() override
    {
        const bool isPlayer = entity().isPlayer();
        object().SetScale({isPlayer ? 1.f : -1.f, 1});
        if (isPlayer && entity().isMapPreview()) Watch<IAnyDynamicScreenSizeListener>([this] { StandAtHome(); });
        body_->SetLayer(isPlayer ? layers::PlayerBase : layers::EnemyBase);
        pathWalls_->SetLayer(isPlayer ? layers::PlayerBaseInside : layers::EnemyBaseInside);
        entity().AddRigidbody(object().get<host::Body>());
        if (entity().isMapPreview()) return;
        Listen<IDeadListener>(*this);
        if (contexts().ui.hasSafeAreaParent()) ShowHp();
        if (isPlayer) PopUp();
    }
    void Cleanup() override
    {
        if (hpShown_) hpShown_->Destroy();
        if (entity().isDead()) WatchField(contexts().game);
    }
    void OnDead(GameEntity&) override
    {
        constexpr float kHeight = 5.6f;
        WatchFall(contexts().game, object().position().x, kHeight);
    }

    /// On the home screen it keeps its distance from the army, which belongs to the interface.
    void StandAtHome()
    {
        constexpr host::Vec2 kMiddle = host::Battlefield::kViewCenter;
        const float size = InterfaceSize(contexts().game);
        object().SetScale(kHomeScale * size);
        object().SetPosition(kMiddle + (kHomePlace - kMiddle) * size);
    }
    /// Rises like a page of a pop-up book. The enemy's stronghold was already there on the home screen.
    void PopUp()
    {
        constexpr float kFlat = 0.3f, kSeconds = 0.4f;
        const auto show = [this](float height) { stronghold_->SetPose({.scaleY = height}); };
        show(kFlat);
        host::Change(object(), kFlat, 1, kSeconds, show).With(host::Ease::OutBack);
        host::PlayEffect("spawn", object().position() + host::Vec2{1.5f, -2.2f}).size = 1.6f;
    }
    void ShowHp()
    {
        Listen<IAnyActiveBattleRemovedListener>(*this);
        hpShown_ = hpView_->object();
        hpShown_->SetParent(contexts().ui.safeAreaParent().get());
        hpShown_->SetSiblingIndex(0);
        hpShown_->SetActive(true);
    }
    void OnAnyActiveBattleRemoved(GameEntity&) override { host::FadeTo(*hpView_, 0, 0.3f); }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    host::Child<host::PolygonCollider> body_{*this, "."};
    host::Child<host::PolygonCollider> pathWalls_{*this, "PathWalls"};
    host::Child<host::CanvasGroup> hpView_{*this, "HpView"};
    host::ObjectRef hpShown_; // no longer below the stronghold
};

HOST_BEHAVIOUR(BaseView);

/// Lights up at every hit, and falls into disrepair below half of its hit points.
class BaseHitView final : public GamePrismView, IProcessedHitDamageListener, IHpListener {
    void Setup() override
    {
        Listen<IProcessedHitDamageListener>(*this);
        Listen<IHpListener>(*this);
    }

    void OnProcessedHitDamage(GameEntity&, double, GameEntityRef) override
    {
        flash_ = host::Change(object(), 0.4f, 0, 0.2f, [this](float strength) { stronghold_->SetFlash(strength); });
    }
    void OnHp(GameEntity& base, double hp) override
    {
        if (base.isDead()) return;
        const bool isDamaged = hp < base.maxHp() / 2;
        if (isDamaged == std::exchange(isDamaged_, isDamaged)) return;
        stronghold_->SetState(isDamaged ? host::Stronghold::State::Damaged : host::Stronghold::State::Intact);
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    Motion flash_;
    bool isDamaged_ = false;
};

HOST_BEHAVIOUR(BaseHitView);

/// Shakes and sinks into its own dust.
class SimpleBaseDestructionView final : public GamePrismView, IDeadListener {
    void Setup() override { Listen<IDeadListener>(*this); }

    void OnDead(GameEntity&) override
    {
        constexpr float kSeconds = 2.2f;
        constexpr host::Vec2 kFoot{0.2f, -2};
        host::PlayEffect("base_fall", object().position());
        host::PlayEffect("base_sink", object().position() + kFoot).Repeat(0.12f, kSeconds);
        fall_ = host::Change(object(), 0, 1, kSeconds, [this](float part) { stronghold_->SetFall(part); })
                    .With(host::Ease::Linear)
                    .OnStart([this] {
                        AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.BaseDestroyedClips, kFallVolume);
                    });
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    Motion fall_;
};

HOST_BEHAVIOUR(SimpleBaseDestructionView);

/// Falls as a clip of the rig says. At the clip's hit dust and stars rise.
class AnimatorBaseDestructionView final : public GamePrismView, IDeadListener {
    void Describe(host::Fields& f) override { f("Clip", clip_)("CustomSfx", customSfx_); }
    void Setup() override { Listen<IDeadListener>(*this); }

    void OnDead(GameEntity&) override
    {
        const host::PuppetClip& clip = host::rig().GetClip(clip_);
        const auto show = [this, &clip](float time) {
            host::Pose pose;
            clip.Apply(time, pose);
            stronghold_->SetPose(pose[host::kRootPart]);
        };
        fall_ = host::Sequence(object())
                    .Append(host::Change(object(), 0, clip.length, clip.length, show).With(host::Ease::Linear))
                    .CallAt(clip.hit.value_or(0), [this] {
                        host::PlayEffect("base_fall", object().position());
                        host::PlayEffect("triumph", object().position());
                        CameraShake(contexts().game, 0.35f, 0.5f);
                    });
        if (customSfx_)
            AudioHelper::PlaySfx(customSfx_, kFallVolume);
        else
            AudioHelper::PlaySfx(contexts().game.audioConfig()->SfxConfig.BaseDestroyedClips, kFallVolume);
    }

    host::Child<host::Stronghold> stronghold_{*this, "."};
    std::string clip_;
    host::AudioClip customSfx_;
    Motion fall_;
};

HOST_BEHAVIOUR(AnimatorBaseDestructionView);

} // namespace

// ---- Strongholds

GameEntity* TryGetBase(GameContext& game, bool isPlayer)
{
    const ecs::Matcher side = isPlayer ? GameMatcher::Player() : GameMatcher::Enemy();
    return game.GetGroup(ecs::AllOf(GameMatcher::Base(), side).NoneOf(GameMatcher::MapPreview(), GameMatcher::Dead()))
        .GetSingle(game);
}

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
    const host::Object& effects = *object.FindChild("EffectPosition");
    base.AddEffectPosition(effects.worldPosition() - object.worldPosition());
    base.AddPolygon(object.get<BaseView>()->outline());
    return base;
}

GameEntity& CreatePlayerBase(GameContext& game, bool isPreview)
{
    const double hp = isPreview ? 1 : GetStatValue(game, {StatType::StrongholdHealth});
    const host::Vec2 place = isPreview ? kHomePlace : host::Vec2{-kStrongholdX, 0};
    return CreateBase(game, GetCurrentPlayerAgeConfig(game).BasePrefab, hp, place, true, isPreview);
}

namespace {

GameEntity& CreateEnemyBase(GameContext& game, bool isPreview)
{
    const double hp = Balancing::EnemyStrongholdHp(game, game.currentBattle(), game.currentTimeLine());
    return CreateBase(game, GetCurrentBattleAgeConfig(game).BasePrefab, hp, {kStrongholdX, 0}, false, isPreview);
}

GameEntity& CreateEventStoryEnemyBase(GameContext& game)
{
    const double hp = EventBattleBalancing::EnemyStrongholdHp(game, game.currentBattle());
    return CreateBase(game, GetCurrentBattleAgeConfig(game).BasePrefab, hp, {kStrongholdX, 0}, false, false);
}

// ---- Systems

void ShowMap(GameEntity& entity, std::string_view map, std::string_view templateId = "MapView")
{
    AddPrefab(entity, templateId).get<host::Battlefield>()->SetMap(map);
}

/// What stands behind the home screen: both strongholds and the field of the battle that comes next.
class Previews {
public:
    explicit Previews(Contexts& contexts)
        : game_(contexts.game),
          all_(contexts.game.GetGroup(GameMatcher::MapPreview())),
          players_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::MapPreview(), GameMatcher::Player()))),
          enemies_(contexts.game.GetGroup(ecs::AllOf(GameMatcher::MapPreview(), GameMatcher::Enemy())))
    {}

    void ShowPlayers()
    {
        End(players_);
        CreatePlayerBase(game_, true);
    }
    void ShowEnemys()
    {
        End(enemies_);
        CreateEnemyBase(game_, true);
        GameEntity& map = game_.CreateEntity();
        map.isMapPreview(true);
        map.isEnemy(true);
        ShowMap(map, GetCurrentBattleAgeConfig(game_).MapPrefab);
    }
    /// Only what isn't there: other systems may have shown it in this frame.
    void ShowMissing()
    {
        if (!IsShown(players_)) ShowPlayers();
        if (!IsShown(enemies_)) ShowEnemys();
    }
    void End() { End(all_); }

private:
    static void End(ecs::Group<GameEntity>& previews)
    {
        for (GameEntity& preview : previews) {
            preview.isBase(false); // so that TryGetBase no longer finds it
            preview.isDestroyed(true);
        }
    }
    static bool IsShown(ecs::Group<GameEntity>& previews)
    {
        for (const GameEntity& preview : previews)
            if (!preview.isDestroyed()) return true;
        return false;
    }

    GameContext& game_;
    ecs::Group<GameEntity>& all_;
    ecs::Group<GameEntity>& players_;
    ecs::Group<GameEntity>& enemies_;
};

struct MapPreviewCleanupOnGameModeSystem final : GameReaction {
    explicit MapPreviewCleanupOnGameModeSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::GameMode())),
          previews_(contexts)
    {}
    void Execute(GameEntities) override { previews_.End(); }
    Previews previews_;
};

struct CreateMainBattleBasesSystem final : GameReaction {
    explicit CreateMainBattleBasesSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::StartBattle())) {}
    bool Accepts(const GameEntity& start) const override { return start.isMainGameBattle(); }
    void Execute(GameEntities) override
    {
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
            return ShowMap(map, GetCurrentBossDungeonConfig(game).PlayerAge->MapPrefab, "BossesMap");
        case DungeonType::Stories:
            return ShowMap(map, GetCurrentStoriesBracketConfig(game).MapPrefab);
        case DungeonType::ZombieRush:
            AddPrefab(map, "ZombieRushMap");
            return;
        }
        throw host::ArgumentOutOfRangeError("DungeonType");
    }
};

struct CreateCurrentAgePreviewsSystem final : GameReaction {
    explicit CreateCurrentAgePreviewsSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CurrentAge())),
          previews_(contexts)
    {}
    void Execute(GameEntities) override { previews_.ShowPlayers(); }
    Previews previews_;
};

struct CreateCurrentBattlePreviewsSystem final : GameReaction {
    explicit CreateCurrentBattlePreviewsSystem(Contexts& all)
        : GameReaction(all, Gained(GameMatcher::CurrentBattle())),
          previews_(contexts)
    {}
    void Execute(GameEntities) override { previews_.ShowEnemys(); }
    Previews previews_;
};

struct MapPreviewCleanupSystem final : GameReaction {
    explicit MapPreviewCleanupSystem(Contexts& all)
        : GameReaction(all, AddedOrRemoved(GameMatcher::BattleSession()), Added(GameMatcher::GameMode())),
          previews_(contexts)
    {}
    void Execute(GameEntities) override
    {
        if (game.isBattleSession()) previews_.End();
    }
    Previews previews_;
};

struct MapPreviewUpdateSystem final : GameReaction {
    explicit MapPreviewUpdateSystem(Contexts& all)
        : GameReaction(all, Removed(GameMatcher::BattleSession()), Added(GameMatcher::GameMode())),
          previews_(contexts)
    {}
    bool Accepts(const GameEntity&) const override { return !game.isBattleSession(); }
    void Execute(GameEntities) override { previews_.ShowMissing(); }
    Previews previews_;
};

/// Lets the player feel every hit on the player's stronghold.
struct BaseHitEffectsSystem final : GameReaction {
    explicit BaseHitEffectsSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ProcessedHitDamage())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isBase() && entity.isPlayer(); }
    void Execute(GameEntities) override
    {
        CameraShake(game, 0.2f, 0.2f);
        AudioHelper::PlayHaptic(HapticFeedback::MediumImpact);
    }
};

} // namespace

MapFeature::MapFeature(Contexts& contexts)
{
    layers::SetUp(host::physics());
    Add<MapPreviewCleanupOnGameModeSystem>(contexts);
    Add<CreateMainBattleBasesSystem>(contexts);
    Add<CreateEventStoryBattleBasesSystem>(contexts);
    Add<CreateMapSystem>(contexts);
    Add<CreateCurrentAgePreviewsSystem>(contexts);
    Add<CreateCurrentBattlePreviewsSystem>(contexts);
    Add<MapPreviewCleanupSystem>(contexts);
    Add<MapPreviewUpdateSystem>(contexts);
    Add<BaseHitEffectsSystem>(contexts);
}
