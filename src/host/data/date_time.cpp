/*
 * Converts calendar dates, clock times and time spans to counts of 100-nanosecond ticks and back,
 * and reads and writes them as text. A DateTime counts from the start of the year 1; adding a span
 * goes through 128-bit arithmetic and is clamped, so results stay in range. The parsers run on
 * Scanner, which remembers a mismatch, so they check for failure once at the end. ParseClock
 * serves both DateTime and DateTimeOffset, which differ in what they do with the offset found.
 * Local time comes from the C library's zone, which SetTimeZone changes for the whole process.
 */
#include "host/data/date_time.h"

#include "host/data/record.h"
#include "host/errors.h"

#include <chrono>
#include <cstdlib>
#include <ctime>

namespace host {

namespace {

constexpr int64_t kTicksPerSecond = TimeSpan::kTicksPerSecond;
constexpr int64_t kTicksPerDay = 86400 * kTicksPerSecond;
constexpr int64_t kUnixStart = 719162 * kTicksPerDay; // 1970
constexpr int64_t kEnd = 3652059 * kTicksPerDay;      // the year 10000
constexpr const char* kMonths[] = {"January", "February", "March",     "April",   "May",      "June",
                                   "July",    "August",   "September", "October", "November", "December"};

int64_t Saturated(__int128 ticks) { return int64_t(std::clamp<__int128>(ticks, INT64_MIN, INT64_MAX)); }

std::chrono::year_month_day CalendarDay(int64_t ticks)
{
    return std::chrono::sys_days(std::chrono::days(ticks / kTicksPerDay - kUnixStart / kTicksPerDay));
}

constexpr int kFarthestZoneMinutes = 26 * 60; // more than any zone on earth has, but a device can be set to it

// The offsets of the device's time zone, in whole minutes
int64_t OffsetAtUtc(int64_t unixSeconds)
{
    const time_t time = unixSeconds;
    tm parts{};
    // Cuts the offset to a whole minute but returns seconds: 3208 becomes 53 * 60 = 3180. The
    // texts have no place for an offset's seconds.
    return localtime_r(&time, &parts) ? parts.tm_gmtoff / 60 * 60 : 0;
}
// Lets mktime turn the clock's fields into UTC and compares that with the same fields counted as
// if they were UTC. For 12:00 in a zone at +02:00, mktime gives 10:00 and the difference is 7200
// seconds.
int64_t OffsetAtLocal(const DateTime& time)
{
    tm parts{};
    parts.tm_year = time.year() - 1900;
    parts.tm_mon = time.month() - 1;
    parts.tm_mday = time.day();
    parts.tm_hour = time.hour();
    parts.tm_min = time.minute();
    parts.tm_sec = time.second();
    // A negative value makes mktime work out whether summer time applies.
    parts.tm_isdst = -1;
    const time_t utc = mktime(&parts);
    return (time.unixSeconds() - utc) / 60 * 60;
}

std::string Digits(int64_t number, int count)
{
    std::string text = std::to_string(number);
    if (text.size() < size_t(count)) text.insert(0, size_t(count) - text.size(), '0');
    return text;
}

// The sign is written apart from the hours because -30 / 60 is 0, which would lose it: -30 gives
// "-00:30".
std::string OffsetText(int64_t minutes)
{
    return (minutes < 0 ? "-" : "+") + Digits(std::abs(minutes) / 60, 2) + ":" + Digits(std::abs(minutes) % 60, 2);
}

std::string ClockText(const DateTime& time)
{
    std::string text = time.GetText("yyyy-MM-ddTHH:mm:ss");
    // Padding to seven digits keeps the place value, then the zeros at the end go: 5000000 ticks
    // give ".5000000" and then ".5".
    if (const int64_t fraction = time.ticks() % kTicksPerSecond) {
        text += "." + Digits(fraction, 7);
        text.resize(text.find_last_not_of('0') + 1);
    }
    return text;
}

/// Reads a text from its start. After a mismatch everything else fails too.
class Scanner {
public:
    explicit Scanner(std::string_view text) : rest_(text) {}

