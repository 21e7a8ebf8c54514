// The settings of the landing screen that decide when the start popups of live events are shown.
#pragma once

namespace game::contracts {

class IEventGameConfigs {
public:
    virtual ~IEventGameConfigs() = default;
    virtual bool IsEligibleToShowStartPopup() = 0;
    virtual bool IsStartPopupPriorityEnabled() = 0;
};

// The part of the landing screen's configuration that shared code reads.
class ILandingScreenManagementConfig {
public:
    virtual ~ILandingScreenManagementConfig() = default;
    virtual bool OptInStartPopupPriorityEnabled() = 0;
};

}  // namespace game::contracts
