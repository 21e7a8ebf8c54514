#include "events/kinds/expert/ExpertModeLevelSource.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/hub/EventManager.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "events/kinds/expert/ExpertModeRunRecorder.h"
#include "events/ui/EventPopup.h"
#include "foundation/records/Players.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IEventScreens.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/skins/EventTemplates.h"

namespace game::events::expert {

using contracts::LandingScreenEventTypes;

constexpr double LEVEL_WON_WRITE_TIMEOUT = 10;  // Real seconds.

static void Call(const Action<bool>& callback, bool wasShown) {
    if (callback && !callback.Dead()) callback(wasShown);
}

static contracts::Parameters FailedAnalytics() {
    return analytics::AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Event", "", /*autoTriggered=*/true,
                                                             "challenge_failed", "ExpertMode");
}

// --- the levels of the run

std::vector<int> ExpertModeLevelSource::GetNextLevelsList() {
    auto ev = m_dataProvider->CurrentEvent();
    if (!ev) return {};
    int first = std::clamp(m_expertModeEventManager->GetLevelsCompleted(*ev), 0, ev->GetMaxScore());
    return {ev->levelsToPlay.begin() + first, ev->levelsToPlay.end()};
}

int ExpertModeLevelSource::GetCurrentLevelNumber() {
    auto levels = GetNextLevelsList();
    return levels.empty() ? m_coreProgress->CurrentLevelNumber() : levels.front();
}

void ExpertModeLevelSource::LoadLevelInfo() {
    m_coreManager->LoadLevelInfoAsync(GetCurrentLevelNumber(), GetNextLevelsList(), "").Forget();
}

void ExpertModeLevelSource::LoadCurrentLevel() {
    if (auto ev = m_dataProvider->CurrentEvent()) m_dataProvider->PinPlayedEvent(ev->Id());
    m_levelLaunched = true;
    QueueCompletedPopup(nullptr, nullptr);
    Signals::Send(contracts::LoadExpertModeLevelEvent{.LevelNumber = GetCurrentLevelNumber()});
}

std::string ExpertModeLevelSource::GetHudLevelText() {
    auto ev = m_dataProvider->CurrentEvent();
    if (!ev) return std::to_string(m_coreProgress->CurrentLevelNumber());
    return fmt::format("{}/{}", m_expertModeEventManager->GetRoundCurrent(*ev),
                       m_expertModeEventManager->GetTotalLevels(*ev));
}

Ref<skins::LevelDifficultySkin> ExpertModeLevelSource::DifficultySkin() {
    auto content = m_dataProvider->ContentOf(m_dataProvider->CurrentEvent());
    return content ? content->DifficultySkin : nullptr;
}

float ExpertModeLevelSource::GetMovesModification() {
    auto ev = m_dataProvider->CurrentEvent();
    return ev ? ev->GetMovesModification(m_playerProfile->GetExpertModeData().currentStreak,
                                         m_expertModeEventManager->GetLevelsCompleted(*ev))
              : 0;
}

// --- its popups

void ExpertModeLevelSource::Show(Challenge ev, Action<bool> onDone, const contracts::Parameters& analytics) {
    m_eventPopupService->ShowEventPopup(ev, std::move(onDone), analytics);
}

Ref<ui::IPopup> ExpertModeLevelSource::OpenPlayPopup() { return m_popupService->Show<contracts::IGenericPlayPopup>(); }

bool ExpertModeLevelSource::IsLossPending(Challenge ev) {
    return m_expertModeEventManager->HasJoined(*ev) &&
           (m_expertModeEventManager->HasLevelInProgress(*ev) || m_expertModeEventManager->IsCountdownPending(*ev));
}

bool ExpertModeLevelSource::IsLandingLossPending(Challenge ev) {
    // Whoever has played something else since then is not interrupted by the countdown.
    bool wasPlayedLast = m_gameModeService->LastLaunchedMode() == Mode();
    return IsLossPending(ev) && (wasPlayedLast || m_expertModeEventManager->HasLevelInProgress(*ev));
}

bool ExpertModeLevelSource::TryOpenMetaEntryPoint() {
    if (TryShowCompletedPopup({})) return true;
    auto ev = m_dataProvider->CurrentEvent();
    if (!ev || m_eventManager->IsOffline(ev)) return false;
    bool hasFailed = m_expertModeEventManager->HasFailed(*ev);
    if (IsLossPending(ev))
        ShowLossAsync(ev->Id(), {}).Forget();
    else if (!hasFailed || m_expertModeEventManager->IsRetryCooldownOver(*ev))
        Show(ev, {}, hasFailed ? FailedAnalytics() : contracts::Parameters());
    return true;
}

