/*
 * Keeps the list sorted from slowest to fastest as frames arrive, so that printing it needs no
 * sorting.
 */
#include "driver/SlowFrames.h"

#include <fmt/format.h>

namespace game::driver {

void SlowFrames::Add(SlowFrame frame, std::string run) {
    auto milliseconds = [](auto& entry) { return entry.first.milliseconds; };
    auto place = std::ranges::lower_bound(m_frames, frame.milliseconds, std::greater(), milliseconds);
    m_frames.emplace(place, std::move(frame), std::move(run));
    // A frame faster than ten kept ones was inserted last and leaves again here.
    if (m_frames.size() > MOST) m_frames.pop_back();
}

std::string SlowFrames::Text() const {
    std::string text = "The slowest frames:\n";
    for (auto& [frame, run] : m_frames) text += fmt::format("{} ({})\n", frame.Text(), run);
    return text;
}

}  // namespace game::driver
