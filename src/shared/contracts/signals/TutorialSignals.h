// The progress of tutorials.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/Tutorial.h"

namespace game::contracts {

struct TutorialActivatedEvent {  // by a power-up's button
    std::string tutorialID;
};

struct TutorialStepStartedEvent {  // inside a level
    records::TutorialData::TutorialStep CurrentTutorialStep;
    std::vector<Vec2> ClickPositions;  // where a tap is let through
};

struct TutorialStepEvent {  // for analytics
    std::string TutorialType, TutorialKey;
    int StepNumber = 0;
};

}  // namespace game::contracts
