/*
 * Runs each part of a frame over flat lists of behaviours instead of walking the tree. Register
 * puts a behaviour into the list of every interface it implements, Frame starts the new ones, and
 * CallAll passes over those that aren't running or haven't started. The lists hold plain pointers,
 * so EndDestroyed takes entries out before it frees what they point to.
 */
#include "host/scene/scene.h"

#include "host/guard.h"

#include <typeinfo>
#include <unordered_set>

namespace host {
namespace {

/// A cast that fails is slow, and most do: so each class is asked only until it has said no.
template <class Interface>
Interface* InterfaceOf(Behaviour& behaviour)
{
    static thread_local std::unordered_set<const std::type_info*> without;
    if (without.contains(&typeid(behaviour))) return nullptr;
    auto* found = dynamic_cast<Interface*>(&behaviour);
    if (!found) without.insert(&typeid(behaviour));
    return found;
}

} // namespace

// No parent can activate the root, so it is switched on here.
Scene::Scene() : root_("") { root_.activeInHierarchy_ = true; }

Scene::~Scene()
{
    // This only asks for the end; EndDestroyed carries it out while the lists still exist.
    root_.DestroyChildren();
    EndDestroyed();
}

void Scene::Register(Behaviour& behaviour)
{
    if (auto* call = InterfaceOf<IPhysicsStep>(behaviour)) physicsSteps_.push_back({call, &behaviour});
    if (auto* call = InterfaceOf<IClipStep>(behaviour)) clipSteps_.push_back({call, &behaviour});
    if (auto* call = InterfaceOf<IFrame>(behaviour)) frames_.push_back({call, &behaviour});
    if (auto* call = InterfaceOf<ILateFrame>(behaviour)) lateFrames_.push_back({call, &behaviour});
    if (auto* call = InterfaceOf<IShortcuts>(behaviour)) shortcuts_.push_back({call, &behaviour});
    if (behaviour.kind_ == Behaviour::Kind::Camera || behaviour.kind_ == Behaviour::Kind::Canvas)
        views_.push_back(&behaviour);
}

/// What joins the list meanwhile has to wait for the next frame.
template <class Interface, class Call>
void Scene::CallAll(const CallList<Interface>& list, Call call)
{
    // Goes by index and copies the entry, since a call may add behaviours and so move the list in
    // memory.
    for (size_t i = 0, size = list.size(); i < size; ++i) {
        const Listed<Interface> listed = list[i];
        if (listed.behaviour->running_ && listed.behaviour->started_) Guarded([&] { call(*listed.interface); });
    }
}

void Scene::PhysicsStep(float seconds)
{
    CallAll(physicsSteps_, [=](IPhysicsStep& behaviour) { behaviour.OnPhysicsStep(seconds); });
}

void Scene::ClipStep(float seconds)
{
    CallAll(clipSteps_, [=](IClipStep& behaviour) { behaviour.OnClipStep(seconds); });
}

void Scene::Frame(float seconds)
{
    // The size is read again each time, so what an OnStart adds here still starts in this frame.
    // started_ is set before the call, so a behaviour listed twice starts once.
    for (size_t i = 0; i < starting_.size(); ++i) {
        Behaviour& behaviour = *starting_[i];
        if (behaviour.started_ || !behaviour.running_) continue;
        behaviour.started_ = true;
        Guarded([&] { behaviour.OnStart(); });
    }
    starting_.clear();
    CallAll(frames_, [=](IFrame& behaviour) { behaviour.OnFrame(seconds); });
}

void Scene::LateFrame()
{
    CallAll(lateFrames_, [](ILateFrame& behaviour) { behaviour.OnLateFrame(); });
}

void Scene::Shortcut(const Key& key)
{
    CallAll(shortcuts_, [&](IShortcuts& behaviour) { behaviour.OnShortcut(key); });
}

void Scene::EndDestroyed()
{
    if (ending_.empty() && removed_.empty()) return;
    size_t ended = 0;
    do { // the last calls may ask for the end of more
        // The index carries on across the rounds: each entry is handled once, even while the list
        // grows.
        for (; ended < ending_.size(); ++ended)
            if (Object* object = ending_[ended].get()) End(*object);
        for (const auto& drop : beforeEnd_) Guarded(drop);
    } while (ended < ending_.size());

    // Must come before the behaviours are freed, because the test reads from them.
    const auto isRemoved = [](const auto& listed) { return listed.behaviour->removed_; };
    std::erase_if(physicsSteps_, isRemoved);
    std::erase_if(clipSteps_, isRemoved);
    std::erase_if(frames_, isRemoved);
    std::erase_if(lateFrames_, isRemoved);
    std::erase_if(shortcuts_, isRemoved);
    for (auto* list : {&starting_, &views_})
        std::erase_if(*list, [](const Behaviour* behaviour) { return behaviour->removed_; });

    // Releasing an object frees its whole branch, so a later entry from that branch is empty by
    // now and skipped.
    for (const ObjectRef& ending : std::exchange(ending_, {}))
        if (Object* object = ending.get()) object->parent_->Release(*object);
    removed_.clear();
}

void Scene::End(Object& object)
{
    object.SetActive(false);
    std::vector<Behaviour*> behaviours;
    object.CollectBehaviours(behaviours);
    for (Behaviour* behaviour : behaviours) behaviour->End();
}

} // namespace host
