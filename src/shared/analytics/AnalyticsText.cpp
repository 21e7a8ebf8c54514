#include "shared/analytics/AnalyticsText.h"

#include <fmt/format.h>

namespace game::analytics {

std::string Text(float number) { return fmt::format("{}", number); }

std::string Text(double number, int decimals) { return fmt::format("{:.{}f}", number, decimals); }

}  // namespace game::analytics
