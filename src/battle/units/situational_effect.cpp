// Situational effect: in the stories under water and in space, units float, and leave bubbles or stardust behind.

#include "app/event_names.h"
#include "app/game_mode.h"
#include "host/clock.h"
#include "host/scene/template.h"
#include "host/world/particles.h"
#include "host/world/puppet.h"
#include "ui/view.h"

namespace {

// Moves the puppet up and down by the shared clock, so units that hover do it in step.
class Hovering final : public host::Behaviour, public host::IFrame {
    void OnFrame(float) override
    {
        // The height swings between -0.4 and 0.4; a full swing takes 2π / 2, about 3.1 seconds.
        constexpr float kHeight = 0.4f, kSpeed = 2;
        // A frozen puppet keeps the height it had when the ice came.
        if (!puppet_->look.frozen) puppet_->look.hover = kHeight * float(std::sin(kSpeed * host::clock().time()));
    }
    void OnWake() override { puppet_ = object().get<host::Puppet>(); }
    host::Puppet* puppet_ = nullptr;
};

class UnitSituationalEffectView final : public GamePrismView {
    void Describe(host::Fields& f) override { f("UnderWaterPrefab", underWaterPrefab_)("SpacePrefab", spacePrefab_); }
    void Setup() override
    {
        // Without an event story there is nothing to do, and the unit stays on the ground with its
        // shadow.
        const GameEntity* story = TryGetGameModeEventEntity(contexts().game, GameMode::EventStory);
        if (!story) return;
        if (story->eventName() == EventNames::UnderWater) Float(underWaterPrefab_);
        if (story->eventName() == EventNames::DeepSpace) Float(spacePrefab_);
    }
    void Float(const std::string& trail)
    {
        puppet_->look.shadow = false;
        object().Add<Hovering>();
        // The result of FindTemplate is dereferenced unchecked, so both names from Describe must
        // belong to templates with Particles.
        host::Instantiate(*host::FindTemplate(trail), &object()).get<host::Particles>()->Play();
    }

    host::Child<host::Puppet> puppet_{*this, "."};
    std::string underWaterPrefab_;
    std::string spacePrefab_;
};

HOST_BEHAVIOUR(UnitSituationalEffectView);

} // namespace
