#include "framework/ui/controls/Sorting.h"

#include "engine/core/Game.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Entity.h"

namespace game::ui {

void Sorting::Describe(Fields& f) { f("m_layer", m_layer)("m_order", m_order); }

void Sorting::OnStart() {
    auto renderer = Find<Renderer>();
    if (!renderer) return;
    renderer->SetSortingLayer(m_layer.index);
    renderer->SetOrder(m_order);
}

COMPONENT(Sorting);

void SortingOrderOffset::Describe(Fields& f) { f("OffsetFromTarget", OffsetFromTarget)("Offset", Offset); }

void SortingOrderOffset::OnAwake() {
    if (auto own = Find<Renderer>()) own->SetOrder((OffsetFromTarget ? OffsetFromTarget : own)->Order() + Offset);
}

COMPONENT(SortingOrderOffset);

}  // namespace game::ui
