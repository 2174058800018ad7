/*
 * Draws scenery whose pose is worked out from the clock at every Draw, with nothing carried over
 * between frames. Drift, turn, swing and life are independent, and each is off when its setting is
 * 0. AddScenery makes the pieces from a template and then gives them their side, which replaces
 * the one Describe has set.
 */
#include "host/world/scenery.h"

#include "host/clock.h"
#include "host/data/record.h"
#include "host/scene/template.h"
#include "host/world/quads.h"
#include "host/world/rig.h"

namespace host {
namespace {

constexpr float kHalfField = 10.5f; // a little more than a screen shows

/// Which part of a round of so many seconds has passed, from 0 to 1.
float PartOfRound(double time, double seconds)
{
    // floor also brings negative times into range: -1 in a round of 4 gives 0.75. Only the
    // remainder becomes a float, so a long running time costs no precision.
    const double rounds = time / seconds;
    return float(rounds - std::floor(rounds));
}

} // namespace

HOST_BEHAVIOUR(Scenery);

void Scenery::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Sprite", picture_)("FacesLeft", facesLeft_)("Drift", drift_)("Turn", turn_);
    fields("Beat", beat_)("Stretch", stretch_)("Flutter", flutter_)("Bob", bob_);
    fields("Life", life_)("Count", count_)("Flight", flight_)("Growth", growth_);
    // Needs picture_, so it must follow the fields.
    SetSide(Side::Player);
    if (!sprite_) fields.Fail("there is no picture \"" + picture_ + '"');
}

void Scenery::SetSide(Side side)
{
    constexpr float kAheadSeconds = 0.34f; // no multiple of any beat, nor of the time between two puffs
    sprite_ = FindSprite(picture_, side);
    ahead_ = side == Side::Enemy ? kAheadSeconds : 0;
}

float Scenery::Drifted(double time) const
{
    if (drift_ == 0) return 0;
    const float start = object().position().x;
    // In whole units, so that all who drift in a row take the same time for a round and stay together.
    const float edge = kHalfField + std::ceil(sprite_.size().x / 2 / kUnitsPerWorld * object().scale().x);
    // With start 2 and edge 12.5, time 0 gives 0. After 12 units of drift the piece has passed
    // 12.5 and is back at -11, so the result is -13.
    return Lerp(-edge, edge, PartOfRound(start + edge + drift_ * time, 2 * edge)) - start;
}

Affine Scenery::Swung(double time) const
{
    if (beat_ == 0) return {};
    const float angle = 2 * kPi * PartOfRound(time, beat_), swing = std::sin(angle);
    // The object's scale is applied later, so it is divided out: a bob of 0.1 at scale 2 is 5
    // units of the drawing.
    const float bob = bob_ * std::cos(angle) * kUnitsPerWorld / object().scale().y;
    return {1 + stretch_.x * swing, flutter_ * std::cos(angle), 0, 1 + stretch_.y * swing, 0, bob};
}

void Scenery::Draw(Painter& painter)
{
    const double time = clock().time() + ahead_;
    const float toDrawing = kUnitsPerWorld / object().scale().x;
    const Vec2 place{Drifted(time), 0};
    const float degrees = turn_ == 0 ? 0 : 360 * PartOfRound(turn_ * time, 360);
    Quads quads(painter);
    for (int i = 0; i < count_; ++i) {
        // Copies are spread evenly over one life: with a life of 4 and two copies, time 1 gives
        // ages 0.25 and 0.75.
        const float age = life_ == 0 ? 0 : PartOfRound(time + life_ * float(i) / float(count_), life_);
        // Rises to 1 at age 0.2, then falls to 0 at age 1.
        const float opacity = life_ == 0 ? 1 : std::min(age * 5, (1 - age) * 1.25f);
        const float size = Lerp(1.f, growth_, age);
        quads.Add(sprite_,
                  Affine::Make((place + flight_ * age) * toDrawing, degrees, {facesLeft_ ? -size : size, size}) *
                      Swung(time),
                  color.WithAlpha(color.a * opacity));
    }
}

Object* AddScenery(std::string_view picture, Object& parent, Side side)
{
    const Template* pieces = Templates::exists() ? FindTemplate(picture) : nullptr;
    if (!pieces) return nullptr;
    Object& scenery = Instantiate(*pieces, &parent);
    for (Scenery* piece : scenery.findAll<Scenery>()) piece->SetSide(side);
    return &scenery;
}

Sprite FindBareSprite(const std::string& layer)
{
    const Sprite bare = Sprite::Find(layer + "/bare");
    return bare ? bare : Sprite::Find(layer);
}

} // namespace host
