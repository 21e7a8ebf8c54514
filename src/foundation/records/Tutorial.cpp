/*
 * Binds the fields of one tutorial step to their keys, as TutorialData does for the whole list of
 * steps.
 */
#include "foundation/records/Tutorial.h"

#include "engine/core/Game.h"

namespace game::records {

// The keys are separate strings, so renaming a field leaves the data format alone, while changing
// a key stops it from matching existing data.
void TutorialData::TutorialStep::Describe(Fields& f) {
    f("StepType", StepType)("StartingDelay", StartingDelay)("TargetIndex", TargetIndex)("HighlightMode", HighlightMode);
    f("HighlightedObjects", HighlightedObjects)("InfoTextLocalizationKey", InfoTextLocalizationKey);
    f("InfoPopupHeight", InfoPopupHeight)("PointerTargetSceneObjectScene", PointerTargetSceneObjectScene);
    f("PointerRotation", PointerRotation)("PointerType", PointerType);
    f("ExtraHightlightedPowerUp", ExtraHightlightedPowerUp)("ShowSpeechBubbleTail", ShowSpeechBubbleTail);
    f("InfoPopupFollowTarget", InfoPopupFollowTarget);
    f("InfoPopupFollowVerticalOffset", InfoPopupFollowVerticalOffset);
}

}  // namespace game::records
