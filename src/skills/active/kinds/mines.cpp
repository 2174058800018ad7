// Mines: five of them drop along the road. Each is `Landed` when it lies still, `Pending` while its fuse burns, and
// `Complete` when it has exploded.

#include "battle/flow/battle_speed.h"
#include "host/random.h"
#include "host/world/ribbon.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"
#include "ui/prefabs.h"
#include "ui/view.h"

namespace {

// Drops five mines and lets view and systems pass each one along by its flags. The view sets
// `Landed` after the drop, the trigger system answers with `Pending` when an enemy is near, the
// view then burns the fuse and sets `Complete`, and the explosion system deals the damage. The
// view destroys the entity at the very end. The skill itself is marked as used at once and takes
// no further part.
void LayMines(GameContext& game, GameEntity& skill)
{
    constexpr float kScatter = 0.4f;
    skill.isUsed(true);
    // The places are 3 apart and shift by up to 0.4 each, so neighbours keep at least 2.2 between
    // them along the road.
    for (const float x : {-6.f, -3.f, 0.f, 3.f, 6.f}) { // its text says how many
        const host::Vec2 place{x + host::random().Range(-kScatter, kScatter),
                               host::random().Range(-kScatter, kScatter)};
        GameEntity& mine = CreateBattleSessionEntity(game);
        mine.isMine(true);
        mine.AddPosition(place);
        AddPrefab(mine, "MineView", place);
    }
}

/// Bounces into place, blinks and bursts; reports `Landed` and `Complete`.
class MineView final : public GamePrismView {
    // The values are indices into the `MinesSkill` sounds, so their order has to match that list.
    enum Sound : size_t { Bounce, Fuse, Explosion };

    void Setup() override
    {
        using host::Ease;
        constexpr float kLongestWait = 0.3f, kDrop = 1.7f;
        Listen<IPendingListener>([this] { LightFuse(); });
        // Each mine waits a little differently, so they don't all bounce in step.
        const float wait = host::random().Range(0.f, kLongestWait);
        host::Sequence drop(object());
        drop.Wait(wait)
            .Append(host::MoveTo(*falling_, {}, kDrop).With(Ease::OutBounce))
            .Join(GrowFromNothing(*shadow_, kDrop).With(Ease::OutBounce))
            .Join(GrowFromNothing(*mine_, kDrop / 4))
            .Call([this] { Land(); });
        // With a drop of 1.7 seconds, the sounds come about 0.62, 1.24, 1.55 and 1.7 after the
        // wait.
        for (const float touch : {4 / 11.f, 8 / 11.f, 10 / 11.f, 1.f}) // when this ease touches the ground
            drop.CallAt(wait + kDrop * touch, [this] { Play(Bounce, randomPitch()); });
        // Wait, drop and sounds all follow the battle speed.
        moving_ = drop.Speed(float(GetBattleSpeed(contexts().game)));
    }
    void Land()
    {
        trail_->emits = false;
        // From here on the mine is armed; while it still bounces no enemy can set it off.
        entity().isLanded(true);
    }

    /// The fuse takes its time at any speed of the battle.
    void LightFuse()
    {
        constexpr float kBlink = 0.1f;
        Play(Fuse);
        host::Sequence fuse(object());
        // The signal goes on, off, on and off for 0.1 seconds each, so the mine explodes 0.4 after
        // it was triggered.
        for (const bool lit : {true, false, true, false})
            fuse.Call([this, lit] { signal_->SetActive(lit); }).Wait(kBlink);
        moving_ = fuse.Call([this] { Explode(); });
    }
    void Explode()
    {
        constexpr float kWaveScale = 2, kSeconds = 0.2f;
        entity().isPending(false);
        // With `Pending` gone, this flag keeps the mine out of the armed group while its shock
        // wave still runs.
        entity().isComplete(true);
        Play(Explosion);
        host::PlayEffect("mine_hit", entity().position());
        falling_->SetActive(false);
        shadow_->SetActive(false);
        // `Explode` is called from within the sequence that `moving_` holds, so the burst has a
        // member of its own and doesn't replace a motion in the middle of its callback.
        bursting_ = host::Sequence(object())
                        .Append(host::ScaleTo(shockWave_->object(), kWaveScale, kSeconds))
                        .Join(host::FadeTo(*shockWave_, 0, kSeconds).With(host::Ease::InQuad))
                        .Call([this] { entity().isDestroyed(true); });
    }
    void Play(Sound sound, float pitch = 1) const
    {
        AudioHelper::PlaySfx(SkillSounds(contexts().game).MinesSkill[sound], 1, pitch);
    }

    host::Child<host::Object> falling_{*this, "Falling"};
    host::Child<host::Trail> trail_{*this, "Trail"};
    host::Child<host::Object> mine_{*this, "Mine"};
    host::Child<host::Object> signal_{*this, "Signal"};
    host::Child<host::Object> shadow_{*this, "Shadow"};
    host::Child<host::Graphic> shockWave_{*this, "ShockWave"};
    Motion moving_, bursting_;
};

HOST_BEHAVIOUR(MineView);

struct MineTriggerSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        // Without armed mines the search through the enemies is spared.
        if (armed_.isEmpty()) return;
        for (const GameEntity& enemy : UnitsOf(game, GameMatcher::Enemy()))
            for (GameEntity& mine : armed_)
                if (SetsOff(*enemy.rigidbody(), mine.position())) mine.isPending(true);
    }
    /// Fast enemies trigger it from farther away, so that they are there when it explodes; enemies that are thrown back
    /// never do.
    static bool SetsOff(const host::Body& enemy, host::Vec2 mine)
    {
        constexpr float kAcross = 1.8f, kThrownBack = 4, kLeastReach = 1, kLeadSeconds = 0.5f;
        const host::Vec2 way = mine - enemy.position();
        const float speed = enemy.velocity().x;
        // At a speed of -4 an enemy sets the mine off from 2 away; at -1 the product is only 0.5,
        // so the least reach of 1 counts. The sign matters for the upper limit alone: 4 or more in
        // the positive direction means thrown back.
        return std::abs(way.y) < kAcross && speed < kThrownBack &&
               std::abs(way.x) <= std::max(std::abs(speed) * kLeadSeconds, kLeastReach);
    }
    // Landed mines whose fuse isn't lit yet; a triggered mine drops out and can't be triggered
    // twice.
    ecs::Group<GameEntity>& armed_ = game.GetGroup(
        ecs::AllOf(GameMatcher::Mine(), GameMatcher::Landed()).NoneOf(GameMatcher::Pending(), GameMatcher::Complete()));
};

struct MineExplodeSystem final : GameReaction {
    explicit MineExplodeSystem(Contexts& all) : GameReaction(all, Gained(GameMatcher::Complete())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.isMine(); }
    void Execute(GameEntities mines) override
    {
        constexpr float kRadius = 2;
        // The blast is centred on the middle of the road, whatever the mine's own shift across it.
        // No effect is passed, since the view plays its own.
        for (const GameEntity* mine : mines)
            StrikeArea(game, {mine->position().x, 0}, kRadius, DamageOf(game, ActiveSkill::Mines));
    }
};

} // namespace

// There is no step for the active phase or for a timer: `LayMines` does all of the skill's own
// work on activation.
MinesActiveSkillFeature::MinesActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Mines)
{
    OnActivate("MinesActivateSystem", LayMines);
    Add<MineTriggerSystem>(contexts);
    Add<MineExplodeSystem>(contexts);
}
