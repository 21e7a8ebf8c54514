// DateTime: a moment of the calendar, from the year 1 to 9999.
//   if (clock->CurrentDateTime() - lastFailure >= 300) ...     // seconds
//   auto today = clock->CurrentDateTime().Date();              // "2027-01-15"
// Stored and sent as ISO 8601, "2027-01-15T08:00:00.5Z". Clocks are compared as they stand, whatever their zones.
#pragma once
#include <compare>

#include "engine/core/Fields.h"

namespace game::data {

struct DateTime {
    enum class Kind : uint8_t { Unspecified, Utc, Local };
    static constexpr int64_t TICKS_A_SECOND = 10'000'000;
    int64_t ticks = 0;  // They count from the start of the year 1, which means "never".
    Kind kind = Kind::Unspecified;

    static DateTime UtcNow();
    static DateTime Now();                                          // It is in the device's zone.
    static bool TryParse(std::string_view text, DateTime& result);  // ISO 8601; another zone's time becomes local
    std::string Text() const;
    std::string Date() const;
    DateTime ToUtc() const;    // A time of no kind counts as local.
    DateTime ToLocal() const;  // A time of no kind counts as UTC.

    friend DateTime operator+(DateTime time, double seconds);  // The result stays within the calendar.

    friend double operator-(DateTime a, DateTime b) {
        return static_cast<double>(a.ticks - b.ticks) / static_cast<double>(TICKS_A_SECOND);
    }

    friend constexpr bool operator==(DateTime a, DateTime b) { return a.ticks == b.ticks; }

    friend constexpr auto operator<=>(DateTime a, DateTime b) { return a.ticks <=> b.ticks; }
};

// Times as servers and stored files count them. Halves are rounded to the even number.
class DateTimeUtils {
public:
    static constexpr DateTime EPOCH{621'355'968'000'000'000, DateTime::Kind::Utc};  // The start of 1970.
    static DateTime FromMillisSinceEpoch(int64_t timeStamp);
    static int64_t ToMillisSinceEpoch(DateTime dateTime);
    static DateTime FromSecondsSinceEpoch(int64_t timeStamp);
    static int64_t ToSecondsSinceEpoch(DateTime dateTime);
    static int64_t EpochTime();  // Returns the whole seconds until now.
};

}  // namespace game::data

namespace game {
template <> struct FieldTypeOf<data::DateTime> {
    static const FieldType value;
};
}  // namespace game
