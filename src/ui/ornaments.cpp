// Ornaments: small movements that never end, for templates.

#include "host/clock.h"
#include "host/data/record.h"
#include "host/random.h"
#include "host/scene/behaviour.h"
#include "host/widgets/image.h"

namespace {

class Ornament : public host::Behaviour, public host::IFrame {
protected:
    explicit Ornament(float seconds) : seconds_(seconds) {}
    void Describe(host::Fields& fields) override { fields("Seconds", seconds_)("Phase", phase_); }
    /// `phase` runs from 0 to 1, again and again.
    virtual void Show(float phase) = 0;

    float phase_ = 0;

private:
    void OnFrame(float seconds) final
    {
        phase_ = std::fmod(phase_ + seconds / seconds_, 1.f);
        Show(phase_);
    }
    float seconds_;
};

/// Turns round and round, as rays do.
class Turning final : public Ornament {
public:
    Turning() : Ornament(24) {}

private:
    void Show(float phase) override { object().SetRotation(-360 * phase); }
};

/// Slowly to and fro, around the angle that it was given.
class Swinging final : public Ornament {
public:
    Swinging() : Ornament(3) {}

private:
    void Describe(host::Fields& fields) override
    {
        Ornament::Describe(fields);
        fields("Degrees", degrees_);
    }
    void OnWake() override { rest_ = object().rotation(); }
    void Show(float phase) override { object().SetRotation(rest_ + degrees_ * std::sin(2 * host::kPi * phase)); }
    float degrees_ = 3;
    float rest_ = 0;
};

/// A sparkle grows and disappears again, at its own times.
class Twinkling final : public Ornament {
public:
    Twinkling() : Ornament(1.2f) {}

private:
    void OnWake() override { Show(phase_ = host::looksRandom().Uniform01()); }
    void Show(float phase) override { object().SetScale(std::sin(host::kPi * phase)); }
};

/// Up and down from its place. Not for an object that a row or a column places.
class Floating final : public Ornament {
public:
    Floating() : Ornament(2.4f) {}

private:
    void Describe(host::Fields& fields) override
    {
        Ornament::Describe(fields);
        fields("Height", height_);
    }
    void Show(float phase) override
    {
        const float before = std::exchange(lift_, height_ * std::sin(2 * host::kPi * phase));
        object().SetAnchoredPosition(object().anchoredPosition() + host::Vec2{0, lift_ - before});
    }
    float height_ = 8;
    float lift_ = 0;
};

/// Its child "Target" goes up and down.
class Sway final : public host::Behaviour, public host::IFrame {
    void Describe(host::Fields& f) override { f("Amplitude", amplitude_)("Speed", speed_); }
    void OnStart() override { startY_ = target_->position().y; }
    void OnFrame(float) override
    {
        const float y = startY_ + amplitude_ * float(std::sin(host::clock().time() * speed_));
        target_->SetPosition({target_->position().x, y});
    }

    host::Child<host::Object> target_{*this, "Target"};
    float amplitude_ = 0.4f;
    float speed_ = 2;
    float startY_ = 0;
};

/// Comes out of nothing below its place, and fades away above it.
class Rising final : public Ornament {
public:
    Rising() : Ornament(1.6f) {}

private:
    void Describe(host::Fields& fields) override
    {
        Ornament::Describe(fields);
        fields("Height", height_);
    }
    void Show(float phase) override
    {
        const float before = std::exchange(lift_, height_ * (phase - 0.5f));
        object().SetAnchoredPosition(object().anchoredPosition() + host::Vec2{0, lift_ - before});
        image_->color.a = std::min(1.f, 1.6f * std::sin(host::kPi * phase));
    }
    host::Child<host::Image> image_{*this, "."};
    float height_ = 80;
    float lift_ = 0;
};

/// A short rattle, then a rest, as if something in a chest wanted to come out.
class Rocking final : public Ornament {
public:
    Rocking() : Ornament(2) {}

private:
    void Show(float phase) override
    {
        constexpr float kDegrees = 3, kShare = 0.2f, kSwings = 2;
        object().SetRotation(phase < kShare ? kDegrees * std::sin(2 * host::kPi * kSwings * phase / kShare) : 0);
    }
};

/// Swells a little and sinks back: it waits to be pressed.
class Breathing final : public Ornament {
public:
    Breathing() : Ornament(2.4f) {}

private:
    void Show(float phase) override { object().SetScale(1.01f - 0.01f * std::cos(2 * host::kPi * phase)); }
};

/// Lights up and becomes as before. When neighbours do so one after the other, the light runs along them.
class Glowing final : public Ornament {
public:
    Glowing() : Ornament(2.4f) {}

private:
    void OnWake() override { rest_ = image_->color.a; }
    void Show(float phase) override
    {
        constexpr float kShare = 0.4f, kBright = 0.8f;
        const float glow = phase < kShare ? std::sin(host::kPi * phase / kShare) : 0;
        image_->color.a = host::Lerp(rest_, kBright, glow);
    }
    host::Child<host::Image> image_{*this, "."};
    float rest_ = 0;
};

HOST_BEHAVIOUR(Breathing);
HOST_BEHAVIOUR(Glowing);
HOST_BEHAVIOUR(Rising);
HOST_BEHAVIOUR(Rocking);
HOST_BEHAVIOUR(Sway);
HOST_BEHAVIOUR(Swinging);
HOST_BEHAVIOUR(Turning);
HOST_BEHAVIOUR(Twinkling);
HOST_BEHAVIOUR(Floating);

} // namespace
