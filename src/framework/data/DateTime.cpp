/*
 * Converts moments between ticks, counts since 1970, the device's zone and ISO 8601 text. Ticks
 * are the common form: parsing adds up the ticks of date and clock, and the writers divide them
 * again. Zone shifts and additions are held within the calendar, and counts are clamped before
 * they become ticks. Reading a text runs through one Scanner, which remembers a failure while the
 * readers go on, so that TryParse needs to ask only once, at the end.
 */
#include "framework/data/DateTime.h"

#include <fmt/format.h>

#include <charconv>
#include <chrono>
#include <ctime>

#include "engine/core/Game.h"

namespace game::data {
namespace {

using Kind = DateTime::Kind;
constexpr int64_t TICKS_A_SECOND = DateTime::TICKS_A_SECOND, TICKS_A_MINUTE = 60 * TICKS_A_SECOND,
                  TICKS_A_DAY = 24 * 60 * TICKS_A_MINUTE;
constexpr int64_t EPOCH = DateTimeUtils::EPOCH.ticks, END = 3'155'378'975'999'999'999;  // The end of 9999.

int64_t Within(int64_t ticks) { return std::clamp<int64_t>(ticks, 0, END); }

DateTime FromUnits(int64_t count, int64_t unit) {
    // The count is clamped before it is multiplied, so the product can't overflow or leave the
    // calendar. In seconds the limits are -62135596800 and 253402300799.
    int64_t most = (END - EPOCH) / unit, least = -EPOCH / unit;
    return {EPOCH + std::clamp(count, least, most) * unit, Kind::Utc};
}

int64_t ToUnits(DateTime time, int64_t unit) {
    // Doubling the rest compares it with half a unit without fractions. In seconds, 25,000,000
    // ticks are 2.5 and stay at 2, while 35,000,000 are 3.5 and become 4. The direction comes from
    // the sign of ticks, as whole is 0 for -0.7 and has no sign.
    int64_t ticks = time.ticks - EPOCH, whole = ticks / unit, rest = std::abs(ticks % unit) * 2;
    bool away = rest > unit || (rest == unit && whole % 2 != 0);
    return away ? whole + (ticks < 0 ? -1 : 1) : whole;
}

int64_t ZoneAt(int64_t utc) {  // Returns the device's distance from UTC at that moment, in ticks.
    auto seconds = static_cast<std::time_t>((utc - EPOCH) / TICKS_A_SECOND);
    std::tm parts{};
    // When the system can't tell the local time, the device counts as being on UTC.
    return localtime_r(&seconds, &parts) ? parts.tm_gmtoff * TICKS_A_SECOND : 0;
}

// Takes texts of a fixed shape apart, one piece after the other.
class Scanner {
public:
    explicit Scanner(std::string_view text) : m_rest(text) {}

    bool Take(char c) {
        if (!m_rest.starts_with(c)) return false;
        m_rest.remove_prefix(1);
        return true;
    }

    int Digits(std::size_t count, int least, int most) {  // Reads a part that must be there.
        int value = -1;
        if (m_rest.size() < count) return Fail();
        auto end = m_rest.data() + count;
        // The number must fill all count characters, so "1:" is no hour. The range check keeps
        // later sums small and catches values such as month 13.
        if (std::from_chars(m_rest.data(), end, value).ptr != end || value < least || value > most) return Fail();
        m_rest.remove_prefix(count);
        return value;
    }

    int64_t Fraction() {  // Returns ticks. Finer digits are cut off.
        int64_t ticks = 0, place = TICKS_A_SECOND / 10;
        // A point without a digit after it is a failure. Each digit is worth a tenth of the one
        // before: ".25" gives 2,000,000 + 500,000 ticks. After seven digits place is 0, so further
        // ones are read but add nothing.
        if (m_rest.empty() || !IsDigit(m_rest[0])) return Fail();
        for (; !m_rest.empty() && IsDigit(m_rest[0]); m_rest.remove_prefix(1), place /= 10)
            ticks += (m_rest[0] - '0') * place;
        return ticks;
    }

    // The 0 stands in for the missing value, so callers can go on reading without a check of their
    // own.
    int Fail() {
        m_failed = true;
        return 0;
    }

    bool Good() const { return !m_failed && m_rest.empty(); }

private:
    static bool IsDigit(char c) { return c >= '0' && c <= '9'; }

