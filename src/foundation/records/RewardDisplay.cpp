#include "foundation/records/RewardDisplay.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/ui/Canvas.h"

namespace game::records {

void RewardObjectTargetDefinition::TargetHighlightInfo::Highlight() const {
    if (!HighlightSceneObject) return;
    HighlightSceneObject->SetActive(true);
    auto canvas = HighlightSceneObject->FindOrAdd<Canvas>();
    canvas->SetOverrideSorting(true);
    canvas->SetSortingLayer(Layers::FindSorting("Popup"));
    canvas->SetOrder(10);
    HighlightSceneObject->FindOrAdd<Raycaster>()->SetEnabled(true);  // A canvas has its own touches.
}

void RewardObjectTargetDefinition::TargetHighlightInfo::Restore() const {
    if (!HighlightSceneObject) return;
    HighlightSceneObject->SetActive(OriginalActiveState);
    if (auto canvas = HighlightSceneObject->Find<Canvas>()) canvas->SetOverrideSorting(false);
}

}  // namespace game::records
