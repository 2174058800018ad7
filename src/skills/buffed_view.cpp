/*
 * Attaches a behaviour to the unit's game object that checks in each physics step whether the
 * scaling may begin. It begins once; when the tween has ended, `Then` runs if the unit still
 * lives, and the behaviour removes itself.
 */
#include "skills/buffed_view.h"

#include "battle/units/units.h"
#include "host/scene/tween.h"
#include "host/world/physics.h"
#include "skills/ornaments.h"
#include "sound/audio.h"
#include "sound/audio_config.h"

namespace {

class BuffedView final : public host::Behaviour, public host::IPhysicsStep {
public:
    BuffedView(GameEntity& unit, SizeChange change) : unit_(unit), change_(std::move(change)) {}

    void OnPhysicsStep(float) override
    {
        constexpr float kFieldX = 8.5f, kSeconds = 0.4f;
        if (isActivated_ || !IsAliveUnit(unit_)) return;
        const bool isOnTheField = std::abs(unit_->rigidbody()->position().x) < kFieldX && !unit_->isIgnore();
        // Without WaitsForTheField the change begins in the first step in which the unit is alive,
        // wherever it stands.
        if (change_.WaitsForTheField && !isOnTheField) return;
        isActivated_ = true;
        host::ScaleTo(object(), change_.Scale, kSeconds).After(change_.Delay).OnComplete([this] { Finish(); });
        if (!change_.Boasts) return;
        AudioHelper::PlaySfx(GameOf(*unit_.get()).audioConfig()->SfxConfig.BuffEffectSkill);
        PlayBehind(*unit_.get(), "grow");
    }

private:
    void Finish()
    {
        // The unit can fall during the delay or the tween, so it is checked again.
        if (change_.Then && IsAliveUnit(unit_)) change_.Then(*unit_.get());
        object().Remove(*this);
    }

    const GameEntityRef unit_;
    const SizeChange change_;
    bool isActivated_ = false;
};

} // namespace

void ChangeSize(GameEntity& unit, SizeChange change)
{
    unit.gameObjectLink()->Add<BuffedView>(unit, std::move(change));
}
