/*
 * Draws the badge of one event, keeps it up to date and opens the event's popup on a tap. Setup
 * supplies the event, and OnEventUpdate then decides what is seen: nothing, an event that has not
 * ended, or an ended one whose rewards are unclaimed. Until the end a routine calls Refresh each
 * second, which fetches the event again by its id and leads back to OnEventUpdate. A badge with
 * nothing to show collapses to size zero but stays active, so a later update can bring it back.
 */
#include "events/badges/EventBadge.h"

#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/badges/EventBadgeDecorators.h"
#include "events/badges/EventBadgeHandler.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "framework/ui/widgets/FloatingTextManager.h"
#include "server/queue/ClientOperationManager.h"
#include "server/state/UserData.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/controls/TemplateHolders.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events {

COMPONENT(EventBadge);

void EventBadge::Describe(Fields& f) {
    f("NetworkConnectionRequiredText", m_networkConnectionRequiredText)("Contents", m_contents);
    f("BadgeIcon", m_badgeIcon)("TrophyFlier", m_trophyFlier)("TrophyTarget", m_trophyTarget);
    f("ShowMultipleFliers", m_showMultipleFliers)("ProgressionFillIndicator", m_progressionFillIndicator);
    STORED(FlierConfig, m_mainElements, m_maxTokens, m_floatingTokensScoreText, m_floatingTokensContainer);
    STORED(m_tokenCurveConfig, m_tokenIconOffset, m_tokenTextOffset);
    STORED(m_progressText, m_emptyProgressFillValue, m_fullProgressFillValue);
    STORED(m_doublerIndicatorContainer, m_initialMultiplierTextTransform, m_initialResultTextTransform);
    STORED(m_initialTokens, m_tokensMultiplier, m_resultTexts);
    f.Operation("CreateFlyingTrophy", this, &EventBadge::CreateFlyingTrophy);
    f.Operation("DisplayFloatingTokensScoreText", this, &EventBadge::DisplayFloatingTokensScoreText);
}

// A badge with a call to action shows that in place of its plain contents, looks up no timer and
// takes its button from inside it. The searches include inactive objects, because a part may start
// switched off.
void EventBadge::OnAwake() {
    m_originalSize = Owner()->Rect().SizeDelta();  // Later the badge may be collapsed.
    m_decorators = Owner()->FindAllInChildren<IEventBadgeDecorator>(Include::Inactive);
    auto callToAction = Owner()->FindInChildren<EventBadgeCTA>(Include::Inactive);
    m_hasCallToAction = bool(callToAction);
    if (callToAction) {
        if (m_contents) m_contents->SetActive(false);
        m_contents = callToAction->Owner();
    } else {
        m_timer = Owner()->FindInChildren<ui::TimerAsync>(Include::Inactive);
    }
    m_button = (callToAction ? m_contents : Owner())->FindInChildren<Button>(Include::Inactive);
    if (m_button) m_button->OnClick().Add(this, &EventBadge::OnTap);
}

void EventBadge::OnEnabled() {
    ForgetFliers();
    // OnDisabled stops the routines but leaves m_isActive as it was. Without this reset
    // SetEventActive(true) could return early, and the update each second would not start again.
    SetEventActive(false);
    OnEventUpdate();
    if (!ui::PopupHost::HasInstance()) return;
    m_popupOpened = ui::PopupHost::Instance()->OnPopupOpened().Add([self = Ref(this)](const Ref<ui::Popup>&) {
        if (self) self->FinishProgressAnimation();
    });
}

void EventBadge::OnDisabled() {
    m_popupOpened.Dispose();
    StopAllRoutines();
}

