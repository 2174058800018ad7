/*
 * Plays effects whose sprites are computed afresh for each picture from the age and the seed of a
 * burst. SetRecipe turns the rig's emitters into sources; Play and Repeat start bursts, OnClipStep
 * ages them, drops the finished ones and adds new ones, and DrawLayer works out where the sprites
 * are. Sprites that lie flat are drawn by a child object with a lower draw order, which calls the
 * same DrawLayer. PlayEffect wraps this in an object that is destroyed when the last burst is
 * over.
 */
#include "host/world/particles.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/random.h"
#include "host/scene/scene.h"
#include "host/world/draw_order.h"
#include "host/world/quads.h"

namespace host {
namespace {

constexpr float kFadeFrom = 0.6f; // of a sprite's life
constexpr std::string_view kLying[] = {
    "world/effects/splat",       "world/effects/puddle",      "world/effects/crack",  "world/effects/crack_water",
    "world/effects/crack_space", "world/effects/grave_light", "world/effects/scorch", "world/effects/fire_ring"};
/// They show how far a blow reaches.
constexpr std::string_view kReaching[] = {"world/effects/ring", "world/effects/puddle", "world/effects/sound"};

/// Random numbers, the same for every picture of a burst.
class Draws {
public:
    explicit Draws(uint32_t seed) : state_(seed) {}
    float operator()(Emitter::Range range)
    {
        state_ += 0x6d2b79f5;
        uint32_t bits = (state_ ^ state_ >> 15) * (1 | state_);
        bits ^= bits + (bits ^ bits >> 7) * (61 | bits);
        // The upper 24 bits fit a float exactly, so the fraction runs from 0 to just below 1.
        return Lerp(range.from, range.to, float((bits ^ bits >> 14) >> 8) / float(1 << 24));
    }

private:
    uint32_t state_;
};

} // namespace

HOST_BEHAVIOUR(Particles);

/// The part of an effect that lies below everybody's feet.
class Particles::Ground final : public Graphic {
public:
    explicit Ground(const Particles& particles) : particles_(particles) { catchesTouches = false; }
    void Draw(Painter& painter) override { particles_.DrawLayer(painter, true); }

private:
    const Particles& particles_;
};

Particles::Particles() { catchesTouches = false; }

void Particles::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    std::string recipe = recipe_;
    fields("Recipe", recipe)("Interval", interval)("Size", size)("Spread", spread)("Follows", follows);
    if (recipe != recipe_) SetRecipe(recipe, side_);
}

void Particles::SetRecipe(std::string_view name, Side side)
{
    recipe_ = name;
    side_ = side;
    sources_.clear();
    lifetime_ = 0;
    for (const Emitter& emitter : rig().Effect(name)) {
        const auto isIn = [&](const auto& sprites) { return std::ranges::count(sprites, emitter.sprite) > 0; };
        sources_.push_back({&emitter, FindSprite(emitter.sprite, side), isIn(kLying), isIn(kReaching)});
        lifetime_ = std::max(lifetime_, emitter.delay + emitter.life);
    }
    // The child is made once and stays when a later recipe has nothing that lies; it then draws
    // nothing.
    if (!ground_ && std::ranges::any_of(sources_, &Source::lies)) {
        Object& below = Object::Create("Ground", &object());
        below.SetDrawOrder(draw_order::kGround);
        ground_ = &below.Add<Ground>(*this);
    }
}

void Particles::Cover(float radius)
{
    float farthest = 0;
    for (const auto& [emitter, sprite, lies, reaches] : sources_) {
        if (!reaches) continue;
        const float halfWidth = sprite.size().x / 2 / kUnitsPerWorld * std::abs(emitter->size.to);
        farthest = std::max(farthest, halfWidth + emitter->speed.to * emitter->life);
    }
    if (farthest > 0) size = radius / farthest;
}

