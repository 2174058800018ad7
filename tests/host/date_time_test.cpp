/*
 * Checks dates, moments with an offset, time spans and the clock: how they are written and read,
 * how they convert between UTC and local time, and how the clock moves on. Times are counted in
 * ticks of 100 ns and carry a kind, which decides the ending of their text. Local time depends on
 * a zone shared by the whole program, so the fixture sets it before each test and goes back to UTC
 * afterwards.
 */
#include "host/data/date_time.h"

#include "host/clock.h"
#include "host/data/record.h"
#include "host/errors.h"

#include <gtest/gtest.h>

namespace {

using host::Calendar;
using host::DateTime;
using host::DateTimeOffset;
using host::TimeSpan;
using Kind = DateTime::Kind;

class Dates : public testing::Test {
protected:
    // Berlin is one hour ahead of UTC in winter and two in summer, so a fixed offset would be
    // noticed.
    Dates() { host::SetTimeZone("Europe/Berlin"); }
    ~Dates() override { host::SetTimeZone("UTC"); }
};

TEST_F(Dates, SurviveWritingAndReading)
{
    const TimeSpan tick = TimeSpan::Ticks(1);
    const struct {
        DateTime time;
        std::string_view text;
    } cases[] = {
        {DateTime(), "0001-01-01T00:00:00"},
        {DateTime().WithKind(Kind::Utc), "0001-01-01T00:00:00"},
        {DateTime::Utc(2024, 2, 29, 23, 59, 59) + tick, "2024-02-29T23:59:59.0000001Z"},
        {DateTime::Utc(2024, 5, 2) + TimeSpan::Milliseconds(250), "2024-05-02T00:00:00.25Z"},
        {DateTime(2024, 7, 1, 8, 0, 0, Kind::Local), "2024-07-01T08:00:00+02:00"},
        {DateTime(2024, 12, 1, 8, 0, 0, Kind::Local), "2024-12-01T08:00:00+01:00"},
        {DateTime(2024, 12, 1), "2024-12-01T00:00:00"},
        {DateTime::Ticks(INT64_MAX, Kind::Utc), "9999-12-31T23:59:59.9999999Z"},
    };
    for (const auto& [time, text] : cases) {
        EXPECT_EQ(time.text(), text);
        const std::optional<DateTime> copy = DateTime::Parse(text);
        ASSERT_TRUE(copy) << text;
        EXPECT_EQ(copy->ticks(), time.ticks());
        // The very first moment is written without a Z even if it is UTC, so its kind can't be
        // read back.
        if (time.ticks() != 0) {
            EXPECT_EQ(copy->kind(), time.kind());
        }
    }
    // A time with a foreign offset is read as local time: 08:00 at +05:30 is 02:30 UTC and so
    // 04:30 in Berlin's summer.
    EXPECT_EQ(DateTime::Parse("2024-07-01T08:00:00+05:30")->text(), "2024-07-01T04:30:00+02:00");
    // Parsing is strict. A day or month that doesn't exist, the hour 24, a missing digit or a
    // character too many gives no value instead of a corrected one.
    for (const std::string_view broken :
         {"", "2024", "2024-02-30", "2024-13-01", "2024-01-01T24:00", "2024-01-01T10:00:00X",
          "2024-01-01T10:00:00+99:00", "2024-1-1", "2024-01-01T10:00:00Zz", "0000-01-01", "2024-01-0T.5"})
        EXPECT_FALSE(DateTime::Parse(broken)) << broken;
}

TEST_F(Dates, FollowTheTimeZone)
{
    // At this moment summer time begins in Berlin, and the clocks jump from 02:00 to 03:00.
    const DateTime utc = DateTime::Utc(2026, 3, 29, 1);
    EXPECT_EQ((utc - TimeSpan::Ticks(1)).toLocal().GetText("HH:mm:ss"), "01:59:59");
    EXPECT_EQ(utc.toLocal().GetText("HH:mm:ss"), "03:00:00");
    EXPECT_EQ(utc.toLocal().toUtc(), utc);
    // A date without a kind counts as local.
    EXPECT_EQ(DateTime(2026, 1, 1).toUtc(), DateTime::Utc(2025, 12, 31, 23));
    // The first moment has nothing before it, so it stays as it is instead of losing an hour.
    EXPECT_EQ(DateTime().toUtc(), DateTime());
    host::SetTimeZone("Asia/Tokyo");
    EXPECT_EQ(utc.toLocal().GetText("HH:mm:ss"), "10:00:00");
}

TEST_F(Dates, WithAnOffsetCompareAsMoments)
{
    const DateTimeOffset here = *DateTimeOffset::Parse("2024-05-02T10:15:30.5+02:00");
    EXPECT_EQ(here.text(), "2024-05-02T10:15:30.5+02:00");
    // Equal, because both are 08:15:30.5 UTC. With +01:00 the same clock time comes an hour later.
    EXPECT_EQ(here, *DateTimeOffset::Parse("2024-05-02T08:15:30.5Z"));
    EXPECT_LT(here, *DateTimeOffset::Parse("2024-05-02T10:15:30.5+01:00"));
    EXPECT_EQ(DateTimeOffset().text(), "0001-01-01T00:00:00+00:00");
    // An empty date takes no offset from Berlin.
    EXPECT_EQ(DateTimeOffset(DateTime()), DateTimeOffset());
    EXPECT_EQ(DateTimeOffset(DateTime(2024, 7, 1, 0, 0, 0, Kind::Local)).offsetMinutes(), 120);
}

TEST_F(Dates, HavePatternsAndDayKeys)
{
    const DateTime time(2024, 5, 2, 9, 5, 7);
    EXPECT_EQ(time.GetText("dd.MM.yyyy"), "02.05.2024");
    EXPECT_EQ(time.GetText("MMMM d"), "May 2");
    // Characters that aren't part of a pattern are copied.
    EXPECT_EQ(time.GetText("yyyy-MM-dd HH:mm:ss))"), "2024-05-02 09:05:07))");
    EXPECT_EQ(time.GetText("yyMMdd"), "240502");
    EXPECT_EQ(DateTime::ParseDay("240502"), time.date());
    // The Thai year 2567 is 2024 + 543.
    EXPECT_EQ(DateTime::ParseDay("670502", Calendar::ThaiBuddhist), time.date());
    EXPECT_EQ(DateTime::ParseDay("240502", Calendar::Other), std::nullopt);
    EXPECT_EQ(DateTime::ParseDay("240532"), std::nullopt);
    EXPECT_EQ(DateTime::ParseDay("24050"), std::nullopt);
    // A Thursday, counted from Sunday as 0.
    EXPECT_EQ(time.dayOfWeek(), 4);
    EXPECT_THROW(DateTime(2023, 2, 29), host::ArgumentOutOfRangeError);
}

TEST_F(Dates, AndTimeSpansSurviveTextAndJson)
{
    const struct {
        TimeSpan span;
        std::string_view text;
    } cases[] = {
        {TimeSpan(), "00:00:00"},
        {TimeSpan::Seconds(-90.5), "-00:01:30.5000000"},
        {TimeSpan::Days(2) + TimeSpan::Hours(13), "2.13:00:00"},
        {TimeSpan::Ticks(INT64_MAX), "10675199.02:48:05.4775807"},
        {TimeSpan::Ticks(INT64_MIN), "-10675199.02:48:05.4775808"},
    };
    // Fractions have seven digits or are left out. INT64_MIN is the hard case: it has no positive
    // counterpart in 64 bits, so neither direction may simply negate the number.
    for (const auto& [span, text] : cases) {
        EXPECT_EQ(span.text(), text);
        EXPECT_EQ(TimeSpan::Parse(text), span);
    }
    for (const std::string_view broken : {"", "1", "1:60", "24:00", "1:.5", "1.5:00:00"})
        EXPECT_FALSE(TimeSpan::Parse(broken)) << broken;
    std::map<std::string, std::optional<DateTimeOffset>> record;
    host::FromJson(R"({"a": "2024-05-02T10:15:30+02:00", "b": null})", record);
    EXPECT_EQ(host::ToJson(record), R"({"a":"2024-05-02T10:15:30+02:00","b":null})");
    DateTime saved = DateTime(2024, 1, 1);
    // null replaces the value that was there with an empty date.
    host::FromJson("null", saved);
    EXPECT_EQ(saved, DateTime());
    EXPECT_THROW(host::FromJson(R"("today")", saved), host::DataError);
}

TEST_F(Dates, ManualClockMovesWithTheFrames)
{
    host::Clock clock(DateTime::Utc(2026, 1, 5, 10));
    // The scale applies to the game's time only: 1.5 s give a delta of 3, while the date moves on
    // by 1.5 s.
    clock.SetTimeScale(2);
    clock.Advance(1.5f);
    EXPECT_EQ(host::clock().utcNow().text(), "2026-01-05T10:00:01.5Z");
    EXPECT_EQ(clock.now().text(), "2026-01-05T11:00:01.5+01:00");
    EXPECT_EQ(clock.delta(), 3);
    // The clock goes on from the date that was set.
    clock.SetUtcNow(DateTime::Utc(2027, 1, 1));
    clock.Advance(1);
    EXPECT_EQ(clock.utcNow(), DateTime::Utc(2027, 1, 1, 0, 0, 1));
}

TEST_F(Dates, FollowTheDeviceIntoAnotherTimeZone)
{
    host::Clock clock;
    setenv("TZ", "Asia/Tokyo", 1); // the game gets no event
    clock.Advance(0);
    // Midnight UTC is nine o'clock in Tokyo, so Advance has to notice the new zone even when no
    // time passes.
    EXPECT_EQ(DateTime::UnixSeconds(0).toLocal().hour(), 9);
}

} // namespace
