// The home of a people in its landscape.
#pragma once

#include "host/draw/atlas.h"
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

    Window window_ = Window::Round;
    std::array<host::Sprite, 4> landscape_; // from far to near
    std::array<host::Sprite, 2> stronghold_;
};
std::span<const host::EnumEntry> enumEntries(AgePicture::Window);
