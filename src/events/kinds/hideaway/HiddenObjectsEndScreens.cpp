/*
 * Handles the moments at which the hideaway starts, ends or is put at risk. The join popup leads
 * on to the event's own popup when it disappears, and the end popup shows the gates reached and
 * then claims and ends the event through EndHideaway. The end strategy decides whether the end is
 * shown at all or the player gets a last chance. The loss state and its panel both ask the loss
 * aversion checker for the amount at stake.
 */
#include "events/kinds/hideaway/HiddenObjectsEndScreens.h"

#include "core/hud/lossaversion/LossAversionStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/kinds/hideaway/HiddenObjectsAudio.h"
#include "events/ui/EventInfoPopup.h"
#include "events/ui/EventPopup.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IPopupService.h"

namespace game::events::hideaway {

// Does nothing for an event that is gone or already claimed, so it may be called again.
void EndHideaway(const Ref<EventManager>& hub, const std::string& eventId) {
    auto ev = hub->GetEventById(eventId);
    if (!ev || ev->RewardsClaimed()) return;
    // A server that had not noticed the end yet makes the end bundle now, and sends the event once more with it.
    auto endAgain = [hub, eventId] {
        auto listed = hub ? hub->GetEventById(eventId) : nullptr;
        if (listed && !listed->RewardsClaimed())
            hub->ClaimAndEndEvent(listed, {}, /*forceRefresh=*/false, /*sendAnalytics=*/false);
    };
    hub->ClaimAndEndEvent(ev, endAgain, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

Ref<ui::Popup> HiddenObjectsEndStrategy::OnEventEnd(const Parameters& analytics, Action<bool>& onClose) {
    auto ev = m_eventManager->GetEventById(m_eventId).As<HiddenObjectsEvent>();
    auto config = m_eventManager->GetConfiguration(ev);
    if (!ev || !config) return nullptr;
    // With a last chance left, the popup of the running event is shown instead of the usual end.
    if (!ev->HasLastChance()) return DefaultEventEndStrategy::OnEventEnd(analytics, onClose);
    return m_popupService->ShowFromBundle<ui::Popup>(config->OnGoingEventPopup(), analytics);
}

namespace {

// Leads on to the wall.
class HiddenObjectsJoinPopup : public EventInfoPopup {
protected:
    void OnDisappearing() override {
        // The callback holds the id and its own references instead of this, because the popup may
        // be gone when it runs.
        LeadOn(*this,
               [id = m_eventRef ? m_eventRef->Id() : "", hub = Ref(m_eventManager), popups = Ref(m_eventPopupService)](
                   auto& goOn) { popups->ShowEventPopup(hub->GetEventById(id), goOn, {}); });
        EventInfoPopup::OnDisappearing();
    }

private:
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

class HiddenObjectsEventEndPopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_resultText);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        // Rounds count from 0, so the current round equals the number of gates already passed: in
        // round 3, gates 0 to 2 are behind. An event of another kind makes the cast throw.
        m_resultText->SetArgument("gates", m_manager->StateOf(dynamic_cast<HiddenObjectsEvent&>(*ev))->CurrentRound);
    }

protected:
    void OnDisappearing() override {
        // The event ends when the popup disappears, not on a certain button, so each way of
        // closing it counts.
        if (m_eventReference) EndHideaway(m_eventManager, m_eventReference->Id());
        EventPopup::OnDisappearing();
    }

private:
    Ref<ui::LocalizedRichText> m_resultText;
    Inject<HiddenObjectsEventManager> m_manager;
};

// --- Warns that giving up a level loses its hammers

using records::LossAversionState;

class LossAversionStateInteractive : public hud::LossAversionStateBase {
public:
    LossAversionStateInteractive()
        : LossAversionStateBase(LossAversionState::HatchlingHideaway, "events/hideaway/LossPanel") {}

    bool CanBeShown() override {
        // AtStake is tested for having a value, not for being above 0. No value means that there
        // is nothing to warn about.
        return m_eventManager->IsConfigurationParticipating("HatchlingHideaway") && AtStake();
    }

    std::optional<contracts::Parameters> GetAnalyticsData() override { return ScoreAnalytics(AtStake().value_or(0)); }

private:
    std::optional<int> AtStake() {
        // Asked anew on each call, so the warning and its analytics follow the statistics of that
        // moment.
        return m_lossAversionChecker->CheckForHatchlingHideawayLossAversion(m_playerStatistics);
    }

    Inject<EventManager> m_eventManager;
};

class InteractiveEventLoss : public Component, public contracts::ILossAversionPanel {
public:
    void Describe(Fields& f) override { STORED(m_amountText); }

    void Setup(const Flow& flow) override {
        // The panel asks the checker itself, with the statistics of its flow, and takes no amount
        // from the state above. If nothing is at stake, the text stays empty.
        auto amount = m_lossAversionChecker->CheckForHatchlingHideawayLossAversion(flow.playerStats);
        m_amountText->SetText(amount ? std::to_string(*amount) : "");
        m_audio->OnLossAversionOpen();
    }

private:
    Ref<RichText> m_amountText;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<HiddenObjectsAudioHandler> m_audio;
};

void InstallHideawayLossAversion(Container& c) {
    hud::BindLossAversionState<LossAversionStateInteractive>(c, LossAversionState::HatchlingHideaway);
}

COMPONENT(HiddenObjectsJoinPopup);
COMPONENT(HiddenObjectsEventEndPopup);
COMPONENT(InteractiveEventLoss);
INSTALLER("App", InstallHideawayLossAversion);

}  // namespace
}  // namespace game::events::hideaway
