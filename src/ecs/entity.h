// Entity: the part that its generated accessors stand on.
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
    Entity(Context& context, uint8_t* place, uint32_t slot) : context_(context), place_(place), slot_(slot) {}
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    Context& context() const { return context_; }
    bool isEnabled() const { return enabled_; } ///< from its creation until it is destroyed
    uint64_t creationIndex() const { return creationIndex_; }
    uint32_t slot() const { return slot_; }
    int componentCount() const;

    bool has(ComponentId id) const { return place_[id] != 0; }
    /// The cell of a component's value. The typed readers above are generated without templates: each would be made
    /// anew in every file of the game.
    const void* value(ComponentId id) const
    {
        const uint8_t place = place_[id];
        if (place == 0) [[unlikely]]
            FailMissing(id);
        return values_[place];
    }
    /// Changes the value without telling anybody.
    void* Edit(ComponentId id) { return const_cast<void*>(value(id)); }
    template <class T>
    void Add(ComponentId id, T value);
    template <class T>
    void Replace(ComponentId id, T value);
    /// For plain values, which are read by copy: nobody can hold on to the old one, so the new one takes its cell.
    template <class T>
    void Overwrite(ComponentId id, T value);
    void Remove(ComponentId id);
    void SetFlag(ComponentId id, bool value);

    // Listeners are kept in the order in which they were added; the same one may stand there twice.
    void AddListener(ComponentId id, void* listener);
    void RemoveListener(ComponentId id, void* listener, bool removeComponentWhenEmpty);

    /// An entity's object is used anew only when nobody retains it.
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

    Context& context_;
    uint8_t* place_; // for each component type where in values_ it is; 0: not there
    std::vector<void*> values_{nullptr};
    std::vector<uint8_t> freePlaces_;
    uint64_t creationIndex_ = 0;
    uint32_t slot_;
    int owners_ = 0;
    bool enabled_ = false;
};

} // namespace ecs
