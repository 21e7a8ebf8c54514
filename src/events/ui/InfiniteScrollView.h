// InfiniteScrollViewBase: a carousel of any number of items that needs five controls at most. One item is in the
// middle; each swipe moves on by one. From three items on it goes round without end. A subclass makes the controls:
//   m_allItems = ...;   m_currentGlobalIndex = ...;   UpdateSlidingWindow();   SetupBuffer(); AnimateScroll(direction);
#pragma once
#include "foundation/records/enums/ScreenEnums.h"
#include "framework/data/ListExt.h"
#include "framework/ui/controls/ControlBase.h"
#include "shared/services/CircularBuffer.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::events {

using records::HorizontalScrollDirection;  // Left brings the next item, and Right the previous one.

class ScrollViewAnimator : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;
    // Moves the elements by one step. The one at shiftTo becomes the main item instead of the one at shiftFrom.
    Task<> AnimateShiftAsync(std::vector<Ref<Entity>> elements, int shiftFrom, int shiftTo);

    void ResetToDefaultScale(const Ref<Entity>& target) { target->SetLocalScale(m_defaultScale); }

private:
    float m_shiftAnimationDuration = 0.4f, m_orbIncreaseAnimationDuration = 0.4f;  // In seconds.
    Vec2 m_mainItemTargetScale{1, 1}, m_defaultScale{1, 1};
};

template <class TViewModel, class TData, class TControl>
class InfiniteScrollViewBase : public ui::ModelControlBase<TViewModel> {
public:
    void Describe(Fields& f) override {
        f("m_controlPositions", m_controlPositions)("m_controlContainer", m_controlContainer);
        f("m_scrollViewAnimator", m_scrollViewAnimator);
    }

protected:
    virtual int MaxVisibleItems() const { return 3; }

    virtual int MaxBufferSize() const { return 5; }

    virtual void ReleaseControl(const Ref<TControl>& control) = 0;
    virtual Ref<TControl> CreateAndBindControl(const TData& data, int index, bool& isActive) = 0;
    virtual void SetControlActiveState(const Ref<TControl>& control, bool isActive) = 0;
    virtual void UpdateControlData(const Ref<TControl>& control, const TData& data) = 0;

    virtual int GetPositionIndex(int indexInBuffer) const {
        return IsInfiniteMode() ? indexInBuffer % MaxBufferSize() : indexInBuffer - m_currentGlobalIndex + CENTRE;
    }

    virtual void OnScrolled(HorizontalScrollDirection) {}

    int ItemCount() const { return static_cast<int>(m_allItems.size()); }

    bool IsInfiniteMode() const { return ItemCount() >= MaxVisibleItems(); }

    int CentreInBuffer() const { return IsInfiniteMode() ? CENTRE : m_currentGlobalIndex; }

    void UpdateSlidingWindow() {
        m_infiniteSlidingWindow =
            data::ListExt::GetInfiniteWindow(m_allItems, m_currentGlobalIndex, MaxBufferSize(), MaxVisibleItems());
    }

    void SetupBuffer() {
        ClearBuffer();
        for (int i = 0; i < static_cast<int>(m_infiniteSlidingWindow.size()); ++i) {
            bool isActive = false;
            auto control = CreateAndBindControl(m_infiniteSlidingWindow[static_cast<std::size_t>(i)], i, isActive);
            control->Owner()->SetParent(m_controlContainer, Keep::Local);
            Place(control, GetPositionIndex(i));
            m_controlsBuffer.PushBack(control);
        }
    }

    void ClearBuffer() {
        while (!m_controlsBuffer.IsEmpty()) ReleaseControl(m_controlsBuffer.PopFront());
    }

    static void UpdateCenterControlLayering(const std::vector<Ref<TControl>>& controls, int newCenter) {
        if (auto centre = data::ListExt::At(controls, newCenter)) centre->Owner()->SetLastSibling();
    }

    void AnimateScroll(HorizontalScrollDirection direction) {
        bool isLeft = direction == HorizontalScrollDirection::Left;
        auto controls = m_controlsBuffer.ToArray();
        int from = m_currentGlobalIndex, to = from + (isLeft ? 1 : -1);
        if (IsInfiniteMode()) {
            controls.erase(isLeft ? controls.begin() : controls.end() - 1);  // This one goes to the other end.
            from = isLeft ? 1 : 2;
            to = isLeft ? 2 : 1;
        } else if (to < 0 || to >= ItemCount()) {
            return;
        }
        auto at = [&](int index) { return controls[static_cast<std::size_t>(index)]; };
        SetControlActiveState(at(to), true);
        SetControlActiveState(at(from), false);
        std::vector<Ref<Entity>> elements;
        for (auto& control : controls) elements.push_back(control->Owner());
        m_scrollViewAnimator->AnimateShiftAsync(std::move(elements), from, to).Forget();
        UpdateCenterControlLayering(controls, to);
        OnScrolled(direction);
        m_currentGlobalIndex += isLeft ? 1 : -1;
        if (IsInfiniteMode()) MoveFarthestToOtherEnd(isLeft);
    }

    std::vector<Ref<Entity>> m_controlPositions;  // Five places, from the left to the right.
    Ref<Entity> m_controlContainer;
    Ref<ScrollViewAnimator> m_scrollViewAnimator;
    services::CircularBuffer<Ref<TControl>> m_controlsBuffer{5};  // The controls from the left to the right.
    std::vector<TData> m_allItems;
    int m_currentGlobalIndex = 0;  // With three items or more it counts on beyond their number.
    std::vector<TData> m_infiniteSlidingWindow;

private:
    static constexpr int CENTRE = 2;

    void Place(const Ref<TControl>& control, int position) {
        control->Owner()->SetLocalPosition(m_controlPositions[static_cast<std::size_t>(position)]->LocalPosition());
    }

    void MoveFarthestToOtherEnd(bool isLeft) {
        UpdateSlidingWindow();
        auto control = isLeft ? m_controlsBuffer.PopFront() : m_controlsBuffer.PopBack();
        isLeft ? m_controlsBuffer.PushBack(control) : m_controlsBuffer.PushFront(control);
        UpdateControlData(control, isLeft ? m_infiniteSlidingWindow.back() : m_infiniteSlidingWindow.front());
        Place(control, isLeft ? MaxBufferSize() - 1 : 0);
        m_scrollViewAnimator->ResetToDefaultScale(control->Owner());
    }
};

}  // namespace game::events
