// Versions of the game as texts: "2.10.1".
#pragma once
#include <string_view>

namespace game::data {

class VersionHelper {
public:
    // 1: the first is higher, -1: the second. Only the parts that both have count: "1.2" equals "1.2.1".
    static int CompareVersionString(std::string_view v1, std::string_view v2);
};

}  // namespace game::data
