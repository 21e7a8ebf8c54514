#include "framework/ui/scrolling/BaseScroller.h"

#include "engine/core/Game.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Canvas.h"

namespace game::ui {

void BaseScroller::Describe(Fields& f) {
    f("m_navigationTransform", m_navigationTransform)("m_transitionTime", m_transitionTime);
    f("m_transitionEasePower", m_transitionEasePower)("m_screenWidth", m_screenWidth);
    f("m_swipeMinDistance", m_swipeMinDistance)("m_canWrap", m_canWrap)("m_yAnchorOffset", m_yAnchorOffset);
    f("m_scrollLeftButton", m_scrollLeftButton)("m_scrollRightButton", m_scrollRightButton);
    f.Operation("OnScrollButtonClicked", this, &BaseScroller::OnScrollButtonClicked);
}

int BaseScroller::ScreenCount() const {
    return m_navigationTransform ? static_cast<int>(m_navigationTransform->ChildCount()) : 0;
}

float BaseScroller::X() const { return m_navigationTransform->Rect().AnchoredPosition().x; }

void BaseScroller::MoveTo(float x) { m_navigationTransform->Rect().SetAnchoredPosition({x, m_yAnchorOffset}); }

void BaseScroller::OnDragBegin(Pointer&) {
    if (std::exchange(m_dragStarted, true)) return;
    StopAllRoutines();
    m_dragStartPosition = m_navigationTransform->Rect().AnchoredPosition();
}

void BaseScroller::OnDrag(Pointer& pointer) {
    if (!m_dragStarted) return;
    auto canvas = Canvas::Of(*OwnerPtr());
    float moved = pointer.delta.x / (canvas ? canvas->ScaleFactor() : 1);
    int farthest = std::max(0, m_canWrap ? ScreenCount() : ScreenCount() - 1);
    MoveTo(Clamp(X() + moved, XOf(farthest), 0.0f));
}

void BaseScroller::OnDragEnd(Pointer&) {
    if (!std::exchange(m_dragStarted, false)) return;
    float distance = X() - m_dragStartPosition.x;
    int step = std::abs(distance) <= m_swipeMinDistance ? 0 : distance < 0 ? 1 : -1;
    Scroll(m_currentScreenIndex + step);
}

int BaseScroller::HandleEdges(int index) {
    int last = ScreenCount() - 1;
    index = m_canWrap && index > last ? 0 : Clamp(index, 0, std::max(0, last));
    if (m_scrollLeftButton) m_scrollLeftButton->SetActive(index > 0);
    if (m_scrollRightButton) m_scrollRightButton->SetActive(index < last);
    return index;
}

void BaseScroller::ScrollImmediateTo(int index) {
    m_currentScreenIndex = index = HandleEdges(index);
    MoveTo(XOf(index));
    SetScreensActive(index, index, /*isImmediate=*/true);
}

void BaseScroller::Scroll(int index) {
    index = HandleEdges(index);
    StopAllRoutines();
    StartRoutine(ScrollToIndex(index));
}

void BaseScroller::ScrollToNext() {
    int index = HandleEdges(m_currentScreenIndex + 1);
    if (index == m_currentScreenIndex) return;  // A scroll to the last screen may still be running, and must finish.
    StopAllRoutines();
    StartRoutine(ScrollToIndex(index));
}

void BaseScroller::OnScrollButtonClicked(bool isLeft) { Scroll(m_currentScreenIndex + (isLeft ? -1 : 1)); }

Routine BaseScroller::ScrollToIndex(int index) {
    OnScrollStarted(index);
    SetScreensActive(m_currentScreenIndex, index, /*isImmediate=*/false);
    m_currentScreenIndex = index;
    float from = X();
    for (float timer = 0; timer < m_transitionTime; co_await Frames()) {
        timer += Time::Delta();
        MoveTo(Lerp(from, XOf(index),
                    Clamp01(1 - std::pow(1 - Clamp01(timer / m_transitionTime), m_transitionEasePower))));
    }
    MoveTo(XOf(index));
    SetScreensActive(index, index, /*isImmediate=*/false);
    OnScrollComplete(index);
}

void BaseScroller::SetScreensActive(int indexA, int indexB, bool) {
    auto [low, high] = std::minmax(indexA, indexB);
    for (int i = 0; i < ScreenCount(); ++i) GetChild(i)->SetActive(i >= low - 1 && i <= high + 1);
}

void BaseScroller::AddScreen(const Ref<Entity>& screen, bool keepWorldPosition) {
    Vec2 place(-XOf(ScreenCount()), 0);
    if (keepWorldPosition) screen->SetLocalPosition(place);
    screen->SetParent(m_navigationTransform, keepWorldPosition ? Keep::World : Keep::Local);
    if (!keepWorldPosition) screen->SetLocalPosition(place);
}

void BaseScroller::AddScreens(const std::vector<Ref<Entity>>& screens, bool keepWorldPosition) {
    for (auto& screen : screens) AddScreen(screen, keepWorldPosition);
}

void BaseScroller::RemoveChild(int index) {
    auto screen = GetChild(index);
    if (!screen) return;
    screen->SetActive(false);
    for (int i = index + 1; i < ScreenCount(); ++i)
        GetChild(i)->SetLocalPosition(GetChild(i)->LocalPosition() - Vec2(m_screenWidth, 0));
    Destroy(screen);
}

Ref<Entity> BaseScroller::GetChild(int index) const {
    return index >= 0 && index < ScreenCount() ? m_navigationTransform->Child(static_cast<std::size_t>(index))
                                               : nullptr;
}

void BaseScroller::HideButtons() {
    for (auto& arrow : {m_scrollLeftButton, m_scrollRightButton})
        if (arrow) arrow->SetLocalScale(0);
}

Routine BaseScroller::ShowButtons() {
    constexpr float SECONDS = 0.5f;
    for (auto& arrow : {m_scrollLeftButton, m_scrollRightButton})
        if (arrow) ScaleTo(arrow, 1, SECONDS)->SetEase(Ease::InCubic);
    co_await Seconds(SECONDS);
}

COMPONENT(BaseScroller);

}  // namespace game::ui
