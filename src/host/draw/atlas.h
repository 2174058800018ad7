// Atlas: the pictures that the baker made, what they are made of and where they lie on the graphics card. They are
// loaded when they are first drawn, at the resolution that the screen needs, and forgotten when nothing draws them for
// a while.
#pragma once

#include "host/draw/sprite.h"
#include "host/math.h"

#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace host {

class GraphicsMemory;
class Sheet;
struct EnumEntry;

struct Insets {
    float left = 0, top = 0, right = 0, bottom = 0;
    constexpr bool operator==(const Insets&) const = default;
};

/// Lengths are units of the drawing, from its upper left corner downwards.
struct SpriteInfo {
    /// The drawing at one resolution, each half as fine as the one before.
    struct Copy {
        Sheet* sheet;
        int x, y, width, height; ///< pixels of the sheet
        Rect part;               ///< the part of the drawing that they show: transparent edges are cut away
    };
    std::string name;
    Vec2 size;
    Vec2 origin;                       ///< the drawing's own point 0, 0
    Insets slice;                      ///< edges that keep their size when the picture is stretched
    const SpriteInfo* gloss = nullptr; ///< drawn over the picture, never tinted
    float shadow = 0;                  ///< how far below the picture its shadow lies
    const SpriteInfo* grey = nullptr;  ///< the grey picture for what can't be used now; icons have one
    std::vector<Copy> copies;
};

/// Where to find a picture on the graphics card.
struct Region {
    const GraphicsMemory* texture; ///< nullptr in a run without pictures
    Rect part;                     ///< of the drawing, as in SpriteInfo::Copy
    Rect uv;
};
Region RegionOf(const SpriteInfo& sprite, float pixelsPerUnit);

/// Makes room on the graphics card; what is drawn again is loaded again.
void ForgetPictures();

enum class Side : uint8_t { Player, Enemy };
std::span<const EnumEntry> EnumEntries(Side);

/// Strongholds, projectiles and effects are painted in the colours of their side; for others this is Sprite::Find.
Sprite FindSprite(std::string_view name, Side side);

/// A limb of a paper puppet. Its pictures have the point between the puppet's feet as their origin, in units of a
/// hundredth of a world unit.
struct PuppetPart {
    std::string name;
    int parent;      ///< the part it hangs on; −1: the whole puppet
    Vec2 pivot;      ///< from the point between the feet, y upwards
    Sprite looks[2]; ///< of each side
    Sprite white;    ///< for flashes and tints, drawn over the part
    Sprite grey;     ///< for units turned to stone

    const Sprite& Look(Side side) const { return looks[int(side)]; }
};

/// In the order in which they are drawn. Empty when there is no such unit.
std::span<const PuppetPart> FindPuppet(std::string_view unit);

} // namespace host
