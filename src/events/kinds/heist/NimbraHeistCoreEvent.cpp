#include "events/kinds/heist/NimbraHeistCoreEvent.h"

#include "engine/core/Game.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventPopupService.h"
#include "events/kinds/heist/NimbraHeistEventManager.h"
#include "framework/runtime/StartUp.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::events::heist {

using contracts::CoreLevelLoaded;
using contracts::LoadMetaSceneEvent;

void NimbraHeistCoreEvent::Init() {
    if (IsInit()) return;
    CoreEventBase::Init();
    m_showLosingAfterLossAversion = false;
    Signals::Connect<CoreLevelLoaded>(this, &NimbraHeistCoreEvent::OnLevelLoaded);
    Signals::Connect<LoadMetaSceneEvent>(this, &NimbraHeistCoreEvent::OnLevelUnloaded);
    Signals::Connect<contracts::LevelCompleted>(this, &NimbraHeistCoreEvent::OnLevelCompleted);
    Signals::Connect<contracts::LevelFailed>(this, &NimbraHeistCoreEvent::OnLevelFailed);
}

void NimbraHeistCoreEvent::Reset() {
    CoreEventBase::Reset();
    m_playedEventId.clear();
    m_showLosingAfterLossAversion = false;
    Signals::Disconnect<CoreLevelLoaded>(this, &NimbraHeistCoreEvent::OnLevelLoaded);
    Signals::Disconnect<LoadMetaSceneEvent>(this, &NimbraHeistCoreEvent::OnLevelUnloaded);
    Signals::Disconnect<contracts::LevelCompleted>(this, &NimbraHeistCoreEvent::OnLevelCompleted);
    Signals::Disconnect<contracts::LevelFailed>(this, &NimbraHeistCoreEvent::OnLevelFailed);
}

Ref<NimbraHeistEvent> NimbraHeistCoreEvent::CurrentEvent() {
    return m_eventQuery->GetEndedOrCurrentEvent<NimbraHeistEvent>().As<NimbraHeistEvent>();
}

Ref<NimbraHeistEvent> NimbraHeistCoreEvent::PlayedEvent() { return m_manager->FindEvent(m_playedEventId); }

// --- levels

void NimbraHeistCoreEvent::OnLevelLoaded() {
    auto ev = CurrentEvent();
    bool isRunning = ev && !m_hub->HasEventEnded(ev);
    m_playedEventId = isRunning ? ev->Id() : "";
    if (!isRunning) return;
    m_manager->BeginLevel(ev->Id());
    m_manager->FailSafeCrossroads(ev->Id(), /*isActiveFromEndScreen=*/false).Forget();
}

void NimbraHeistCoreEvent::OnLevelUnloaded() { m_playedEventId.clear(); }

void NimbraHeistCoreEvent::OnLevelCompleted(contracts::LevelCompleted&) {
    if (auto ev = PlayedEvent()) m_manager->SetLevelCompleted(ev->Id()).Forget();
}

void NimbraHeistCoreEvent::OnLevelFailed(contracts::LevelFailed& level) {
    m_showLosingAfterLossAversion = false;
    auto ev = level.MovesSpend ? PlayedEvent() : nullptr;
    if (!ev) return;
    bool isLastLife = m_manager->GetEventState(*ev)->CurrentLives <= 1;
    m_showLosingAfterLossAversion = isLastLife && !ev->IsBalloonEvent() && ShouldShowLossAversion();
    m_manager->SetLevelFailed(ev->Id(), m_showLosingAfterLossAversion).Forget();
}

bool NimbraHeistCoreEvent::ShouldShowLossAversion() {
    auto ev = PlayedEvent();
    return ev && !m_hub->HasEventEnded(ev) && !m_manager->HasNothingToLose(*ev);
}

// --- its popup

Ref<contracts::IEvent> NimbraHeistCoreEvent::LevelEndEvent() { return CurrentEvent(); }

bool NimbraHeistCoreEvent::NeedsLevelCompleteInteraction() {
    auto ev = CurrentEvent();
    if (!ev || ev->IsBalloonEvent() || m_hub->HasEventEnded(ev)) return false;
    auto state = m_manager->GetEventState(*ev);
    NimbraHeistMap map(*ev, *state);
    if (map.IsFinalNode()) return state->LastShownScore != state->CurrentScore;
    return map.IsRewardChoiceNode() || (map.IsCrossroadNode() && !state->HasChoiceAt(state->CurrentScore));
}

void NimbraHeistCoreEvent::ShowEventPopup(Action<bool> onComplete) {
    m_showLosingAfterLossAversion = false;
    auto ev = CurrentEvent();
    if (!ev || m_manager->IsStartPopupPending(*ev)) return onComplete(false);
    auto analytics = analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event");
    m_eventPopupService->ShowEventPopup(ev, std::move(onComplete), analytics);
}

void NimbraHeistCoreEvent::SaveCrossroadChoice(const std::string& eventId, int choice) {
    auto ev = m_manager->FindEvent(eventId);
    if (!ev) return;
    const char* first = ev->IsTreasureDive() ? "choose_top_path" : "choose_left_path";
    // Reports have always called the lower way of a dive the left one.
    const char* second = ev->IsTreasureDive() ? "choose_left_path" : "choose_right_path";
    SendEventActionAnalytics(eventId, choice > 1 ? second : first);
    m_manager->SaveCrossroadChoice(eventId, choice).Forget();
}

void NimbraHeistCoreEvent::SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) {
    auto ev = m_manager->FindEvent(eventId);
    if (!ev) return;
    auto report = ev->GetProgressAnalyticsParameters(-1);
    report.Set("action", actionName);
    m_hub->SendEventReport("event_action", *ev, report);
}

namespace {

void InstallHeistCoreEvent(Container& c) { c.Single<NimbraHeistCoreEvent, contracts::ILevelEndPopup>(); }

INSTALLER("App", InstallHeistCoreEvent, 1004);
START_UP(50, NimbraHeistCoreEvent);

}  // namespace
}  // namespace game::events::heist
