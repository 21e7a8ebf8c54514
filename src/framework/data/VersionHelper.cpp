/*
 * Compares dotted versions as numbers, part by part from the left, and the first difference
 * decides: "2.10" is above "2.9", since 10 > 9.
 */
#include "framework/data/VersionHelper.h"

#include "engine/core/Game.h"
#include "framework/data/StringUtils.h"

namespace game::data {

int VersionHelper::CompareVersionString(std::string_view v1, std::string_view v2) {
    auto parts1 = Split(v1, '.'), parts2 = Split(v2, '.');
    for (std::size_t i = 0; i < std::min(parts1.size(), parts2.size()); ++i) {
        // A part that does not parse counts as 0.
        int a = StringUtils::ParseInt(parts1[i]).value_or(0), b = StringUtils::ParseInt(parts2[i]).value_or(0);
        if (a != b) return a > b ? 1 : -1;
    }
    return 0;
}

}  // namespace game::data