    std::string_view m_rest;
    bool m_failed = false;
};

int64_t ReadDate(Scanner& s) {
    int year = s.Digits(4, 1, 9999);
    if (!s.Take('-')) s.Fail();
    int month = s.Digits(2, 1, 12);
    if (!s.Take('-')) s.Fail();
    std::chrono::year_month_day date{std::chrono::year(year), std::chrono::month(static_cast<unsigned>(month)),
                                     std::chrono::day(static_cast<unsigned>(s.Digits(2, 1, 31)))};
    // Digits lets any day up to 31 pass; this catches those that the month lacks, such as
    // 2027-02-30, and also the zeros left by failed parts.
    if (!date.ok()) return s.Fail();
    return EPOCH + std::chrono::sys_days(date).time_since_epoch().count() * TICKS_A_DAY;
}

int64_t ReadClock(Scanner& s) {
    int64_t ticks = s.Digits(2, 0, 23) * 60 * TICKS_A_MINUTE;
    if (!s.Take(':')) s.Fail();
    ticks += s.Digits(2, 0, 59) * TICKS_A_MINUTE;
    if (s.Take(':')) ticks += s.Digits(2, 0, 59) * TICKS_A_SECOND;
    return s.Take('.') ? ticks + s.Fraction() : ticks;
}

}  // namespace

DateTime DateTime::UtcNow() {
    constexpr double TICKS = static_cast<double>(TICKS_A_SECOND);
    return {EPOCH + static_cast<int64_t>(Time::Utc() * TICKS), Kind::Utc};
}

DateTime DateTime::Now() { return UtcNow().ToLocal(); }

DateTime DateTime::ToLocal() const {
    if (kind == Kind::Local) return *this;
    return {Within(ticks + ZoneAt(ticks)), Kind::Local};
}

DateTime DateTime::ToUtc() const {
    if (kind == Kind::Utc) return *this;
    int64_t near = ticks - ZoneAt(ticks);  // It may be wrong for some hours when the clocks change.
    // The zone depends on the UTC moment, which is what is sought, so it is asked twice. Where the
    // clocks go from +1 to +2 at 01:00 UTC, local 01:30 first gets +2, which puts near at 23:30 of
    // the day before. There the zone is +1, and the result is the right 00:30.
    return {Within(ticks - ZoneAt(near)), Kind::Utc};
}

DateTime operator+(DateTime time, double seconds) {
    constexpr double MOST = static_cast<double>(END);
    // Clamping to the calendar's length either way keeps the cast and the sum within 64 bits,
    // however large seconds is.
    double ticks = std::nearbyint(seconds * static_cast<double>(TICKS_A_SECOND));
    return {Within(time.ticks + static_cast<int64_t>(std::clamp(ticks, -MOST, MOST))), time.kind};
}

std::string DateTime::Date() const {
    // Both sides are divided before the subtraction. Dividing the difference would round towards
    // zero and put the last moment of 1969 into 1970.
    std::chrono::year_month_day date{
        std::chrono::sys_days(std::chrono::days((ticks / TICKS_A_DAY - EPOCH / TICKS_A_DAY)))};
    return fmt::format("{:04}-{:02}-{:02}", static_cast<int>(date.year()), static_cast<unsigned>(date.month()),
                       static_cast<unsigned>(date.day()));
}

std::string DateTime::Text() const {
    int64_t clock = ticks % TICKS_A_DAY;
    auto text = fmt::format("{}T{:02}:{:02}:{:02}", Date(), clock / (60 * TICKS_A_MINUTE), clock / TICKS_A_MINUTE % 60,
                            clock / TICKS_A_SECOND % 60);
    // A fraction of 5,000,000 is written as ".5000000" and trimmed to ".5". As it isn't 0, the
    // trimming stops at a digit before it reaches the point.
    if (int64_t fraction = clock % TICKS_A_SECOND) {
        text += fmt::format(".{:07}", fraction);
        while (text.back() == '0') text.pop_back();
    }
    if (kind == Kind::Utc) return text + 'Z';
    if (kind == Kind::Unspecified) return text;
    // The zone is the distance between this clock and its UTC time, in minutes. The sign is
    // written apart from the digits: -210 becomes "-03:30".
    int64_t zone = (ticks - ToUtc().ticks) / TICKS_A_MINUTE;
    return text + fmt::format("{}{:02}:{:02}", zone < 0 ? '-' : '+', std::abs(zone) / 60, std::abs(zone) % 60);
}

bool DateTime::TryParse(std::string_view text, DateTime& result) {
    Scanner s(Trim(text));
    DateTime time{ReadDate(s)};
    if (s.Take('T') || s.Take(' ')) time.ticks += ReadClock(s);
    bool ahead = s.Take('+');
    if (s.Take('Z')) {
        time.kind = Kind::Utc;
    } else if (ahead || s.Take('-')) {
        // A zone ahead of UTC is subtracted: 08:00+02:00 is 06:00 UTC, which then becomes the
        // device's local time. With neither Z nor a zone, the kind stays Unspecified.
        int64_t zone = s.Digits(2, 0, 14) * 60 * TICKS_A_MINUTE;
        if (!s.Take(':')) s.Fail();
        zone += s.Digits(2, 0, 59) * TICKS_A_MINUTE;
        time = DateTime{Within(time.ticks + (ahead ? -zone : zone)), Kind::Utc}.ToLocal();
    }
    // Text left over counts as a failure too, and on failure result keeps its old value.
    if (s.Good()) result = time;
    return s.Good();
}

DateTime DateTimeUtils::FromMillisSinceEpoch(int64_t timeStamp) { return FromUnits(timeStamp, TICKS_A_SECOND / 1000); }

int64_t DateTimeUtils::ToMillisSinceEpoch(DateTime dateTime) { return ToUnits(dateTime, TICKS_A_SECOND / 1000); }

DateTime DateTimeUtils::FromSecondsSinceEpoch(int64_t timeStamp) { return FromUnits(timeStamp, TICKS_A_SECOND); }

int64_t DateTimeUtils::ToSecondsSinceEpoch(DateTime dateTime) { return ToUnits(dateTime, TICKS_A_SECOND); }

// The cast cuts the fraction off, whereas ToSecondsSinceEpoch rounds: 10.7 seconds give 10 here
// and 11 there.
int64_t DateTimeUtils::EpochTime() { return static_cast<int64_t>(Time::Utc()); }

}  // namespace game::data

namespace game {
// Reads and writes a DateTime field as its text. A j that tests false leaves the time as it was,
// and so does a text that can't be parsed, which is reported through Fail.
const FieldType FieldTypeOf<data::DateTime>::value = {
    [](Fields& f, const Json& j, void* p) {
        if (j && !data::DateTime::TryParse(j.AsText(), *static_cast<data::DateTime*>(p)))
            f.Fail("a time such as \"2027-01-15T08:00:00Z\"", j);
    },
    [](Fields&, Json& j, const void* p) { j = static_cast<const data::DateTime*>(p)->Text(); },
    &detail::Assign<data::DateTime>};
}  // namespace game
