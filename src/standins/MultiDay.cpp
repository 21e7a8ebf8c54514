// No offer gives free power-ups.
#include "framework/signals/Reactive.h"
#include "shared/contracts/IXDayOffer.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class XDayOffer : public Object, public IXDayOfferDataProvider, public IXDayLocalNotificationsScheduler {
public:
    Ref<IEvent> PlimvaleEvent() override { return nullptr; }

    std::vector<PowerUp> GetAvailableFreePowerUps() override { return {}; }

    bool IsPowerUpFree(PowerUp) override { return false; }

    void SetPowerUpFreeStatus(PowerUp, bool) override {}

    Ref<signals::IObservableFromEvent<bool>> OnPowerUpStatusChange() override { return m_onStatus.AsObservable(); }

    XDayEventStates GetCurrentEventState() override { return XDayEventStates::None; }

    Ref<signals::IObservableFromEvent<XDayEventStates>> CreateStateUpdateObservable() override {
        return m_onState.AsObservable();
    }

    void UpdateLocalNotifications(XDayEventStates) override {}

    double GetTimeLeft(const std::string&, ClaimedStatus) override { return 0; }

private:
    signals::ReactiveActionEvent<bool> m_onStatus;
    signals::ReactiveActionEvent<XDayEventStates> m_onState;
};

void InstallXDayOffer(Container& c) {
    c.Single<XDayOffer, IXDayOfferDataProvider, IPowerUpFreeProvider, IXDayLocalNotificationsScheduler>();
}

STAND_IN(InstallXDayOffer);

}  // namespace
}  // namespace game::standins
