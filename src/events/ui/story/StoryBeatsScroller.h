// StoryBeatsScroller: the pictures of a story side by side. They turn by themselves, and a bar for each shows the time.
#pragma once
#include "engine/ui/Layout.h"
#include "framework/ui/scrolling/BaseScroller.h"

namespace game::ui {
class ScrollingIndicatorControl;
class ScrollingIndicatorModel;
}  // namespace game::ui

namespace game::events {

class StoryBeatsScroller : public ui::BaseScroller, public IResized {
public:
    void Describe(Fields& f) override;
    void OnDestroyed() override;
    void OnResized() override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;
    void OnScrollButtonClicked(bool isLeft) override;

    void AddScreens(const std::vector<Ref<Entity>>& screens, bool keepWorldPosition = false) override;
    void ScrollImmediateTo(int index) override;
    void ScrollToLastImmediate();  // Does nothing without screens.

    Task<> StartAutoScrollingAsync();
    void StopAutoScrolling();

    // Raised after a swipe or a tap of the player. From then on the pictures turn by themselves again.
    Actions<>& OnManualScroll() { return m_onManualScroll; }

    Actions<>& OnLastScreenReached() { return m_onLastScreenReached; }  // Raised when the scroll to it starts.

protected:
    Routine ScrollToIndex(int index) override;
    void OnScrollStarted(int index) override;

private:
    void FitScreens();
    void OnScrolledByHand();

    int m_autoScrollingMs = 2000;  // How long each picture is shown.
    Ref<ui::ScrollingIndicatorControl> m_scrollingIndicatorControl;
    Ref<ui::ScrollingIndicatorModel> m_scrollingIndicatorModel;
    CancelSource m_autoScrolling;
    Actions<> m_onManualScroll, m_onLastScreenReached;
};

}  // namespace game::events
