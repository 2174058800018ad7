/*
 * Keeps members in the order of joining, even while loops run over them. Join appends, and Leave
 * puts nullptr in the member's place, so the indexes of a running Visit stay valid. CloseHoles
 * packs the list later and rewrites place_ to fit.
 */
#include "ecs/context.h"

namespace ecs {

Entity* GroupBase::first() const
{
    for (Entity* member : members_)
        if (member) return member;
    return nullptr;
}

Entity* GroupBase::GetSingle(const Context& context) const
{
    if (size() > 1) throw EcsError("More than one " + context.name() + " entity is " + matcher_.Text(context));
    return first();
}

bool GroupBase::Join(Entity& entity)
{
    if (Contains(entity)) return false;
    if (entity.slot() >= place_.size()) place_.resize(entity.slot() * 3 / 2 + 1);
    members_.push_back(&entity);
    place_[entity.slot()] = uint32_t(members_.size());
    return true;
}

bool GroupBase::Leave(Entity& entity)
{
    if (!Contains(entity)) return false;
    members_[place_[entity.slot()] - 1] = nullptr;
    place_[entity.slot()] = 0;
    ++holes_;
    CloseHoles();
    return true;
}

void GroupBase::CloseHoles()
{
    // The destructor of Visit calls this again, so the end of the last loop makes up for it.
    if (visits_ > 0) return;
    // It takes time for each member, so it waits until there are many holes.
    if (!isEmpty() && holes_ <= 16 + size_t(size())) return;
    // With 10 members this point is reached at 27 holes; an empty group is packed at once.
    size_t n = 0;
    for (Entity* member : members_) {
        if (!member) continue;
        members_[n++] = member;
        place_[member->slot()] = uint32_t(n);
    }
    members_.resize(n);
    holes_ = 0;
}

} // namespace ecs
