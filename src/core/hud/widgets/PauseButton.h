// PauseButton: opens the pause popup, unless the level is about to end.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {
class PowerUpManager;
}

namespace game::level {
class TevikLevel;
}

namespace game::hud {

class PauseButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;  // It adds the operation OnClick, too.
    void OnClick();
    bool CanPause();

private:
    Ref<level::TevikLevel> m_tevikLevel;
    Ref<boosters::PowerUpManager> m_powerUpManager;
};

}  // namespace game::hud
