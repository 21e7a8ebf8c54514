#include "framework/ui/layout/LayoutFlowPanel.h"

#include "engine/core/Game.h"
#include "framework/runtime/TransformExtensions.h"

namespace game::ui {

void LayoutFlowPanel::Add(const Ref<Entity>& child) {
    runtime::TransformExtensions::SetUIParent(child, Owner());
    m_children.push_back(child);
}

void LayoutFlowPanel::Clear() {
    for (auto& child : std::exchange(m_children, {})) Destroy(child);
}

void LayoutFlowPanel::SetAlignment(AlignmentType alignment) {
    if (std::exchange(m_alignment, alignment) != alignment) LayoutChildren();
}

void LayoutFlowPanel::LayoutChildren() {
    std::erase_if(m_children, [](auto& child) { return !child; });
    bool horizontal = m_alignment >= AlignmentType::HorizontalLeft;
    auto lengthOf = [&](Entity& object) { return horizontal ? object.Rect().Size().x : object.Rect().Size().y; };
    float total = 0;
    for (auto& child : m_children) total += lengthOf(*child);

    // Each direction has three alignments, which put none, half or all of the free room first.
    float at = (lengthOf(*OwnerPtr()) - total) * static_cast<float>(static_cast<int>(m_alignment) % 3) / 2;
    for (auto& child : m_children) {
        child->Rect().SetAnchoredPosition(horizontal ? Vec2(at, 0) : Vec2(0, -at));
        at += lengthOf(*child);
    }

    Vec2 size = OwnerPtr()->Rect().Size();
    if (m_expandSelf) OwnerPtr()->Rect().SetSize(horizontal ? Vec2(total, size.y) : Vec2(size.x, total));
}

COMPONENT(LayoutFlowPanel);

}  // namespace game::ui
