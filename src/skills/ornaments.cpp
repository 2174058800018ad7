/*
 * Places effects, tails and colours on units by way of their puppets, and keeps them in place
 * while they are shown. PlayBehind builds on PlayOn and adds a Standing, which renews the draw
 * order in each late frame; Skid repeats such an effect. DrawStreak hands a callback to a Streak,
 * which follows it until it names no more place.
 */
#include "skills/ornaments.h"

#include "host/data/record.h"
#include "host/random.h"
#include "host/scene/template.h"
#include "host/world/draw_order.h"
#include "host/world/puppet.h"
#include "host/world/ribbon.h"

namespace {

/// Drawn just behind the unit that it belongs to when the offset is below zero, just in front of it when above. Without
/// a unit, it stands at its parent's place on the road.
class Standing final : public host::Behaviour, public host::ILateFrame {
public:
    explicit Standing(int offset = 0) : offset_(offset) {}
    void Describe(host::Fields& f) override { f("Offset", offset_); }
    // Sets the order at once, so that the first picture doesn't show the ornament at a wrong
    // depth.
    void OnEnable() override { OnLateFrame(); }
    void OnLateFrame() override
    {
        int order = 0;
        // The nearest ancestor with an order other than 0 decides; 0 counts as having none. Below
        // a unit with order 40, an offset of -1 gives 39. Without such an ancestor the parent's
        // height on the road is used, so the object needs a parent.
        for (const host::Object* above = object().parent(); above && order == 0; above = above->parent())
            order = above->drawOrder();
        if (order == 0) order = host::draw_order::StandingAt(object().parent()->worldPosition().y);
        object().SetDrawOrder(order + offset_);
    }

private:
    int offset_;
};

/// Never stands still: turns, or swings about its place in the template.
class Fidget final : public host::Behaviour, public host::IFrame {
    void Describe(host::Fields& f) override
    {
        f("Spin", spin_)("Sway", sway_)("Bob", bob_)("Flicker", flicker_)("Period", period_);
    }
    void OnWake() override
    {
        rotation_ = object().rotation();
        position_ = object().position();
        // A random start within the period keeps several copies of a template from moving in step.
        time_ = host::looksRandom().Range(0.f, period_);
    }
    void OnFrame(float seconds) override
    {
        time_ += seconds;
        const float swing = std::sin(2 * host::kPi * time_ / period_);
        // Reckoned from the rotation at waking, not from the last frame, so errors don't add up. A
        // quarter of a period in, the swing is 1 and the sway at its full angle. The period must
        // not be 0.
        if (spin_ != 0 || sway_ != 0) object().SetRotation(rotation_ + spin_ * time_ + sway_ * swing);
        if (bob_ != 0) object().SetPosition(position_ + host::Vec2{0, bob_ * swing});
        if (flicker_ != 0) object().SetScale({1, 1 + flicker_ * swing});
    }

    float spin_ = 0;    // degrees a second
    float sway_ = 0;    // degrees to each side
    float bob_ = 0;     // world units up and down
    float flicker_ = 0; // the part of its height
    float period_ = 1;  // seconds
    float time_ = 0;
    float rotation_ = 0;
    host::Vec2 position_;
};

class Streak final : public host::Behaviour, public host::ILateFrame {
public:
    void Follow(float width, std::function<std::optional<host::Vec2>()> place)
    {
        trail_->stroke.startWidth = width;
        place_ = std::move(place);
        // Moves to the place right away instead of waiting for the next late frame at the
        // template's position.
        OnLateFrame();
    }
    void OnLateFrame() override
    {
        if (!place_) return;
        if (const std::optional<host::Vec2> place = place_()) return object().SetPosition(*place);
        // Clearing the callback makes later frames return early, so the end is scheduled once. The
        // object outlives its target by the trail's own seconds, in which the tail can fade.
        place_ = nullptr;
        trail_->emits = false;
        host::DelayedCall(object(), trail_->seconds, [this] { object().Destroy(); });
    }

private:
    host::Child<host::Trail> trail_{*this, "."};
    std::function<std::optional<host::Vec2>()> place_;
};

HOST_BEHAVIOUR(Standing);
HOST_BEHAVIOUR(Fidget);
HOST_BEHAVIOUR(Streak);

} // namespace

// The unit must have a game object with a Puppet; neither is checked.
host::Puppet& PuppetOf(const GameEntity& unit) { return *unit.gameObjectLink()->get<host::Puppet>(); }

host::Vec2 PlaceOn(const GameEntity& unit, float height)
{
    const host::Puppet& puppet = PuppetOf(unit);
    // The lift is added so that effects rise with a leaping puppet: at height 2, chest 0.45 and
    // lift 0.5 the point is 0.9 + 0.5 = 1.4 up.
    return puppet.object().toWorld()({0, puppet.unit().height * height + puppet.look.lift});
}

host::Particles& PlayOn(const GameEntity& unit, std::string_view recipe, float height)
{
    return host::PlayEffect(recipe, PlaceOn(unit, height), host::Side::Player, unit.gameObjectLink().get());
}

host::Particles& PlayBehind(const GameEntity& unit, std::string_view recipe)
{
    host::Particles& particles = PlayOn(unit, recipe);
    particles.object().Add<Standing>(-1);
    return particles;
}

void Skid(const GameEntity& unit, float seconds)
{
    constexpr float kInterval = 0.12f;
    PlayBehind(unit, "skid").Repeat(kInterval, seconds);
}

void DrawStreak(float width, std::function<std::optional<host::Vec2>()> place)
{
    // Has no parent, so the tail can outlast the thing that it follows.
    host::Instantiate(*host::FindTemplate("Streak"), nullptr).get<Streak>()->Follow(width, std::move(place));
}

void PaintWeaponRed(const GameEntity& unit) { PuppetOf(unit).look.weapon = host::Color::Hex(0xFF2020); }

host::Tween GrowFromNothing(host::Object& object, float seconds)
{
    // Read before the scale is set to 0, or the tween would have 0 as its goal.
    const host::Vec2 scale = object.scale();
    object.SetScale(0);
    return host::ScaleTo(object, scale, seconds);
}

float randomPitch() { return host::looksRandom().Range(0.85f, 1.15f); }
