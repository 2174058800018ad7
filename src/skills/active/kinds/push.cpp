// Push: a gust of wind hurts all enemies and throws them back, the nearest ones hardest.

#include "app/camera.h"
#include "battle/combat/hit_points.h"
#include "battle/field/map.h"
#include "host/world/draw_order.h"
#include "skills/active/kinds/kinds.h"
#include "skills/ornaments.h"

namespace {

void CastPush(GameContext& game, GameEntity& skill)
{
    // Without enemies the skill isn't spent.
    if (UnitsOf(game, GameMatcher::Enemy()).isEmpty()) return;
    AudioHelper::PlaySfx(SkillSounds(game).PushSkill, 0.7f);
    Spend(skill);
}

void ShowWind(GameContext& game)
{
    CameraShake(game, 0.2f, 0.2f);
    host::PlayEffect("wind_face", {-6.9f, -0.6f});
    host::PlayEffect("wind", {-4, -1}).object().SetDrawOrder(host::draw_order::kBackdrop);
}

void PushEnemies(GameContext& game, GameEntity& skill)
{
    constexpr float kFullImpulse = 150, kSkidSeconds = 0.5f;
    // A single gust, so the skill stops acting at once.
    skill.isActive(false);
    ShowWind(game);
    const double damage = DamageOf(game, ActiveSkill::Push);
    for (GameEntity& enemy : UnitsOf(game, GameMatcher::Enemy())) {
        // The hit comes before the check for bosses: they are hurt like the others, but not thrown
        // back.
        HitEntity(enemy, damage, &skill);
        if (enemy.isBoss()) continue;
        // It is 0 at kStrongholdX, 0.5 in the middle at x = 0, and 1 at the player's end; beyond
        // these it is clamped. Squared, it favours the nearest enemies: 0.5 gives an impulse of
        // 37.5, and 1 the full 150.
        const float advance = std::clamp((kStrongholdX - PlaceOf(enemy).x) / (2 * kStrongholdX), 0.f, 1.f);
        enemy.rigidbody()->AddImpulse({advance * advance * kFullImpulse, 0});
        Skid(enemy, kSkidSeconds);
    }
}

} // namespace

PushActiveSkillFeature::PushActiveSkillFeature(Contexts& contexts) : SkillFeature(contexts, ActiveSkill::Push)
{
    OnActivate("PushActivateSystem", CastPush);
    OnActive("PushEffectSystem", PushEnemies);
}
