// SlowFrames gathers the slowest frames of several runs, and names the ten slowest with the run of each.
#pragma once
#include <string>
#include <utility>
#include <vector>

#include "driver/Driver.h"

namespace game::driver {

class SlowFrames {
public:
    void Add(SlowFrame frame, std::string run);
    std::string Text() const;

private:
    static constexpr std::size_t MOST = 10;

    std::vector<std::pair<SlowFrame, std::string>> m_frames;  // The slowest is the first.
};

}  // namespace game::driver