void Particles::Mirror()
{
    for (Burst& burst : bursts_) burst.place = burst.place * Affine{-1, 0, 0, 1, 0, 0};
}

void Particles::Play()
{
    playing_ = interval > 0;
    untilNext_ = interval;
    Emit();
}

// Doesn't emit by itself: the next burst comes after the given interval. That has to be above 0,
// since the loop in OnClipStep counts on in such steps.
Particles& Particles::Repeat(float every, float seconds)
{
    playing_ = true;
    untilNext_ = interval = every;
    untilStop_ = seconds;
    return *this;
}

void Particles::Emit()
{
    bursts_.push_back({follows ? Affine{} : object().toWorld(), 0, uint32_t(looksRandom().Range(0, 1 << 30))});
}

void Particles::OnClipStep(float seconds)
{
    for (Burst& burst : bursts_) burst.age += seconds;
    std::erase_if(bursts_, [this](const Burst& burst) { return burst.age >= lifetime_; });
    if ((untilStop_ -= seconds) <= 0) Stop();
    // A long step can owe several bursts: with 0.1 left, an interval of 0.1 and a step of 0.25 it
    // emits two and leaves 0.05.
    for (untilNext_ -= seconds; playing_ && untilNext_ <= 0; untilNext_ += interval) Emit();
    if (endsObject_ && isOver()) object().Destroy();
}

void Particles::DrawLayer(Painter& painter, bool lying) const
{
    const Affine local = painter.transform;
    // A burst keeps the place in the world where it began; the inverse takes out the way that the
    // object has moved since.
    const Affine fromWorld = follows ? Affine{} : object().toWorld().inverse();
    for (const Burst& burst : bursts_) {
        painter.transform = local * fromWorld * burst.place;
        Quads quads(painter);
        Draws draw(burst.seed);
        for (const Source& source : sources_) {
            const Emitter& emitter = *source.emitter;
            const float age = burst.age - emitter.delay, part = age / emitter.life;
            for (int i = 0; i < emitter.count; ++i) {
                // Both passes and all pictures have to draw the same numbers in the same order, so
                // the five draws come before a sprite may be skipped. Otherwise one that ends
                // would make the others jump.
                const float direction = draw(emitter.direction) * kPi / 180, speed = draw(emitter.speed);
                const float spin = draw({-emitter.spin, emitter.spin});
                const Vec2 born{draw({-emitter.area.x / 2, emitter.area.x / 2}), draw({0, emitter.area.y})};
                if (source.lies != lying || part < 0 || part >= 1) continue;
                const float way = speed * age * (source.reaches ? size : 1);
                const Vec2 flown = Vec2{std::cos(direction), std::sin(direction)} * way;
                const Vec2 fallen{0, emitter.gravity / 2 * age * age};
                // Grows fast at first: halfway through its life a sprite has gone 0.75 of the way
                // between its sizes.
                const float grown = Lerp(emitter.size.from, emitter.size.to, 1 - (1 - part) * (1 - part)) * size;
                const float opacity = part < kFadeFrom ? 1 : (1 - part) / (1 - kFadeFrom);
                quads.Add(source.sprite,
                          Affine::Make((born * spread + flown - fallen) * kUnitsPerWorld, spin * age, {grown, grown}),
                          color.WithAlpha(color.a * opacity));
            }
        }
    }
    painter.transform = local;
}

Particles& PlayEffect(std::string_view recipe, Vec2 position, Side side, Object* parent)
{
    Object& object = Object::Create(std::string(recipe), parent);
    object.SetWorldPosition(position);
    object.SetDrawOrder(draw_order::kAbove);
    Particles& particles = object.Add<Particles>();
    particles.SetRecipe(recipe, side);
    particles.Play();
    particles.endsObject_ = true;
    return particles;
}

void EndLooseEffects()
{
    for (const auto& object : scene().root().children())
        if (const auto* particles = object->get<Particles>(); particles && particles->endsObject_) object->Destroy();
}

} // namespace host
