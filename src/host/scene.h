// Keeps the tree of objects running: who is called in a frame, in which order, and what ends with it.
#pragma once

#include "host/behaviour.h"

#include <functional>
#include <memory>
#include <vector>

namespace host {

class Painter;

class Scene {
public:
    Scene();
    ~Scene();
    Scene(const Scene&) = delete;
    Scene& operator=(const Scene&) = delete;

    Object& root() { return root_; }

    // The parts of a frame, in this order
    void PhysicsStep(float seconds);
    void ClipStep(float seconds);
    void Frame(float seconds); ///< OnStart of all that is new, then OnFrame
    void LateFrame();
    void Layout(); ///< see layout.h
    void Draw(Painter& painter);
    void EndDestroyed(); ///< now the objects that were asked to be destroyed really go

    /// Who keeps tweens, delayed calls or tasks of objects drops them here, before the objects go. Until then he runs
    /// nothing whose owner isDestroyed().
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
    std::vector<Behaviour*> starting_;
    std::vector<ObjectRef> ending_; // objects that were asked to be destroyed
    std::vector<std::unique_ptr<Behaviour>> removed_;
    std::vector<std::function<void()>> beforeEnd_;
    Object root_;
};

/// There is one at a time.
Scene& scene();

} // namespace host
