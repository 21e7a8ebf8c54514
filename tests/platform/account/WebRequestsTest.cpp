/*
 * Checks that the account's time formatter uses the month names of the locale, prints UTC and has
 * a text for a missing time.
 */
#include "platform/account/WebRequests.h"

#include "Support.h"

namespace game::account {
namespace {

TEST(AccountDates, MonthsAreNamedInTheLocaleAndTimesAreInUtc) {
    const struct {
        // Milliseconds since 1970: 1'700'000'000'000 is 22:13:20 UTC on November 14, 2023, while 0
        // gives "n/a" and no date.
        int64_t time;
        const char *locale, *text;
    } CASES[] = {{1'700'000'000'000, "en", "November 14, 2023 22:13:20"},
                 {1'703'456'000'000, "de", "Dezember 24, 2023 22:13:20"},
                 {1'703'456'000'000, "zh-Hans", "十二月 24, 2023 22:13:20"},
                 {0, "de", "n/a"}};

    for (auto [time, locale, text] : CASES) EXPECT_EQ(Util::TimeToString(time, "MMMM dd, yyyy HH:mm:ss", locale), text);
}

}  // namespace
}  // namespace game::account
