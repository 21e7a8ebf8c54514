/*
 * Brings a cell of a row, or any object inside the scroll view, into view, either at once or with
 * a tween. A cell index becomes a normalized position from 0 to 1 on the scroll axis, while an
 * object is reached by moving the content itself. Both smooth ways share m_sequence, so starting
 * one stops the other. LevelGroups has to be filled before scrolling to a cell.
 */
#include "events/ui/ScrollableBarControl.h"

#include "engine/tween/Tween.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"
#include "framework/data/StoredFields.h"
#include "meta/shell/widgets/ProgressBars.h"

namespace game::events {

void ScrollableBarControl::Describe(Fields& f) {
    STORED(m_scrollRect, m_viewport, m_additionalElementsWidth, m_spacing, m_scrollDirection, m_scrollGroupAdjustment,
           m_reverseIndexing, m_padding, TestScrollIndex);
    f.Operation("TestScroll", this, &ScrollableBarControl::TestScrollToIndex);
}

void ScrollableBarControl::OnDestroyed() {
    ControlBase::OnDestroyed();
    // The tween is bound to the view's object, not to this control, so it is stopped explicitly.
    KillScroll();
    // The field is read directly, because the getter would create a handler just to dispose of it.
    if (m_scrollerBarDragHandler) m_scrollerBarDragHandler->Dispose();
}

const Ref<shell::ScrollerBarDragHandler>& ScrollableBarControl::ScrollerBarDragHandler() {
    // The handler is created on first use. It stays null as long as there is no scroll view, and a
    // later call tries again.
    if (!m_scrollerBarDragHandler && m_scrollRect)
        m_scrollerBarDragHandler = New<shell::ScrollerBarDragHandler>(m_scrollRect);
    return m_scrollerBarDragHandler;
}

void ScrollableBarControl::SpringBackAfterDrags() {
    if (auto& handler = ScrollerBarDragHandler()) handler->DragInfiniteLoopHandler(DestroyToken()).Forget();
}

void ScrollableBarControl::KillScroll() {
    // The field is emptied before Kill runs, so m_sequence no longer refers to the tween that is
    // being stopped.
    if (auto running = std::exchange(m_sequence, nullptr)) running->Kill();
}

// --- Scrolling to a cell.

float ScrollableBarControl::CalculateNormalizedPosition(int index) const {
    if (LevelGroups.empty() || !LevelGroups.front() || !LevelGroups.front()->HasRect()) return 0;
    float elementSize = Along(LevelGroups.front()->Rect().SizeDelta());
    return CalculateNormalizedPosition(index, elementSize, m_viewport ? Along(m_viewport->Rect().Size()) : 0,
                                       elementSize * static_cast<float>(LevelGroups.size()),
                                       static_cast<float>(m_additionalElementsWidth), static_cast<float>(m_padding));
}

// Divides the distance to the cell by the length that can be scrolled. Ten cells of 100 with a
// spacing of 10 in a viewport of 400, without padding or offset, leave 90 + 1000 - 400 = 690.
// Index 3 lies at 110 * 3 - 10 = 320, which gives about 0.46. Index 7 would give 760 / 690 and is
// cut to 1.
float ScrollableBarControl::CalculateNormalizedPosition(int targetIndex, float elementSize, float viewportSize,
                                                        float layoutGroupSize, float additionalOffset,
                                                        float paddingTotal) const {
    if (elementSize <= 0) return 0;
    auto spacing = static_cast<float>(m_spacing);
    float cells = std::trunc(layoutGroupSize / elementSize);
    float scrollLength = spacing * (cells - 1) + layoutGroupSize - viewportSize + paddingTotal;
    // A row shorter than the viewport gets 1 whatever the index. An exact fit gets 0, which also
    // avoids a division by zero.
    if (scrollLength < 0) return 1;
    if (scrollLength == 0) return 0;
    float offset = (elementSize + spacing) * static_cast<float>(targetIndex) + additionalOffset - spacing;
    return std::clamp((paddingTotal + offset) / scrollLength, 0.0f, 1.0f);
}

// The other axis keeps its position.
Vec2 ScrollableBarControl::ScrollPositionOf(int index) const {
    auto count = static_cast<int>(LevelGroups.size());
    // The clamp needs at least one cell, since its upper bound would be -1 otherwise. Both callers
    // check LevelGroups and m_scrollRect first.
    int cell = std::clamp(index + m_scrollGroupAdjustment, 0, count - 1);
    Vec2 position = m_scrollRect->NormalizedPosition();
    (m_scrollDirection == ScrollDirection::Vertical ? position.y : position.x) =
        CalculateNormalizedPosition(m_reverseIndexing ? count - cell : cell);
    return position;
}

void ScrollableBarControl::ScrollToLevelGroup(int index, Action<> onComplete) {
    // The callback runs even if scrolling throws, so that a caller who waits for it is not stuck.
    // The error is then passed on.
    try {
        if (!LevelGroups.empty() && m_scrollRect) {
            m_scrollRect->SetNormalizedPosition(ScrollPositionOf(index));
            ScrollerBarDragHandler()->InitialPosition = m_scrollRect->NormalizedPosition();
        }
    } catch (const Error&) {
        if (onComplete) onComplete();
        throw;
    }
    if (onComplete) onComplete();
}

void ScrollableBarControl::ScrollToLevelGroupSmooth(int index, Action<> onComplete, float duration) {
    // With nothing to scroll, the immediate version just runs the callback.
    if (LevelGroups.empty() || !m_scrollRect) return ScrollToLevelGroup(index, onComplete);
    Vec2 target = ScrollPositionOf(index);
    KillScroll();
    auto* view = m_scrollRect.Get();  // The tween ends with the view's object.
    m_sequence = ValueTween<Vec2>::Make(
        view->Owner(), [view] { return view->NormalizedPosition(); },
        [view](Vec2 position) { view->SetNormalizedPosition(position); }, target, duration > 0 ? duration : 1);
    if (onComplete) m_sequence->OnComplete(onComplete);
    // The handler gets the goal right away, not the position at which the tween currently is.
    ScrollerBarDragHandler()->InitialPosition = target;
}

// --- Scrolling to any object.

Vec2 ScrollableBarControl::ContentPositionFor(const Ref<Entity>& target) const {
    // The layout has to be up to date before the two positions are read. Their difference does not
    // depend on the current scroll: with the content at -50 and the target at 250 it is -300, and
    // after scrolling by 100 it is still -300.
    Layout::Update();
    auto frame = m_scrollRect->Owner();
    return frame->ToLocal(m_scrollRect->Content()->Position()) - frame->ToLocal(target->Position());
}

void ScrollableBarControl::ScrollToTargetImmediate(const Ref<Entity>& target) {
    if (m_scrollRect && target) m_scrollRect->Content()->Rect().SetAnchoredPosition(ContentPositionFor(target));
}

void ScrollableBarControl::ScrollToTargetSmooth(const Ref<Entity>& target, float duration) {
    if (!m_scrollRect || !target) return;
    // Two tweens at once would both move the same content.
    KillScroll();
    m_sequence = AnchoredMoveTo(m_scrollRect->Content(), ContentPositionFor(target), duration);
}

bool ScrollableBarControl::IsElementVisible(const Ref<Entity>& element) const {
    // Without a view or an element there is nothing to scroll to, so the answer is that it can be
    // seen.
    if (!m_scrollRect || !element) return true;
    Area view = m_scrollRect->Viewport()->Rect().World(), shown = element->Rect().World();
    // A partial overlap is enough, but touching edges do not count: an element from 0 to 100 is
    // outside a view that begins at 100.
    return shown.min.x < view.max.x && shown.max.x > view.min.x && shown.min.y < view.max.y && shown.max.y > view.min.y;
}

}  // namespace game::events
