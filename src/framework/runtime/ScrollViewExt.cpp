#include "framework/runtime/ScrollViewExt.h"

#include "engine/core/Game.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollView.h"

namespace game::runtime {

Vec2 ScrollViewExt::CalculateFocusedScrollPosition(const Ref<ScrollView>& scrollView, Vec2 focusPoint) {
    auto& content = *scrollView->Content();
    Vec2 scale = content.LocalScale(), size = content.Rect().Size() * scale, focus = focusPoint * scale;
    Vec2 view = scrollView->Viewport()->Rect().Size(), position = scrollView->NormalizedPosition();
    if (scrollView->IsHorizontal() && view.x < size.x) position.x = Clamp01((focus.x - view.x / 2) / (size.x - view.x));
    if (scrollView->IsVertical() && view.y < size.y) position.y = Clamp01((focus.y - view.y / 2) / (size.y - view.y));
    return position;
}

Vec2 ScrollViewExt::CalculateFocusedScrollPosition(const Ref<ScrollView>& scrollView, const Ref<Entity>& item) {
    Layout::Update();  // Before this, items of this frame have no place.
    auto& content = *scrollView->Content();
    Vec2 center = content.ToLocal(item->ToWorld(item->Rect().Local().Center()));
    return CalculateFocusedScrollPosition(scrollView, center - content.Rect().Local().min);
}

void ScrollViewExt::FocusOnItem(const Ref<ScrollView>& scrollView, const Ref<Entity>& item) {
    scrollView->Stop();
    scrollView->SetNormalizedPosition(CalculateFocusedScrollPosition(scrollView, item));
}

Routine ScrollViewExt::FocusOnItemRoutine(Ref<ScrollView> scrollView, Ref<Entity> item, float speed) {
    co_await LerpToScrollPositionRoutine(scrollView, CalculateFocusedScrollPosition(scrollView, item), speed);
}

Routine ScrollViewExt::LerpToScrollPositionRoutine(Ref<ScrollView> scrollView, Vec2 target, float speed) {
    Vec2 initial = scrollView->NormalizedPosition();
    scrollView->Stop();
    for (float t = 0; t < 1; t += speed * Time::UnscaledDelta()) {
        scrollView->SetNormalizedPosition(Lerp(initial, target, t * t * (3 - 2 * t)));
        co_await Frames(1);
    }
    scrollView->SetNormalizedPosition(target);
}

}  // namespace game::runtime
