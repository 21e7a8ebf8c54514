// EventGameConfigProvider tells live events whether their start popups follow the landing screen's priorities.
#pragma once
#include "engine/core/Container.h"
#include "shared/contracts/IEventGameConfigs.h"

namespace game::contracts {
class ILandingScreenDataProvider;
}

namespace game::assets {

class EventGameConfigProvider : public Object, public contracts::IEventGameConfigs {
public:
    bool IsEligibleToShowStartPopup() override;  // False during the session's first visit of the meta screen.
    bool IsStartPopupPriorityEnabled() override;

private:
    Inject<contracts::ILandingScreenManagementConfig> m_landingScreenConfig;
    Inject<contracts::ILandingScreenDataProvider> m_landingScreenData;
};

}  // namespace game::assets