bool ExpertModeLevelSource::TryShowRunFailed(Action<> onClosed) {
    auto ev = m_dataProvider->CurrentEvent();
    if (ev) Show(ev, [onClosed](bool) { onClosed(); });
    return static_cast<bool>(ev);
}

bool ExpertModeLevelSource::TryShowLevelWon(Action<> onExit) {
    if (!m_dataProvider->CurrentEvent()) return false;
    ShowLevelWonAsync(std::move(onExit)).Forget();
    return true;
}

Task<> ExpertModeLevelSource::ShowLevelWonAsync(Action<> onExit) {
    auto write = m_runRecorder->LevelCompletedWrite();
    double end = Time::Real() + LEVEL_WON_WRITE_TIMEOUT;
    co_await WaitUntil([=] { return write.IsDone() || Time::Real() >= end; });
    bool isSaved = write.Status() == TaskStatus::Succeeded && write.Result() == EventRequestResponse::NoError;
    auto ev = isSaved ? m_dataProvider->CurrentEvent() : nullptr;
    if (!ev) co_return onExit();
    m_levelLaunched = false;
    Show(ev, [this, onExit](bool) {
        if (!m_levelLaunched) onExit();
    });
}

Task<> ExpertModeLevelSource::ShowLossAsync(std::string eventId, Action<bool> onDone) {
    auto ev = m_dataProvider->CurrentEvent(eventId);
    if (ev && m_expertModeEventManager->HasLevelInProgress(*ev)) {
        co_await Logged(m_expertModeEventManager->MarkChallengeFailed(*ev, /*exited=*/true));
        ev = m_dataProvider->CurrentEvent(eventId);
    }
    if (!ev) co_return Call(onDone, /*wasShown=*/false);
    m_eventInMemoryCache->SetLastShownValues(eventId, ev->BadgeProgress(), ev->BadgePosition());
    ShowCountdown(ev, std::move(onDone));
}

// First the event's popup plays the loss on its path. After that, the same call opens the countdown to the retry.
void ExpertModeLevelSource::ShowCountdown(Challenge ev, Action<bool> onDone) {
    if (!m_expertModeEventManager->IsCountdownPending(*ev)) return Call(onDone, /*wasShown=*/false);
    if (m_expertModeEventManager->GetEventState(*ev)->FailureShown) {
        m_expertModeEventManager->MarkCountdownShown(*ev).Forget();
        return Show(ev, std::move(onDone), FailedAnalytics());
    }
    auto onFailureShown = [this, id = ev->Id(), onDone](bool wasShown) {
        auto current = wasShown ? m_dataProvider->CurrentEvent(id) : nullptr;
        if (!current || !m_dataProvider->IsFailureShown()) return Call(onDone, wasShown);
        ShowCountdown(current, [onDone](bool) { Call(onDone, /*wasShown=*/true); });
    };
    Show(ev, onFailureShown, FailedAnalytics());
}

void ExpertModeLevelSource::QueueCompletedPopup(const Ref<ExpertModeEvent>& ev, const Ref<Entity>& original) {
    m_completedEvent = ev;
    m_completedPopupTemplate = original;
}

bool ExpertModeLevelSource::TryShowCompletedPopup(Action<> onClosed) {
    auto ev = std::exchange(m_completedEvent, nullptr);
    auto original = std::exchange(m_completedPopupTemplate, nullptr);
    auto popup = ev && original ? m_popupService->ShowFromBundle<EventPopup>(original) : nullptr;
    if (popup) popup->Setup(ev, std::move(onClosed));
    return static_cast<bool>(popup);
}

// --- the landing screen

bool ExpertModeLevelSource::WantsToRun(LandingScreenEventTypes type) {
    if (type != LandingScreenEventTypes::ExpertMode) return false;
    if (m_completedEvent && m_completedPopupTemplate) return true;
    auto ev = m_dataProvider->CurrentEvent();
    return ev && IsLandingLossPending(ev);
}

void ExpertModeLevelSource::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) {
    if (TryShowCompletedPopup([evt] { evt->Complete(/*popupOpened=*/true); })) return;
    auto ev = m_dataProvider->CurrentEvent();
    if (ev && IsLandingLossPending(ev))
        ShowLossAsync(ev->Id(), [evt](bool wasShown) { evt->Complete(wasShown); }).Forget();
    else
        evt->Complete(/*popupOpened=*/false);
}

static void InstallExpertModeLevels(Container& c) {
    c.Single<ExpertModeLevelSource, contracts::IGameModeLevelSource>();
    landing::BindDirectRule<ExpertModeLevelSource>(c, LandingScreenEventTypes::ExpertMode);
}

INSTALLER("App", InstallExpertModeLevels, 1042);

}  // namespace game::events::expert
