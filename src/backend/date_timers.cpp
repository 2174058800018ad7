/*
 * Ties end dates to timers and shows the time left. A new end date becomes a Timer, which
 * timers.cpp counts down; when the timer goes, the end date goes too. As frames can drift from the
 * calendar, each reliable server time status corrects the entities that have both. For those that
 * show it, the timer is also cut to whole seconds, and RemainingSecondsView writes these into its
 * label when they change.
 */
#include "backend/date_timers.h"

#include "app/date_time_provider.h"
#include "app/strings.h"
#include "app/time_text.h"
#include "backend/server_time.h"
#include "host/language/format.h"
#include "host/widgets/text.h"

using host::DateTime;
using host::TimeSpan;

namespace {

// An end date must be written in the same kind of time as this flag says, or the time left is
// wrong by the zone's offset.
DateTime Now(const GameEntity& entity)
{
    return entity.isLocalTime() ? DateTimeProvider::Now() : DateTimeProvider::UtcNow();
}

struct AddTimerForEndDate final : GameReaction {
    explicit AddTimerForEndDate(Contexts& all) : GameReaction(all, Gained(GameMatcher::EndDate())) {}
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) {
            const TimeSpan left = TimeLeft(*entity);
            // An end date that has already passed starts no timer, so no removal follows from
            // here.
            if (left > TimeSpan()) entity->ReplaceTimer(left.totalSeconds());
        }
    }
};

/// Fresh server time may show that the device's clock was wrong, or that time passed while the game was away.
struct DateTimerCorrectionSystem final : GameReaction {
    explicit DateTimerCorrectionSystem(Contexts& all) : GameReaction(all, Added(GameMatcher::ServerTimeStatus())) {}
    bool Accepts(const GameEntity&) const override { return IsServerTimeInSyncAndReliable(game); }
    void Execute(GameEntities) override
    {
        // Goes through the whole group, since the entity that woke this system is the one with the
        // status, not a timer.
        for (GameEntity& entity : dateTimers_) Correct(entity);
    }

    static void Correct(GameEntity& entity)
    {
        const DateTime now = ::Now(entity);
        // Here the timer is right and the date gives way: with 30 seconds left before a long
        // absence, the end moves to 30 seconds from now.
        if (entity.hasIgnorePause()) {
            entity.ReplaceEndDate(now + TimeSpan::Seconds(entity.timer()));
            return;
        }
        if (entity.endDate() <= now) {
            // Removing the timer lets everything that waits for its end react as usual. The date
            // goes at once too, so RemoveEndDateSystem passes this entity over.
            entity.RemoveTimer();
            entity.RemoveEndDate();
            return;
        }
        // A clock that was set back must not make an effect or a pause last longer than it can.
        if (entity.isApply() && entity.hasDuration())
            EndBefore(entity, now + TimeSpan::Seconds(entity.duration()));
        else if (entity.isDisabled() && entity.hasCooldown())
            EndBefore(entity, now + TimeSpan::Seconds(entity.cooldown()));
        // Reads the end date again, as EndBefore may have moved it. With a duration of 60 and an
        // end 300 seconds away, both now say 60.
        entity.EditTimer() = (entity.endDate() - now).totalSeconds();
    }
    static void EndBefore(GameEntity& entity, DateTime latest)
    {
        // Only shortens; an end that comes sooner stays.
        if (entity.endDate() > latest) entity.ReplaceEndDate(latest);
    }

    ecs::Group<GameEntity>& dateTimers_ = game.GetGroup(ecs::AllOf(GameMatcher::Timer(), GameMatcher::EndDate()));
};

struct RemoveEndDateSystem final : GameReaction {
    explicit RemoveEndDateSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasEndDate(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) entity->RemoveEndDate();
    }
};

// Needed because an entity without a timer has left the group of RemainingSecondsSystem, which
// therefore can't clear the old number. The view hides itself when the number is gone.
struct RemoveRemainingSecondsSystem final : GameReaction {
    explicit RemoveRemainingSecondsSystem(Contexts& all) : GameReaction(all, Lost(GameMatcher::Timer())) {}
    bool Accepts(const GameEntity& entity) const override { return entity.hasRemainingSeconds(); }
    void Execute(GameEntities entities) override
    {
        for (GameEntity* entity : entities) entity->RemoveRemainingSeconds();
    }
};

struct RemainingSecondsSystem final : FrameSystem {
    using FrameSystem::FrameSystem;
    void Execute() override
    {
        for (GameEntity& entity : shown_) {
            // Cut, not rounded: 9.99 counts as 9, and the last second as 0.
            const int64_t seconds = int64_t(entity.timer());
            // Replaced only when the whole second changes, so that listeners aren't called every
            // frame.
            if (!entity.hasRemainingSeconds() || entity.remainingSeconds() != seconds)
                entity.ReplaceRemainingSeconds(seconds);
        }
    }

    ecs::Group<GameEntity>& shown_ =
        game.GetGroup(ecs::AllOf(GameMatcher::Timer(), GameMatcher::ShowRemainingSeconds()));
};

} // namespace

DateTimerFeature::DateTimerFeature(Contexts& contexts)
{
    Add<AddTimerForEndDate>(contexts);
    Add<DateTimerCorrectionSystem>(contexts);
    Add<RemoveEndDateSystem>(contexts);
}

RemainingSecondsFeature::RemainingSecondsFeature(Contexts& contexts)
{
    Add<RemoveRemainingSecondsSystem>(contexts);
    Add<RemainingSecondsSystem>(contexts);
}

TimeSpan TimeLeft(const GameEntity& entity) { return entity.endDate() - Now(entity); }

void AddIgnorePause(GameEntity& entity, std::initializer_list<AppPauseType> types) { entity.AddIgnorePause(types); }

HOST_BEHAVIOUR(RemainingSecondsView);

void RemainingSecondsView::Describe(host::Fields& f)
{
    f("Digits", digits_)("Text", text_)("TextColor", textColor_)("TimeColor", timeColor_);
}

void RemainingSecondsView::Init(GameEntity& timer)
{
    // Init may be called again for another timer; without this the view would go on listening to
    // the former one.
    subscriptions_.End();
    timer_ = timer;
    subscriptions_.Watch<IRemainingSecondsListener>(timer, [this] { UpdateUi(); });
}

void RemainingSecondsView::UpdateUi()
{
    const GameEntity* timer = timer_.get();
    // The entity may be gone by now; the view then stays as it was.
    if (!timer) return;
    object().SetActive(timer->hasRemainingSeconds());
    if (!timer->hasRemainingSeconds()) return;
    // During the last second the count is 0, for which Format gives an empty text.
    const std::string time = Format(TimeSpan::Seconds(double(timer->remainingSeconds())), digits_);
    // The designer's text is the pattern and the time fills its gap. Each has its own colour tag,
    // so the time keeps its colour inside the text.
    timerText_->SetText(host::Format(Colorize(text_.Text(), textColor_), Colorize(time, timeColor_)));
}
