// Brings an item of a scroll view into its middle, as near as the ends of the content allow.
//   ScrollViewExt::FocusOnItem(m_rows, ownRow);   co_await ScrollViewExt::FocusOnItemRoutine(m_rows, nextRow, 2);
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/core/Routine.h"

namespace game::runtime {

class ScrollViewExt {
public:
    // The normalised position that shows a point, measured from the content's lower left corner, in the middle.
    static Vec2 CalculateFocusedScrollPosition(const Ref<ScrollView>& scrollView, Vec2 focusPoint);
    static Vec2 CalculateFocusedScrollPosition(const Ref<ScrollView>& scrollView, const Ref<Entity>& item);

    static void FocusOnItem(const Ref<ScrollView>& scrollView, const Ref<Entity>& item);
    // Slow at both ends; takes 1 / speed real seconds.
    static Routine FocusOnItemRoutine(Ref<ScrollView> scrollView, Ref<Entity> item, float speed);
    static Routine LerpToScrollPositionRoutine(Ref<ScrollView> scrollView, Vec2 target, float speed);
};

}  // namespace game::runtime
