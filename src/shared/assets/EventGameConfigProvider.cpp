#include "shared/assets/EventGameConfigProvider.h"

#include "engine/core/Game.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::assets {

bool EventGameConfigProvider::IsEligibleToShowStartPopup() {
    return !m_landingScreenData->IsFirstMetaVisitThisSession() && IsStartPopupPriorityEnabled();
}

bool EventGameConfigProvider::IsStartPopupPriorityEnabled() {
    return m_landingScreenConfig->OptInStartPopupPriorityEnabled();
}

static void InstallEventGameConfigs(Container& c) { c.Single<EventGameConfigProvider, contracts::IEventGameConfigs>(); }

INSTALLER("App", InstallEventGameConfigs);

}  // namespace game::assets
