/*
 * Keeps one line of UTF-8 text with a cursor and shows it through a child label, as bullets for a
 * password. Text from the keyboard or the clipboard, and deletions, all pass through Replace,
 * which cleans and shortens the new text, updates the label and raises the changed event. The
 * cursor counts bytes of text_ and moves by whole characters, while PlaceOf turns it into a point
 * on the label. Typing works between Activate and OnDeselect, and the end of it raises the ended
 * event once.
 */
#include "host/widgets/input_field.h"

#include "host/data/record.h"
#include "host/draw/painter.h"
#include "host/scene/input.h"
#include "host/widgets/text.h"

#include <SDL.h>

namespace host {
namespace {

constexpr std::string_view kBullet = "•";
constexpr float kBlink = 0.5f; // seconds
constexpr float kCursorWidth = 4;
constexpr float kLineWeight = 50; // a letter of the same line counts as nearer than any of another line

// In UTF-8, the bytes after the first one of a character have the form 10xxxxxx.
bool IsContinued(char byte) { return (byte & 0xC0) == 0x80; } // inside a character

} // namespace

void InputField::SetText(std::string text)
{
    text_ = std::move(text);
    // Text set by the program raises no changed event and isn't held to the maximum length.
    cursor_ = active_ ? std::min(cursor_, text_.size()) : text_.size();
    Show();
}

void InputField::Activate()
{
    if (active_) return;
    active_ = true;
    cursor_ = text_.size();
    blink_ = 0;
    input().Select(&object());
    Show();
}

/// Also when the game selects something else.
void InputField::OnDeselect()
{
    if (!active_) return;
    // Cleared before the event, so that a listener can activate the field again and a second call
    // does nothing.
    active_ = false;
    Show();
    ended_.Raise();
}

void InputField::OnDisable()
{
    if (!active_) return;
    OnDeselect();
    // A listener of the ended event may have selected another object by now, which must stay
    // selected.
    if (input().selected() == &object()) input().Select(nullptr);
}

/// Moves the cursor to the finger.
void InputField::OnPointerClick(const Pointer& pointer)
{
    Activate();
    const Vec2 point = object().ToLocal(pointer.position);
    const auto distanceTo = [&](size_t cursor) {
        // Measured from about the middle of the letters, not from the base line. A letter 100 to
        // the side on the same line costs 100, one that is 3 higher already 150.
        const Vec2 way = PlaceOf(cursor) + Vec2{0, label_->fittedSize() * 0.35f} - point;
        return std::abs(way.x) + kLineWeight * std::abs(way.y);
    };
    // Starts behind the last character, a place that the loop itself never tries.
    cursor_ = text_.size();
    for (size_t at = cursor_; at > 0;) {
        at = Before(at);
        if (distanceTo(at) < distanceTo(cursor_)) cursor_ = at;
    }
    blink_ = 0;
}

void InputField::OnText(std::string_view text)
{
    if (active_) Replace(cursor_, cursor_, text);
}

void InputField::OnKey(const Key& key)
{
    if (!active_) return;
    if (key.name == "Return" || key.name == "Keypad Enter") {
        if (!returnEnds_) return Replace(cursor_, cursor_, " ");
        input().Select(nullptr); // first: a listener may select a field again
        submitted_.Raise();
    } else if (key.name == "Tab") {
        tabbed_.Raise();
    } else if (key.name == "Escape") {
        input().Select(nullptr);
    } else if (key.name == "Backspace") {
        Replace(Before(cursor_), cursor_, "");
    } else if (key.name == "Delete") {
        Replace(cursor_, After(cursor_), "");
    } else if (key.name == "V" && key.control) {
        // SDL leaves the memory to the caller, so it is freed once Replace has taken over the
        // bytes.
        char* const copied = SDL_GetClipboardText();
        Replace(cursor_, cursor_, copied);
        SDL_free(copied);
    } else if (key.name == "Left" || key.name == "Right" || key.name == "Home" || key.name == "End") {
        cursor_ = key.name == "Left"    ? Before(cursor_)
                  : key.name == "Right" ? After(cursor_)
                  : key.name == "Home"  ? 0
                                        : text_.size();
        blink_ = 0;
    }
}

void InputField::Replace(size_t begin, size_t end, std::string_view text)
{
    // "ab\r\n" becomes "ab" and "a\r\nb" becomes "a b". If there are only line breaks, npos + 1
    // wraps to 0 and nothing is left.
    std::string line(text.substr(0, text.find_last_not_of("\r\n") + 1)); // what is pasted may have several
    std::erase(line, '\r');
    // Without the cast, bytes above 127 would be negative where char is signed and count as
    // control characters.
    const auto isControl = [](char c) { return uint8_t(c) < ' '; };
    std::ranges::replace_if(line, isControl, ' ');
    const auto characters = [](const std::string& bytes) {
        return std::ranges::count_if(bytes, std::not_fn(IsContinued));
    };
    ptrdiff_t room = maxLength_ - characters(text_);
    // With a maximum of 5 and 3 characters present, room is 2, and the line is cut where its third
    // character begins. Only first bytes are counted, so no character is split.
    line.erase(std::ranges::find_if(line, [&](char c) { return !IsContinued(c) && room-- <= 0; }), line.end());
    // Backspace at the beginning, for example, changes nothing and raises no event.
    if (begin == end && line.empty()) return;
    text_.replace(begin, end - begin, line);
    cursor_ = begin + line.size();
    blink_ = 0;
    Show();
    changed_.Raise();
}

size_t InputField::Before(size_t cursor) const
{
    // One step back, then on to the first byte of that character; at 0 it stays.
    if (cursor > 0) --cursor;
    while (cursor > 0 && IsContinued(text_[cursor])) --cursor;
    return cursor;
}

size_t InputField::After(size_t cursor) const
{
    if (cursor < text_.size()) ++cursor;
    while (cursor < text_.size() && IsContinued(text_[cursor])) ++cursor;
    return cursor;
}

void InputField::Show()
{
    if (text_.empty() && active_) {
        label_->SetPlainText(" "); // an empty text has no line for the cursor to stand on
    } else if (isPassword_) {
        std::string bullets;
        for (const char byte : text_)
            if (!IsContinued(byte)) bullets += kBullet;
        label_->SetText("<nobr>" + bullets + "</nobr>");
    } else {
        label_->SetPlainText(text_);
    }
    if (hint_) hint_->SetActive(text_.empty() && !active_);
}

/// On the base line, before the character that begins at this byte.
Vec2 InputField::PlaceOf(size_t cursor)
{
    if (isPassword_) {
        const auto characters =
            std::count_if(text_.begin(), text_.begin() + ptrdiff_t(cursor), std::not_fn(IsContinued));
        // The label holds bullets of 3 bytes each: behind "é", which has 2 bytes, cursor 2 becomes
        // 3.
        cursor = size_t(characters) * kBullet.size();
    }
    return object().ToLocal(label_->object().toWorld()(label_->CursorAt(cursor)));
}

void InputField::Draw(Painter& painter)
{
    // Shown for the first half of each second: 1.3 leaves 0.3 and shows it, 1.7 leaves 0.7 and
    // hides it. Setting blink_ to 0 therefore shows the cursor at once.
    if (!active_ || std::fmod(blink_, 2 * kBlink) > kBlink) return;
    const float size = label_->fittedSize();
    const Vec2 place = PlaceOf(cursor_);
    // From 0.2 of the font size below the base line to 0.9 above it.
    painter.Fill({place.x, place.y - size * 0.2f, kCursorWidth, size * 1.1f}, label_->color);
}

void InputField::Describe(Fields& fields)
{
    Graphic::Describe(fields);
    fields("Password", isPassword_)("MaxLength", maxLength_)("ReturnEnds", returnEnds_);
}

HOST_BEHAVIOUR(InputField);

} // namespace host
