// TutorialHandler: what a level teaches while it is played.
#pragma once
#include "foundation/records/Tutorial.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/ILevelServices.h"

namespace game::hud {

class TutorialHandler : public runtime::SceneBehaviour, public contracts::ITutorialHandler {
public:
    Ref<Entity> SceneObject() const override { return Owner(); }

    virtual Ref<records::TutorialData> TutorialData() = 0;
    virtual void SetTutorialData(const Ref<records::TutorialData>& data) = 0;  // null: the level was cleared
    virtual bool HasTutorial() = 0;
    virtual bool LevelHasTutorial() = 0;  // of a new mechanic
    virtual Routine TryStartMechanicTutorial(bool levelHasTutorial) = 0;
    virtual Routine RunInteractiveTutorials() = 0;
};

}  // namespace game::hud