    bool failed() const { return failed_; }
    bool atEnd() const { return rest_.empty(); }
    bool Skip(char c)
    {
        if (rest_.empty() || rest_[0] != c) return false;
        rest_.remove_prefix(1);
        return true;
    }
    void Need(char c) { failed_ |= !Skip(c); }
    int Number(size_t count)
    {
        int number = 0;
        for (size_t i = 0; i < count; ++i) number = number * 10 + Digit();
        return number;
    }
    // Needs at least one digit and takes no more once the number has reached INT32_MAX, so it
    // can't overflow. Digits left over then fail in the caller, which needs a separator there.
    int64_t Number()
    {
        int64_t number = Digit();
        while (isDigit() && number < INT32_MAX) number = number * 10 + Digit();
        return number;
    }
    /// The fraction of a second, in ticks.
    int64_t Fraction()
    {
        int64_t ticks = 0;
        int64_t unit = kTicksPerSecond / 10;
        // The first digit is worth 1000000 ticks, so "25" gives 2000000 + 500000. After seven
        // digits the unit is 0, and further digits are read but add nothing.
        do {
            ticks += Digit() * unit;
            unit /= 10;
        } while (isDigit());
        return ticks;
    }

private:
    bool isDigit() const { return !failed_ && !rest_.empty() && rest_[0] >= '0' && rest_[0] <= '9'; }
    int Digit()
    {
        if ((failed_ |= !isDigit())) return 0;
        const int digit = rest_[0] - '0';
        rest_.remove_prefix(1);
        return digit;
    }

