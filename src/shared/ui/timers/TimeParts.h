// Splits a duration into the parts that a countdown shows.
#pragma once
#include <cstdint>

namespace game::ui {

struct TimeParts {
    // A negative duration counts as zero.
    explicit TimeParts(double totalSeconds) {
        auto whole = static_cast<int64_t>(totalSeconds > 0 ? totalSeconds : 0);
        days = static_cast<int>(whole / 86400);
        hours = static_cast<int>(whole / 3600 % 24);
        minutes = static_cast<int>(whole / 60 % 60);
        seconds = static_cast<int>(whole % 60);
    }

    int days, hours, minutes, seconds;
};

}  // namespace game::ui
