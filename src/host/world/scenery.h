// Scenery: what moves on a battlefield or a stronghold, such as clouds, flags and smoke. A picture's scenery is the
// template of the same name, "world/maps/clay". Parts of the drawing that the template replaces have the class "moves"
// there.
#pragma once

#include "host/draw/atlas.h"
#include "host/widgets/graphic.h"

namespace host {

/// One piece. Its place follows from the time alone, so it costs nothing unless it is drawn, and doesn't jump when the
/// home screen changes to the battle.
class Scenery final : public Graphic {
public:
    Scenery() { catchesTouches = false; }
    void Describe(Fields& fields) override;
    void Draw(Painter& painter) override;
    void SetSide(Side side);

private:
    float Drifted(double time) const;
    Affine Swung(double time) const;

    std::string picture_;
    Sprite sprite_;
    bool facesLeft_ = false;
    float ahead_ = 0; // seconds: two equal strongholds aren't mirror images
    float drift_ = 0; // world units a second; what leaves the field comes back on its other side
    float turn_ = 0;  // degrees a second

    // It swings once in every beat, of so many seconds.
    float beat_ = 0;
    Vec2 stretch_;
    float flutter_ = 0; // how far it rises and falls for each unit to the right of its pivot
    float bob_ = 0;     // world units

    // Within its life it appears, flies, grows and fades; `count_` of them follow each other.
    float life_ = 0;
    int count_ = 1;
    Vec2 flight_;
    float growth_ = 1;
};

/// Makes the scenery of a picture below `parent`. nullptr when it has none.
Object* AddScenery(std::string_view picture, Object& parent, Side side = Side::Player);
/// The layer of a picture without what its scenery shows.
Sprite FindBareSprite(const std::string& layer);

} // namespace host
