// Tweens: values that change over time, alone or in sequences.
//
//     ScaleTo(object(), 1, 0.3f).With(Ease::OutBack);
//     opening_ = Sequence(object())
//                    .Append(FadeTo(*group_, 1, 0.2f))
//                    .Join(MoveYTo(*window_, 0, 0.4f).With(Ease::OutQuad))
//                    .Call([this] { closeButton_->SetActive(true); });
#pragma once

#include "host/math.h"
#include "host/scene/object_ref.h"
#include "host/service.h"

#include <functional>
#include <memory>
#include <vector>

namespace host {

class CanvasGroup;
class Graphic;

/// After Linear, each shape has its In, Out and InOut, in this order: ApplyEase calculates with it.
enum class Ease : uint8_t {
    Linear,
    InQuad,
    OutQuad,
    InOutQuad,
    InQuint,
    OutQuint,
    InOutQuint,
    InSine,
    OutSine,
    InOutSine,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
};
/// Where a movement is when the part `t` of its time has passed; both start at 0 and end at 1.
float ApplyEase(Ease ease, float t);

enum class Loop : uint8_t { Restart, BackAndForth };
inline constexpr int kEndless = -1;

/// A handle to a change that runs by itself: it starts with the next frame, takes its start value then, and ends
/// silently with its object. Calls on an empty handle, or after the end, do nothing.
class Tween {
public:
    struct Node;

    Tween() = default;
    explicit Tween(std::shared_ptr<Node> node) : node_(std::move(node)) {}

    Tween& With(Ease ease);      ///< OutQuad unless given
    Tween& After(float seconds); ///< waits first
    Tween& Repeat(int times, Loop loop = Loop::Restart);
    Tween& Speed(float factor);
    Tween& IgnoreTimeScale();
    Tween& OnStart(std::function<void()> call);
    Tween& OnComplete(std::function<void()> call); ///< not when it is killed

    void Pause();
    void Play();
    /// Stops where it is.
    void Kill();
    /// Jumps to the end, with all calls on the way.
    void Complete();

    bool isPlaying() const;  ///< neither paused nor over
    bool isComplete() const; ///< over, and not killed
    float duration() const;  ///< with all repetitions

protected:
    friend class Sequence;
    std::shared_ptr<Node> node_;
};

/// Several movements as one. What is added no longer runs by itself.
class Sequence : public Tween {
public:
    Sequence();
    /// Ends with the object.
    explicit Sequence(const Object& owner);

    Sequence& Append(const Tween& tween);
    Sequence& Join(const Tween& tween); ///< together with the last one added
    Sequence& Insert(float at, const Tween& tween);
    Sequence& Wait(float seconds);
    Sequence& Call(std::function<void()> call);
    Sequence& CallAt(float at, std::function<void()> call);
};

Tween FadeTo(CanvasGroup& group, float alpha, float seconds);
Tween FadeTo(Graphic& graphic, float alpha, float seconds);
Tween ColorTo(Graphic& graphic, Color color, float seconds);

Tween ScaleTo(Object& object, Vec2 scale, float seconds);
Tween ScaleTo(Object& object, float scale, float seconds);
Tween TurnTo(Object& object, float degrees, float seconds); ///< turns more than once around, if that is asked for
Tween MoveTo(Object& object, Vec2 position, float seconds); ///< in the parent
Tween MoveXTo(Object& object, float x, float seconds);
Tween MoveYTo(Object& object, float y, float seconds);
Tween SlideTo(Object& object, Vec2 anchoredPosition, float seconds);
Tween SlideXTo(Object& object, float x, float seconds);
Tween SlideYTo(Object& object, float y, float seconds);
/// Along a curve that leaves toward `bend` and arrives from its direction.
Tween MoveAlong(Object& object, Vec2 from, Vec2 bend, Vec2 to, float seconds);
/// Up by `height`, and down again.
Tween Hop(Object& object, float height, float seconds);

/// Grows by the part `strength`, swings, and ends as before. `vibrato`: swings in a second; `elasticity`: how far back.
Tween PunchScale(Object& object, float strength, float seconds, int vibrato = 10, float elasticity = 1);
struct Shake {
    float strength = 1;    ///< units or degrees
    int vibrato = 10;      ///< jolts in a second
    float randomness = 90; ///< degrees by which a jolt may differ from the straight way back
};
Tween ShakePosition(Object& object, float seconds, const Shake& shake);
Tween ShakeRotation(Object& object, float seconds, const Shake& shake);

/// For anything else: calls `set` with each number on the way.
Tween Change(const Object& owner, float from, float to, float seconds, std::function<void(float)> set);
/// With 0 seconds: at the tweens' next turn.
Tween DelayedCall(const Object& owner, float seconds, std::function<void()> call);
/// One that nothing but Kill can stop.
Tween DelayedCall(float seconds, std::function<void()> call);

/// Kills the object's tweens, in sequences too, without calling anybody.
void KillTweensOf(const Object& object);

/// Runs them all, once in a frame.
class Tweens : public Service<Tweens> {
public:
    Tweens() = default;
    ~Tweens();

    void Update(float seconds, float unscaledSeconds);
    /// Forgets the tweens whose objects are about to go.
    void DropEnded();
    size_t count() const { return running_.size() + starting_.size(); } ///< sequences count as one

private:
    friend struct Tween::Node;
    friend void KillTweensOf(const Object& object);

    void Sweep();

    std::vector<std::shared_ptr<Tween::Node>> running_;
    std::vector<std::shared_ptr<Tween::Node>> starting_; // made since the last turn
};

} // namespace host
