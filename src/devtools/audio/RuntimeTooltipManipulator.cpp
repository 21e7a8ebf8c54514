/*
 * Shows an element's tooltip in a label that several elements share. GetElementWithManipulator
 * copies a template and connects the copy to the label; after that, entering fills and places the
 * label, and leaving hides it.
 */
#include "devtools/audio/RuntimeTooltipManipulator.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"

namespace game::audio {

Ref<Entity> RuntimeTooltipManipulator::GetElementWithManipulator(const Ref<Entity>& original, const Ref<Entity>& parent,
                                                                 const Ref<RichText>& tooltipLabel) {
    auto element = Instantiate(original, parent);
    element->Add<RuntimeTooltipManipulator>()->m_tooltipLabel = tooltipLabel;
    return element;
}

void RuntimeTooltipManipulator::OnPointerEnter(Pointer&) {
    auto label = m_tooltipLabel->Owner();
    // An element without a tooltip also hides the label, in case another element left it showing.
    label->SetActive(!Tooltip.empty());
    if (Tooltip.empty()) return;
    m_tooltipLabel->SetText(Tooltip);
    label->SetLastSibling();
    Area bounds = Owner()->Rect().World();
    // The middle of the element's upper edge: bounds from x = 100 to 300 with a top of 50 give
    // (200, 50).
    label->SetPosition({(bounds.min.x + bounds.max.x) / 2, bounds.max.y});
}

void RuntimeTooltipManipulator::OnPointerExit(Pointer&) {
    m_tooltipLabel->SetText("");
    m_tooltipLabel->Owner()->SetActive(false);
}

COMPONENT(RuntimeTooltipManipulator);

}  // namespace game::audio
