/*
 * Turns pointer, wheel and key events into calls on the behaviours under the finger or on the
 * selected object. Find searches the canvases for the picture that is hit and the button that
 * should react; PointerDown keeps both, and moves and the release are told to these, whatever lies
 * under the finger by then. A press ends in a drag, which first takes it from the button through
 * EndPress, or in a release that may click. Moves, releases and losses do nothing unless
 * PointerDown came first.
 */
#include "host/scene/input.h"

#include "host/guard.h"
#include "host/scene/scene.h"
#include "host/scene/screen.h"
#include "host/widgets/graphic.h"

namespace host {
namespace {

constexpr float kFingertip = 120;  // units: smaller buttons react as if they were so large
constexpr float kTapDistance = 24; // units that a finger may move before it drags

// Works on the list that getAll has copied, so a call may attach or remove behaviours. isRunning
// is asked just before each call, which skips what an earlier call has switched off. The result
// says whether one was called, not how that went.
template <class Interface, class Call>
bool Tell(Object* object, Call call)
{
    if (!object) return false;
    bool told = false;
    for (Interface* behaviour : object->getAll<Interface>()) {
        if (!dynamic_cast<Behaviour*>(behaviour)->isRunning()) continue;
        told = true;
        Guarded([&] { call(*behaviour); });
    }
    return told;
}

bool IsButton(const Object& object)
{
    for (const auto& behaviour : object.behaviours())
        if (behaviour->isRunning() &&
            (dynamic_cast<IPointerDown*>(behaviour.get()) || dynamic_cast<IPointerClick*>(behaviour.get())))
            return true;
    return false;
}

/// The object itself or the nearest one above it that reacts to touches, unless a group is switched off.
Object* ButtonOf(Object* object)
{
    Object* button = nullptr;
    for (; object; object = object->parent()) {
        if (!button && IsButton(*object)) button = object;
        for (const auto& behaviour : object->behaviours())
            if (behaviour->kind() == Behaviour::Kind::CanvasGroup && behaviour->isRunning() &&
                !static_cast<const CanvasGroup&>(*behaviour).interactable)
                return nullptr;
    }
    return button;
}

/// Looks at the tree from front to back.
class Search {
public:
    explicit Search(Vec2 point) : point_(point) {}

    Object* touched = nullptr; ///< the picture in front
    Object* nearby = nullptr;  ///< a small button in front of it, just beside the point

    // Returns true when a picture contains the point, which ends the search in this canvas; a
    // button that is merely near is noted and the search goes on. Children come before their
    // object, the last child first, because later ones lie in front.
    bool In(Object& object)
    {
        // What is scaled to nothing has no local points: every touch would land on its pivot.
        if (!object.isActive() || object.scale().x == 0 || object.scale().y == 0) return false;
        bool catches = false, clips = false;
        for (const auto& behaviour : object.behaviours()) {
            if (!behaviour->isRunning()) continue;
            switch (behaviour->kind()) {
            case Behaviour::Kind::CanvasGroup:
                if (!static_cast<const CanvasGroup&>(*behaviour).blocksTouches) return false;
                break;
            case Behaviour::Kind::Graphic:
                catches |= static_cast<const Graphic&>(*behaviour).catchesTouches;
                break;
            case Behaviour::Kind::Clip:
                clips = true;
                catches |= dynamic_cast<const IDrag*>(behaviour.get()) != nullptr; // a list, also between its entries
                break;
            default:
                break;
            }
        }
        const bool inside = (catches || clips) && object.rect().Contains(object.ToLocal(point_));
        // Outside the clip the children can't be hit either, even where their rectangles reach
        // beyond it.
        if (clips && !inside) return false;
        for (size_t i = object.children().size(); i-- > 0;)
            if (In(*object.children()[i])) return true;
        if (!catches) return false;
        if (inside) touched = &object;
        // The first one noted is the frontmost, so later ones don't replace it.
        if (!inside && !nearby && IsNear(object) && IsButton(object)) nearby = &object;
        return inside;
    }

private:
    bool IsNear(const Object& object) const
    {
        // A button 60 wide answers up to 60 units from its centre, 30 beyond each edge. One that
        // is 200 wide gets 100, just its own half.
        const Rect rect = object.worldRect();
        const Vec2 away = point_ - rect.center();
        return std::abs(away.x) < std::max(rect.w, kFingertip) / 2 &&
               std::abs(away.y) < std::max(rect.h, kFingertip) / 2;
    }

