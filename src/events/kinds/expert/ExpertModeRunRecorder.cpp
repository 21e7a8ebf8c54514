/*
 * Turns level signals into calls on the event manager, so that a run is recorded while it is
 * played. Each handler first checks the mode and the joined event, and does nothing if either is
 * missing. A counted attempt marks the level as in progress, and a win or a loss then reports how
 * it ended.
 */
#include "events/kinds/expert/ExpertModeRunRecorder.h"

#include "engine/core/Game.h"
#include "events/kinds/expert/ExpertModeDataProvider.h"
#include "events/kinds/expert/ExpertModeEvent.h"
#include "server/operations/LevelCompleteOperations.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::events::expert {

using records::LevelType;

void ExpertModeRunRecorder::Initialize() {
    Signals::Connect<contracts::LevelAttemptCounted>(this, &ExpertModeRunRecorder::OnLevelAttemptCounted);
    Signals::Connect<contracts::LevelCompleted>(this, &ExpertModeRunRecorder::OnLevelCompleted);
    Signals::Connect<contracts::LevelFailed>(this, &ExpertModeRunRecorder::OnLevelFailed);
}

Ref<ExpertModeEvent> ExpertModeRunRecorder::JoinedEvent() {
    auto ev = m_dataProvider->CurrentEvent();
    return ev && m_expertModeEventManager->HasJoined(*ev) ? ev : nullptr;
}

bool ExpertModeRunRecorder::IsPlayingExpertMode() { return m_gameModeService->ActiveMode() == LevelType::ExpertMode; }

// If the game is closed from here on, the mark costs the run at the next start.
void ExpertModeRunRecorder::OnLevelAttemptCounted() {
    auto ev = IsPlayingExpertMode() ? JoinedEvent() : nullptr;
    if (!ev) return;
    // The mark has to be made before the save below, or the save would not contain it.
    m_expertModeEventManager->MarkLevelInProgress(*ev).Forget();
    m_userPrefs->Save();  // Otherwise killing the game at once would spare the run.
}

void ExpertModeRunRecorder::OnLevelCompleted(contracts::LevelCompleted& level) {
    // The mode comes from the signal here, so the result does not depend on which mode is active
    // by now.
    auto ev = level.Mode == LevelType::ExpertMode ? JoinedEvent() : nullptr;
    if (!ev) return;
    auto stats = server::LevelCompleteOperationBase::ParseCollectableStatistics(m_playerStatistics).stats;
    // The task is kept so that others can wait for it through LevelCompletedWrite. Each win
    // replaces the one before.
    m_levelCompletedWrite = m_expertModeEventManager->MarkLevelCompleted(*ev, stats);
    m_levelCompletedWrite.Forget();
}

void ExpertModeRunRecorder::OnLevelFailed(contracts::LevelFailed& level) {
    auto ev = IsPlayingExpertMode() ? JoinedEvent() : nullptr;
    if (!ev) return;
    // Only a level with MovesSpend set fails the challenge, whether it was lost or quit. Otherwise
    // it is merely reported as an early exit.
    if (level.MovesSpend)
        m_expertModeEventManager->MarkChallengeFailed(*ev, /*exited=*/level.Quit).Forget();
    else
        m_expertModeEventManager->ReportLevelExitedEarly(*ev);
}

// Starts from the mode's entry in the table and applies the event's own switches, so two events
// may differ in their boosters and streaks.
records::GameModeRules ExpertModeRunRecorder::RulesFor(const ExpertModeEvent& ev) {
    auto& allowed = ev.enabledFeatures;
    return records::GameModeRulesTable::For(LevelType::ExpertMode)
        .WithAllowances(allowed.preBoosters, allowed.powerups, allowed.plus3WithAds)
        .WithStreaks(allowed.superBomb, allowed.winStreak);
}

static void InstallExpertModeRecorder(Container& c) { c.Single<ExpertModeRunRecorder>(); }

INSTALLER("App", InstallExpertModeRecorder, 1042);

}  // namespace game::events::expert
