/*
 * Swaps placeholder objects for instances of their templates and connects canvases to a camera.
 * OnAwake makes the instance under the same parent, copies name and placement, takes over the
 * sibling index and only then destroys the placeholder, which is the source of all these values.
 * The virtual CopyPlacement lets the UI variant add the rectangle.
 */
#include "framework/ui/widgets/Placeholders.h"

#include "engine/core/Game.h"
#include "engine/ui/Canvas.h"

namespace game::ui {

void TemplatePlaceholder::OnAwake() {
    auto instance = Instantiate(m_prefab, OwnerPtr()->Parent());
    instance->SetName(OwnerPtr()->Name());
    CopyPlacement(*instance);
    instance->SetSiblingIndex(OwnerPtr()->SiblingIndex());
    Destroy(Owner());
}

void TemplatePlaceholder::CopyPlacement(Entity& instance) {
    instance.SetLocalPosition3(OwnerPtr()->LocalPosition3());
    instance.SetLocalAngle(OwnerPtr()->LocalAngle());
    instance.SetLocalScale(OwnerPtr()->LocalScale());
}

COMPONENT(TemplatePlaceholder);

void UITemplatePlaceholder::CopyPlacement(Entity& instance) {
    TemplatePlaceholder::CopyPlacement(instance);
    auto& own = OwnerPtr()->Rect();
    instance.Rect().SetAnchors(own.AnchorMin(), own.AnchorMax());
    instance.Rect().SetPivot(own.Pivot());
    // Offsets are measured from the anchors, and a new pivot would move the edges, so they are set
    // last.
    instance.Rect().SetOffsets(own.OffsetMin(), own.OffsetMax());
}

COMPONENT(UITemplatePlaceholder);

void UICameraToCanvasSetter::OnStart() {
    auto camera = Camera::WithTag("UICamera");
    if (!camera) camera = Camera::WithTag("MainCamera");
    // With neither camera, the canvas and its depth stay as they are.
    if (!camera) return;
    Find<Canvas>()->SetCamera(camera);
    if (m_setPlaneDistance) OwnerPtr()->SetLocalDepth(static_cast<float>(m_distance));
}

COMPONENT(UICameraToCanvasSetter);

}  // namespace game::ui
