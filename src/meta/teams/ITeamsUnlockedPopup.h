// The sequence that announces the teams and points at their tab.
#pragma once
#include "shared/contracts/IPopup.h"

namespace game::teams {

class ITeamsUnlockedPopup : public virtual contracts::IPopup {
public:
    virtual void Setup(Action<> sequenceCompletedCallback) = 0;
};

}  // namespace game::teams
