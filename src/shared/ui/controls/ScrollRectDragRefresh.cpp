#include "shared/ui/controls/ScrollRectDragRefresh.h"

#include "engine/core/Game.h"
#include "engine/ui/ScrollView.h"

namespace game::ui {

void ScrollRectDragRefresh::Setup(Func<Task<>> onRequestRefresh, const Ref<Entity>& refreshIcon) {
    m_onRequestRefresh = std::move(onRequestRefresh);
    m_refreshingIcon = refreshIcon;
}

float ScrollRectDragRefresh::PullBeyondTop() const {
    auto& content = Find<ScrollView>()->Content()->Rect();
    return -(content.AnchoredPosition().y + (1 - content.Pivot().y) * content.Size().y);
}

void ScrollRectDragRefresh::OnDrag(Pointer& pointer) {
    // An endless list first adds the rows that it has, or a fast swipe would count as a pull.
    if (auto view = Find<ScrollView>(); PullBeyondTop() > 0) view->OnScrolled()(view->NormalizedPosition());
    bool isPulled = pointer.pressPosition.y - pointer.position.y > m_threshold && PullBeyondTop() > m_pullDistance;
    if (m_active && !m_refreshing && isPulled) m_isArmed = true;
    UpdateIcon();
}

void ScrollRectDragRefresh::OnDragEnd(Pointer&) {
    if (std::exchange(m_isArmed, false) && m_active && m_onRequestRefresh) RefreshAsync().Forget();
    UpdateIcon();
}

Task<> ScrollRectDragRefresh::RefreshAsync() {
    m_refreshing = true;
    auto view = Find<ScrollView>();
    view->Stop();
    view->SetNormalizedPosition({0, 1});
    auto refresh = m_onRequestRefresh();
    co_await Settled(refresh);
    m_refreshing = false;
    UpdateIcon();
    co_await refresh;
}

void ScrollRectDragRefresh::UpdateIcon() {
    if (m_refreshingIcon) m_refreshingIcon->SetActive(m_active && (m_isArmed || m_refreshing));
}

COMPONENT(ScrollRectDragRefresh);

}  // namespace game::ui
