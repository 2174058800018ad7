/*
 * Changes scales, places, colours and other values over time. Each function that makes a tween
 * wraps a setter in a node and enlists it at once, so it runs even if the handle is dropped. Once
 * a frame, Update moves each node that is due to a position in its own time: MoveTo reads the
 * start values on the first move, then Show turns the position into an eased part of the way or,
 * in a sequence, spreads it over the entries. Killing merely marks a node and Sweep removes it
 * later, so callbacks may kill tweens while Update walks its list.
 */
#include "host/scene/tween.h"

#include "host/guard.h"
#include "host/random.h"
#include "host/widgets/graphic.h"

namespace host {

float ApplyEase(Ease ease, float t)
{
    // The ends are answered here, so that rounding in a shape can't leave a movement slightly
    // short of 0 or 1.
    if (ease == Ease::Linear || t <= 0 || t >= 1) return std::clamp(t, 0.f, 1.f);
    // Each shape is written for its start, and mirrored for the end.
    const int shape = (int(ease) - 1) / 3;
    // Relies on the order of Ease: after Linear, every three values share a shape. OutBack is 17,
    // so (17 - 1) / 3 gives shape 5, and the remainder 1 chooses the mirrored form below.
    const auto in = [shape](float t) {
        constexpr float kOvershoot = 1.70158f; // goes back by a tenth of the way first
        switch (shape) {
        case 0:
            return t * t;
        case 1:
            return t * t * t * t * t;
        case 2:
            return 1 - std::cos(t * kPi / 2);
        case 3:
            // Less 1 and divided by 1023, because 2^10 - 1 = 1023: so it begins at exactly 0 and
            // ends at exactly 1.
            return (std::exp2(10 * t) - 1) / 1023;
        case 4:
            return 1 - std::sqrt(1 - t * t);
        case 5:
            return t * t * ((kOvershoot + 1) * t - kOvershoot);
        }
        // A ball that bounces, seen backwards: four leaps, each half as long as the next
        const float back = (1 - t) * 2.75f;
        // The middle of the leap that `back` lies in, and below it the height that makes
        // neighbouring leaps meet at the floor. At back = 2 the third leap gives 0.25² + 0.9375 =
        // 1, so the result is 0.
        const float middle = back < 1 ? 0 : back < 2 ? 1.5f : back < 2.5f ? 2.25f : 2.625f;
        const float ground = back < 1 ? 0 : back < 2 ? 0.75f : back < 2.5f ? 0.9375f : 0.984375f;
        return 1 - ((back - middle) * (back - middle) + ground);
    };
    // Out runs the shape backwards from the end. InOut squeezes both into half the time and half
    // the way: InOutQuad at 0.75 gives 1 - 0.5² / 2 = 0.875.
    switch ((int(ease) - 1) % 3) {
    case 0:
        return in(t);
    case 1:
        return 1 - in(1 - t);
    default:
        return t < 0.5f ? in(2 * t) / 2 : 1 - in(2 - 2 * t) / 2;
    }
}

/// Times are those of the tween itself, before its speed.
struct Tween::Node {
    enum class State : uint8_t { Running, Complete, Killed };

    std::function<void()> onStart;
    std::function<void()> onComplete;
    double position = 0; // in all repetitions
    float length = 0;    // of one
    float delay = 0;
    float speed = 1;
    int times = 1;
    ObjectRef owner;
    Ease ease = Ease::OutQuad;
    Loop loop = Loop::Restart;
    State state = State::Running;
    // Tells a tween that never had an owner from one whose owner is gone; in both cases the
    // reference may be empty.
    bool owned = false;
    bool unscaled = false;
    bool paused = false;
    bool started = false;
    bool nested = false; // moved by a sequence

    virtual ~Node() = default;
    // Called once, by the first MoveTo. Rewind leaves `started` set, so later repetitions in a
    // sequence use the same start values and don't call onStart again.
    virtual void Begin() {} ///< now the start values count
    /// Shows the state at a position, which may lie before the last one.
    virtual void Show(double position) = 0;
    /// Back to the start values, calling nobody.
    virtual void Rewind() { position = 0; }
    // Drops the callbacks of a node that has ended. One of them may hold a handle to this very
    // node, and the two would keep each other alive.
    virtual void Forget()
    {
        onStart = nullptr;
        onComplete = nullptr;
    }

