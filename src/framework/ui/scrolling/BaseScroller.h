// A carousel of screens that lie side by side. A swipe or an arrow turns the page. The kit has it as ui/kit/Carousel.
#pragma once
#include "engine/ui/Pointer.h"

namespace game::ui {

class BaseScroller : public Component, public IDrag, public IDragBegin, public IDragEnd {
public:
    void Describe(Fields& f) override;  // It also offers the operation OnScrollButtonClicked(isLeft).
    void OnDrag(Pointer& pointer) override;
    void OnDragBegin(Pointer& pointer) override;
    void OnDragEnd(Pointer& pointer) override;

    void OnDisabled() override { m_dragStarted = false; }

    virtual void ScrollImmediateTo(int index);
    virtual void Scroll(int index);
    void ScrollToNext();
    virtual void OnScrollButtonClicked(bool isLeft);

    virtual void AddScreen(const Ref<Entity>& screen, bool keepWorldPosition = false);
    virtual void AddScreens(const std::vector<Ref<Entity>>& screens, bool keepWorldPosition = false);
    virtual void RemoveChild(int index);
    Ref<Entity> GetChild(int index) const;

    void HideButtons();
    Routine ShowButtons();

    void EnableScrollLooping(bool enable) { m_canWrap = enable; }

    // The index changes when an animated scroll starts.
    int CurrentScreenIndex() const { return m_currentScreenIndex; }

    void SetCurrentScreenIndex(int index) { m_currentScreenIndex = index; }

protected:
    virtual Routine ScrollToIndex(int index);

    virtual void OnScrollStarted(int /*newIndex*/) {}

    virtual void OnScrollComplete(int /*newIndex*/) {}

    // Activates the screens between the two indices and one more on each side, and deactivates all others.
    virtual void SetScreensActive(int indexA, int indexB, bool isImmediate);

    // Returns the screen that a move to the index leads to, and shows the arrows that apply there.
    int HandleEdges(int index);
    int ScreenCount() const;
    float X() const;
    void MoveTo(float x);

    Ref<Entity> m_navigationTransform;  // Its children are the screens.
    Ref<Entity> m_scrollLeftButton, m_scrollRightButton;
    float m_transitionTime = 0.35f, m_transitionEasePower = 3;
    float m_screenWidth = 1080, m_swipeMinDistance = 100, m_yAnchorOffset = 0;
    bool m_canWrap = false, m_dragStarted = false;
    Vec2 m_dragStartPosition;

private:
    float XOf(int index) const { return -static_cast<float>(index) * m_screenWidth; }

    int m_currentScreenIndex = 0;
};

}  // namespace game::ui
