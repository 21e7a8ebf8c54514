#include "events/ui/EventPopup.h"

#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/shell/screen/LandingScreen.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/assets/EventExtensions.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/ISkins.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/timers/EventTimer.h"
#include "shared/ui/timers/TimerAsync.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::events {

using HomeVisibility = shell::LandingScreen::LandingScreenVisibilityEvent;
using ServerAnswer = server::ClientOperationManager::OperationQueueSuccessEvent;

void EventPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_avatarRewardContainer, m_completedContainer, m_endedContainer, m_closeButton, m_infoButton,
           m_customInfoPopup, m_timer, m_timerAsync, InfoTooltipTransform);
}

void EventPopup::Init(const Ref<ui::PopupHost>& host, const Content& content) {
    Popup::Init(host, content);
    if (m_closeButton) {
        m_closeButton->OnClick().Clear();
        m_closeButton->OnClick().Add(this, &EventPopup::Close);
    }
    if (m_infoButton) {
        m_infoButton->OnClick().Clear();
        m_infoButton->OnClick().Add(this, &EventPopup::OnInfoButtonClicked);
    }
}

void EventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    m_eventReference = ev;
    m_onCloseCallback = std::move(onCloseCallback);
    auto config = m_eventConfigurationProvider->GetConfiguration(ev);
    m_showTimer = !config || !config->HideEventTimer();
    if (m_completedContainer) m_completedContainer->SetActive(false);
    if (m_endedContainer) m_endedContainer->SetActive(false);
}

void EventPopup::RefreshEventData() {
    if (m_eventReference && !m_eventReference->Id().empty())
        m_eventReference = m_eventManager->GetEventById(m_eventReference->Id());
}

void EventPopup::OnEnabled() {
    Popup::OnEnabled();
    Signals::Connect<ServerAnswer>(this, &EventPopup::NoteServerAnswer);
}

void EventPopup::OnDisabled() {
    Signals::Disconnect<ServerAnswer>(this, &EventPopup::NoteServerAnswer);
    Popup::OnDisabled();
}

void EventPopup::NoteServerAnswer() {
    if (!IsDissappearing() && !IsClosed()) OnServerAnswer();
}

// --- The countdown

void EventPopup::OnUpdate() {
    if ((m_updateTimer += Time::Delta()) < 1) return;
    m_updateTimer = 0;
    UpdateTimer(/*animateClock=*/true);
    if (m_eventEnded || !m_eventReference || !m_eventManager->HasEventEnded(m_eventReference)) return;
    m_eventEnded = true;
    RaiseFinishedEvent();
}

void EventPopup::UpdateTimer(bool animateClock) {
    if (!m_eventReference) return;
    DisposeTimerSubscription();
    if (!m_showTimer) {
        if (m_timer) m_timer->Owner()->SetActive(false);
        if (m_timerAsync) m_timerAsync->Owner()->SetActive(false);
        return;
    }
    double timeLeft = m_eventManager->GetTimeLeft(m_eventReference);
    if (m_timer) m_timer->UpdateTimer(timeLeft, animateClock, /*showFinished=*/false);
    if (m_timerAsync)
        m_timerSubscription = m_timerAsync->UpdateTimerSubscription(timeLeft, /*showFinished=*/true,
                                                                    {this, &EventPopup::OnEventTimerExpired});
}

void EventPopup::DisposeTimerSubscription() {
    if (auto subscription = std::exchange(m_timerSubscription, nullptr)) subscription->Dispose();
}

// --- The info button

void EventPopup::OnInfoButtonClicked() {
    if (m_customInfoPopup)
        ShowCustomInfoPopup();
    else
        ShowInfoTooltip();
}

Ref<ui::Popup> EventPopup::ShowCustomInfoPopup() {
    if (m_eventReference) m_eventManager->SetInfoSeen(*m_eventReference);
    return m_popupService->ShowFromBundle<ui::Popup>(m_customInfoPopup, GetPopupContent(), {}, m_gameParameters);
}

void EventPopup::ShowInfoTooltip() {
    auto config = m_eventConfigurationProvider->GetConfiguration(m_eventReference);
    if (!config) return;
    auto key = assets::EventConfigurationExtensions::GetTooltipLocalization(*config, *m_eventReference).Value;
    auto tooltip = key.empty() ? nullptr : ui::PopupHost::ShowToolTip<ui::EventInfoTooltip>("eventInfo");
    if (!tooltip) return;
    tooltip->SetLocalizationKey(key);
    if (InfoTooltipTransform) tooltip->Owner()->SetPosition(InfoTooltipTransform->Position());
}

// --- The first visit

bool EventPopup::Introduce() {
    auto ev = m_eventReference;
    if (!ev || m_eventManager->HasInfoBeenSeen(ev) || m_eventManager->HasEventEnded(ev)) return false;
    m_eventManager->SetInfoSeen(*ev);
    m_isExplaining = true;
    ExplainAsync().Forget();
    return true;
}

Task<> EventPopup::ExplainAsync() {
    constexpr float SECONDS_TO_LOOK = 0.5f;
    auto ct = DestroyToken();
    co_await WaitUntil([this] { return !IsAppearing() && IsOnTop(); }, ct);
    co_await Delay(SECONDS_TO_LOOK, ct);
    if (!IsDissappearing() && IsOnTop()) OnInfoButtonClicked();
    co_await WaitUntil([this] { return IsOnTop(); }, ct);
    m_isExplaining = false;
}

// --- States

void EventPopup::SetCompletedState() {
    if (m_completedContainer) m_completedContainer->SetActive(true);
}

void EventPopup::SetEndedState() {
    if (m_endedContainer) m_endedContainer->SetActive(true);
    m_seenEventEnd = true;
}

void EventPopup::SetupAvatarReward() {
    if (!m_avatarRewardContainer || !m_eventReference) return;
    auto avatar = m_eventReference->GetAvatarReward(&assets::EventFrameworkExtensions::IsAvatar);
    m_avatarRewardContainer->Owner()->SetActive(avatar.has_value());
    if (avatar) m_avatarRewardContainer->SetBadge(m_badgeSpriteMapping->GetPlayerBadge(avatar->itemID));
}

// --- Opening and closing

// The home screen shows through the popup while that fades in, so it is hidden only now.
void EventPopup::OnAppeared() {
    Popup::OnAppeared();
    if (CoversHomeScreen()) Signals::Send(HomeVisibility{.Visible = false});
}

void EventPopup::BackButtonPress() {
    if (!m_preventClose) Popup::BackButtonPress();
}

// Both ways of closing pass here exactly once, so the callback of Setup always runs.
void EventPopup::OnDisappearing() {
    if (m_onCloseCallback) OnCloseActions().push_back(std::exchange(m_onCloseCallback, {}));
    Popup::OnDisappearing();
    if (CoversHomeScreen()) Signals::Send(HomeVisibility{.Visible = true});
    UnregisterUpdate();
}

void EventPopup::OnDestroyed() {
    Popup::OnDestroyed();
    DisposeTimerSubscription();
}

COMPONENT(EventPopup);

}  // namespace game::events
