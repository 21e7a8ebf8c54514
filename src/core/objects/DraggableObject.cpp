#include "core/objects/DraggableObject.h"

#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/render/Sprite.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/render/SpriteShape.h"

namespace game::objects {

static float Snap(float value, float step) { return step > 0 ? std::round(value / step) * step : value; }

static Vec2 Snap(Vec2 value, float step) { return {Snap(value.x, step), Snap(value.y, step)}; }

void DraggableObject::Init() {
    m_lastDragAction.reset();
    WasSelectedOnTouchDown = false;
    UpdateBounds();
}

void DraggableObject::Select(bool state) {
    m_isSelected = state;
    EndDrag();
}

bool DraggableObject::CanBeMoved() const {
    auto custom = Find<ICustomDraggable>();
    return !custom || !custom->HasCustomControls();
}

Area DraggableObject::SelectionBounds() const {
    constexpr Vec2 GROWTH{0.2f, 0.2f};
    return Area::Around(m_selectionBounds.Center(), m_selectionBounds.Size() + (m_isSelected ? GROWTH : Vec2()));
}

void DraggableObject::UpdateBounds() {
    Vec2 position = Owner()->Position();
    Owner()->SetPosition({});
    auto renderers = Owner()->FindAllInChildren<Renderer>(Include::Inactive);
    m_selectionBounds = renderers.empty() ? Area::Around({}, {1, 1}) : Area();
    for (auto& renderer : renderers) m_selectionBounds = m_selectionBounds.Joined(renderer->Bounds());
    if (auto custom = Find<ICustomDraggable>()) m_selectionBounds = custom->GetCustomBounds().With({});
    Owner()->SetPosition(position);
}

Ref<SpriteRenderer> DraggableObject::SlicedSprite() const {
    auto sprite = Find<SpriteRenderer>();
    return sprite && sprite->GetSprite() && sprite->Shape().mode == SpriteMode::Sliced ? sprite : nullptr;
}

void DraggableObject::StartDrag(Vec2 mousePosition) {
    auto sliced = SlicedSprite();
    m_start = {mousePosition - Owner()->Position(), sliced ? sliced->Size() : Owner()->LocalScale(), Owner()->Angle()};
}

void DraggableObject::UpdateDrag(DragAction action, Vec2 mousePosition, float step) {
    m_lastDragAction = action;
    if (!m_start) return;
    Vec2 offset = mousePosition - Owner()->Position();
    if (action == DragAction::Move) Owner()->SetPosition(Snap(mousePosition - m_start->offset, step));
    if (action == DragAction::Scale) Scale(offset - m_start->offset, step);
    if (action == DragAction::Rotate) {
        float turned = Degrees(std::atan2(Cross(m_start->offset, offset), Dot(m_start->offset, offset)));
        Owner()->SetAngle(Snap(std::fmod(m_start->angle + turned + 720, 360.0f), step * 90));
    }
}

void DraggableObject::Scale(Vec2 moved, float step) {
    constexpr float SMALLEST = 0.1f;
    auto sliced = SlicedSprite();
    if (sliced) sliced->SetSize({});  // Its size is now that of the sprite.
    Vec2 scale = Snap(m_start->scale - (sliced ? moved * sliced->Size() : moved), step);
    scale = {std::max(scale.x, SMALLEST), std::max(scale.y, SMALLEST)};
    if (sliced)
        sliced->SetSize(scale);
    else
        Owner()->SetLocalScale(scale);
    UpdateBounds();
}

void DraggableObject::EndDrag() {
    m_start.reset();
    m_lastDragAction.reset();
}

COMPONENT(DraggableObject);

}  // namespace game::objects
