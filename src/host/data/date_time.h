// DateTime and TimeSpan: calendar time, exact to 100 nanoseconds from the year 1 to 9999.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace host {

class Fields;

/// A length of time. Results out of range become the nearest possible one.
class TimeSpan {
public:
    static constexpr int64_t kTicksPerSecond = 10'000'000;

    constexpr TimeSpan() = default;
    static constexpr TimeSpan Ticks(int64_t ticks)
    {
        TimeSpan span;
        span.ticks_ = ticks;
        return span;
    }
    static TimeSpan Milliseconds(double count) { return Seconds(count / 1000); }
    static TimeSpan Seconds(double count);
    static TimeSpan Minutes(double count) { return Seconds(count * 60); }
    static TimeSpan Hours(double count) { return Seconds(count * 3600); }
    static TimeSpan Days(double count) { return Seconds(count * 86400); }

    constexpr int64_t ticks() const { return ticks_; }

    // The parts of "2 days 13:05:59.250", all negative for a negative span
    constexpr int days() const { return int(ticks_ / (86400 * kTicksPerSecond)); }
    constexpr int hours() const { return int(ticks_ / (3600 * kTicksPerSecond) % 24); }
    constexpr int minutes() const { return int(ticks_ / (60 * kTicksPerSecond) % 60); }
    constexpr int seconds() const { return int(ticks_ / kTicksPerSecond % 60); }
    constexpr int milliseconds() const { return int(ticks_ / (kTicksPerSecond / 1000) % 1000); }

    constexpr double totalDays() const { return totalSeconds() / 86400; }
    constexpr double totalHours() const { return totalSeconds() / 3600; }
    constexpr double totalMinutes() const { return totalSeconds() / 60; }
    constexpr double totalSeconds() const { return double(ticks_) / kTicksPerSecond; }

    constexpr auto operator<=>(const TimeSpan&) const = default;
    friend TimeSpan operator+(TimeSpan a, TimeSpan b);
    friend TimeSpan operator-(TimeSpan a, TimeSpan b);
    TimeSpan operator-() const { return TimeSpan() - *this; }

    /// [-][d.]hh:mm:ss[.fffffff]
    std::string text() const;
    static std::optional<TimeSpan> Parse(std::string_view text);

private:
    int64_t ticks_ = 0;
};

/// Calendars in which a device may show and store dates. The game can't read those of `Other`.
enum class Calendar { Gregorian, ThaiBuddhist, Other };

/// A date and a time of day. Comparisons ignore its kind.
class DateTime {
public:
    enum class Kind : uint8_t { None, Utc, Local };

    constexpr DateTime() = default; ///< midnight of 1 January of the year 1: "never"
    /// Throws ArgumentOutOfRangeError for a day or time that doesn't exist.
    DateTime(int year, int month, int day, int hour = 0, int minute = 0, int second = 0, Kind kind = Kind::None);
    static DateTime Utc(int year, int month, int day, int hour = 0, int minute = 0, int second = 0)
    {
        return {year, month, day, hour, minute, second, Kind::Utc};
    }
    /// Times out of range become the earliest or the latest possible one.
    static DateTime Ticks(int64_t ticks, Kind kind = Kind::None);
    static DateTime UnixSeconds(int64_t seconds);

    int64_t ticks() const { return ticks_; } ///< since 1 January of the year 1
    int64_t unixSeconds() const;
    Kind kind() const { return kind_; }
    DateTime WithKind(Kind kind) const { return Ticks(ticks_, kind); }

    int year() const;
    int month() const;     ///< from 1
    int day() const;       ///< of the month, from 1
    int dayOfWeek() const; ///< 0: Sunday
    int hour() const { return timeOfDay().hours(); }
    int minute() const { return timeOfDay().minutes(); }
    int second() const { return timeOfDay().seconds(); }
    DateTime date() const; ///< the same day at midnight
    TimeSpan timeOfDay() const;

    /// In the device's time zone. A time without a kind is taken for UTC by toLocal and for local by toUtc.
    DateTime toLocal() const;
    DateTime toUtc() const;

    bool operator==(const DateTime& o) const { return ticks_ == o.ticks_; }
    auto operator<=>(const DateTime& o) const { return ticks_ <=> o.ticks_; }
    friend TimeSpan operator-(const DateTime& a, const DateTime& b) { return TimeSpan::Ticks(a.ticks_ - b.ticks_); }
    friend DateTime operator+(const DateTime& time, TimeSpan span);
    friend DateTime operator-(const DateTime& time, TimeSpan span);

    /// ISO 8601 with as many digits of a second as needed, "Z" for UTC and the offset for local time.
    std::string text() const;
    /// Reads what text() writes; a time with an offset becomes the device's local time.
    static std::optional<DateTime> Parse(std::string_view text);
    /// yyyy yy MMMM (English) MM dd d HH mm ss; anything else stands for itself: "dd.MM.yyyy".
    std::string GetText(std::string_view pattern) const;
    /// "240502", the day as GetText("yyMMdd") wrote it in a calendar; years from 2000 to 2099.
    static std::optional<DateTime> ParseDay(std::string_view text, Calendar calendar = Calendar::Gregorian);

private:
    int64_t ticks_ = 0;
    Kind kind_ = Kind::None;
};

/// A date and a time of day with its offset from UTC. Comparisons look at the moment, whatever the offset.
class DateTimeOffset {
public:
    DateTimeOffset() = default;
    DateTimeOffset(const DateTime& clock, int offsetMinutes);
    /// With the offset that its kind has; a time without a kind is taken for local.
    DateTimeOffset(const DateTime& time);

    const DateTime& clock() const { return clock_; } ///< its kind is None
    int offsetMinutes() const { return offsetMinutes_; }
    DateTime utc() const;

    bool operator==(const DateTimeOffset& o) const { return utc() == o.utc(); }
    auto operator<=>(const DateTimeOffset& o) const { return utc() <=> o.utc(); }
    friend TimeSpan operator-(const DateTimeOffset& a, const DateTimeOffset& b) { return a.utc() - b.utc(); }
    friend DateTimeOffset operator+(const DateTimeOffset& t, TimeSpan s) { return {t.clock_ + s, t.offsetMinutes_}; }
    friend DateTimeOffset operator-(const DateTimeOffset& t, TimeSpan s) { return {t.clock_ - s, t.offsetMinutes_}; }

    std::string text() const; ///< 2024-05-02T10:15:30.5+02:00
    static std::optional<DateTimeOffset> Parse(std::string_view text);

private:
    DateTime clock_;
    int offsetMinutes_ = 0;
};

/// Sets the device's time zone, say "Europe/Berlin".
void SetTimeZone(const std::string& name);

void DescribeValue(Fields& fields, TimeSpan& value);
void DescribeValue(Fields& fields, DateTime& value);
void DescribeValue(Fields& fields, DateTimeOffset& value);

} // namespace host