    double total() const
    {
        // Asked first, so that an endless tween without length has the total 0 and ends, and Show
        // never divides by a length of 0.
        if (length == 0) return 0;
        return times == kEndless ? HUGE_VAL : double(length) * times;
    }
    bool isOrphan() const { return owned && (!owner || owner->isDestroyed()); }

    void MoveTo(double target)
    {
        if (!started) {
            started = true;
            // Before Begin, so that onStart can still change what the start values are read from.
            // It may also kill the tween, which then reads and moves nothing.
            if (onStart) Guarded(onStart);
            if (state != State::Running) return;
            Begin();
        }
        target = std::clamp(target, 0.0, total());
        // Arriving means reaching the end from before it, so a second move to the end doesn't call
        // onComplete again. A tween without length stands at 0 from the beginning; `target == 0`
        // lets it arrive all the same.
        const bool arrives = target == total() && (position < target || target == 0);
        Show(target);
        // Set before onComplete, so that isComplete already answers true inside that call.
        position = target;
        if (arrives && state == State::Running && onComplete) Guarded(onComplete);
    }

    // Into starting_, not running_: a callback may make new tweens while Update walks running_,
    // which must not grow meanwhile.
    static void Enlist(std::shared_ptr<Node> node) { Tweens::current().starting_.push_back(std::move(node)); }
};

namespace {

using Node = Tween::Node;

/// `Start` reads the start values and returns the movement, a function of the eased part of the way.
template <class Start>
struct Motion final : Node {
    explicit Motion(Start start) : start(std::move(start)) {}

    Start start;
    // Empty until Begin, because the movement is built from the start values and can't exist
    // before they are read.
    std::optional<std::invoke_result_t<Start>> move;

    void Begin() override { move.emplace(start()); }
    void Show(double target) override
    {
        double part = 1;
        // The end is kept apart, since the division would give a new repetition with part 0 there.
        // With length 2, two times BackAndForth: 3.5 lies in cycle 1 at part 0.75, mirrored 0.25;
        // the end at 4 gives 0, back at the start.
        if (target < total()) {
            const double cycle = std::floor(target / length);
            part = target / length - cycle;
            if (loop == Loop::BackAndForth && std::fmod(cycle, 2) != 0) part = 1 - part;
        } else if (loop == Loop::BackAndForth && times % 2 == 0) {
            part = 0;
        }
        (*move)(host::ApplyEase(ease, float(part)));
    }
    void Rewind() override
    {
        Node::Rewind();
        // Nothing to put back when it never began. The 0 goes past the easing and restores the
        // start value itself.
        if (move) (*move)(0);
    }
};

template <class Start>
std::shared_ptr<Node> StartMotion(const Object* owner, float seconds, Start start)
{
    auto node = std::make_shared<Motion<Start>>(std::move(start));
    // A negative time counts as 0: the tween then arrives with its first move.
    node->length = std::max(seconds, 0.f);
    node->owner = owner;
    node->owned = owner != nullptr;
    Node::Enlist(node);
    return node;
}

/// Ends exactly at `to`.
template <class T>
T Between(const T& from, const T& to, float t)
{
    // Lerp may miss `to` by a rounding error. Eased parts beyond 0 and 1, as the Back shapes give
    // them, go through Lerp and overshoot.
    return t == 1 ? to : Lerp(from, to, t);
}

/// From the value that `get` reads at the start.
template <class T, class Get, class Set>
Tween Change(Object& object, const T& to, float seconds, Get get, Set set)
{
    // The outer function runs in Begin and reads `from` there, not when the tween is made. Both
    // hold the object by reference, so whoever moves or rewinds a node must ask isOrphan first, as
    // Update, Complete and the timeline do.
    return Tween(StartMotion(&object, seconds, [=, &object] {
        return [=, &object, from = T(std::invoke(get, object))](float t) {
            std::invoke(set, object, Between(from, to, t));
        };
    }));
}

/// The same for a behaviour, which its object may lose meanwhile.
template <class Part, class T, class Get, class Set>
Tween ChangePart(Part& part, const T& to, float seconds, Get get, Set set)
{
    // Compares addresses without touching the behaviour, which may already be gone while its
    // object lives on. If it is missing at the start, `from` is a mere default that isn't written
    // as long as it is missing.
    const auto isThere = [&part, &object = part.object()] {
        return std::ranges::any_of(object.behaviours(), [&](const auto& b) { return b.get() == &part; });
    };
    return Tween(StartMotion(&part.object(), seconds, [=, &part] {
        return [=, &part, from = isThere() ? T(get(part)) : T()](float t) {
            if (isThere()) set(part, Between(from, to, t));
        };
    }));
}

// A sequence's node: keeps its entries sorted by time and moves their nodes itself. `shown` and
// `cycle` say where it stands; `passed` marks the entries that the present repetition has gone
// over.
struct Timeline final : Node {
    struct Entry {
        float at;
        std::shared_ptr<Node> node; // nullptr: `call` is set instead
        std::function<void()> call;
        bool passed = false;
    };

