// The count of a timed item is its end, in seconds since 1970. Those do not fit into 32 bits from January 2038 on, so
// after December 2035 the count goes on in minutes. A later end always has a higher count.
#pragma once
#include <algorithm>
#include <cstdint>

namespace game::records {

constexpr int64_t LAST_COUNT_IN_SECONDS = INT32_MAX - (1 << 26);  // The minutes above it last until 2163.

constexpr int64_t EndOfTimedItem(int64_t count) {  // Returns seconds since 1970.
    return std::min(count, LAST_COUNT_IN_SECONDS) + std::max<int64_t>(count - LAST_COUNT_IN_SECONDS, 0) * 60;
}

constexpr int CountOfTimedItem(int64_t end) {
    int64_t minutes = (std::max<int64_t>(end - LAST_COUNT_IN_SECONDS, 0) + 59) / 60;
    return static_cast<int>(std::clamp<int64_t>(std::min(end, LAST_COUNT_IN_SECONDS) + minutes, 0, INT32_MAX));
}

}  // namespace game::records
