/*
 * Runs ordered lists of systems and lets reactive ones sleep until something changes. A change in
 * a group reaches a collector, which notes the entity with a bit for its trigger and wakes the
 * system. The wake climbs through the owning features, each of which sets a bit for its member. A
 * feature's Execute then visits, in order, the members whose bit is set in always_ or woken_. The
 * reactive system swaps out its list, drops entities whose change had to last but didn't, and
 * handles the rest.
 */
#include "ecs/system.h"

#include "host/log.h"

#include <bit>
#include <limits>

namespace ecs {

namespace {

std::string ClassName(const System& system)
{
    // Without a colon, rfind gives npos, and npos + 1 is 0, so the whole name is kept.
    const std::string name = host::TypeName(typeid(system));
    return name.substr(name.rfind(':') + 1);
}

void SetBit(std::vector<uint64_t>& bits, uint32_t at) { bits[at / 64] |= uint64_t(1) << at % 64; }

} // namespace

void System::Wake()
{
    if (isAwake_) return;
    isAwake_ = true;
    // A system that wakes before it has an owner just keeps the flag; Append passes it on.
    if (owner_) owner_->WakeMember(position_);
}

std::string System::name() const { return owner_ ? owner_->entries_[position_].name : ClassName(*this); }

Feature::~Feature()
{
    for (const Entry& entry : entries_) entry.system->owner_ = nullptr; // others may still hold it
}

void Feature::Append(std::shared_ptr<System> system, const Steps& steps, std::string name)
{
    const uint32_t position = uint32_t(entries_.size());
    // One word serves 64 members: the 65th, at position 64, opens the next.
    if (position % 64 == 0) {
        always_.push_back(0);
        woken_.push_back(0);
    }
    if (name.empty()) name = ClassName(*system);
    system->owner_ = this;
    system->position_ = position;
    // Read before the move below empties the pointer.
    const bool awake = system->isAwake_;
    entries_.push_back({std::move(system), steps, std::move(name)});

    // A nested feature runs every frame only if something within it does; otherwise it too waits
    // to be woken.
    if (steps.feature ? steps.feature->hasAlways_ : steps.execute && !steps.onlyWhenWoken) MarkAlways(position);
    if (awake) WakeMember(position);
}

void Feature::MarkAlways(uint32_t position)
{
    SetBit(always_, position);
    if (hasAlways_) return;
    hasAlways_ = true;
    // A feature that was added while it held only sleepers becomes an every-frame member of its
    // owner now.
    if (owner_) owner_->MarkAlways(position_);
}

void Feature::WakeMember(uint32_t position)
{
    SetBit(woken_, position);
    Wake();
}

void Feature::Initialize()
{
    for (size_t i = 0; i < entries_.size(); ++i) {
        // Copied, since a member may add another and so reallocate entries_.
        const Steps steps = entries_[i].steps;
        if (steps.feature) steps.feature->Initialize();
        if (steps.initialize) steps.initialize->Initialize();
    }
}

void Feature::Execute()
{
    // Cleared first, so that a wake during the pass climbs to the owner again.
    isAwake_ = false;
    // A system that was woken after its turn, or stands behind one that threw, runs in the next frame.
    struct Remember {
        Feature& feature;
        ~Remember()
        {
            for (uint64_t word : feature.woken_)
                if (word != 0) feature.Wake();
        }
    };
    const Remember remember{*this};
    for (uint32_t next = 0; next < entries_.size();) {
        // Read again each time: a member may wake or add a later one.
        const uint64_t due = (always_[next / 64] | woken_[next / 64]) >> next % 64;
        if (due == 0) {
            next = (next / 64 + 1) * 64;
            continue;
        }
        // With members 3 and 9 due and next at 4, the shift leaves bit 5, so this gives 9.
        const uint32_t at = next + uint32_t(std::countr_zero(due));
        next = at + 1;
        // Cleared before the call, so that a system that wakes itself while it runs is due next
        // frame.
        woken_[at / 64] &= ~(uint64_t(1) << at % 64);
        const Steps steps = entries_[at].steps;
        if (steps.feature)
            steps.feature->Execute();
        else if (steps.execute)
            steps.execute->Execute();
    }
}

void Feature::Cleanup()
{
    for (size_t i = 0; i < entries_.size(); ++i) {
        const Steps steps = entries_[i].steps;
        if (steps.feature) steps.feature->Cleanup();
        if (steps.cleanup) steps.cleanup->Cleanup();
    }
}

void Feature::TearDown()
{
    for (size_t i = 0; i < entries_.size(); ++i) {
        const Steps steps = entries_[i].steps;
        if (steps.feature) steps.feature->TearDown();
        if (steps.tearDown) steps.tearDown->TearDown();
    }
}

std::vector<Feature::Member> Feature::members() const
{
    std::vector<Member> list;
    for (const Entry& entry : entries_) list.push_back({entry.name, entry.steps.feature});
    return list;
}

struct ReactiveBase::Collector final : Observer {
    Collector(ReactiveBase& system, GroupBase& group, const Trigger& trigger, Causes cause)
        : system(system),
          group(group),
          added(trigger.added),
          removed(trigger.removed),
          cause(cause)
    {}
    void OnChange(const Event& event) override
    {
        if (event.change == Change::Added ? added : event.change == Change::Removed ? removed : true)
            system.Note(event.entity, cause);
    }
    /// An entity that is still on the system's list got the component after the system's turn.
    void OnFrameEnd(ComponentId id) override
    {
        if (!added || !(cause & system.mustLast_)) return;
        for (const Entity* entity : system.collected_)
            if (system.causes_[entity->slot()] == cause && group.Contains(*entity) && system.Wants(*entity))
                host::log().Error(
                    system.name() + " never sees this " + std::string(entity->context().components()[id].name) +
                    ", which was set later in the frame than it runs: " + entity->context().Describe(*entity));
    }
    ReactiveBase& system;
    GroupBase& group;
    const bool added;
    const bool removed;
    const Causes cause;
};

ReactiveBase::ReactiveBase() = default;

ReactiveBase::~ReactiveBase()
{
    // The groups must let go of the collectors before these are freed.
    for (const auto& collector : collectors_) collector->group.Unobserve(*collector);
    for (Entity* entity : collected_) entity->Release();
}

void ReactiveBase::Collect(GroupBase& group, const Trigger& trigger)
{
    if (collectors_.size() == std::numeric_limits<Causes>::digits) throw EcsError("a system has too many triggers");
    const Causes cause = Causes(1 << collectors_.size());
    if (trigger.mustLast) mustLast_ |= cause;
    collectors_.push_back(std::make_unique<Collector>(*this, group, trigger, cause));
    group.Observe(*collectors_.back());
}

bool ReactiveBase::IsStillDue(const Entity& entity, Causes causes) const
{
    // One cause that need not last is enough. Otherwise a trigger that noted the entity must still
    // hold: in the group for Gained, out of it for Lost.
    if (causes & ~mustLast_) return true;
    return std::ranges::any_of(collectors_, [&](const auto& collector) {
        return causes & collector->cause && collector->group.Contains(entity) == collector->added;
    });
}

void ReactiveBase::Note(Entity& entity, Causes cause)
{
    // Slot 10 makes the table 16 long, which leaves room for later slots.
    if (entity.slot() >= causes_.size()) causes_.resize(entity.slot() * 3 / 2 + 1);
    Causes& causes = causes_[entity.slot()];
    // A mask that wasn't zero means the entity is already listed and retained; only the new cause
    // is added.
    if (std::exchange(causes, causes | cause) != 0) return;
    entity.Retain();
    collected_.push_back(&entity);
    Wake();
}

void ReactiveBase::Execute()
{
    isAwake_ = false;
    // Whatever happens, the entities of this run are released at its end.
    struct Release {
        std::vector<Entity*>& entities;
        ~Release()
        {
            for (Entity* entity : entities) entity->Release();
            entities.clear();
        }
    };
    // Changes made during the run go to the emptied collected_ and wait for the next one.
    running_.swap(collected_);
    const Release release{running_};
    due_.clear();
    // The mask is zeroed here, so that a change during the run can list the entity anew.
    for (Entity* entity : running_)
        if (IsStillDue(*entity, std::exchange(causes_[entity->slot()], 0))) due_.push_back(entity);
    Run(due_);
}

} // namespace ecs
