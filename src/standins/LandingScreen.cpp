// The landing screen has no sequence of popups yet, so no limit is reached and no priorities apply.
#include "shared/contracts/IEventGameConfigs.h"
#include "shared/contracts/ILandingScreen.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class LandingScreen : public Object, public ILandingScreenDataProvider, public ILandingScreenManagementConfig {
public:
    bool MaxPopupLimitReached(int) override { return false; }

    bool IsFirstMetaVisitThisSession() override { return true; }

    bool OptInStartPopupPriorityEnabled() override { return false; }
};

class SequenceCoordinator : public Object, public ILandingScreenSequenceCoordinator {
public:
    bool IsSequenceRunning() override { return false; }

    Task<> RunSequenceAsync(CancelToken) override { return CompletedTask(); }

    Task<> RunPendingFallbackEventsAsync(CancelToken) override { return CompletedTask(); }

    Task<> RunSingleEventIfIdleAsync(LandingScreenEventTypes, CancelToken) override { return CompletedTask(); }
};

void InstallLandingScreen(Container& c) {
    c.Single<SequenceCoordinator, ILandingScreenSequenceCoordinator>();
    c.Single<LandingScreen, ILandingScreenDataProvider, ILandingScreenManagementConfig>();
}

STAND_IN(InstallLandingScreen);

}  // namespace
}  // namespace game::standins
