/*
 * Turns end dates into running timers and corrects them when server time arrives. The fixture
 * fixes the clock and adds the date, timer and display systems in that order; tests then move the
 * clock or run frames and look at the components left on each entity. The last test covers time
 * texts and the change of day.
 */
#include "backend/date_timers.h"

#include "app/time_text.h"
#include "app/timers.h"
#include "support/app_test.h"

using host::DateTime;
using host::TimeSpan;

namespace {

class DateTimerTest : public AppTest {
protected:
    DateTimerTest()
    {
        systems.Add<DateTimerFeature>(contexts);
        systems.Add<TimerFeature>(contexts);
        systems.Add<RemainingSecondsFeature>(contexts);
        host::clock().SetUtcNow(DateTime::Utc(2026, 3, 1, 12));
        contexts.game.isServerTimeFeature(true);
    }
    GameEntity& EndsIn(double seconds)
    {
        GameEntity& entity = contexts.game.CreateEntity();
        entity.AddEndDate(DateTimeProvider::UtcNow() + TimeSpan::Seconds(seconds));
        return entity;
    }
    void ReceiveServerTime(bool isInSync = true)
    {
        contexts.game.serverTimeFeatureEntity()->ReplaceServerTimeStatus({}, {}, {}, isInSync, {}, false);
        Run(0);
    }
};

TEST_F(DateTimerTest, CountsDownAndEnds)
{
    GameEntity& entity = EndsIn(2.5);
    entity.isShowRemainingSeconds(true);
    // The display drops fractions: 2.4 seconds left show as 2, and 1.4 as 1.
    Run(0.1f);
    EXPECT_EQ(entity.remainingSeconds(), 2);
    Run(1);
    EXPECT_EQ(entity.remainingSeconds(), 1);
    Run(1.6f);
    EXPECT_FALSE(entity.hasTimer() || entity.hasEndDate() || entity.hasRemainingSeconds());

    // A date that has already passed starts no timer, and the entity keeps the date.
    GameEntity& past = EndsIn(-1);
    Run(0);
    EXPECT_FALSE(past.hasTimer());
    EXPECT_TRUE(past.hasEndDate());
}

TEST_F(DateTimerTest, ServerTimeCorrectsTimers)
{
    GameEntity& plain = EndsIn(100);
    GameEntity& over = EndsIn(20);
    GameEntity& applied = EndsIn(100);
    applied.isApply(true);
    // After the correction 70 seconds would remain, but an applied entity can't have more left
    // than its duration, here 10. Duration takes precedence over the cooldown it also has.
    applied.AddDuration(10);
    applied.isDisabled(true);
    applied.AddCooldown(5);
    GameEntity& resting = EndsIn(100);
    resting.isDisabled(true);
    // Disabled without being applied, this one is limited by its cooldown instead, to 5 seconds.
    resting.AddCooldown(5);
    GameEntity& patient = EndsIn(100);
    // Time away doesn't count for this entity: its timer stays at 100 and its end date moves to
    // match.
    AddIgnorePause(patient, {AppPauseType::Ad});
    Run(0);

    // The device was away for half a minute.
    host::clock().SetUtcNow(DateTime::Utc(2026, 3, 1, 12, 0, 30));
    // An answer that isn't in sync must leave the timers untouched, even though the clock has
    // jumped.
    ReceiveServerTime(false);
    EXPECT_NEAR(plain.timer(), 100, 0.1);
    ReceiveServerTime();
    EXPECT_NEAR(plain.timer(), 70, 0.1);
    EXPECT_FALSE(over.hasTimer() || over.hasEndDate());
    EXPECT_NEAR(applied.timer(), 10, 0.1);
    EXPECT_NEAR(resting.timer(), 5, 0.1);
    EXPECT_NEAR(patient.timer(), 100, 0.1);
    EXPECT_NEAR((patient.endDate() - DateTimeProvider::UtcNow()).totalSeconds(), 100, 0.1);
}

TEST_F(DateTimerTest, FormatsTimeSpansAndFindsTheNextDay)
{
    const TimeSpan span = TimeSpan::Days(1) + TimeSpan::Minutes(5) + TimeSpan::Seconds(7);
    // Units that are zero are skipped and don't use up the count, so the missing hours let the
    // minutes in.
    EXPECT_EQ(Format(span, 2), "1d 5m");
    EXPECT_EQ(Format(TimeSpan::Days(3), 1), "3d");
    EXPECT_EQ(Format(TimeSpan::Seconds(59), 1), "59s");
    EXPECT_EQ(Format(TimeSpan::Seconds(-5), 4), "");
    EXPECT_EQ(Format(span, 0), "INVALID DIGIT COUNT");
    EXPECT_EQ(FormatFractional(TimeSpan::Hours(1.5)), "1.5h ");
    EXPECT_EQ(FormatFraction(150), "1.5E+02");
    EXPECT_EQ(FormatFraction(1.25), "1.3");

    // The time is given as local and then converted, so the test holds in any time zone.
    host::clock().SetUtcNow(DateTime(2026, 3, 1, 23, 59, 59, DateTime::Kind::Local).toUtc());
    // The new day is taken to start five seconds after midnight.
    EXPECT_EQ(GetStartOfNextDayLocal(), DateTime(2026, 3, 2, 0, 0, 5));
    EXPECT_FALSE(IsNextDayLocalTime(DateTime(2026, 3, 1, 1)));
    EXPECT_TRUE(IsNextDayLocalTime(DateTime(2026, 2, 28)));
    // An unset date counts as an earlier day.
    EXPECT_TRUE(IsNextDayLocalTime({}));
}

} // namespace
