// The base of event bars that show a row of equally sized cells in a scroll view and bring one of them into view.
// A bar derives from ScrollableBarControlBase<Model>, fills LevelGroups in OnModelUpdate and then scrolls to a cell.
#pragma once
#include "engine/Forward.h"
#include "framework/ui/controls/ControlBase.h"

namespace game::shell {
class ScrollerBarDragHandler;
}

namespace game::events {

ENUM(ScrollDirection, Horizontal, Vertical)

class ScrollableBarControl : public ui::ControlBase {
public:
    std::vector<Ref<Entity>> LevelGroups;  // The cells in display order. Only the first one is measured.
    int TestScrollIndex = 0;

    void Describe(Fields& f) override;  // It includes the operation TestScroll.
    void OnDestroyed() override;

    // Returns null without a scroll view. A bar that can be dragged calls SpringBackAfterDrags when it awakes.
    const Ref<shell::ScrollerBarDragHandler>& ScrollerBarDragHandler();
    void SpringBackAfterDrags();

    void ScrollToLevelGroup(int index, Action<> onComplete = {});
    // A duration of 0 or less means one second. A later scroll drops the callback of an earlier one.
    void ScrollToLevelGroupSmooth(int index, Action<> onComplete, float duration);
    void ScrollToTargetImmediate(const Ref<Entity>& target);
    void ScrollToTargetSmooth(const Ref<Entity>& target, float duration);
    bool IsElementVisible(const Ref<Entity>& element) const;

    float CalculateNormalizedPosition(int index) const;
    float CalculateNormalizedPosition(int targetIndex, float elementSize, float viewportSize, float layoutGroupSize,
                                      float additionalOffset, float paddingTotal) const;

    void TestScrollToIndex() { ScrollToLevelGroup(TestScrollIndex); }

protected:
    Ref<ScrollView> m_scrollRect;
    Ref<Entity> m_viewport;
    int m_additionalElementsWidth = 0;  // The length in front of the cells.
    int m_spacing = 0, m_padding = 0;   // The padding is that of both ends together.
    ScrollDirection m_scrollDirection = ScrollDirection::Horizontal;
    int m_scrollGroupAdjustment = 0;  // It is added to every requested index.
    bool m_reverseIndexing = false;

private:
    float Along(Vec2 size) const { return m_scrollDirection == ScrollDirection::Horizontal ? size.x : size.y; }

    Vec2 ScrollPositionOf(int index) const;
    Vec2 ContentPositionFor(const Ref<Entity>& target) const;
    void KillScroll();

    Ref<shell::ScrollerBarDragHandler> m_scrollerBarDragHandler;
    Ref<Tween> m_sequence;
};

template <class T>
class ScrollableBarControlBase : public ui::WithModel<ScrollableBarControl, T>, public ui::IModelControlBase<T> {
public:
    void SetModel(const Ref<T>& model) override { ui::WithModel<ScrollableBarControl, T>::SetModel(model); }

    Ref<Entity> SceneObject() const override { return this->Owner(); }
};

}  // namespace game::events
