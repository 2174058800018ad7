// Buttons: they answer a finger at once, with a look and a sound, and then call their listeners.
#pragma once

#include "host/scene/tween.h"
#include "host/widgets/image.h"
#include "sound/audio.h"

#include <functional>
#include <map>
#include <vector>

class PrismButton : public host::Behaviour,
                    public host::IPointerDown,
                    public host::IPointerUp,
                    public host::IPointerClick,
                    public host::IPointerExit {
public:
    using Callback = std::function<void()>;
    enum class ListenerId { None };

    bool isInteractable() const { return isInteractable_; }
    virtual void SetInteractable(bool interactable) { isInteractable_ = interactable; }

    /// Called in the order in which they were added, for as long as the button lives.
    ListenerId AddClickListener(Callback callback);
    void RemoveClickListener(ListenerId id) { onClick_.erase(id); }
    void RemoveAllListeners() { onClick_.clear(); }

    /// Asked at each click whether to call the listeners. The button shows and sounds the press either way.
    void SetClickCondition(std::function<bool()> condition) { condition_ = std::move(condition); }

    /// A click by code. The real click that ends the same touch then doesn't count.
    void FakeClick(bool muted = false);
    void CancelFakeClick() { Release(); }
    /// Goes down and up again by itself, without a click: the answer to a touch that doesn't count.
    void Bounce();

    void Describe(host::Fields& fields) override;

protected:
    virtual ButtonSfx sfx() const = 0;
    virtual void ShowPressed(bool) {}
    /// Called when the finger is lifted, wherever it is by then. The click itself calls the listeners.
    virtual void Release() { SetPressed(false); }

private:
    void OnPointerDown(const host::Pointer&) final;
    void OnPointerUp(const host::Pointer&) final;
    void OnPointerClick(const host::Pointer& pointer) final;
    void OnPointerExit(const host::Pointer&) final;
    void SetPressed(bool pressed);
    void CallListeners();

    std::map<ListenerId, Callback> onClick_;
    std::function<bool()> condition_;
    int listenersAdded_ = 0;
    bool isInteractable_ = true;
    bool isPressed_ = false;
    bool ignorePointerClick_ = false;
};

/// Its background lights up while it is pressed.
class FlatButton : public PrismButton {
public:
    void OnWake() override;
    void Describe(host::Fields& fields) override;

private:
    ButtonSfx sfx() const override { return ButtonSfx::Simple; }
    void ShowPressed(bool pressed) override;

    host::Child<host::Graphic> backgroundImage_{*this, "BackgroundImage"};
    host::Tween fade_;
    bool playAnimation_ = true;
};

class TabButton final : public FlatButton {
    ButtonSfx sfx() const override { return ButtonSfx::Tab; }
};

class InvisibleButton final : public PrismButton {
    ButtonSfx sfx() const override { return ButtonSfx::Simple; }
};

/// A thick button: its face goes down, with all that stands on it.
class BeveledPrismButton final : public PrismButton {
public:
    void OnWake() override;
    void Describe(host::Fields& fields) override;

private:
    ButtonSfx sfx() const override { return ButtonSfx::Beveled; }
    void ShowPressed(bool pressed) override;

    host::Child<host::Image> image_{*this, "Face"};
    host::Child<host::Object> content_{*this, "Content", host::kOptional};
    host::Sprite buttonSprite_;
    host::Sprite buttonPressedSprite_;
    float pressOffset_ = 8;
    host::Vec2 contentPosition_;
};

/// Shrinks a little while it is pressed.
class SimplePrismButton : public PrismButton {
    ButtonSfx sfx() const override { return ButtonSfx::Simple; }
    void ShowPressed(bool pressed) override;

    host::Tween scale_;
};

/// A switch: each release turns it, wherever the finger has gone.
class SimpleTogglePrismButton final : public SimplePrismButton {
public:
    bool isActive() const { return isActive_; }
    void SetActive(bool active);
    void Describe(host::Fields& fields) override;

private:
    ButtonSfx sfx() const override { return ButtonSfx::Toggle; }
    void Release() override;

    host::Child<host::Image> buttonBackground_{*this, "ButtonBackground"};
    std::vector<host::Sprite> sprites_; // on, off
    bool isActive_ = false;
};

/// Repeats the click of its button while a finger holds it, faster and faster.
class ClickHelperView final : public host::Behaviour,
                              public host::IFrame,
                              public host::IPointerDown,
                              public host::IPointerUp {
public:
    std::function<void()> OnFakeClick;
    /// Switches the sounds of the repeated clicks off.
    void SetMuted(bool muted) { muted_ = muted; }
    /// All conditions are asked; the last one's answer counts.
    void AddStopCondition(std::function<bool()> condition) { stopConditions_.push_back(std::move(condition)); }
    void Describe(host::Fields& fields) override;

private:
    void OnFrame(float seconds) override;
    void OnPointerDown(const host::Pointer&) override;
    void OnPointerUp(const host::Pointer&) override;
    bool shouldStop() const;

    std::vector<std::function<bool()>> stopConditions_;
    bool muted_ = false;
    bool isPointerDown_ = false;
    bool isNewPress_ = false; // it came with this frame
    float timeSinceFirstClick_ = 0;
    float timeSincePreviousFakeClick_ = 0;
    float interval_ = 0;
    float startInterval_ = 0.1f;
    float minInterval_ = 0.001f;
    float delay_ = 0.3f;
};
