#include "events/kinds/heist/HeistRoundEnd.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/heist/HeistFigures.h"
#include "events/kinds/heist/NimbraHeistEventManager.h"
#include "events/kinds/heist/NimbraHeistEventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::heist {

using ui::PopupHost;

// --- the rewards

void NimbraHeistFinalRewardsPopup::Describe(Fields& f) {
    UnclaimedRewardsPopup::Describe(f);
    STORED(m_finalText, m_finalTextKey);
}

void NimbraHeistFinalRewardsPopup::Setup(Items rewards, bool isHighestEnd, Action<> claim, Action<> onClosed) {
    m_claim = std::move(claim);
    if (!isHighestEnd) m_finalText->SetText(m_finalTextKey);
    auto shown = New<records::InventoryItemBundle>();
    shown->Items = std::move(rewards);
    UnclaimedRewardsPopup::Setup({shown}, [onClosed](bool) { onClosed(); });
}

void NimbraHeistFinalRewardsPopup::Claim(const Ref<records::InventoryItemBundle>&) { std::exchange(m_claim, {})(); }

Ref<ui::Popup> HeistEndStrategy::OnEventEnd(const Parameters& analytics, Action<bool>& onClose) {
    auto hub = Ref(m_eventManager);
    auto popup = DefaultEventEndStrategy::OnEventEnd(analytics, onClose).As<NimbraHeistFinalRewardsPopup>();
    if (!popup) return nullptr;
    Items rewards;
    for (auto& bundle :
         m_eventRewardService->GetAllRewardsForEvent(hub->GetEventById(m_eventId), /*includeEmpty=*/false))
        std::ranges::copy(bundle->Items, std::back_inserter(rewards));
    auto claim = [hub, id = m_eventId] {
        hub->ClaimAndEndEvent(hub->GetEventById(id), {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    };
    popup->Setup(std::move(rewards), /*isHighestEnd=*/false, claim,
                 [onClose = std::exchange(onClose, {})] { onClose(true); });
    return nullptr;
}

// --- the change of the map

void HeistTransitionPopup::ChangeRound(Ref<ui::Popup> old, std::string eventId, Action<> onClosed) {
    audio::Core::PostEvent("event/nimbraheist/transition_clouds_in");
    auto report = [onClosed](bool) {
        if (onClosed) onClosed();
    };
    Open([this, old, eventId, report] {
        if (old) old->CloseImmediate();
        auto ev = m_hub->GetEventById(eventId);
        if (ev && !m_hub->HasEventEnded(ev)) {
            m_eventPopupService->ShowEventPopup(ev, report, {});
            if (auto next = PopupHost::GetOpenedPopup<NimbraHeistEventPopup>()) next->PlayNewRoundAnimation();
            PopupHost::MovePopupToFront(Ref(this));
        } else {
            report(false);
        }
        audio::Core::PostEvent("event/nimbraheist/transition_clouds_out");
        Close({});
    });
}

namespace {

// Invites the player to the dive, and then leads on to its map.
class TreasureDiveJoinPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_customInfoPopup);
        f.Operation("OnInfoButtonClicked", this, &TreasureDiveJoinPopup::OnInfoButtonClicked);
    }

    void OnStart() override {
        Popup::OnStart();
        m_userPrefs->SetBool(TreasureDiveCharacterAnimation::DivingAnimSeenKey, false);  // The diver jumps once more.
        if (auto ev = CurrentEvent()) m_hub->SetInfoSeen(*ev);
    }

protected:
    void OnDisappearing() override {
        LeadOn(*this, [ev = CurrentEvent(), popups = Ref(m_eventPopupService)](auto& goOn) {
            popups->ShowEventPopup(ev, goOn, {});
        });
        Popup::OnDisappearing();
    }

private:
    Ref<Event> CurrentEvent() { return m_hub->GetEndedOrCurrentEvent<NimbraHeistEvent>().As<Event>(); }

    void OnInfoButtonClicked() { PopupHost::Show<ui::Popup>(m_customInfoPopup); }

    Ref<ui::Popup> m_customInfoPopup;
    Inject<EventManager> m_hub;
    Inject<contracts::IEventPopupService> m_eventPopupService;
    Inject<contracts::IUserPrefs> m_userPrefs;
};

COMPONENT(NimbraHeistFinalRewardsPopup);
COMPONENT(HeistTransitionPopup);
COMPONENT(TreasureDiveJoinPopup);

}  // namespace
}  // namespace game::events::heist