void EventBadge::Setup(const Ref<Event>& ev) {
    // This has to come before m_currentEvent is set, as only a badge without an event takes
    // LastSeenScore.
    if (!m_currentEvent) LastSeenScore = Shown(*ev).score;
    m_currentEvent = ev;
    m_currentEventConfig = m_eventManager->GetConfiguration(ev);
    if (m_progressionFillIndicator) {
        m_progressionFillIndicator->Owner()->Parent()->SetActive(ev->ShowProgressRingInBadge());
        if (HidesTimer()) {
            if (m_progressText) m_progressText->Owner()->SetActive(true);
            m_emptyProgressFillValue = 0.1f;
            m_fullProgressFillValue = 0.9f;
        }
    }
    if (m_currentEventConfig) ApplySkin(m_currentEventConfig->Skin());
    for (auto& decorator : m_decorators) decorator->Setup(ev);
    // If no fliers are due, the decorators need not wait, and the update below may refresh them.
    if (!ShouldSpawnFliers(ev)) m_readyToUpdateBadgeCTA = true;
    OnEventUpdate();
}

void EventBadge::ApplySkin(const Ref<skins::EventSkin>& skin) {
    // Only the contents change. Other parts of a badge, such as the milestone event's bar, keep their own icons.
    if (skin) skin->Badge.Apply(m_contents ? m_contents : Owner(), /*checkChildrenOfImages=*/true);
}

int EventBadge::GetPriority() {
    return m_currentEventConfig ? m_landingScreenManager->BadgeSortingPriority(m_currentEventConfig->Name()) : 0;
}

// Events of one configuration share a key: "Race" gives "PreviousPositionRace".
std::string EventBadge::PrefsKey() const {
    return "PreviousPosition" + (m_currentEvent ? m_currentEvent->configuration : "");
}

bool EventBadge::Remove() {
    if (IsInColumn())
        Destroy(Owner());
    else
        Owner()->SetActive(false);
    return true;
}

// --- drawing

bool EventBadge::IsShowing() const { return Owner() && Owner()->IsActive(); }

bool EventBadge::HidesTimer() const { return m_currentEventConfig && m_currentEventConfig->HideEventTimer(); }

// The manager may hold a newer object for the same id. If it returns null, the contents are hidden
// until Setup supplies another event.
void EventBadge::Refresh() {
    if (!IsShowing()) return;
    if (!m_currentEvent) return ShowContents(false);
    m_currentEvent = m_eventManager->GetEventById(m_currentEvent->Id());
    OnEventUpdate();
}

// An ended event stays visible until its rewards are claimed, though its timer is hidden and its
// routine stops.
void EventBadge::OnEventUpdate() {
    if (!IsShowing() || m_trophiesFlying > 0) return;
    auto ev = m_currentEvent;
    if (!ev || !m_eventManager->IsEventReady(ev)) return ShowContents(false);
    if (m_readyToUpdateBadgeCTA) RefreshDecorators();
    bool hasEnded = m_eventManager->HasEventEnded(ev);
    if (hasEnded && ev->rewardsClaimed) {
        // The position kept for this configuration is reset, so that its next event does not start
        // from the old one.
        m_userData->SetInt(PrefsKey(), -1);
        return ShowContents(false);
    }
    ShowContents(true);
    SetEventActive(!hasEnded);
    if (!m_hasCallToAction) DrawBody();
}

void EventBadge::DrawBody() {
    auto& ev = *m_currentEvent;
    DrawTimeLeft();
    // A negative score is replaced by the present progress, so that earlier progress does not
    // count as a new gain.
    if (Shown(ev).score < 0) m_eventInMemoryCache->SetLastShownValues(ev.Id(), ev.BadgeProgress(), ev.BadgePosition());
    if (!m_currentEventConfig) return;
    // The flag's old value is passed on, so the call that sets it draws without animation and
    // later ones animate.
    if (m_currentEventConfig->IsSinglePlayer())
        UpdateProgressBar(Shown(ev).score, /*animate=*/std::exchange(m_progressBarInitialized, true));
    auto skin = m_currentEventConfig->Skin();
    if (!HidesTimer() || !skin || !m_badgeIcon) return;
    for (auto& replaced : skin->Badge.Sprites)
        if (replaced.Name == "EmptyBadgeIcon") m_badgeIcon->Find<Image>()->SetSprite(replaced.Sprite);
}

