// Input field: one line of text that the player types.
//
//     "InputField": {"Password": true}      with children "Text" and, for what shows while it is empty, "Hint"
#pragma once

#include "host/scene/event.h"
#include "host/widgets/text.h"

namespace host {

class InputField final : public Graphic, public ITyping, public IPointerClick, public IDeselect, public IFrame {
public:
    const std::string& text() const { return text_; }
    void SetText(std::string text);

    /// Lets the player type at once, as after a touch.
    void Activate();
    bool isActive() const { return active_; }

    // What the player does
    Event<>& changed() { return changed_; }
    Event<>& submitted() { return submitted_; } ///< with the return key, after `ended`
    Event<>& tabbed() { return tabbed_; }
    Event<>& ended() { return ended_; }

    void Draw(Painter& painter) override;
    void Describe(Fields& fields) override;
    void OnWake() override { Show(); }
    void OnDisable() override;

private:
    void OnText(std::string_view text) override;
    void OnKey(const Key& key) override;
    void OnPointerClick(const Pointer& pointer) override;
    void OnDeselect() override;
    void OnFrame(float seconds) override { blink_ += seconds; }

    void Replace(size_t begin, size_t end, std::string_view text);
    size_t Before(size_t cursor) const;
    size_t After(size_t cursor) const;
    Vec2 PlaceOf(size_t cursor);
    void Show();

    Child<Text> label_{*this, "Text"};
    Child<Object> hint_{*this, "Hint", kOptional};

    std::string text_;
    size_t cursor_ = 0; // byte
    bool isPassword_ = false;
    int32_t maxLength_ = 1000; // characters
    bool returnEnds_ = true;   // otherwise Return types a space, for players who expect a new line in a long message
    bool active_ = false;
    float blink_ = 0; // seconds since the cursor was moved
    Event<> changed_;
    Event<> submitted_;
    Event<> tabbed_;
    Event<> ended_;
};

} // namespace host
