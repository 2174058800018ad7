/*
 * Turns spawn requests into zombies in two delayed steps. A request gets an effect and a short
 * timer; when the timer goes, the request is marked destroyed and, if the battle still runs, a
 * unit is spawned from its numbers. That unit is ignored, immobile and out of the physics while
 * its puppet rises, until EndRise puts it into normal play. The battle is checked at each step,
 * because it can end during either delay.
 */
#include "battle/units/zombies.h"

#include "app/event_names.h"
#include "app/game_mode.h"
#include "battle/flow/battle.h"
#include "battle/flow/battle_speed.h"
#include "battle/units/units.h"
#include "config/unit_config.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "host/scene/tween.h"
#include "host/world/particles.h"
#include "host/world/physics.h"
#include "host/world/puppet.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

constexpr float kCrackSeconds = 0.3f; // the ground opens before a zombie comes out of it

/// Effect and sound depend on the ground.
struct RiseVisuals {
    std::string_view Recipe; ///< of the effect
    size_t Clip;             ///< in sounds()
};
// Without a story event, or with one of another name, the plain ground applies. The clips begin at
// 1 because clip 0 is the buzz of the flies.
RiseVisuals GetProperVisuals(const GameContext& game)
{
    const GameEntity* event = TryGetGameModeEventEntity(game, GameMode::EventStory);
    if (event && event->eventName() == EventNames::DeepSpace) return {"rise_space", 3};
    if (event && event->eventName() == EventNames::UnderWater) return {"rise_water", 2};
    return {"rise", 1};
}

// Takes back, after the rise, what Raise set on the puppet, the body and the entity.
void EndRise(GameContext& game, GameEntity& zombie)
{
    host::Puppet& puppet = *zombie.gameObjectLink()->get<host::Puppet>();
    puppet.look.ground.reset();
    zombie.rigidbody()->SetSimulated(true);
    // Not simply false: a unit that is held at this moment must stay where it is.
    zombie.isMovementDisabled(IsHeld(zombie));
    zombie.isIgnore(false);
    if (!game.isActiveBattle()) zombie.isDead(true);
}

struct ZombieUnitSpawnSystem final : GameReaction, IGameTimerRemovedListener {
    explicit ZombieUnitSpawnSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::ZombieUnitSpawnRequest())) {}
    bool Accepts(const GameEntity& request) const override
    {
        // Raise reads all of these but the index without another check, so a request that lacks
        // one is passed over.
        return request.hasPosition() && request.hasHp() && request.hasBaseDamage() && request.hasMoveSpeed() &&
               request.hasAttackSpeedMultiplier() && request.hasIndex();
    }
    void Execute(GameEntities requests) override
    {
        if (!game.isActiveBattle()) return;
        for (GameEntity* request : requests) {
            host::PlayEffect(GetProperVisuals(game).Recipe, request->position());
            request->AddTimer(kCrackSeconds);
            request->AddGameTimerRemovedListener(*this);
        }
        // One sound for the whole batch, however many zombies rise at once.
        AudioHelper::PlaySfx(sounds()[GetProperVisuals(game).Clip]);
    }
    void OnTimerRemoved(GameEntity& request) override
    {
        // Marked before the battle is checked, so that the request goes in either case. Raise
        // still reads its components after this.
        request.isDestroyed(true);
        if (game.isActiveBattle()) Raise(request);
    }

    void Raise(const GameEntity& request)
    {
        // The request holds speeds for normal battle speed, so today's factor is applied here. A
        // unit with move speed 3 at battle speed 2 is stored as 1.5; its zombie gets 3 if the
        // factor is still 2, and 1.5 if it has dropped to 1.
        const auto speed = float(GetBattleSpeed(game));
        UnitStrength strength;
        strength.Hp = request.hp();
        strength.Damage = request.baseDamage();
        strength.MoveSpeed = speed * request.moveSpeed();
        strength.AttackSpeedMulti = speed * request.attackSpeedMultiplier();
        GameEntity& zombie =
            SpawnUnit(contexts, request.position(), ZombieUnitUtils::config(), strength, request.isPlayer());
        zombie.isRisen(true);
        zombie.isIgnore(true);
        zombie.isMovementDisabled(true);
        zombie.rigidbody()->SetSimulated(false);

        host::Object& object = *zombie.gameObjectLink().get();
        // The animation and the delayed EndRise share this length; with different ones the zombie
        // would fight while still rising, or stand idle.
        const float seconds = host::random().Range(1.5f, 2.f);
        host::Puppet& puppet = *object.get<host::Puppet>();
        puppet.look.ground = request.position().y;
        puppet.Play("spawn", seconds);
        host::DelayedCall(object, seconds, [&game = game, &zombie] { EndRise(game, zombie); });
        AddFlies(object);
    }

    void AddFlies(host::Object& zombie)
    {
        host::Object& flies = host::Instantiate(*host::FindTemplate("ZombieFlies"), &zombie);
        flies.get<host::Particles>()->Play();
        // Muting skips only the buzz; the particles already play.
        if (contexts.audio.isMuteAudio()) return;
        auto& buzz = *flies.get<host::AudioSource>();
        buzz.clip = sounds()[0];
        // Pitch and starting point vary, so that several zombies don't buzz in unison.
        buzz.SetPitch(host::looksRandom().Range(0.85f, 1.15f));
        buzz.Play(host::looksRandom().Range(0.f, buzz.clip.seconds()));
    }

    std::span<const host::AudioClip> sounds() const { return game.audioConfig()->SfxConfig.NecromancySkill; }
};

} // namespace

const UnitConfig& ZombieUnitUtils::config() { return *host::LoadConfig<UnitConfig>("Necromancy_Zombie"); }

GameEntity& ZombieUnitUtils::CreateSpawnRequest(Contexts& contexts, host::Vec2 position, const UnitData& unit,
                                                float attackSpeedMulti, int32_t spawnIndex)
{
    GameEntity& request = CreateBattleSessionEntity(contexts.game);
    request.isZombieUnitSpawnRequest(true);
    request.AddPosition(position);
    request.AddHp(unit.Hp);
    request.AddBaseDamage(unit.Damage);
    request.AddMoveSpeed(unit.MoveSpeed / float(GetBattleSpeed(contexts.game))); // at the battle speed of that moment
    request.AddAttackSpeedMultiplier(attackSpeedMulti);
    request.AddIndex(spawnIndex);
    return request;
}

ZombieUnitFeature::ZombieUnitFeature(Contexts& contexts) { Add<ZombieUnitSpawnSystem>(contexts); }
