/*
 * Keeps entities, component memory and groups in step. A subclass stores the entities; it asks
 * here for a free one or a table column for a new one, then activates it. Regroup and TellReplaced
 * carry a component change to the groups that mention the component, found through mentions_.
 * Cells circulate between values and the free lists until FreeValues destroys them.
 */
#include "ecs/context.h"

#include <bit>

namespace ecs {

Context::Context(Contexts& contexts, std::string_view name, std::span<const ComponentInfo> components)
    : contexts_(contexts),
      name_(name),
      components_(components),
      cells_(components.size()),
      mentions_(components.size())
{}

Context::~Context() { FreeValues(); }

// May run twice, as the destructor calls it again: the second run finds empty lists.
void Context::FreeValues()
{
    for (Cells& cells : cells_) {
        const Cells old = std::exchange(cells, {}); // a value may own systems that look at this context as they end
        for (void* cell : old.all) old.destroy(cell);
    }
}

void Context::Destroy(Entity& entity)
{
    if (!entity.enabled_)
        throw EcsError(name_ + " entity " + std::to_string(entity.creationIndex_) + " is destroyed already");
    entity.enabled_ = false; // from now on it joins no group
    --entityCount_;
    // Holds a reference until the last component is gone, so that observers who drop theirs during
    // the removals do not end the entity midway.
    entity.Retain();
    for (size_t word = 0; word < entity.held_.size(); ++word) {
        // The word is read again in each pass, since Remove has to clear the bit and its observers
        // may change others. Bit 3 of word 1 stands for component 67.
        while (const uint64_t bits = entity.held_[word])
            entity.Remove(ComponentId(word * 64 + size_t(std::countr_zero(bits))));
    }
    entity.Release();
}

void Context::Reset()
{
    for (uint32_t slot = 0; slot < slotCount(); ++slot)
        if (At(slot)->enabled_) Destroy(*At(slot));
    // Ids given by ContextOf keep counting; they have a reset of their own.
    nextCreationIndex_ = 0;
}

std::string Context::Describe(const Entity& entity) const
{
    std::string text = "{\"entity\":" + std::to_string(entity.creationIndex());
    for (size_t id = 0; id < components_.size(); ++id) {
        if (!entity.Has(ComponentId(id))) continue;
        text += ",\"";
        text += components_[id].name;
        text += "\":";
        // Flags have no printer: entity 5 with only the flag Destroyed becomes
        // {"entity":5,"Destroyed":true}.
        if (components_[id].print)
            components_[id].print(text, entity.Value(ComponentId(id)));
        else
            text += "true";
    }
    return text + '}';
}

void* Context::TakePlainCell(ComponentId id, size_t size)
{
    constexpr size_t kCellsInBlock = 64;
    Cells& cells = cells_[id];
    if (cells.free.empty()) {
        std::byte* block = new std::byte[kCellsInBlock * size];
        // Only the start of the block is recorded, because the whole block is deleted at once. Its
        // cells need no destructor calls, as MakeValue puts only trivially copyable values here.
        cells.all.push_back(block);
        cells.destroy = [](void* old) { delete[] static_cast<std::byte*>(old); };
        // Pushed from last to first, so that cells are taken in address order: with size 12 the
        // offsets are 0, 12 and so on up to 756.
        for (size_t i = kCellsInBlock; i-- > 0;) cells.free.push_back(block + i * size);
    }
    return TakeCell(id);
}

void* Context::TakeCell(ComponentId id)
{
    std::vector<void*>& free = cells_[id].free;
    // The null tells MakeValue to construct a new cell and have it adopted.
    if (free.empty()) return nullptr;
    void* cell = free.back();
    free.pop_back();
    return cell;
}

void Context::AdoptCell(ComponentId id, void* cell, void (*destroy)(void*))
{
    cells_[id].all.push_back(cell);
    // Gives the free list room for every adopted cell, so that ReturnCell can push without
    // allocating. The cell itself is in use already and is not free yet.
    cells_[id].free.reserve(cells_[id].all.capacity());
    cells_[id].destroy = destroy;
}

Entity& Context::Activate(Entity& entity)
{
    entity.enabled_ = true;
    // A reused entity gets a new number too, so this index tells age where the slot cannot.
    entity.creationIndex_ = nextCreationIndex_++;
    ++entityCount_;
    return entity;
}

Entity* Context::TakeFree()
{
    if (free_.empty()) return nullptr;
    Entity* entity = free_.back();
    free_.pop_back();
    return entity;
}

void** Context::NewColumn()
{
    // Has to run before the new entity is stored, while the slot count is still its own slot. When
    // that count reaches kTableWidth, the column is 0 again and a new table begins.
    const size_t column = slotCount() % Entity::kTableWidth;
    if (column == 0) tables_.emplace_back(components_.size() * Entity::kTableWidth);
    return tables_.back().data() + column;
}

void Context::AddGroup(GroupBase& group)
{
    groups_.push_back(&group);
    for (ComponentId id : group.matcher().mentioned()) mentions_[id].push_back(&group);

    std::vector<Entity*> members;
    for (uint32_t slot = 0; slot < slotCount(); ++slot)
        if (Entity* entity = At(slot); entity->enabled_ && group.matcher().Matches(*entity)) members.push_back(entity);
    // Slots are reused, so their order is not the order of creation; sorting lets the oldest join
    // first. These joins are not told to observers.
    std::sort(members.begin(), members.end(),
              [](const Entity* a, const Entity* b) { return a->creationIndex() < b->creationIndex(); });
    for (Entity* entity : members) group.Join(*entity);
}

GroupBase* Context::FindGroup(const Matcher& matcher) const
{
    const std::vector<ComponentId> mentioned = matcher.mentioned();
    // An equal matcher mentions the same components, so the list of one of them is enough. A
    // matcher that mentions none is in no such list and needs the search through all groups.
    for (GroupBase* group : mentioned.empty() ? groups_ : mentions_[mentioned.front()])
        if (group->matcher() == matcher) return group;
    return nullptr;
}

void Context::Regroup(Entity& entity, ComponentId id, const void* before)
{
    for (GroupBase* group : mentions_[id]) {
        // A disabled entity belongs nowhere, so the removals in Destroy take it out of its groups.
        // Observers are told only if membership changed.
        const bool belongs = entity.enabled_ && group->matcher().Matches(entity);
        if (belongs ? group->Join(entity) : group->Leave(entity))
            group->Tell({entity, id, belongs ? Change::Added : Change::Removed, before});
    }
    if (duplicateKey_ != kNone) FailDuplicateKey();
}

// The component stays held, so membership is left alone and only groups with observers matter.
// Overwrite passes the address of a local copy as before, which is valid only during this call.
void Context::TellReplaced(Entity& entity, ComponentId id, const void* before)
{
    for (GroupBase* group : mentions_[id])
        if (!group->observers_.empty() && group->Contains(entity)) group->Tell({entity, id, Change::Replaced, before});
    if (duplicateKey_ != kNone) FailDuplicateKey();
}

void Context::FailDuplicateKey()
{
    // Clears the mark before throwing, or the next change would fail for the same duplicate.
    const std::string_view name = components_[std::exchange(duplicateKey_, kNone)].name;
    throw EcsError("Another " + name_ + " entity has the same " + std::string(name));
}

void Context::FailUnique(ComponentId id) const
{
    const std::string name(components_[id].name);
    std::string reader = name;
    // Lowers only the first letter: DungeonType is named as dungeonTypeEntity in the message.
    reader.front() = char(std::tolower(reader.front()));
    throw EcsError("Could not set " + name + "!\n" + name_ + " already has an entity with " + name +
                   "Component!\nYou should check if the context already has a " + reader +
                   "Entity before setting it or use context.Replace" + name + "().");
}

void Context::FailNobody(ComponentId id) const
{
    throw EcsError("No " + name_ + " entity has " + std::string(components_[id].name));
}

} // namespace ecs
