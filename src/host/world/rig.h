// Rig: how puppets move and what flies. Clips, units, projectiles and effects come from assets/art/world/rig.json.
// There y points down and angles go clockwise; here y points up and angles go the other way.
#pragma once

#include "host/math.h"

#include <array>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace host {

inline constexpr float kUnitsPerWorld = 100; ///< units of a drawing in one world unit

/// How far a clip moves one part out of its place in the drawing, in the drawing's units.
struct PartPose {
    float turn = 0;
    float x = 0;
    float y = 0;
    float scaleX = 1;
    float scaleY = 1;
    float alpha = 1;
};

/// All parts that clips know, by the number of their name.
inline constexpr size_t kRootPart = 0;   // the whole puppet
inline constexpr size_t kStillPart = 39; // for parts that no clip moves
using Pose = std::array<PartPose, kStillPart + 1>;

struct PuppetClip {
    enum class Ease : uint8_t { Smooth, Linear, In, Out, Hold };
    struct Key {
        float time;
        float value;
        Ease ease; ///< of the way towards this key
    };
    struct Channel {
        uint8_t part;
        float PartPose::*value;
        std::vector<Key> keys;

        float At(float time) const;
    };

    std::string name;
    float length = 1; ///< seconds at normal speed
    bool loops = false;
    std::optional<float> hit; ///< when the blow lands or the shot leaves
    float stride = 0;         ///< how far its steps or wheels go in one pass
    std::vector<Channel> channels;

    float TimeAt(float time) const; ///< within the clip: going round, or resting at its end
    /// Changes only what the clip moves.
    void Apply(float time, Pose& pose) const;
    /// On top of what is there already.
    void Add(float time, Pose& pose) const;
};

struct UnitRig {
    std::string id;
    float scale = 1; ///< of its drawing; the measures here include it
    float height = 0;
    float stride = 0; ///< how far its legs go in one pass of its walk; 0: as far as the clip says
    Vec2 attackPoint; ///< where shots and blows start at the hit
    Vec2 throwPoint;  ///< the same for the second attack of a boss
    float shadowCenter = 0;
    float shadowRadius = 0;
    uint8_t aimPart = 0;                                          ///< turns towards the target; 0: nothing does
    float aimAngle = 0;                                           ///< how high it points in the drawing, in degrees
    std::string projectile;                                       ///< empty: fights hand to hand
    std::vector<std::pair<std::string, const PuppetClip*>> clips; ///< by role: "walk", "attack2"

    /// Finds a clip by its role for this unit, or by its own name. Throws when there is neither.
    const PuppetClip& GetClip(std::string_view name) const;
    /// How fast it walks when its feet don't slide and the clip plays at normal speed.
    float pace() const;
    /// The box of the standing figure, from its feet.
    Rect box() const;
};

struct ProjectileRig {
    bool arc = false; ///< falls like a thrown stone; else it flies straight
    float speed = 0;
    float spin = 0; ///< degrees in a second; 0: it points along its path
    bool glow = false;
    std::string hit;    ///< the effect of its impact
    std::string muzzle; ///< the effect of its start, or none
};

/// A part of an effect: so many sprites that are born together, fly and fade.
struct Emitter {
    struct Range {
        float from = 0;
        float to = 0;
    };

    std::string sprite;
    int count = 1;
    float life = 1;
    float delay = 0;
    Range direction; ///< degrees
    Range speed;
    float gravity = 0; ///< downwards
    Range size;        ///< at birth and at the end
    float spin = 0;    ///< at most, in either direction
    Vec2 area;         ///< where they are born: so wide around the point, so high above it
};
using Recipe = std::vector<Emitter>;

class Rig {
public:
    explicit Rig(std::string_view json);

    // These throw when the name is unknown.
    const PuppetClip& GetClip(std::string_view name) const;
    const UnitRig& Unit(std::string_view id) const;
    const ProjectileRig& Projectile(std::string_view name) const;
    const Recipe& Effect(std::string_view name) const;

    size_t Part(std::string_view name) const; ///< its number in a pose

private:
    template <class T>
    using Named = std::map<std::string, T, std::less<>>;

    std::vector<std::string> parts_{"root"};
    Named<PuppetClip> clips_;
    Named<UnitRig> units_;
    Named<ProjectileRig> projectiles_;
    Named<Recipe> effects_;
};

/// Read when it is first asked for.
const Rig& rig();

/// What the rig calls the picture: "clay-0" for "world/units/clay-0".
inline std::string_view NameInRig(std::string_view picture) { return picture.substr(picture.rfind('/') + 1); }

} // namespace host
