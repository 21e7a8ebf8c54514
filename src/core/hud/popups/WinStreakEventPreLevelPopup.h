// WinStreakEventPreLevelPopup: hands out the boosters of a win streak when a level begins.
#pragma once
#include "engine/core/Task.h"
#include "shared/contracts/IPopup.h"

namespace game::boosters {
class PreLevelBoosters;
}

namespace game::contracts {
class IWinStreakEventManager;
}

namespace game::hud {

class WinStreakEventPreLevelPopup : public virtual contracts::IPopup {
public:
    virtual void Setup(const Ref<boosters::PreLevelBoosters>& preLevelBoosters,
                       const Ref<contracts::IWinStreakEventManager>& winStreakEventManager) = 0;
    virtual Task<> ApplyWinStreakBonuses(CancelToken ct) = 0;  // ends when the popup has done its work
};

}  // namespace game::hud
