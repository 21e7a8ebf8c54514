#include "framework/ui/scrolling/ScrollViews.h"

#include "engine/core/Game.h"

namespace game::ui {

template <class Handler> void ScrollRectExtension::DoForParents(Pointer& pointer) {
    for (auto parent = OwnerPtr()->Parent(); parent; parent = parent->Parent())
        Pointers::Send<Handler>(parent, pointer);
}

void ScrollRectExtension::OnPotentialDrag(Pointer& pointer) {
    DoForParents<IPotentialDrag>(pointer);
    ScrollView::OnPotentialDrag(pointer);
}

void ScrollRectExtension::OnDragBegin(Pointer& pointer) {
    Vec2 way = pointer.position - pointer.pressPosition;
    float dx = std::abs(way.x), dy = std::abs(way.y);
    m_routeToParent = (!IsHorizontal() && dx > dy) || (!IsVertical() && dx < dy);
    m_routeToParent ? DoForParents<IDragBegin>(pointer) : ScrollView::OnDragBegin(pointer);
}

void ScrollRectExtension::OnDrag(Pointer& pointer) {
    m_routeToParent ? DoForParents<IDrag>(pointer) : ScrollView::OnDrag(pointer);
}

void ScrollRectExtension::OnDragEnd(Pointer& pointer) {
    std::exchange(m_routeToParent, false) ? DoForParents<IDragEnd>(pointer) : ScrollView::OnDragEnd(pointer);
}

COMPONENT(ScrollRectExtension);

void ExtendedScrollRect::OnDrag(Pointer& pointer) {
    if (pointer.pressCamera) ScrollView::OnDrag(pointer);
}

COMPONENT(ExtendedScrollRect);

void VerticalScrollList::FitContent() { Content()->Rect().SetSize({Content()->Rect().Size().x, m_contentHeight}); }

void VerticalScrollList::Add(const Ref<Entity>& element) {
    float height = element->Rect().SizeDelta().y, x = element->LocalPosition().x, top = -m_contentHeight;
    m_contentHeight += height;
    FitContent();
    element->SetParent(Content());
    element->SetLocalScale(1);
    // With its anchor at the top, the element stays in place when the content grows.
    element->Rect().SetAnchors({element->Rect().AnchorMin().x, 1}, {element->Rect().AnchorMax().x, 1});
    element->SetLocalPosition({x, top - height / 2});
    SetNormalizedPosition({NormalizedPosition().x, 0});
}

COMPONENT(VerticalScrollList);

}  // namespace game::ui
