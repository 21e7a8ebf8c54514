// The scripted tutorial of a level, step by step.
#pragma once
#include "foundation/records/Items.h"
#include "foundation/records/enums/TutorialEnums.h"
#include "framework/runtime/SceneObjectSceneReference.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::records {

ENUM(TutorialStepType, WaitForUserInput, MakeMatch, CreateRusk, CreateQuillo, CreateGusk, ExplodeBooster, SelectPowerUp,
     TargetLevelObject, FreeMove1, FreeMove2, FreeMove3, TriggerSpawner)
ENUM(HighlightMode, TargetOnly, TargetGroup, ListOfObjects)
ENUM(PointerType, None, Arrow, Finger)

struct TutorialData {
    struct TutorialStep {
        TutorialStepType StepType = TutorialStepType::WaitForUserInput;  // The player's task.
        float StartingDelay = 0;                                         // In seconds.
        // A bubble's instance id for the steps that make groups; the booster's kind for ExplodeBooster; the power-up's
        // index for SelectPowerUp.
        int TargetIndex = 0;
        records::HighlightMode HighlightMode = records::HighlightMode::TargetOnly;  // It needs a TargetLevelObject.
        std::vector<int> HighlightedObjects;          // The instance ids for ListOfObjects.
        ui::LocalizationKey InfoTextLocalizationKey;  // Without a key, there is no popup.
        float InfoPopupHeight = 0;                    // 0 to 1 of the screen
        runtime::SceneObjectSceneReference PointerTargetSceneObjectScene;
        records::PointerRotation PointerRotation = records::PointerRotation::Up;
        records::PointerType PointerType = records::PointerType::None;
        InventoryEnums::PowerUpItemID ExtraHightlightedPowerUp = InventoryEnums::PowerUpItemID::Undefined;
        bool ShowSpeechBubbleTail = false, InfoPopupFollowTarget = false;
        float InfoPopupFollowVerticalOffset = 0;  // A share of the popup's height.
        void Describe(Fields& f);
    };

    std::vector<TutorialStep> TutorialSteps;

    void Describe(Fields& f) { f("m_tutorialSteps", TutorialSteps); }

    bool HasTutorial() const { return !TutorialSteps.empty(); }
};

}  // namespace game::records
