#include "events/kinds/riverrush/ReverOzuzPopups.h"

#include "engine/core/Game.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "events/ui/FlyingRewards.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/FrozenCoinCount.h"

namespace game::events::riverrush {

// --- the question before each attempt

void ReverOzuzOptInPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_message);
    f.Operation("OptIn", this, &ReverOzuzOptInPopup::OptIn);
}

void ReverOzuzOptInPopup::Setup(const ReverOzuzEvent& evt) {
    m_eventId = evt.Id();
    m_message->SetArgument("levels", evt.Round().levels);
}

void ReverOzuzOptInPopup::OptIn() {
    m_manager->OptIn(m_eventId).Forget();
    Close();
}

// --- the invitation

void ReverOzuzEventJoinPopup::Describe(Fields& f) {
    EventInfoPopup::Describe(f);
    STORED(m_customInfoPopup);
    f.Operation("OptIn", this, &ReverOzuzEventJoinPopup::OptIn);
    f.Operation("ShowInfo", this, &ReverOzuzEventJoinPopup::ShowInfo);
}

void ReverOzuzEventJoinPopup::Setup(const Ref<Event>& ev) {
    EventInfoPopup::Setup(ev);
    auto river = ev.As<ReverOzuzEvent>();
    if (!river) return;
    m_eventId = river->Id();
    if (m_manager->GetEventStartTime(*river) < 0)
        m_userPrefs->SetLong(river->StartedEventTimeKey(), m_time->GetTimeMs());
    m_eventManager->SetInfoSeen(*river);
}

void ReverOzuzEventJoinPopup::OptIn() {
    m_hasAccepted = true;
    auto river = m_manager->FindEvent(m_eventId);
    if (river && !river->IsOptedIn()) m_manager->OptIn(m_eventId).Forget();
    Close();
}

void ReverOzuzEventJoinPopup::ShowInfo() { m_popupService->ShowFromBundle<ui::Popup>(m_customInfoPopup); }

void ReverOzuzEventJoinPopup::OnDisappearing() {
    if (std::exchange(m_hasAccepted, false))
        LeadOn(*this, [id = m_eventId, hub = Ref(m_eventManager), popups = Ref(m_eventPopupService)](auto& goOn) {
            popups->ShowEventPopup(hub->GetEventById(id), goOn, {});
        });
    EventInfoPopup::OnDisappearing();
}

// --- the end

void ReverOzuzEventEndPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_contentText, m_gift, m_giftTitle);
}

void ReverOzuzEventEndPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    auto river = ev.As<ReverOzuzEvent>();
    if (!river) return Close();
    m_contentText->SetArgument("round", river->round + 1);
    std::vector<records::InventoryItemStacked> items;
    for (auto& bundle : m_eventRewardService->GetAllRewardsForEvent(river, /*includeEmpty=*/false))
        std::ranges::copy(bundle->Items, std::back_inserter(items));
    m_giftTitle->SetActive(!items.empty());
    m_gift->Show(items);
}

void ReverOzuzEventEndPopup::OnDisappearing() {
    {
        contracts::FrozenCoinCount frozen;  // The coins count when they arrive.
        m_eventManager->ClaimAndEndEvent(m_eventReference, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    }
    m_gift->Fly();
    EventPopup::OnDisappearing();
}

COMPONENT(ReverOzuzOptInPopup);
COMPONENT(ReverOzuzEventJoinPopup);
COMPONENT(ReverOzuzEventEndPopup);

}  // namespace game::events::riverrush