void EventBadge::DrawTimeLeft() {
    if (!m_timer || HidesTimer()) return;
    double seconds =
        m_eventManager->IsWarmingUp(m_currentEvent) ? m_eventManager->GetTimeUntilStart(*m_currentEvent) : 0;
    // This also covers a warm-up whose start time has been reached: 0 seconds falls through to the
    // time left.
    if (seconds <= 0) seconds = m_eventManager->GetTimeLeft(m_currentEvent);
    m_timer->SingleUpdate(seconds, /*showFinished=*/false);
}

void EventBadge::RefreshDecorators() {
    for (auto& decorator : m_decorators)
        if (m_currentEvent) decorator->Refresh(m_currentEvent);
}

// Shrinking the badge lets the column close the gap. The early return spares the column a new
// layout on each update, of which there is one every second while the event is active.
void EventBadge::ShowContents(bool show) {
    if (m_contents) m_contents->SetActive(show);
    Vec2 size = show ? m_originalSize : Vec2();
    if (Owner()->Rect().SizeDelta() == size) return;
    Owner()->Rect().SetSizeDelta(size);
    if (auto column = Owner()->Parent()) column->Rect().ContentChanged();
}

void EventBadge::SetEventActive(bool active) {
    // The early return also keeps a second routine from starting beside the first.
    if (std::exchange(m_isActive, active) == active) return;
    if (m_timer) m_timer->Owner()->SetActive(active && m_currentEventConfig && !HidesTimer());
    if (active)
        StartRoutine(UpdateEverySecond());
    else
        StopAllRoutines();
}

// Once the event has ended, this asks for fresh data, refreshes the badge a last time and leaves
// the loop.
Routine EventBadge::UpdateEverySecond() {
    for (bool hasEnded = false; !hasEnded;) {
        co_await Seconds(1);
        hasEnded = m_currentEvent && m_eventManager->HasEventEnded(m_currentEvent);
        if (hasEnded) m_eventManager->RefreshData({});
        Refresh();
    }
}

// --- popups

contracts::Parameters EventBadge::PopupAnalytics(bool autoTriggered,
                                                 const std::pair<std::string, std::string>& trigger) {
    return analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event",
                                                             BadgeHandler ? BadgeHandler->GetBadgeIndex(*this) : "",
                                                             autoTriggered, trigger.first, trigger.second);
}

void EventBadge::OnTap() {
    auto ev = m_currentEvent ? m_eventManager->GetEventById(m_currentEvent->Id()) : nullptr;
    if (!ev || !ev->IsBadgeTappable()) return;
    Signals::Send(contracts::HapticsSignals::HapticEffect{records::HapticEffect::Selection});
    if (m_eventManager->IsOffline(ev)) {
        if (m_clientOperationManager->CurrentSyncStatus() != records::SyncStatus::Syncing)
            m_clientOperationManager->Flush();
        return Signals::Send(ui::FloatingTextEvent{m_networkConnectionRequiredText, nullptr});
    }
    // The badge may be destroyed while the popup is open, so self is tested. The callback is taken
    // out before it runs, so it runs once and may itself set a new one.
    auto onClosed = [self = Ref(this)](bool) {
        if (!self) return;
        if (auto callback = std::exchange(self->PopupCloseCallback, {})) callback();
        self->Refresh();
    };
    m_eventPopupService->ShowEventPopup(ev, onClosed,
                                        PopupAnalytics(/*autoTriggered=*/false, ev->GetTriggerDataForPopupAnalytics()));
}

// The callback gets false at once if there is no event, and it runs after the popup closes even if
// the badge has gone. The event is read again after Refresh, which may have replaced it or set it
// to null.
void EventBadge::ShowStartEvent(Action<bool> callback) {
    if (!Owner() || !m_currentEvent) return callback(false);
    auto onClosed = [self = Ref(this), callback](bool wasShown) {
        if (self) self->Refresh();
        if (auto ev = self ? self->m_currentEvent : nullptr)
            self->UpdateAndShowScore(ev->Id(), ev->BadgeProgress(), ev->BadgePosition());
        callback(wasShown);
    };
    auto ev = m_currentEvent;
    m_eventPopupService->ShowEventPopup(
        ev, onClosed, PopupAnalytics(/*autoTriggered=*/true, {"event_started", ToString(ev->eventType)}));
}

}  // namespace game::events
