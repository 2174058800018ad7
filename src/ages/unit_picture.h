// Unit pictures: units on buttons and cards.
#pragma once

#include "host/draw/atlas.h"
#include "host/widgets/graphic.h"

struct UnitConfig;
namespace host {
class Puppet;
}

/// Stands still in the middle of its rectangle, as large as that allows; only the smallest stay small.
class UnitPicture final : public host::Graphic {
public:
    UnitPicture() { catchesTouches = false; }
    void Show(const UnitConfig& unit, bool isPlayer);
    /// Replaces the picture by a puppet, which can play clips.
    host::Puppet& ComeToLife();
    void Draw(host::Painter& painter) override;

    bool grey = false; ///< not available now

private:
    std::string_view unit_; // in the rig
    host::Puppet* puppet_ = nullptr;
    std::span<const host::PuppetPart> parts_;
    host::Side side_ = host::Side::Player;
    host::Rect bounds_; // of all that is seen of it, in world units
};