    Vec2 point_;
};

struct Touch {
    Object* touched = nullptr;
    Object* button = nullptr;
};

// Goes from the last canvas to the first and stops at the first hit, even when that picture has no
// button: it covers what is behind. A near button counts only when the picture itself leads to
// none.
Touch Find(Vec2 pixel)
{
    const std::vector<Canvas*> canvases = scene().canvases();
    for (size_t i = canvases.size(); i-- > 0;) {
        Search search(canvases[i]->ToCanvas(pixel));
        search.In(canvases[i]->object());
        if (!search.touched && !search.nearby) continue;
        Object* button = ButtonOf(search.touched);
        return {search.touched ? search.touched : search.nearby, button ? button : ButtonOf(search.nearby)};
    }
    return {};
}

Vec2 ToCanvas(const Object* object, Vec2 pixel)
{
    const Canvas* canvas = object ? CanvasOf(*object) : nullptr;
    return canvas ? canvas->ToCanvas(pixel) : pixel;
}

bool IsWithin(const Object* object, const Object* outer)
{
    return object && outer && (object == outer || object->IsChildOf(*outer));
}

/// Looks at the object's middle, and near its corners: a bar may hide half of what scrolls below it.
bool IsAnywhere(const Object& object, auto&& condition)
{
    const Canvas* canvas = CanvasOf(object);
    if (!canvas) return false;
    const Rect rect = object.worldRect(), screen{0, 0, scene().screenSize().x, scene().screenSize().y};
    constexpr Vec2 kPlaces[]{{0.5f, 0.5f}, {0.1f, 0.1f}, {0.9f, 0.1f}, {0.1f, 0.9f}, {0.9f, 0.9f}};
    // A rectangle of 200 by 100 is tried in its middle and at points 20 and 10 in from its
    // corners. Places off the screen don't count.
    return std::ranges::any_of(kPlaces, [&](Vec2 place) {
        const Vec2 pixel = canvas->ToScreen(Vec2{rect.x, rect.y} + rect.size() * place);
        return screen.Contains(pixel) && condition(Find(pixel));
    });
}

/// Stops the lists under the finger. Returns whether one has moved.
bool StopMovement(const Object* touched)
{
    bool hasMoved = false;
    for (const Object* object = touched; object; object = object->parent())
        for (IDrag* list : object->getAll<IDrag>()) hasMoved |= list->OnTouch();
    return hasMoved;
}

} // namespace

Object* Input::ButtonAt(Vec2 pixel) const { return Find(pixel).button; }

bool Input::IsInReach(const Object& object) const
{
    return IsAnywhere(object, [&](const Touch& touch) { return IsWithin(&object, touch.button); });
}

bool Input::IsInSight(const Object& object) const
{
    // The reverse of IsInReach: the picture that is hit must be the object or lie below it, and
    // the button isn't asked.
    return IsAnywhere(object, [&](const Touch& touch) { return IsWithin(touch.touched, &object); });
}

void Input::PointerDown(Vec2 pixel, bool primary)
{
    // A second press is ignored until the first has ended, so the state below belongs to one
    // finger.
    if (down_) return;
    const Vec2 lastPixel = taps_.place();
    taps_.Add(pixel);
    const Touch touch = Find(pixel);
    isDoubleClick_ = taps_.isQuick() && taps_.IsMeantFor(touch.button);
    // The button that the last tap pressed is no longer there: this tap was meant for it, too.
    const bool isStray = taps_.isQuick() && !isDoubleClick_ && !taps_.IsMeantFor(ButtonAt(lastPixel));
    touched_ = touch.touched;
    // A stray tap presses nothing, but touched_ is set all the same, so it can still begin a drag.
    pressed_ = isStray ? nullptr : touch.button;
    if (pressed_) taps_.Press(*pressed_);
    dragged_ = {};
    pointer_ = {ToCanvas(touch.touched, pixel), primary};
    start_ = pointer_.position;
    down_ = inside_ = true;

    // A stray tap doesn't leave the field that the first one has opened for typing.
    if (!isStray && !IsWithin(touch.touched, selected_.get())) Select(nullptr);
    if (StopMovement(touch.touched)) {
        pressed_ = {};
        taps_.Restart();
    }
    Tell<IPointerDown>(pressed_.get(), [&](IPointerDown& behaviour) { behaviour.OnPointerDown(pointer_); });
    // Asks touch.button, not pressed_: a press that was dropped as stray or for stopping a list is
    // no refusal.
    if (touch.button) return;
    for (Object* object = touched_.get(); object; object = object->parent())
        if (Tell<IPointerRefused>(object, [](IPointerRefused& behaviour) { behaviour.OnPointerRefused(); })) return;
}

void Input::PointerMove(Vec2 pixel)
{
    if (!down_) return;
    pointer_.position = ToCanvas(touched_.get(), pixel);
    if (Object* dragged = dragged_.get()) {
        Tell<IDrag>(dragged, [&](IDrag& behaviour) { behaviour.OnDrag(pointer_); });
        return;
    }
    // Measured from where the finger was put down, not from the last move: 20 across and 15 up
    // make 25, just over the limit. The innermost object that accepts the direction gets the drag;
    // if none does, the next move asks again.
    const Vec2 way = pointer_.position - start_;
    if (GetLength(way) > kTapDistance) {
        for (Object* object = touched_.get(); object; object = object->parent()) {
            const IDrag* drag = object->get<IDrag>();
            if (!drag || !drag->WantsDrag(way)) continue;
            dragged_ = object;
            EndPress();
            Tell<IDrag>(object, [&](IDrag& behaviour) { behaviour.OnDragBegin(pointer_); });
            return;
        }
    }
    if (!inside_ || IsOnPressed(pixel)) return;
    // Stays false until the next PointerDown, so the exit is told once. Coming back can still
    // click, since PointerUp asks IsOnPressed afresh.
    inside_ = false;
    Tell<IPointerExit>(pressed_.get(), [&](IPointerExit& behaviour) { behaviour.OnPointerExit(pointer_); });
}

/// A finger that hasn't moved is still on its button, even when the button shrinks.
bool Input::IsOnPressed(Vec2 pixel) const
{
    const Object* pressed = pressed_.get();
    const bool hasStayed = GetLength(pointer_.position - start_) <= kTapDistance;
    return pressed && (ButtonAt(pixel) == pressed || (hasStayed && IsInReach(*pressed)));
}

/// Without a click: the finger drags something from now on, or is lost.
void Input::EndPress()
{
    if (inside_)
        Tell<IPointerExit>(pressed_.get(), [&](IPointerExit& behaviour) { behaviour.OnPointerExit(pointer_); });
    Tell<IPointerUp>(pressed_.get(), [&](IPointerUp& behaviour) { behaviour.OnPointerUp(pointer_); });
    pressed_ = {};
}

void Input::PointerUp(Vec2 pixel)
{
    if (!down_) return;
    // Must come while down_ is set, or PointerMove would return at once. This last stretch may
    // still begin a drag or leave the button.
    PointerMove(pixel);
    down_ = false;
    if (Object* dragged = dragged_.get()) {
        Tell<IDrag>(dragged, [&](IDrag& behaviour) { behaviour.OnDragEnd(pointer_); });
        return;
    }
    // Decided before OnPointerUp, whose handler may move or hide the button.
    const bool clicked = IsOnPressed(pixel);
    Tell<IPointerUp>(pressed_.get(), [&](IPointerUp& behaviour) { behaviour.OnPointerUp(pointer_); });
    if (!clicked) return;
    Tell<IPointerClick>(pressed_.get(), [&](IPointerClick& behaviour) { behaviour.OnPointerClick(pointer_); });
}

void Input::PointerLost()
{
    if (!std::exchange(down_, false)) return;
    if (dragged_)
        Tell<IDrag>(dragged_.get(), [&](IDrag& behaviour) { behaviour.OnDragEnd(pointer_); });
    else
        EndPress();
}

void Input::Wheel(Vec2 pixel, Vec2 steps)
{
    for (Object* object = Find(pixel).touched; object; object = object->parent())
        if (Tell<IWheel>(object, [&](IWheel& behaviour) { behaviour.OnWheel(steps); })) return;
}

void Input::KeyDown(const Key& key)
{
    // Shortcuts get the key only when no running behaviour of the selected object takes typing.
    if (!Tell<ITyping>(selected_.get(), [&](ITyping& behaviour) { behaviour.OnKey(key); })) scene().Shortcut(key);
}

void Input::Text(std::string_view text)
{
    Tell<ITyping>(selected_.get(), [&](ITyping& behaviour) { behaviour.OnText(text); });
}

bool Input::isTyping() const { return selected_ && selected_->get<ITyping>(); }

void Input::Select(Object* object)
{
    if (selected_.get() == object) return;
    Object* former = selected_.get();
    // Set before the call, so OnDeselect already finds the new selection.
    selected_ = object;
    Tell<IDeselect>(former, [](IDeselect& behaviour) { behaviour.OnDeselect(); });
}

} // namespace host
