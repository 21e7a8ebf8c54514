// The popup that hands out the boosters of a win streak when a level begins. The event binds a factory of it, which
// returns null if the event has no skin.
#pragma once
#include "engine/core/Task.h"
#include "framework/ui/popups/IPopup.h"

namespace game::boosters {
class PreLevelBoosters;
}

namespace game::hud {

class IWinStreakPreLevelPopup : public virtual ui::IPopup {
public:
    virtual void Setup(const Ref<boosters::PreLevelBoosters>& preLevelBoosters) = 0;
    virtual Task<> ApplyWinStreakBonuses(CancelToken ct) = 0;  // It ends when the popup has done its work.
};

}  // namespace game::hud
