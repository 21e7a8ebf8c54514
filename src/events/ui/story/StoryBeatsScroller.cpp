/*
 * Lays the story's pictures out side by side and turns them on a timer until the player takes
 * over. The base scroller does the moving; this code keeps the page positions, the indicator model
 * and the timer in step with it. One cancel source, m_autoScrolling, stands for the running timer:
 * stopping replaces it, and starting stops first, so two timers do not run side by side. A scroll
 * by hand stops or restarts the timer and then tells the listeners.
 */
#include "events/ui/story/StoryBeatsScroller.h"

#include "engine/core/Game.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/controls/ScrollingIndicatorControl.h"

namespace game::events {

using contracts::HapticsSignals;

void StoryBeatsScroller::Describe(Fields& f) {
    BaseScroller::Describe(f);
    STORED(m_autoScrollingMs, m_scrollingIndicatorControl);
}

void StoryBeatsScroller::OnDestroyed() {
    m_autoScrolling.Cancel();
    BaseScroller::OnDestroyed();
}

// --- The pages are as wide as the screen, which may change.

void StoryBeatsScroller::FitScreens() {
    m_screenWidth = OwnerPtr()->Rect().Size().x;
    // With a width of 1080 the pages lie at 0, 1080 and 2160.
    for (int i = 0; i < ScreenCount(); ++i) GetChild(i)->SetLocalPosition({static_cast<float>(i) * m_screenWidth, 0});
}

void StoryBeatsScroller::OnResized() {
    // A change of height alone does not move the pages, so a running scroll is not disturbed.
    if (OwnerPtr()->Rect().Size().x == m_screenWidth) return;
    FitScreens();
    // A running scroll aims at a position from the old width, so it is stopped and the current
    // page is set anew. The base version is called because the page stays the same and its
    // indicator need not start again.
    StopAllRoutines();
    BaseScroller::ScrollImmediateTo(CurrentScreenIndex());
}

void StoryBeatsScroller::AddScreens(const std::vector<Ref<Entity>>& screens, bool keepWorldPosition) {
    BaseScroller::AddScreens(screens, keepWorldPosition);
    FitScreens();
    m_scrollingIndicatorModel = New<ui::ScrollingIndicatorModel>(
        static_cast<int>(screens.size()), static_cast<float>(m_autoScrollingMs), /*currentIndicatorIndex=*/0);
    if (m_scrollingIndicatorControl) m_scrollingIndicatorControl->SetModel(m_scrollingIndicatorModel);
}

// --- Scrolling

void StoryBeatsScroller::ScrollImmediateTo(int index) {
    StopAllRoutines();
    BaseScroller::ScrollImmediateTo(index);
    // The index is read back after the scroll, so the indicator follows the page that the base
    // scroller really settled on.
    OnScrollStarted(CurrentScreenIndex());
}

void StoryBeatsScroller::ScrollToLastImmediate() {
    if (!m_scrollingIndicatorModel || m_scrollingIndicatorModel->IndicatorCount < 1) return;
    StopAutoScrolling();
    ScrollImmediateTo(m_scrollingIndicatorModel->IndicatorCount - 1);
}

void StoryBeatsScroller::OnScrollStarted(int index) {
    if (m_scrollingIndicatorModel) m_scrollingIndicatorModel->ScrollToIndicator(index);
}

Routine StoryBeatsScroller::ScrollToIndex(int index) {
    if (m_scrollingIndicatorModel) {
        int count = m_scrollingIndicatorModel->IndicatorCount;
        if (count > 1) Signals::Send(HapticsSignals::HapticEffect{records::HapticEffect::Light});
        // With 3 pictures this is raised for index 2. It comes before the movement, so listeners
        // cannot rely on the current screen index yet.
        if (index == count - 1) m_onLastScreenReached();
    }
    co_await BaseScroller::ScrollToIndex(index);
}

Task<> StoryBeatsScroller::StartAutoScrollingAsync() {
    if (m_scrollingIndicatorModel && m_scrollingIndicatorModel->IndicatorCount < 2) co_return;
    // The token must be taken after this call, because stopping cancels the old source and puts a
    // new one in place.
    StopAutoScrolling();
    CancelToken stopped = m_autoScrolling.Token();
    for (;;) {
        // The default of 2000 milliseconds gives 2 seconds. The loop has no exit of its own and
        // relies on the delay to end it when the token is cancelled.
        co_await Delay(static_cast<float>(m_autoScrollingMs) / 1000, stopped);
        ScrollToNext();
    }
}

// The new source is in place before the old one is cancelled, so code that wakes up through the
// cancellation already finds a fresh one.
void StoryBeatsScroller::StopAutoScrolling() { std::exchange(m_autoScrolling, {}).Cancel(); }

// --- The player's own scrolls

void StoryBeatsScroller::OnDragBegin(Pointer& pointer) {
    StopAutoScrolling();  // A picture must not turn under the finger.
    BaseScroller::OnDragBegin(pointer);
}

void StoryBeatsScroller::OnDragEnd(Pointer& pointer) {
    BaseScroller::OnDragEnd(pointer);
    OnScrolledByHand();
}

void StoryBeatsScroller::OnScrollButtonClicked(bool isLeft) {
    BaseScroller::OnScrollButtonClicked(isLeft);
    OnScrolledByHand();
}

void StoryBeatsScroller::OnScrolledByHand() {
    // The timer starts again before the listeners are called, so a listener that stops the
    // scrolling has the last word.
    StartAutoScrollingAsync().Forget();
    m_onManualScroll();
}

COMPONENT(StoryBeatsScroller);

}  // namespace game::events
