// Particles: sparks, dust and splinters, which burst out, fly and fade by a recipe.
#pragma once

#include "host/draw/atlas.h"
#include "host/widgets/graphic.h"
#include "host/world/rig.h"

namespace host {

/// Its bursts stay where they began, also when the object moves on. Their sprites fly by a formula of the time: nothing
/// needs to be moved, and without pictures they cost nothing.
class Particles final : public Graphic, public IClipStep {
public:
    Particles();
    void Describe(Fields& fields) override;
    /// Takes an effect from rig.json. Paper and paint have the colours of a side.
    void SetRecipe(std::string_view name, Side side = Side::Player);
    /// Sizes the effect so that its ring, puddle or sound waves fill a circle. Effects without them keep their size.
    void Cover(float radius);

    /// Mirrors the bursts that it has begun, left for right.
    void Mirror();

    float interval = 0;   ///< seconds between the bursts of Play; 0: there is only one
    float size = 1;       ///< of the sprites
    bool follows = false; ///< the bursts go with the object, as in a list that scrolls
    Vec2 spread{1, 1};    ///< of the area in which they are born

    void Play();
    /// Bursts again and again after the one that it has begun with.
    Particles& Repeat(float every, float seconds = HUGE_VALF);
    /// Sprites that already fly end their flight.
    void Stop() { playing_ = false; }
    float lifetime() const { return lifetime_; } ///< of a burst: until its last sprite has faded
    bool isOver() const { return !playing_ && bursts_.empty(); }

    void OnClipStep(float seconds) override;
    void Draw(Painter& painter) override { DrawLayer(painter, false); }

private:
    friend Particles& PlayEffect(std::string_view, Vec2, Side, Object*);
    friend void EndLooseEffects();
    struct Source {
        const Emitter* emitter;
        Sprite sprite;
        bool lies;    // on the ground, below everybody
        bool reaches; // as far as the blow
    };
    struct Burst {
        Affine place;
        float age;
        uint32_t seed;
    };
    class Ground;

    void Emit();
    void DrawLayer(Painter& painter, bool lying) const;

    std::string recipe_;
    Side side_ = Side::Player;
    std::vector<Source> sources_;
    std::vector<Burst> bursts_;
    Ground* ground_ = nullptr;
    float lifetime_ = 0;
    float untilNext_ = 0;
    float untilStop_ = HUGE_VALF;
    bool playing_ = false;
    bool endsObject_ = false;
};

/// Plays an effect once, on an object of its own that ends with it.
Particles& PlayEffect(std::string_view recipe, Vec2 position, Side side = Side::Player, Object* parent = nullptr);
/// Ends those that were played without a parent.
void EndLooseEffects();

} // namespace host