    std::string_view rest_;
    bool failed_ = false;
};

bool Exists(int year, int month, int day)
{
    using namespace std::chrono;
    return year >= 1 && year <= 9999 &&
           year_month_day(std::chrono::year(year), std::chrono::month(unsigned(month)), std::chrono::day(unsigned(day)))
               .ok();
}

struct Parsed {
    DateTime clock;
    std::optional<int> offsetMinutes;
};

std::optional<Parsed> ParseClock(std::string_view text)
{
    Scanner scan(text);
    const int year = scan.Number(4);
    scan.Need('-');
    const int month = scan.Number(2);
    scan.Need('-');
    const int day = scan.Number(2);
    int hour = 0, minute = 0, second = 0;
    int64_t fraction = 0;
    Parsed parsed;
    if (scan.Skip('T') || scan.Skip(' ')) {
        hour = scan.Number(2);
        scan.Need(':');
        minute = scan.Number(2);
        if (scan.Skip(':')) second = scan.Number(2);
        if (scan.Skip('.')) fraction = scan.Fraction();
        if (scan.Skip('Z')) {
            parsed.offsetMinutes = 0;
        } else if (!scan.atEnd()) {
            // Anything but "-" must be "+" here, and the colon may be missing: "-0530" gives -1 *
            // (5 * 60 + 30) = -330 minutes.
            const int sign = scan.Skip('-') ? -1 : 1;
            if (sign > 0) scan.Need('+');
            const int hours = scan.Number(2);
            scan.Skip(':');
            parsed.offsetMinutes = sign * (hours * 60 + scan.Number(2));
        }
    }
    // Everything is checked before the DateTime is built, because its constructor throws where a
    // parser returns nothing.
    if (scan.failed() || !scan.atEnd() || !Exists(year, month, day) || hour > 23 || minute > 59 || second > 59 ||
        std::abs(parsed.offsetMinutes.value_or(0)) > kFarthestZoneMinutes)
        return {};
    parsed.clock = DateTime(year, month, day, hour, minute, second) + TimeSpan::Ticks(fraction);
    return parsed;
}

/// A value that is written as a text. In saved data, an empty text stands for the default.
template <class T>
void DescribeText(Fields& fields, T& value, const char* example)
{
    std::string text;
    if (!fields.isReading()) text = value.text();
    fields.Value(text);
    if (!fields.isReading()) return;
    if (text.empty() && !fields.isStrict()) {
        value = {};
        return;
    }
    const std::optional<T> parsed = T::Parse(text);
    // Fail must not return, because the next step uses the parsed value unconditionally.
    if (!parsed) fields.Fail("expected a text like \"" + std::string(example) + "\"");
    value = *parsed;
}

} // namespace

TimeSpan TimeSpan::Seconds(double count) { return Ticks(ToInteger<int64_t>(std::round(count * kTicksPerSecond))); }

// The 128-bit sum can't overflow before it is clamped. Negating a span uses the subtraction below,
// so the smallest span becomes the largest one.
TimeSpan operator+(TimeSpan a, TimeSpan b) { return TimeSpan::Ticks(Saturated(__int128(a.ticks_) + b.ticks_)); }
TimeSpan operator-(TimeSpan a, TimeSpan b) { return TimeSpan::Ticks(Saturated(__int128(a.ticks_) - b.ticks_)); }

// The parts of a negative span are negative or 0, so the sign is written once and dropped from the
// parts: -36 hours are -1 day and -12 hours, which gives "-1.12:00:00". A fraction keeps its seven
// digits here, unlike in ClockText.
std::string TimeSpan::text() const
{
    std::string text = ticks_ < 0 ? "-" : "";
    if (days() != 0) text += std::to_string(std::abs(days())) + ".";
    text += Digits(std::abs(hours()), 2) + ":" + Digits(std::abs(minutes()), 2) + ":" + Digits(std::abs(seconds()), 2);
    if (const int64_t fraction = std::abs(ticks_ % kTicksPerSecond)) text += "." + Digits(fraction, 7);
    return text;
}

std::optional<TimeSpan> TimeSpan::Parse(std::string_view text)
{
    Scanner scan(text);
    const bool negative = scan.Skip('-');
    int64_t days = 0;
    // The first number means hours unless a point follows; then it was the days. "1.12:30:00"
    // gives ((1 * 24 + 12) * 60 + 30) * 60 = 131400 seconds.
    int64_t hours = scan.Number();
    if (scan.Skip('.')) {
        days = hours;
        hours = scan.Number(2);
    }
    scan.Need(':');
    const int minutes = scan.Number(2);
    int seconds = 0;
    int64_t fraction = 0;
    if (scan.Skip(':')) seconds = scan.Number(2);
    if (scan.Skip('.')) fraction = scan.Fraction();
    if (scan.failed() || !scan.atEnd() || hours > 23 || minutes > 59 || seconds > 59) return {};
    // For billions of days the seconds fit 64 bits but the ticks don't. The sign is applied before
    // clamping because the smallest span has no positive counterpart in 64 bits.
    const __int128 ticks = __int128(((days * 24 + hours) * 60 + minutes) * 60 + seconds) * kTicksPerSecond + fraction;
    return Ticks(Saturated(negative ? -ticks : ticks));
}

DateTime::DateTime(int year, int month, int day, int hour, int minute, int second, Kind kind) : kind_(kind)
{
    if (!Exists(year, month, day) || uint32_t(hour) > 23 || uint32_t(minute) > 59 || uint32_t(second) > 59)
        throw ArgumentOutOfRangeError("no such day or time");
    using namespace std::chrono;
    const sys_days date =
        std::chrono::year(year) / std::chrono::month(unsigned(month)) / std::chrono::day(unsigned(day));
    // Days before 1970 are negative: 1 January of the year 1 is day -719162, which cancels
    // kUnixStart and leaves 0 ticks.
    ticks_ = kUnixStart + date.time_since_epoch().count() * kTicksPerDay +
             ((hour * 60 + minute) * 60 + second) * kTicksPerSecond;
}

// The clamp keeps ticks from 0 to the last one of 9999. CalendarDay and the divisions below rely
// on them not being negative.
DateTime DateTime::Ticks(int64_t ticks, Kind kind)
{
    DateTime time;
    time.ticks_ = std::clamp<int64_t>(ticks, 0, kEnd - 1);
    time.kind_ = kind;
    return time;
}

DateTime DateTime::UnixSeconds(int64_t seconds)
{
    return Ticks(Saturated(__int128(seconds) * kTicksPerSecond + kUnixStart), Kind::Utc);
}

// Rounds down even before 1970, since the division works on ticks from the year 1: half a second
// before 1970 gives -1.
int64_t DateTime::unixSeconds() const { return ticks_ / kTicksPerSecond - kUnixStart / kTicksPerSecond; }

int DateTime::year() const { return int(CalendarDay(ticks_).year()); }
int DateTime::month() const { return int(unsigned(CalendarDay(ticks_).month())); }
int DateTime::day() const { return int(unsigned(CalendarDay(ticks_).day())); }
// Day 0 was a Monday, hence the 1: day 719162 gives 719163 % 7 = 4, the Thursday on which 1970
// began.
int DateTime::dayOfWeek() const { return int((ticks_ / kTicksPerDay + 1) % 7); }
DateTime DateTime::date() const { return Ticks(ticks_ - ticks_ % kTicksPerDay, kind_); }
TimeSpan DateTime::timeOfDay() const { return TimeSpan::Ticks(ticks_ % kTicksPerDay); }

DateTime DateTime::toLocal() const
{
    if (kind_ == Kind::Local) return *this;
    return Ticks(ticks_ + OffsetAtUtc(unixSeconds()) * kTicksPerSecond, Kind::Local);
}
DateTime DateTime::toUtc() const
{
    if (kind_ == Kind::Utc) return *this;
    return Ticks(ticks_ - OffsetAtLocal(*this) * kTicksPerSecond, Kind::Utc);
}

DateTime operator+(const DateTime& time, TimeSpan span)
{
    return DateTime::Ticks(Saturated(__int128(time.ticks_) + span.ticks()), time.kind_);
}
DateTime operator-(const DateTime& time, TimeSpan span)
{
    return DateTime::Ticks(Saturated(__int128(time.ticks_) - span.ticks()), time.kind_);
}

std::string DateTime::text() const
{
    std::string text = ClockText(*this);
    // Tick 0 gets no suffix whatever its kind, so that reading it back gives tick 0 again, not one
    // shifted by an offset.
    if (ticks_ == 0 || kind_ == Kind::None) return text;
    return text + (kind_ == Kind::Utc ? "Z" : OffsetText(OffsetAtLocal(*this) / 60));
}

std::optional<DateTime> DateTime::Parse(std::string_view text)
{
    const std::optional<Parsed> parsed = ParseClock(text);
    if (!parsed) return {};
    if (!parsed->offsetMinutes) return parsed->clock;
    const DateTime utc = DateTimeOffset(parsed->clock, *parsed->offsetMinutes).utc();
    // "Z" and "+00:00" both give the offset 0, so only the text tells whether the result stays in
    // UTC. A clock of 10:15:30+02:00 is 08:15:30 in UTC before it becomes local.
    return text.ends_with('Z') ? utc : utc.toLocal();
}

std::string DateTime::GetText(std::string_view pattern) const
{
    const auto part = [&](std::string_view name) -> std::string {
        if (name == "yyyy") return Digits(year(), 4);
        if (name == "yy") return Digits(year() % 100, 2);
        if (name == "MMMM") return kMonths[month() - 1];
        if (name == "MM") return Digits(month(), 2);
        if (name == "dd") return Digits(day(), 2);
        if (name == "d") return Digits(day(), 1);
        if (name == "HH") return Digits(hour(), 2);
        if (name == "mm") return Digits(minute(), 2);
        if (name == "ss") return Digits(second(), 2);
        return std::string(name);
    };
    std::string text;
    while (!pattern.empty()) {
        // Takes one run of a repeated character at a time: "dd.MM" gives "dd", "." and "MM". For
        // the last run npos is cut to the length left.
        const size_t size = std::min(pattern.find_first_not_of(pattern[0]), pattern.size());
        text += part(pattern.substr(0, size));
        pattern.remove_prefix(size);
    }
    return text;
}

std::optional<DateTime> DateTime::ParseDay(std::string_view text, Calendar calendar)
{
    Scanner scan(text);
    int year = scan.Number(2);
    const int month = scan.Number(2);
    const int day = scan.Number(2);
    if (scan.failed() || !scan.atEnd() || calendar == Calendar::Other) return {};
    // In two digits, adding 57 equals subtracting 43 but can't go negative: 2024 is 2567 there,
    // and (67 + 57) % 100 = 24.
    if (calendar == Calendar::ThaiBuddhist) year = (year + 57) % 100; // this calendar is 543 years ahead
    if (!Exists(2000 + year, month, day)) return {};
    return DateTime(2000 + year, month, day);
}

DateTimeOffset::DateTimeOffset(const DateTime& clock, int offsetMinutes)
    : clock_(clock.WithKind(DateTime::Kind::None)),
      offsetMinutes_(offsetMinutes)
{}

DateTimeOffset::DateTimeOffset(const DateTime& time) : clock_(time.WithKind(DateTime::Kind::None))
{
    // UTC and tick 0 keep the offset 0; looking one up would move tick 0 away from "never".
    if (time.kind() != DateTime::Kind::Utc && time.ticks() != 0) offsetMinutes_ = int(OffsetAtLocal(time) / 60);
}

DateTime DateTimeOffset::utc() const
{
    return DateTime::Ticks(clock_.ticks() - offsetMinutes_ * 60 * kTicksPerSecond, DateTime::Kind::Utc);
}

std::string DateTimeOffset::text() const { return ClockText(clock_) + OffsetText(offsetMinutes_); }

std::optional<DateTimeOffset> DateTimeOffset::Parse(std::string_view text)
{
    const std::optional<Parsed> parsed = ParseClock(text);
    if (!parsed) return {};
    if (!parsed->offsetMinutes) return DateTimeOffset(parsed->clock);
    return DateTimeOffset(parsed->clock, *parsed->offsetMinutes);
}

void SetTimeZone(const std::string& name)
{
    setenv("TZ", name.c_str(), 1);
    // localtime_r needn't look at TZ again by itself, so tzset makes the C library take up the new
    // zone.
    tzset();
}

void DescribeValue(Fields& fields, TimeSpan& value) { DescribeText(fields, value, "1.12:30:00"); }
void DescribeValue(Fields& fields, DateTime& value) { DescribeText(fields, value, "2024-05-02T10:15:30Z"); }
void DescribeValue(Fields& fields, DateTimeOffset& value) { DescribeText(fields, value, "2024-05-02T10:15:30+02:00"); }

} // namespace host
