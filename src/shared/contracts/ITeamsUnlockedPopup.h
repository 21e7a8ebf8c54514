// The sequence that announces the teams and points at their tab.
#pragma once
#include "shared/contracts/IPopup.h"

namespace game::contracts {

class ITeamsUnlockedPopup : public virtual IPopup {
public:
    virtual void Setup(Action<> sequenceCompletedCallback) = 0;
};

}  // namespace game::contracts
