// Behaviour: what makes an object show or do something, and the interfaces through which the host calls it.
#pragma once

#include "host/scene/object.h"

#include <typeinfo>

namespace host {

class Fields;
class ChildSlot;

/// Lives and dies with its object. When an object comes alive, everything that is new below it gets OnWake, parents
/// first; then everything gets OnEnable; and OnStart before its first frame. OnDisable and OnEnable follow the activity
/// of the object; OnDestroy comes once, and only to what was woken.
class Behaviour {
public:
    virtual ~Behaviour() = default;
    Behaviour(const Behaviour&) = delete;
    Behaviour& operator=(const Behaviour&) = delete;

    Object& object() const { return *object_; }
    bool hasObject() const { return object_ != nullptr; } ///< false while a template still sets its members
    bool isEnabled() const { return enabled_; }
    void SetEnabled(bool enabled);
    /// Enabled, on an active object.
    bool isRunning() const { return running_; }

    /// What the walk through the tree must know without asking for the type.
    enum class Kind : uint8_t { Other, Graphic, CanvasGroup, Clip, LayoutGroup, Camera, Canvas };
    Kind kind() const { return kind_; }

    /// The settings that a template may give.
    virtual void Describe(Fields&) {}

    virtual void OnWake() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnEnd() {} ///< after OnDestroy, and also without OnWake

protected:
    Behaviour() = default;
    explicit Behaviour(Kind kind) : kind_(kind) {}

private:
    friend class Object;
    friend class Scene;
    friend class ChildSlot;
    friend class Template;

    std::string FindChildren();
    void Wake();
    void Refresh();
    void End();

    Object* object_ = nullptr;
    ChildSlot* childSlots_ = nullptr;
    const Kind kind_ = Kind::Other;
    bool enabled_ = true;
    bool knowsChildren_ = false; // its child slots are filled
    bool woken_ = false;
    bool running_ = false; // between OnEnable and OnDisable
    bool started_ = false;
    bool removed_ = false;
};

// A behaviour is called for what it implements.
struct IFrame {
    virtual void OnFrame(float seconds) = 0; ///< before the game's systems

protected:
    ~IFrame() = default;
};
struct ILateFrame {
    virtual void OnLateFrame() = 0; ///< after the game's systems, before layout and drawing

protected:
    ~ILateFrame() = default;
};
struct IPhysicsStep {
    virtual void OnPhysicsStep(float seconds) = 0; ///< never, once or several times in a frame

protected:
    ~IPhysicsStep() = default;
};
struct IClipStep {
    virtual void OnClipStep(float seconds) = 0; ///< after physics, before tweens

protected:
    ~IClipStep() = default;
};

/// The finger, or the mouse.
struct Pointer {
    Vec2 position; ///< in the scene of the interface
    bool primary = true;
};
struct IPointerDown {
    virtual void OnPointerDown(const Pointer&) = 0;

protected:
    ~IPointerDown() = default;
};
struct IPointerUp {
    virtual void OnPointerUp(const Pointer&) = 0; ///< on what was pressed, wherever the finger is now

protected:
    ~IPointerUp() = default;
};
struct IPointerClick {
    virtual void OnPointerClick(const Pointer&) = 0; ///< after OnPointerUp, when the finger is where it was put down

protected:
    ~IPointerClick() = default;
};
struct IPointerExit {
    virtual void OnPointerExit(const Pointer&) = 0; ///< the finger has left what it pressed

protected:
    ~IPointerExit() = default;
};
struct IPointerRefused {
    virtual void OnPointerRefused() = 0; ///< a finger was put on it while its group ignores touches

protected:
    ~IPointerRefused() = default;
};
/// Takes over a touch that moves, even when it began on a button inside.
struct IDrag {
    /// A finger lies on it. Returns whether that stopped a movement: then the touch presses nothing.
    virtual bool OnTouch() { return false; }
    virtual bool WantsDrag(Vec2 direction) const = 0;
    virtual void OnDragBegin(const Pointer&) = 0;
    virtual void OnDrag(const Pointer&) = 0;
    virtual void OnDragEnd(const Pointer&) = 0;

protected:
    ~IDrag() = default;
};
struct IWheel {
    virtual void OnWheel(Vec2 steps) = 0; ///< upwards and to the right

protected:
    ~IWheel() = default;
};

/// Something other than the selected object is touched.
struct IDeselect {
    virtual void OnDeselect() = 0;

protected:
    ~IDeselect() = default;
};
struct Key {
    std::string_view name; ///< "A", "7", "Return", "Backspace", "Left"
    bool control = false;
};
/// Gets what is typed while its object is selected.
struct ITyping {
    virtual void OnText(std::string_view text) = 0;
    virtual void OnKey(const Key& key) = 0;

protected:
    ~ITyping() = default;
};
/// Gets the keys while no text is being typed.
struct IShortcuts {
    virtual void OnShortcut(const Key& key) = 0;

protected:
    ~IShortcuts() = default;
};

/// Tells how large its object should be: a text, a picture, a row. See layout.h.
struct IContent {
    virtual Vec2 PreferredSize(float width) = 0; ///< if it may be no wider than this; 0: as wide as it likes

protected:
    ~IContent() = default;
};

/// A child that a behaviour needs, found by name when its template is loaded:
///     Child<Text> foodLabel_{*this, "FoodLabel"};
/// Loading fails, with the names of template and child, when there is none.
class ChildSlot {
public:
    ChildSlot(const ChildSlot&) = delete;

protected:
    ChildSlot(Behaviour& owner, std::string_view path, bool needed);
    ~ChildSlot() = default;

private:
    friend class Behaviour;
    virtual bool Fill(Object& object) = 0;
    virtual const std::type_info& type() const = 0;

