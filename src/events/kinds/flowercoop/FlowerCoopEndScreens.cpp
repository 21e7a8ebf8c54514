#include "events/kinds/flowercoop/FlowerCoopEndScreens.h"

#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/flowercoop/FlowerCoopEvent.h"
#include "events/kinds/flowercoop/FlowerCoopScreens.h"
#include "shared/contracts/IEventScreens.h"

namespace game::events::flowercoop {

void FlowerCoopFinalRewardsPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    m_eventId = ev->Id();
    UnclaimedRewardsPopup::Setup(m_eventRewardService->GetAllRewardsForEvent(ev, /*includeEmpty=*/true),
                                 [onCloseCallback](bool) { onCloseCallback(); });
}

void FlowerCoopFinalRewardsPopup::Claim(const Ref<records::InventoryItemBundle>&) {
    if (std::exchange(m_hasEnded, true)) return;  // The first call claims all bundles.
    m_eventManager->ClaimAndEndEvent(m_eventManager->GetEventById(m_eventId), {}, /*forceRefresh=*/true,
                                     /*sendAnalytics=*/true);
}

Ref<ui::Popup> FlowerCoopEventEndStrategy::OnEventEnd(const Parameters& analytics, Action<bool>& onClose) {
    auto ev = m_eventManager->GetEventById(m_eventId).As<FlowerCoopEvent>();
    if (!ev) return nullptr;
    if (ev->HasTeamToPlayWith()) return DefaultEventEndStrategy::OnEventEnd(analytics, onClose);
    m_eventManager->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/false, /*sendAnalytics=*/true);
    return nullptr;
}

namespace {

// Introduces the event, and leads on into the garden. A player without a team and partners learns at the badge how to
// get there.
class FlowerCoopEventIntroPopup : public ui::Popup {
protected:
    void OnDisappearing() override {
        LeadOn(*this, [garden = Ref(m_garden), popups = Ref(m_eventPopupService)](auto& goOn) {
            auto ev = garden->FindEventWithStatus(records::EventStatus::Joinable);
            if (ev && ev->HasTeamToPlayWith()) return popups->ShowEventPopup(ev, goOn, {});
            goOn(true);
            if (ev) Signals::Send(FlowerCoopShowBadgeTooltip{});
        });
        Popup::OnDisappearing();
    }

private:
    Inject<FlowerCoopEventManager> m_garden;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

COMPONENT(FlowerCoopEventIntroPopup);
COMPONENT(FlowerCoopFinalRewardsPopup);

}  // namespace
}  // namespace game::events::flowercoop
