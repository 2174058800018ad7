// Systems: small steps of the game in a fixed order, grouped into features.
#pragma once

#include "ecs/context.h"

#include <concepts>

namespace ecs {

class Feature;

/// One small task. It takes part in those steps whose interfaces it implements.
class System {
public:
    virtual ~System() = default;
    System(const System&) = delete;
    System& operator=(const System&) = delete;

protected:
    System() = default;
    /// A system that only reacts is called only after it was woken.
    void Wake();
    std::string name() const;
    bool isAwake_ = false;

private:
    friend Feature;
    Feature* owner_ = nullptr;
    uint32_t position_ = 0;
};

struct InitializeSystem {
    virtual void Initialize() = 0;

protected:
    ~InitializeSystem() = default;
};
struct ExecuteSystem {
    virtual void Execute() = 0; ///< every frame

protected:
    ~ExecuteSystem() = default;
};
struct CleanupSystem {
    virtual void Cleanup() = 0; ///< every frame, after all of Execute

protected:
    ~CleanupSystem() = default;
};
struct TearDownSystem {
    virtual void TearDown() = 0; ///< when the game quits

protected:
    ~TearDownSystem() = default;
};

/// An ordered list of systems that is a system itself. A member added while a step runs is reached in the same pass.
class Feature : public System {
public:
    ~Feature() override;
    /// Makes the system and appends it. The name, for logs and the order test, is that of the type unless given.
    template <std::derived_from<System> T, class... Args>
    T& Add(Args&&... args)
    {
        return AddNamed<T>({}, std::forward<Args>(args)...);
    }
    template <std::derived_from<System> T, class... Args>
    T& AddNamed(std::string name, Args&&... args)
    {
        auto system = std::make_shared<T>(std::forward<Args>(args)...);
        Add(system, std::move(name));
        return *system;
    }
    template <std::derived_from<System> T>
    void Add(std::shared_ptr<T> system, std::string name = {})
    {
        Steps steps;
        if constexpr (std::derived_from<T, Feature>) steps.feature = system.get();
        if constexpr (std::derived_from<T, InitializeSystem>) steps.initialize = system.get();
        if constexpr (std::derived_from<T, ExecuteSystem>) steps.execute = system.get();
        if constexpr (std::derived_from<T, CleanupSystem>) steps.cleanup = system.get();
        if constexpr (std::derived_from<T, TearDownSystem>) steps.tearDown = system.get();
        if constexpr (requires { T::kOnlyWhenWoken; }) steps.onlyWhenWoken = true;
        Append(std::move(system), steps, std::move(name));
    }

    void Initialize();
    void Execute();
    void Cleanup();
    void TearDown();

    struct Member {
        std::string name;
        const Feature* feature; ///< nullptr for a plain system
    };
    std::vector<Member> members() const;

private:
    friend System;
    struct Steps {
        Feature* feature = nullptr;
        InitializeSystem* initialize = nullptr;
        ExecuteSystem* execute = nullptr;
        CleanupSystem* cleanup = nullptr;
        TearDownSystem* tearDown = nullptr;
        bool onlyWhenWoken = false;
    };
    struct Entry {
        std::shared_ptr<System> system;
        Steps steps;
        std::string name;
    };
    void Append(std::shared_ptr<System> system, const Steps& steps, std::string name);
    void MarkAlways(uint32_t position);
    void WakeMember(uint32_t position);

    std::vector<Entry> entries_;
    std::vector<uint64_t> always_; // a bit for each member that runs every frame
    std::vector<uint64_t> woken_;  // a bit for each member that has something to react to
    bool hasAlways_ = false;
};

/// What a reactive system waits for. A replaced value counts as removed and added.
struct Trigger {
    Matcher matcher;
    bool added;
    bool removed;
    bool mustLast = false;
};
/// The change must still hold when the system runs. Tests report one that runs too early for a one-frame signal.
inline Trigger Gained(Matcher matcher) { return {std::move(matcher), true, false, true}; }
inline Trigger Lost(Matcher matcher) { return {std::move(matcher), false, true, true}; }
/// The change counts even if it was undone since: for a flag that is gone by then, or a value that was only replaced.
inline Trigger Added(Matcher matcher) { return {std::move(matcher), true, false}; }
inline Trigger Removed(Matcher matcher) { return {std::move(matcher), false, true}; }
inline Trigger AddedOrRemoved(Matcher matcher) { return {std::move(matcher), true, true}; }

/// Collects each entity once, in the order of first changes, and keeps it until its system ran.
class ReactiveBase : public System, public ExecuteSystem {
public:
    static constexpr bool kOnlyWhenWoken = true;

protected:
    ReactiveBase();
    ~ReactiveBase() override;
    void Collect(GroupBase& group, const Trigger& trigger);
    virtual void Run(std::span<Entity* const> collected) = 0;
    virtual bool Wants(const Entity& entity) const = 0;

private:
    using Causes = uint16_t; // a bit for each trigger
    struct Collector;
    void Note(Entity& entity, Causes cause);
    bool IsStillDue(const Entity& entity, Causes causes) const;
    void Execute() final;

    std::vector<std::unique_ptr<Collector>> collectors_;
    std::vector<Entity*> collected_;
    std::vector<Entity*> running_;
    std::vector<Entity*> due_;
    std::vector<Causes> causes_; // by entity slot; none: not collected
    Causes mustLast_ = 0;
};

/// Acts on entities that changed since its last run and that it accepts.
template <class E>
class ReactiveSystem : public ReactiveBase {
protected:
    template <class... T>
    explicit ReactiveSystem(ContextOf<E>& context, const T&... triggers)
    {
        (Collect(context.GetGroup(triggers.matcher), triggers), ...);
    }
    virtual bool Accepts(const E&) const { return true; }
    /// All of them were alive and passed when the run began; the handling of an earlier one may have changed a later
    /// one.
    virtual void Execute(std::span<E* const> entities) = 0;

private:
    bool Wants(const Entity& entity) const final { return Accepts(static_cast<const E&>(entity)); }
    void Run(std::span<Entity* const> collected) final
    {
        passed_.clear();
        for (Entity* entity : collected)
            if (Wants(*entity)) passed_.push_back(static_cast<E*>(entity));
        if (!passed_.empty()) Execute(std::span<E* const>(passed_));
    }

    std::vector<E*> passed_;
};

} // namespace ecs
