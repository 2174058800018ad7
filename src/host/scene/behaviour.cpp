/*
 * Takes behaviours through their life and finds their types by name. Wake registers a behaviour
 * with the scene, fills its child slots and calls OnWake, once; Refresh then turns it on or off
 * whenever its switch or its object changes the outcome; End is final. The hooks run through
 * Guarded.
 */
#include "host/scene/behaviour.h"

#include "host/guard.h"
#include "host/log.h"
#include "host/scene/scene.h"

namespace host {
namespace {

using Types = std::unordered_map<std::string_view, const BehaviourType*>;
Types& types()
{
    // Made on first use, so that a BehaviourType built during static initialisation finds it
    // ready.
    static Types all;
    return all;
}

std::string ClassName(const std::type_info& type)
{
    const std::string name = TypeName(type);
    // Without a colon, rfind gives npos, and adding 1 wraps to 0: the whole name stays.
    return name.substr(name.rfind(':') + 1);
}

} // namespace

/// Fills its child slots and returns what is missing.
std::string Behaviour::FindChildren()
{
    std::string missing;
    for (ChildSlot* slot = childSlots_; slot; slot = slot->next_) {
        Object* child = slot->path_ == "." ? object_ : object_->FindChild(slot->path_);
        if (child && slot->Fill(*child)) continue;
        // An optional slot may lack its child, but a child that is there without the needed type
        // is still reported.
        if (!slot->needed_ && (!child || child == object_)) continue;
        if (!missing.empty()) missing += ", ";
        missing += "\"" + std::string(slot->path_) + "\"";
        if (child) missing += " with " + ClassName(slot->type());
    }
    knowsChildren_ = true;
    return missing.empty() ? missing : ClassName(typeid(*this)) + " needs " + missing;
}

void Object::FailChild(std::string_view child, const std::type_info* needed) const
{
    const std::string with = needed ? " with " + ClassName(*needed) : "";
    throw ArgumentError(path() + " needs \"" + std::string(child) + "\"" + with);
}

void Behaviour::SetEnabled(bool enabled)
{
    enabled_ = enabled;
    Refresh();
}

void Behaviour::Wake()
{
    if (woken_ || removed_ || !object_->activeInHierarchy_) return;
    // Set before OnWake, so that a nested Wake returns at once.
    woken_ = true;
    scene().Register(*this);
    if (!knowsChildren_) FindChildren();
    Guarded([this] { OnWake(); });
}

/// Enables or disables it, depending on its object and on its own switch.
void Behaviour::Refresh()
{
    const bool run = enabled_ && woken_ && !removed_ && object_->activeInHierarchy_;
    if (run == running_) return;
    // Set before the hooks: one that leads back here finds nothing to change.
    running_ = run;
    if (run) {
        if (!started_) scene().starting_.push_back(this);
        Guarded([this] { OnEnable(); });
    } else {
        Guarded([this] { OnDisable(); });
    }
}

void Behaviour::End()
{
    if (removed_) return;
    // Set first, as it makes Refresh switch a running behaviour off: OnDisable comes before
    // OnDestroy. One that never woke gets only OnEnd.
    removed_ = true;
    Refresh();
    if (woken_) Guarded([this] { OnDestroy(); });
    Guarded([this] { OnEnd(); });
}

ChildSlot::ChildSlot(Behaviour& owner, std::string_view path, bool needed)
    : next_(owner.childSlots_),
      path_(path),
      needed_(needed)
{
    owner.childSlots_ = this;
}

BehaviourType::BehaviourType(std::string_view name, Make make, bool isGroup) : name(name), make(make), isGroup(isGroup)
{
    // The map keeps just a view of the name, so its characters must outlast the map's use.
    if (!types().emplace(name, this).second) throw std::logic_error("two behaviours are called " + std::string(name));
}

const BehaviourType* BehaviourType::Find(std::string_view name)
{
    const auto type = types().find(name);
    return type == types().end() ? nullptr : type->second;
}

} // namespace host
