// The progress of tutorials.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/Tutorial.h"

namespace game::contracts {

struct TutorialActivatedEvent {  // A power-up's button sends it.
    std::string tutorialID;
};

struct TutorialStepStartedEvent {  // Sent for a tutorial step inside a level.
    records::TutorialData::TutorialStep CurrentTutorialStep;
    std::vector<Vec2> ClickPositions;  // Taps are let through at these positions.
};

struct TutorialStepEvent {  // It is meant for analytics.
    std::string TutorialType, TutorialKey;
    int StepNumber = 0;
};

}  // namespace game::contracts
