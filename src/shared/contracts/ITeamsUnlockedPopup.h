// The sequence that announces the teams and points at their tab.
#pragma once
#include "framework/ui/popups/IPopup.h"

namespace game::contracts {

class ITeamsUnlockedPopup : public virtual ui::IPopup {
public:
    virtual void Setup(Action<> sequenceCompletedCallback) = 0;
};

}  // namespace game::contracts
