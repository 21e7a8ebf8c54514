// ScrollerBarDragHandler scrolls a bar back to its initial position once the player has left it alone for a while.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/core/Task.h"

namespace game::shell {

class ScrollerBarDragHandler : public Object, public IDisposable {
public:
    explicit ScrollerBarDragHandler(Ref<ScrollView> scrollRect);

    Task<> DragInfiniteLoopHandler(CancelToken ct);
    Task<> WaitForDrag(CancelToken ct);
    void OnEndDrag();
    void Dispose() override;

    Vec2 InitialPosition;  // This is a normalised scroll position.

private:
    Ref<ScrollView> m_scrollRectRef;
    Ref<Tween> m_sequence;
};

}  // namespace game::shell
