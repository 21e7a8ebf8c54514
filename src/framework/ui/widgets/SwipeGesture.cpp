#include "framework/ui/widgets/SwipeGesture.h"

#include "engine/core/Game.h"
#include "engine/ui/Pointer.h"

namespace game::ui {

void SwipeGesture::Begin() {
    m_swipeFrame = -1;
    m_direction = 0;
}

bool SwipeGesture::Update(const Pointer& pointer) {
    Vec2 way = pointer.position - pointer.pressPosition;
    if (std::abs(way.x) <= std::abs(way.y) || std::abs(way.x) < m_thresholdScreenFraction * Screen::Size().x)
        return false;
    m_direction = way.x < 0 ? -1 : 1;
    m_swipeFrame = Time::Frame();
    return true;
}

bool SwipeGesture::IsSwiping() const { return m_swipeFrame >= 0 && Time::Frame() - m_swipeFrame < 2; }

}  // namespace game::ui
