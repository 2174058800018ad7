// Battlefield: the landscape behind the fight.
#pragma once

#include "host/draw/sprite.h"
#include "host/scene/object_ref.h"
#include "host/widgets/graphic.h"

#include <array>

namespace host {

class RenderTexture;

/// Its layers move against each other when the camera moves. While it rests they are one picture, drawn once, with the
/// scenery over it. Scenery moves with the far layer, what is below its object "Near" with the near one.
class Battlefield final : public Graphic {
public:
    static constexpr float kMapUnitsPerWorld = 54; ///< units of a map's drawing in one world unit
    /// Where the camera usually rests: the road lies a little below the middle of the screen.
    static constexpr Vec2 kViewCenter{0, 40 / kMapUnitsPerWorld};

    Battlefield();
    ~Battlefield() override;
    void Describe(Fields& fields) override;
    /// "world/maps/clay"
    void SetMap(std::string_view name);
    void Draw(Painter& painter) override;
    void OnWake() override { ShowScenery(); }

private:
    void ShowScenery();
    void DrawLayers(Painter& painter, const Rect& view) const;

    std::string map_;
    std::array<Sprite, 4> layers_;
    Rect view_; // when it was last drawn
    std::unique_ptr<RenderTexture> atRest_;
    Rect viewAtRest_;
    ObjectRef scenery_;
};

} // namespace host
