// A paper puppet: plays its clips, says when a blow lands, and shows what is done to it.
#pragma once

#include "host/draw/atlas.h"
#include "host/widgets/graphic.h"
#include "host/world/rig.h"

namespace host {

/// Called on the object of the puppet, between physics and the game's systems.
struct IClipEvents {
    virtual void OnClipHit(const PuppetClip&) {} ///< the blow lands, the shot leaves
    virtual void OnClipEnd(const PuppetClip&) {} ///< it has been played once

protected:
    ~IClipEvents() = default;
};

/// What lies over the colours of a puppet. Strengths go from 0 to 1.
struct PuppetLook {
    float flash = 0; ///< its own colours once more, as light: outlines stay dark
    float stone = 0;
    Color tint;
    float tintStrength = 0;
    Color weapon = kWhite; ///< multiplies the colours of what it strikes with
    float lift = 0;        ///< world units above its shadow
    bool frozen = false;   ///< inside a block of ice
    bool shadow = true;
    bool lies = false;           ///< units that stand cover it
    float hover = 0;             ///< it is drawn so much above its place
    std::optional<float> ground; ///< the height in the world below which nothing of it is seen
};

/// Clips are named by their role for the unit ("walk", "attack2") or by their own name ("slam"). Each clip blends into
/// the next within a moment. In a run without pictures only the time passes, with all its events.
class Puppet final : public Graphic, public IClipStep, public ILateFrame {
public:
    Puppet();
    void Describe(Fields& fields) override;
    void SetUnit(std::string_view id, Side side);
    /// What it does next begins in the pose of the other one, which shows the same unit.
    void TakePose(const Puppet& other);
    const UnitRig& unit() const { return *unit_; }
    Side side() const { return side_; }

    /// What it does whenever nothing else plays. Loops begin at a random moment, else armies march in step.
    void Rest(std::string_view clip, float speed = 1);
    /// Plays it once from the start, even when it plays already; a loop continues until Cancel. A pass takes as long as
    /// the clip, or as many `seconds`.
    void Play(std::string_view clip, float seconds = 0) { Start(clip, seconds, Then::Rest); }
    /// Plays it once and keeps its last pose. What it has thrown doesn't come back.
    void Finish(std::string_view clip);
    /// Back to rest.
    void Cancel();
    /// Changes how long a pass of what plays now takes.
    void SetDuration(float seconds);
    /// While this is on, what plays begins again at its end.
    void SetRepeating(bool repeating) { repeating_ = repeating; }
    /// Jerks back for a moment, on top of whatever it does.
    void Flinch();
    /// The speed of everything it does; 0 stops it.
    void SetSpeed(float speed) { speed_ = speed; }

    const PuppetClip& clip() const { return *now().clip; } ///< the one that plays
    Pose pose() const;
    bool looksLeft() const; ///< as it is drawn: it turns a moment after `facesLeft`

    bool facesLeft = false;
    float aim = 0; ///< degrees by which the part that aims is raised
    PuppetLook look;

    // In the world
    Vec2 attackPoint() const { return ToWorld(unit_->attackPoint); } ///< where shots and blows start
    Vec2 throwPoint() const { return ToWorld(unit_->throwPoint); }
    Vec2 muzzle() const; ///< the attack point, raised with the part that aims: where a shot is seen to start
    /// The box around all that is seen of it now, or around one part.
    Rect Bounds(std::string_view part = {}) const;
    /// Four corners for each part that is more opaque than `faintest`, or of only one part.
    std::vector<Vec2> Corners(float faintest = 0, std::string_view part = {}) const;

    void OnClipStep(float seconds) override;
    void OnLateFrame() override;
    void Draw(Painter& painter) override;

private:
    struct Playing {
        const PuppetClip* clip = nullptr;
        float time = 0;
        float speed = 1;
    };
    struct Limb {
        uint8_t part; // of parts_
        uint8_t pose;
    };
    struct Stance;
    enum class Then : uint8_t { Rest, Stay };
    enum class Next : uint8_t { Hit, End, Nothing };
    static constexpr float kBlendSeconds = 0.08f;

    Stance stance() const;
    const Playing& now() const { return play_.clip ? play_ : rest_; }
    void AddLimbs(int holder); ///< those that hang on this part; -1: on none
    void Start(std::string_view clip, float seconds, Then then);
    void BlendFromHere();
    Pose played() const; ///< without what lies on top of its clips
    void EndPass();
    void Tell(void (IClipEvents::*event)(const PuppetClip&), const PuppetClip& clip);
    Affine mirror() const;
    Vec2 ToWorld(Vec2 point) const;

    const UnitRig* unit_ = nullptr;
    Side side_ = Side::Player;
    std::span<const PuppetPart> parts_;
    size_t weapon_ = 0;       // of parts_; past them when it has none
    std::vector<Limb> limbs_; // each after the one that it hangs on

    Playing rest_;
    Playing play_;
    Playing hurt_;
    Pose before_; // the pose that it blends from
    float sinceChange_ = kBlendSeconds;
    float speed_ = 1;
    Then then_ = Then::Rest;
    Next next_ = Next::Nothing;
    bool repeating_ = false;
    bool isNew_ = true;
    bool looksLeft_ = false;
    float turning_ = 0; // seconds since it faces the other way
};

} // namespace host
