// Entity: the base of the classes with generated accessors.
#pragma once

#include <cstdint>
#include <memory>
#include <stdexcept>
#include <string>
#include <utility>
#include <vector>

namespace ecs {

class Context;

/// The number of a component type in its context.
using ComponentId = uint16_t;
inline constexpr ComponentId kNone = 0xFFFF;

/// A bug in the game: a component added twice, one read that isn't there, a second holder of a unique key.
struct EcsError : std::logic_error {
    using std::logic_error::logic_error;
};

/// Holds components. A replaced or removed value stays readable until its cell is used again, and its memory belongs to
/// the context: a reference that is kept too long reads an old value, never freed memory.
class Entity {
public:
    Entity(Context& context, void** values, uint32_t slot);
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    Context& context() const { return context_; }
    bool isEnabled() const { return enabled_; } ///< from its creation until it is destroyed
    uint64_t creationIndex() const { return creationIndex_; }
    uint32_t slot() const { return slot_; }
    int componentCount() const;

    bool Has(ComponentId id) const { return values_[id * kTableWidth] != nullptr; }
    /// The cell of a component's value. The generated readers know its type. A template here would be instantiated
    /// again in every file of the game.
    const void* Value(ComponentId id) const
    {
        const void* cell = values_[id * kTableWidth];
        if (!cell) [[unlikely]]
            FailMissing(id);
        return cell;
    }
    /// Changes the value without telling anybody.
    void* Edit(ComponentId id) { return const_cast<void*>(Value(id)); }
    template <class T>
    void Add(ComponentId id, T value);
    template <class T>
    void Replace(ComponentId id, T value);
    /// For plain values, which are read by copy: nobody can refer to the old one, so the new one takes its cell.
    template <class T>
    void Overwrite(ComponentId id, T value);
    void Remove(ComponentId id);
    void SetFlag(ComponentId id, bool value);

    // Listeners are kept in the order in which they were added; the same one may be there twice.
    void AddListener(ComponentId id, void* listener);
    void RemoveListener(ComponentId id, void* listener, bool removeComponentWhenEmpty);

    /// An entity's object is reused only when nobody retains it.
    void Retain() { ++owners_; }
    void Release()
    {
        if (--owners_ == 0 && !enabled_) Retire();
    }
    int ownerCount() const { return owners_; }

private:
    friend Context;
    void Retire();
    void CheckAdd(ComponentId id) const;
    void Put(ComponentId id, void* value);
    [[noreturn]] void FailMissing(ComponentId id) const;
    [[noreturn]] void Fail(const std::string& what, ComponentId id) const;

    /// A table has a column for each of so many entities, and a row for each component type: systems read the same
    /// component of one entity after the other, and so find the values side by side.
    static constexpr size_t kTableWidth = 256;

    Context& context_;
    void** const values_;        // its column of the table; nullptr: not there
    std::vector<uint64_t> held_; // a bit for each component type
    uint64_t creationIndex_ = 0;
    uint32_t slot_;
    int owners_ = 0;
    bool enabled_ = false;
};

} // namespace ecs
