// Binds the landing screen's services, and the rules of the steps whose services are not sources themselves.
#include "engine/core/Game.h"
#include "meta/landing/LandingScreenLifecycleHandler.h"
#include "meta/landing/LandingScreenSequenceCoordinator.h"
#include "meta/landing/LandingScreenServices.h"
#include "meta/landing/LandingScreenStallGuard.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/landing/LandingScreenRules.h"

namespace game::landing {
namespace {

using namespace contracts;

// Adapts the rewards controller to a landing screen step: one call tells whether there is anything
// to show, the other shows it.
class DailyRewardsEventSource : public Object, public ILandingScreenEventSource {
    bool WantsToRun(LandingScreenEventTypes) override { return m_controller->WouldShowDailyRewards(); }

    void StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) override {
        // The callback holds its own reference to the event, because the answer may come after
        // this method has returned. It passes on false as well, so the step is completed even if
        // nothing was shown.
        m_controller->ShowDailyRewards([evt](bool shown) { evt->Complete(shown); });
    }

    Inject<IDailyRewardsController> m_controller;
};

// Does the same for the notification permission, and likewise completes its event only when the
// manager reports back.
class NotificationsPermissionEventSource : public Object, public ILandingScreenEventSource {
    bool WantsToRun(LandingScreenEventTypes) override { return m_manager->NeedsPermissionAsking(); }

    void StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) override {
        m_manager->ShowNotificationsPermissionPopup([evt](bool shown) { evt->Complete(shown); });
    }

    Inject<IGameNotificationsManager> m_manager;
};

// Gives each source type a plain function that can be passed by address. The source is created
// through the container, which is what supplies its injected service.
template <class T> Source MakeSource(Container& services) { return services.Create<T>(); }

void InstallLandingScreen(Container& c) {
    c.Single<LandingScreenClock, ILandingScreenClock>();
    c.Single<LandingScreenPopupCountSource, ILandingScreenPopupCountSource>();
    c.Single<LandingScreenActivitySource, ILandingScreenActivitySource>();
    // Bound under its own type alone, as is the lifecycle handler below, whereas the other
    // services are also bound to an interface.
    c.Single<LandingScreenStallGuard>();
    c.Single<LandingScreenBootstrapper, ILandingScreenBootstrapper>();
    c.Single<LandingScreenSequenceCoordinator, ILandingScreenSequenceCoordinator>();
    c.Single<LandingScreenIdleFlushHandler, ILandingScreenIdleFlushHandler>();
    c.Single<LandingScreenLifecycleHandler>();
    // The rule gets the function and not a finished source, so no source has to be created on this
    // line.
    BindDirectRule(c, LandingScreenEventTypes::DailyRewardsProgress, &MakeSource<DailyRewardsEventSource>);
    BindDirectRule(c, LandingScreenEventTypes::NotificationsPermissionCheck,
                   &MakeSource<NotificationsPermissionEventSource>);
}

INSTALLER("App", InstallLandingScreen);

}  // namespace
}  // namespace game::landing