    std::vector<Entry> entries; // by time; equal ones in the order in which they were added
    // Where the last addition begins, its delay included; Join starts there.
    float lastAt = 0;
    double shown = 0; // in a repetition
    int64_t cycle = 0;

    void Add(Entry entry, float duration)
    {
        // Entries put in before `shown` would be missed or come late, and the length must stay
        // fixed while Show counts repetitions by it.
        if (started) throw InvalidOperationError("a sequence that runs takes nothing more");
        lastAt = entry.at;
        length = std::max(length, entry.at + duration);
        // upper_bound places an entry behind those of the same time, which keeps them in the order
        // of adding.
        entries.insert(std::ranges::upper_bound(entries, entry.at, {}, &Entry::at), std::move(entry));
    }

    /// Passes through the repetitions in between, so that none of their calls is left out.
    void Show(double target) override
    {
        // One repetition per pass. With length 1, three times, a jump from 0 to 2.5 shows the
        // whole of cycle 0 and of cycle 1, then cycle 2 up to 0.5. A call on the way may kill the
        // sequence, which ends the loop.
        while (state == State::Running) {
            const double begin = double(length) * double(cycle);
            const bool back = loop == Loop::BackAndForth && cycle % 2 != 0;
            const double inCycle = std::clamp(target - begin, 0.0, double(length));
            ShowCycle(back ? length - inCycle : inCycle);
            // Exactly at the border it stays at the end of the old repetition; the next begins
            // only beyond it.
            if (target > begin + length && (times == kEndless || cycle + 1 < times)) {
                ++cycle;
                if (loop == Loop::Restart) Restart();
            } else if (target < begin && cycle > 0) {
                --cycle;
                // Going back, the earlier repetition is entered at its end, so it is brought there
                // first and then run backwards. BackAndForth needs no such jump: its repetitions
                // meet at the same place.
                if (loop == Loop::Restart) ShowCycle(length);
            } else {
                return;
            }
        }
    }
    /// Goes to a time of the present repetition. What lies on the way is called, also on the way back.
    void ShowCycle(double target)
    {
        // Forward takes the entries from first to last and can stop at the first one too late;
        // backward takes them from last to first, so that effects are undone in reverse.
        const bool forward = target >= shown;
        shown = target;
        for (size_t n = 0; n < entries.size() && state == State::Running; ++n) {
            Entry& entry = entries[forward ? n : entries.size() - 1 - n];
            if (forward && entry.at > target) return;
            if (!forward && !entry.passed) continue;
            // On the way back an entry at the target itself counts as not passed. A call at 0 is
            // therefore made on returning to 0, and again when the next repetition sets out.
            const bool passed = forward || entry.at < target;
            const bool isNew = std::exchange(entry.passed, passed) != passed;
            if (entry.call) {
                if (isNew) Guarded(entry.call);
            } else if (Node& node = *entry.node; node.state == State::Running && !node.isOrphan()) {
                // In the entry's own time: for one at 0.5 with speed 2 and total 1, target 0.75
                // gives position 0.5, and from 1 on it stays at 1.
                const double position = std::clamp((target - entry.at) * node.speed, 0.0, node.total());
                // A node whose position stays the same isn't shown again, so a finished one
                // doesn't overwrite a later tween of the same value. `isNew` still lets one in at
                // position 0, where it has to start or, without length, complete.
                if (position != node.position || isNew) node.MoveTo(position);
            }
        }
    }
    void Restart()
    {
        // From last to first: when two tweens change the same value one after the other, the
        // earlier one writes last and its start value stands. No calls are made.
        for (size_t i = entries.size(); i-- > 0;) {
            Entry& entry = entries[i];
            if (entry.node && entry.passed && entry.node->state == State::Running && !entry.node->isOrphan())
                entry.node->Rewind();
            entry.passed = false;
        }
        shown = 0;
    }
    void Rewind() override
    {
        Node::Rewind();
        Restart();
        cycle = 0;
    }
    void Forget() override
    {
        Node::Forget();
        for (Entry& entry : entries) {
            if (entry.node) entry.node->Forget();
            entry.call = nullptr;
        }
    }
};

/// The position of something that was hit and swings out and back, less each time.
float Swing(float t, float swings, float elasticity)
{
    // Each swing is a half wave, alternately out and back, fading evenly. With 2 swings, t = 0.25
    // gives 0.75 and t = 0.75 gives -0.25, times the elasticity.
    const float s = (1 - t) * std::sin(kPi * swings * t);
    return s < 0 ? s * elasticity : s;
}

// At least one swing out and one back: 10 a second make 3 in 0.3 seconds, but 2, not 1, in 0.1.
float SwingsIn(float seconds, int vibrato) { return std::max(2.f, std::round(float(vibrato) * seconds)); }

/// Jolts around the origin, the last one back to it.
std::function<Vec2(float)> Jolts(float seconds, const Shake& shake)
{
    const auto count = size_t(SwingsIn(seconds, shake.vibrato));
    // The first and the last place stay at zero, so the shake leaves from the origin and returns
    // to it. With 4 jolts the places between have 1, 0.75 and 0.5 of the strength.
    std::vector<Vec2> places(count + 1);
    float angle = looksRandom().Range(0.f, 360.f);
    for (size_t i = 1; i < count; ++i) {
        const float strength = shake.strength * (1 - float(i - 1) / float(count));
        places[i] = Vec2{std::cos(angle * kPi / 180), std::sin(angle * kPi / 180)} * strength;
        // Half a turn leads across the origin to the other side; the random part keeps the jolts
        // off a single line.
        angle += 180 + looksRandom().Range(-shake.randomness, shake.randomness);
    }
    return [places = std::move(places)](float t) {
        const float at = t * float(places.size() - 1);
        // At t = 1 the index would be that of the last place, which has no successor; the limit
        // keeps it on the last stretch, with the fraction 1. `t` has to lie from 0 to 1.
        const size_t i = std::min(size_t(at), places.size() - 2);
        return Lerp(places[i], places[i + 1], at - float(i));
    };
}

} // namespace

Tween& Tween::With(Ease ease)
{
    if (node_) node_->ease = ease;
    return *this;
}
Tween& Tween::After(float seconds)
{
    if (node_) node_->delay = seconds;
    return *this;
}
Tween& Tween::Repeat(int times, Loop loop)
{
    if (!node_) return *this;
    // Any negative number means endless, and 0 counts as once.
    node_->times = times < 0 ? kEndless : std::max(times, 1);
    node_->loop = loop;
    return *this;
}
Tween& Tween::Speed(float factor)
{
    if (node_) node_->speed = factor;
    return *this;
}
Tween& Tween::IgnoreTimeScale()
{
    if (node_) node_->unscaled = true;
    return *this;
}
Tween& Tween::OnStart(std::function<void()> call)
{
    if (node_) node_->onStart = std::move(call);
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> call)
{
    if (node_) node_->onComplete = std::move(call);
    return *this;
}

void Tween::Pause()
{
    if (node_) node_->paused = true;
}
void Tween::Play()
{
    if (node_) node_->paused = false;
}
void Tween::Kill()
{
    if (node_ && node_->state == Node::State::Running) node_->state = Node::State::Killed;
}
void Tween::Complete()
{
    if (!node_ || node_->state != Node::State::Running || node_->isOrphan()) return;
    const std::shared_ptr<Node> node = node_; // a call on the way may replace this tween
    double end = node->total();
    // An endless tween has no end to jump to, so it finishes the repetition it is in: position 2.5
    // with length 1 goes to 3.
    if (end == HUGE_VAL) end = (std::floor(node->position / node->length) + 1) * node->length;
    node->MoveTo(end);
    // One in a sequence stays Running, since its sequence may still rewind it or play it
    // backwards. A call during the move may have killed it, and then it stays killed.
    if (node->state == Node::State::Running && !node->nested) node->state = Node::State::Complete;
}

bool Tween::isPlaying() const
{
    return node_ && node_->state == Node::State::Running && !node_->paused && !isComplete();
}
bool Tween::isComplete() const
{
    if (!node_) return false;
    // Applies to tweens in a sequence, which stay Running at their end, and inside onComplete.
    // `started` is needed because one without length has reached its total before it begins.
    if (node_->state == Node::State::Running) return node_->started && node_->position >= node_->total();
    return node_->state == Node::State::Complete;
}
// Neither the delay nor the speed counts here. An endless tween with a length gives infinity.
float Tween::duration() const { return node_ ? float(node_->total()) : 0; }

Sequence::Sequence()
{
    // The methods below cast node_ to Timeline and rely on this. It is enlisted at once, so
    // everything must be added before the Update that starts it.
    node_ = std::make_shared<Timeline>();
    Node::Enlist(node_);
}
Sequence::Sequence(const Object& owner) : Sequence()
{
    node_->owner = owner;
    node_->owned = true;
}

// After one tween of 1 second, Append places the next at 1, and a Join after that also at 1. A
// Call or Wait in between moves the place where Join starts, too.
Sequence& Sequence::Append(const Tween& tween) { return Insert(node_->length, tween); }
Sequence& Sequence::Join(const Tween& tween) { return Insert(static_cast<Timeline&>(*node_).lastAt, tween); }
Sequence& Sequence::Insert(float at, const Tween& tween)
{
    const std::shared_ptr<Node> node = tween.node_;
    if (!node) return *this;
    if (node->started || node->nested) throw InvalidOperationError("a tween that runs can't join a sequence");
    // From here on the sequence alone moves it: Update passes over it and Sweep takes it off the
    // lists.
    node->nested = true;
    // Delay, speed and repetitions are counted into the place and the length now, so they must be
    // set before adding. A tween of 2 seconds at speed 2 takes up 1 second. Its own Pause and
    // IgnoreTimeScale have no effect inside the sequence.
    static_cast<Timeline&>(*node_).Add({at + node->delay, node, {}}, float(node->total() / node->speed));
    return *this;
}
Sequence& Sequence::Wait(float seconds)
{
    auto& timeline = static_cast<Timeline&>(*node_);
    // A Join after a Wait starts with the pause, not after it.
    timeline.lastAt = timeline.length;
    timeline.length += seconds;
    return *this;
}
Sequence& Sequence::Call(std::function<void()> call) { return CallAt(node_->length, std::move(call)); }
Sequence& Sequence::CallAt(float at, std::function<void()> call)
{
    if (call) static_cast<Timeline&>(*node_).Add({at, nullptr, std::move(call)}, 0);
    return *this;
}

Tween FadeTo(CanvasGroup& group, float alpha, float seconds)
{
    return ChangePart(
        group, alpha, seconds, [](CanvasGroup& g) { return g.alpha; }, [](CanvasGroup& g, float a) { g.alpha = a; });
}
Tween FadeTo(Graphic& graphic, float alpha, float seconds)
{
    return ChangePart(
        graphic, alpha, seconds, [](Graphic& g) { return g.color.a; }, [](Graphic& g, float a) { g.color.a = a; });
}
Tween ColorTo(Graphic& graphic, Color color, float seconds)
{
    return ChangePart(
        graphic, color, seconds, [](Graphic& g) { return g.color; }, [](Graphic& g, Color c) { g.color = c; });
}

Tween ScaleTo(Object& object, Vec2 scale, float seconds)
{
    return Change(object, scale, seconds, &Object::scale, [](Object& o, Vec2 s) { o.SetScale(s); });
}
Tween ScaleTo(Object& object, float scale, float seconds) { return ScaleTo(object, Vec2{scale, scale}, seconds); }
Tween TurnTo(Object& object, float degrees, float seconds)
{
    return Change(object, degrees, seconds, &Object::rotation, &Object::SetRotation);
}
Tween MoveTo(Object& object, Vec2 position, float seconds)
{
    return Change(object, position, seconds, &Object::position, &Object::SetPosition);
}
// Writes x and reads y afresh each time, so that it can run together with MoveYTo or another
// change of y. MoveTo would overwrite both. The Slide functions differ in the same way.
Tween MoveXTo(Object& object, float x, float seconds)
{
    return Change(
        object, x, seconds, [](Object& o) { return o.position().x; },
        [](Object& o, float x) {
            o.SetPosition({x, o.position().y});
        });
}
Tween MoveYTo(Object& object, float y, float seconds)
{
    return Change(
        object, y, seconds, [](Object& o) { return o.position().y; },
        [](Object& o, float y) {
            o.SetPosition({o.position().x, y});
        });
}
Tween SlideTo(Object& object, Vec2 anchoredPosition, float seconds)
{
    return Change(object, anchoredPosition, seconds, &Object::anchoredPosition, &Object::SetAnchoredPosition);
}
Tween SlideXTo(Object& object, float x, float seconds)
{
    return Change(
        object, x, seconds, [](Object& o) { return o.anchoredPosition().x; },
        [](Object& o, float x) {
            o.SetAnchoredPosition({x, o.anchoredPosition().y});
        });
}
Tween SlideYTo(Object& object, float y, float seconds)
{
    return Change(
        object, y, seconds, [](Object& o) { return o.anchoredPosition().y; },
        [](Object& o, float y) {
            o.SetAnchoredPosition({o.anchoredPosition().x, y});
        });
}

Tween MoveAlong(Object& object, Vec2 from, Vec2 bend, Vec2 to, float seconds)
{
    return Tween(StartMotion(&object, seconds, [=, &object] {
        return [=, &object](float t) {
            // Two points run along from–bend and bend–to, and the object runs between them. From
            // (0, 0) over (0, 4) to (4, 0), t = 0.5 gives (0, 2) and (2, 2), hence (1, 2).
            object.SetPosition(t == 1 ? to : Lerp(Lerp(from, bend, t), Lerp(bend, to, t), t));
        };
    }));
}
Tween Hop(Object& object, float height, float seconds)
{
    return Tween(StartMotion(&object, seconds, [=, &object] {
        return [=, &object, from = object.position()](float t) {
            // A parabola, 0 at both ends and `height` at t = 0.5. As `t` is eased by OutQuad
            // unless told otherwise, the top comes after about 0.29 of the time.
            object.SetPosition(from + Vec2{0, height * 4 * t * (1 - t)});
        };
    }));
}

Tween PunchScale(Object& object, float strength, float seconds, int vibrato, float elasticity)
{
    return Tween(StartMotion(&object, seconds,
                             [=, &object] {
                                 return [=, &object, from = object.scale()](float t) {
                                     const float s = strength * Swing(t, SwingsIn(seconds, vibrato), elasticity);
                                     // Adds the same amount to both axes, whatever the scale was.
                                     // `from` is the scale found at the start, and the last step
                                     // puts exactly that back. Linear, because Swing already
                                     // shapes the course.
                                     object.SetScale(t == 1 ? from : from + Vec2{s, s});
                                 };
                             }))
        .With(Ease::Linear);
}
Tween ShakePosition(Object& object, float seconds, const Shake& shake)
{
    return Tween(StartMotion(&object, seconds,
                             [=, &object] {
                                 return [&object, from = object.position(), at = Jolts(seconds, shake)](float t) {
                                     object.SetPosition(from + at(t));
                                 };
                             }))
        .With(Ease::Linear);
}
Tween ShakeRotation(Object& object, float seconds, const Shake& shake)
{
    return Tween(StartMotion(&object, seconds,
                             [=, &object] {
                                 // Jolts are drawn when the shake starts. Only their horizontal
                                 // part turns the object, so the strength is an upper limit for
                                 // the angle.
                                 return [&object, from = object.rotation(), at = Jolts(seconds, shake)](float t) {
                                     object.SetRotation(from + at(t).x);
                                 };
                             }))
        .With(Ease::Linear);
}

Tween Change(const Object& owner, float from, float to, float seconds, std::function<void(float)> set)
{
    return Tween(StartMotion(&owner, seconds,
                             [=, set = std::move(set)] { return [=](float t) { set(Between(from, to, t)); }; }));
}

Tween DelayedCall(const Object& owner, float seconds, std::function<void()> call)
{
    // A movement that moves nothing: its length is the waiting time and its arrival the call.
    // Complete therefore makes the call at once.
    return Tween(StartMotion(&owner, seconds, [] { return [](float) {}; })).OnComplete(std::move(call));
}
Tween DelayedCall(float seconds, std::function<void()> call)
{
    return Tween(StartMotion(nullptr, seconds, [] { return [](float) {}; })).OnComplete(std::move(call));
}

void KillTweensOf(const Object& object)
{
    // Goes down into sequences, whoever owns them, and marks only the tweens of this object; the
    // rest of the sequence plays on. Nothing is erased, because this may be called from a callback
    // while Update walks the list.
    const auto kill = [&](const auto& kill, Node& node) -> void {
        if (node.owner.get() == &object && node.state == Node::State::Running) node.state = Node::State::Killed;
        if (auto* timeline = dynamic_cast<Timeline*>(&node))
            for (const Timeline::Entry& entry : timeline->entries)
                if (entry.node) kill(kill, *entry.node);
    };
    for (const auto* list : {&Tweens::current().running_, &Tweens::current().starting_})
        for (const std::shared_ptr<Node>& node : *list) kill(kill, *node);
}

Tweens::~Tweens()
{
    // Breaks the circles of callbacks and nodes that would otherwise outlive the lists.
    for (const auto* list : {&running_, &starting_})
        for (const std::shared_ptr<Node>& node : *list) node->Forget();
}

void Tweens::Update(float seconds, float unscaledSeconds)
{
    // Only what was made before this turn takes part; tweens made by callbacks below wait in
    // starting_ for the next. DropEnded must not be called from such a callback, since Sweep would
    // shift running_ under this loop.
    running_.insert(running_.end(), std::make_move_iterator(starting_.begin()),
                    std::make_move_iterator(starting_.end()));
    starting_.clear();
    for (size_t i = 0; i < running_.size(); ++i) {
        Node& node = *running_[i];
        if (node.isOrphan()) node.state = Node::State::Killed;
        if (node.state != Node::State::Running || node.nested || node.paused) continue;
        float step = (node.unscaled ? unscaledSeconds : seconds) * node.speed;
        if (node.delay > 0) {
            node.delay -= step;
            if (node.delay > 0) continue;
            // The time beyond the delay isn't lost: with 0.01 left and a step of 0.016, the tween
            // starts with 0.006. The delay runs at the tween's speed as well.
            step = -node.delay;
        }
        try {
            node.MoveTo(node.position + step);
            if (node.state == Node::State::Running && node.position >= node.total()) node.state = Node::State::Complete;
        } catch (...) {
            // A setter that throws ends its own tween, and the others still get their turn.
            node.state = Node::State::Killed;
            LogFailure(std::current_exception());
        }
    }
    Sweep();
}

void Tweens::DropEnded()
{
    // Goes over both lists, as an owner may go before its tween has ever run. Tweens inside a
    // sequence aren't marked here; the sequence skips them by isOrphan.
    for (const auto* list : {&running_, &starting_})
        for (const std::shared_ptr<Node>& node : *list)
            if (node->isOrphan()) node->state = Node::State::Killed;
    Sweep();
}

void Tweens::Sweep()
{
    for (auto* list : {&running_, &starting_})
        std::erase_if(*list, [](const std::shared_ptr<Node>& node) {
            // Asked before the state and without Forget: the sequence holds the node now and still
            // needs its callbacks.
            if (node->nested) return true;
            if (node->state == Node::State::Running) return false;
            // Handles may keep an ended node for long; what its callbacks hold is let go now.
            node->Forget();
            return true;
        });
}

} // namespace host