    ChildSlot* next_;
    std::string_view path_; // a literal of the owner's class
    bool needed_;
};

inline constexpr bool kOptional = false;

template <class T>
class Child final : ChildSlot {
public:
    Child(Behaviour& owner, std::string_view path, bool needed = true) : ChildSlot(owner, path, needed) {}
    T* get() const { return value_; }
    T* operator->() const { return value_; }
    T& operator*() const { return *value_; }
    explicit operator bool() const { return value_ != nullptr; }

private:
    bool Fill(Object& object) override
    {
        if constexpr (std::is_same_v<T, Object>)
            value_ = &object;
        else
            value_ = object.get<T>();
        return value_ != nullptr;
    }
    const std::type_info& type() const override { return typeid(T); }

    T* value_ = nullptr;
};

/// Makes a class known to templates by its name. One line beside the class: HOST_BEHAVIOUR(FoodProductionUiView);
class BehaviourType {
public:
    using Make = std::unique_ptr<Behaviour> (*)();
    BehaviourType(std::string_view name, Make make, bool isGroup);
    BehaviourType(const BehaviourType&) = delete;            // Find gives its address: it must stay where it was made
    static const BehaviourType* Find(std::string_view name); ///< nullptr when no class has this name

    const std::string_view name;
    const Make make;
    const bool isGroup; ///< places the children of its object
};
template <class T>
concept ArrangesChildren = requires
{
    typename T::IsLayoutGroup;
};
template <class T>
BehaviourType MakeBehaviourType(std::string_view name)
{
    return {name, [] { return std::unique_ptr<Behaviour>(std::make_unique<T>()); }, ArrangesChildren<T>};
}
#define HOST_BEHAVIOUR(Class) static const ::host::BehaviourType Class##Type = ::host::MakeBehaviourType<Class>(#Class)

template <class T>
T* Object::get() const
{
    for (const auto& behaviour : behaviours_)
        if (T* match = dynamic_cast<T*>(behaviour.get())) return match;
    return nullptr;
}

template <class T>
std::vector<T*> Object::getAll() const
{
    std::vector<T*> found;
    for (const auto& behaviour : behaviours_)
        if (T* match = dynamic_cast<T*>(behaviour.get())) found.push_back(match);
    return found;
}

template <class T>
T* Object::find() const
{
    if (T* match = get<T>()) return match;
    for (const auto& child : children_)
        if (T* match = child->find<T>()) return match;
    return nullptr;
}

template <class T>
T& Object::GetChild(std::string_view path) const
{
    if (T* match = GetChild(path).get<T>()) return *match;
    FailChild(path, &typeid(T));
}

template <class T>
std::vector<T*> Object::findAll() const
{
    std::vector<T*> found = getAll<T>();
    for (const auto& child : children_)
        for (T* match : child->findAll<T>()) found.push_back(match);
    return found;
}

} // namespace host
