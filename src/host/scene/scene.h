// Scene: keeps the tree of objects running: who is called in a frame, in which order, and what ends with it.
#pragma once

#include "host/scene/behaviour.h"
#include "host/service.h"

#include <functional>
#include <memory>
#include <vector>

namespace host {

class Canvas;
class Painter;

class Scene : public Service<Scene> {
public:
    Scene();
    ~Scene();

    Object& root() { return root_; }
    Vec2 screenSize() const { return screenSize_; } ///< in pixels
    void SetScreenSize(Vec2 pixels);

    // The parts of a frame, in this order
    void PhysicsStep(float seconds);
    void ClipStep(float seconds);
    void Frame(float seconds); ///< OnStart of all that is new, then OnFrame
    void LateFrame();
    void Layout();               ///< see layout.h
    void Draw(Painter& painter); ///< see screen.h
    void EndDestroyed();         ///< now the objects that were asked to be destroyed really go

    void Shortcut(const Key& key); ///< for all IShortcuts
    /// The running canvases, in the order in which they are drawn.
    std::vector<Canvas*> canvases() const;

    /// `drop` ends the tweens, delayed calls or tasks of objects that are about to be destroyed. Until then, none may
    /// run whose owner isDestroyed().
    void BeforeEnd(std::function<void()> drop) { beforeEnd_.push_back(std::move(drop)); }

private:
    friend class Behaviour;
    friend class Object;

    template <class Interface>
    struct Listed {
        Interface* interface;
        Behaviour* behaviour;
    };
    template <class Interface>
    using CallList = std::vector<Listed<Interface>>;

    void Register(Behaviour& behaviour);
    template <class Interface, class Call>
    static void CallAll(const CallList<Interface>& list, Call call);
    static void End(Object& object);

    CallList<IPhysicsStep> physicsSteps_;
    CallList<IClipStep> clipSteps_;
    CallList<IFrame> frames_;
    CallList<ILateFrame> lateFrames_;
    CallList<IShortcuts> shortcuts_;
    std::vector<Behaviour*> starting_;
    std::vector<Behaviour*> views_; // cameras and canvases
    Vec2 screenSize_{1080, 1920};
    std::vector<ObjectRef> ending_; // objects that were asked to be destroyed
    std::vector<std::unique_ptr<Behaviour>> removed_;
    std::vector<std::function<void()>> beforeEnd_;
    Object root_;
};

inline Scene& scene() { return Scene::current(); }

} // namespace host
