#include "meta/shell/widgets/ScrollerBarDragHandler.h"

#include "engine/tween/Tween.h"
#include "engine/ui/ScrollView.h"
#include "framework/ui/popups/PopupHost.h"

namespace game::shell {

ScrollerBarDragHandler::ScrollerBarDragHandler(Ref<ScrollView> scrollRect) : m_scrollRectRef(std::move(scrollRect)) {}

Task<> ScrollerBarDragHandler::WaitForDrag(CancelToken ct) {
    co_await WaitUntil([this] { return m_scrollRectRef->IsDragged(); }, ct);
}

Task<> ScrollerBarDragHandler::DragInfiniteLoopHandler(CancelToken ct) {
    constexpr float SNAP_BACK_DELAY = 3;
    for (;;) {
        co_await WaitForDrag(ct);
        co_await WaitUntil([this] { return !m_scrollRectRef->IsDragged(); }, ct);

        auto timeout = CancelSource::Linked({ct});
        timeout.CancelAfter(SNAP_BACK_DELAY);
        auto nextDrag = WaitForDrag(timeout.Token());
        co_await Settled(nextDrag);
        ct.ThrowIfCancelled();
        if (nextDrag.Status() != TaskStatus::Succeeded) OnEndDrag();
    }
}

void ScrollerBarDragHandler::OnEndDrag() {
    constexpr float SNAP_BACK_SECONDS = 0.25f;
    ui::PopupHost::CloseToolTipsAndEffects();
    Dispose();
    auto view = m_scrollRectRef;
    m_sequence = ValueTween<Vec2>::Make(
        view->Owner(), [view] { return view->NormalizedPosition(); },
        [view](Vec2 at) { view->SetNormalizedPosition(at); }, InitialPosition, SNAP_BACK_SECONDS);
}

void ScrollerBarDragHandler::Dispose() {
    if (m_sequence) m_sequence->Kill();
}

}  // namespace game::shell
