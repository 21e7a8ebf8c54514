/*
 * Formats numbers with fmt, whose plain format strings ignore the locale, so the decimal sign is
 * always a point.
 */
#include "shared/analytics/AnalyticsText.h"

#include <fmt/format.h>

namespace game::analytics {

std::string Text(float number) { return fmt::format("{}", number); }

std::string Text(double number, int decimals) { return fmt::format("{:.{}f}", number, decimals); }

// Keeps 19 characters, up to the seconds.
std::string Text(data::DateTime time) { return time.Text().substr(0, std::string_view("yyyy-MM-ddTHH:mm:ss").size()); }

}  // namespace game::analytics
