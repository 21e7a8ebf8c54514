/*
 * Shows a challenge, lets its chest drop and joins the player on a tap. Setup keeps only the
 * challenge's id, and JoinAsync finds the event again by it. The enter button depends on joining,
 * expiry, the chest and the connection, so a change to one of these must be followed by
 * RefreshButton. After a successful join the popup closes, and OpenAfterwards brings up the
 * event's own popup.
 */
#include "events/kinds/expert/ExpertModeStartPopup.h"

#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeLevelSource.h"
#include "events/kinds/expert/ExpertModePlayButton.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IGameMode.h"
#include "shared/events/EventViewStats.h"

namespace game::events::expert {

void ExpertModeStartPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_enterButton, m_infoLabel, m_enterOffline, m_dailyAttemptLabel, m_chestIntro, m_chestButton);
}

void ExpertModeStartPopup::Init(const Ref<ui::PopupHost>& host, const Content& content) {
    m_gameModeWriter->MarkModeInteraction(records::LevelType::ExpertMode);
    EventPopup::Init(host, content);
}

void ExpertModeStartPopup::OnAwake() {
    EventPopup::OnAwake();
    m_enterButton->OnClick().Add([this] { JoinAsync().Forget(); });
    m_enterOffline->OfflineChanged.Add(this, &ExpertModeStartPopup::RefreshButton);
}

void ExpertModeStartPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    auto challenge = ev.As<ExpertModeEvent>();
    // The given event may be null or of another kind; the current challenge then takes its place.
    if (!challenge) challenge = m_dataProvider->CurrentEvent();
    EventPopup::Setup(challenge, std::move(onCloseCallback));
    if (!challenge) {
        LogError("ExpertModeStartPopup: no ExpertModeEvent to display");
        return CloseImmediate();
    }
    m_challengeId = challenge->Id();
    m_expertModeEventManager->EventViewStats()->SetEventSeen(*challenge, /*hasCustomInfo=*/false);
    UpdateTimer(/*animateClock=*/true);
    m_infoLabel->SetArgument("levels", m_expertModeEventManager->GetTotalLevels(*challenge));
    m_dailyAttemptLabel->SetActive(!ExpertModeRetryRules::AllowsMultipleAttempts(*challenge));
    // The button is refreshed again once the chest has landed, because the refresh below still
    // finds it dropping and keeps the button disabled.
    m_chestIntro->Play([this, rewards = challenge->ChestRewards()] {
        RefreshButton();
        m_chestButton->SetRewards(rewards);
    });
    RefreshButton();
}

void ExpertModeStartPopup::OnEventTimerExpired() {
    m_isEventOver = true;
    RefreshButton();
}

void ExpertModeStartPopup::RefreshButton() {
    m_enterButton->SetInteractable(!m_isJoining && !m_isEventOver && !m_chestIntro->IsDropping() &&
                                   !m_enterOffline->IsOffline());
}

Task<> ExpertModeStartPopup::JoinAsync() {
    if (m_isJoining || m_isEventOver) co_return;
    auto self = Ref(this);
    auto challenge = m_expertModeEventManager->FindEvent(m_challengeId);
    if (!challenge) co_return Close();
    m_isJoining = true;
    RefreshButton();
    auto response = co_await m_expertModeEventManager->Join(*challenge);
    // The popup may have gone or been closed during the request.
    if (!self || IsClosed()) co_return;
    // Cleared before the response is examined, so that after an error the refreshed button can be
    // tapped again.
    m_isJoining = false;
    if (response != EventRequestResponse::NoError) co_return RefreshButton();
    // If the player joined before the chest had settled, the drop is not marked as shown.
    if (m_chestIntro->HasSettled()) m_levelSource->MarkChestDroppedInIntro();
    OnCloseActions().push_back(OpenAfterwards(m_eventPopupService, Ref<EventManager>(m_eventManager), m_challengeId,
                                              std::exchange(m_onCloseCallback, {})));
    Close();
}

Action<> OpenAfterwards(const Ref<contracts::IEventPopupService>& service, const Ref<EventManager>& events,
                        const std::string& eventId, Action<> onClosed) {
    // Captures the services and the id but not the popup, since the action runs when that is
    // closing.
    return [service, events, eventId, onClosed = std::move(onClosed)] {
        auto report = [onClosed](bool) {
            if (onClosed) onClosed();
        };
        // The event is looked up only when the action runs. If it has gone by then, the callback
        // is called directly, so that whoever waits is not left waiting.
        if (auto ev = events->GetEventById(eventId))
            service->ShowEventPopup(ev, report, {});
        else
            report({});
    };
}

COMPONENT(ExpertModeStartPopup);

}  // namespace game::events::expert
