// Age picture: the stronghold of an age in its landscape.
#pragma once

#include "host/draw/atlas.h"
#include "host/scene/object_ref.h"
#include "host/widgets/graphic.h"

#include <array>

struct AgeConfig;

/// Seen through a round window, or through one with a gable.
class AgePicture final : public host::Graphic {
public:
    enum class Window : uint8_t { Round, Gable };

    AgePicture() { catchesTouches = false; }
    void Show(const AgeConfig& age);

    void Draw(host::Painter& painter) override;
    void Describe(host::Fields& fields) override;

private:
    std::vector<host::Vec2> outline() const;
    void PlaceScenery(host::Vec2 corner, float scale);

    Window window_ = Window::Round;
    std::array<host::Sprite, 4> landscape_; // from far to near
    std::array<host::Sprite, 2> stronghold_;
    float roof_ = 0; // below the top of the stronghold's drawing
    host::ObjectRef scenery_;
    std::vector<std::pair<host::Graphic*, host::Color>> pieces_; // of the scenery, with their own colours
};
std::span<const host::EnumEntry> EnumEntries(AgePicture::Window);
