// Recognises a horizontal swipe in the drag events that its owner passes on.
#pragma once
#include <cstdint>

namespace game {
struct Pointer;
}

namespace game::ui {

class SwipeGesture {
public:
    static constexpr float DefaultThresholdScreenFraction = 0.08f;

    explicit SwipeGesture(float thresholdScreenFraction = DefaultThresholdScreenFraction)
        : m_thresholdScreenFraction(thresholdScreenFraction) {}

    void Begin();  // Call it when a drag starts.
    bool Update(const Pointer& pointer);

    // This is true in the frame of a swipe and in the next one.
    bool IsSwiping() const;

    // The result is -1 for a swipe to the left, 1 for one to the right, and 0 before the first.
    int Direction() const { return m_direction; }

private:
    float m_thresholdScreenFraction;
    int64_t m_swipeFrame = -1;
    int m_direction = 0;
};

}  // namespace game::ui
