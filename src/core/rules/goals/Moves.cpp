#include <fmt/format.h>

#include "audio/Core.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/analytics/SingleLevelProgressionStatistics.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/flyers/FlyingGoalObjectManager.h"
#include "core/rules/goals/IngameAffirmationController.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {

using namespace contracts;
using records::MoveEventType;

void LevelGoals::BoosterActivated(BoosterActivatedEvent* e) {
    if (e && e->ActivationType == records::BoosterActivationType::UserActivated) UseMove();
    RestartCheckForOutOfMoves();
}

void LevelGoals::AnnounceMovesLeft(int movesLeft, bool instantly) {
    Signals::Send(MoveCountEvent{.Moves = movesLeft, .Type = MoveEventType::Total, .InstantUpdateUI = instantly});
}

void LevelGoals::UseMove() {
    if (!m_currentGoals) return;
    auto mode = m_tevikLevel->CurrentLevelType();
    bool isPeak = mode == records::LevelType::NimbraPeak && m_nimbraPeakManager;
    int level = isPeak          ? m_nimbraPeakManager->GetCurrentLevelNumber()
                : m_coreManager ? m_coreManager->CurrentLevelNumber()
                                : 0;
    Signals::Send(MoveCountEvent{.Moves = 1,
                                 .MovesLeft = m_currentGoals->MovesLeft(),
                                 .CurrentLevel = level,
                                 .IsRewardLevel = HasRewardGoal(),
                                 .Mode = mode,
                                 .Type = MoveEventType::Remove});
    if (m_ingameAffirmationController) m_ingameAffirmationController->ResetDestroyedMatchableCount();

    int movesLeft = m_currentGoals->UseMove();
    if (movesLeft < 0) {
        LogError(fmt::format("{} Moves left below zero: {}, clamping to zero.", "LevelGoals", movesLeft));
        movesLeft = 0;
    }
    TellWhenAttemptCounts();
    AnnounceMovesLeft(movesLeft);

    if (movesLeft == 5 && !std::exchange(m_fiveMovesLeftShown, true)) {
        Signals::Send<FiveMovesLeftSignal>();
        audio::Core::PostEvent("ui/ui_5movesleft");
    }
    if (movesLeft == 1) StartRoutine(AnnounceLastMove());
    if (movesLeft == 0)
        StartCheckForOutOfMoves();
    else
        CheckMovesThreshold();
}

// It waits for the end of the turn, whose praise would hide it.
Routine LevelGoals::AnnounceLastMove() {
    constexpr float PRAISE_SECONDS = 1.5f;
    while (HasActiveBoosters()) co_await Frames();
    co_await Seconds(PRAISE_SECONDS);
    bool isLast = m_currentGoals && m_currentGoals->MovesLeft() == 1 && m_tevikLevel->IsLevelRunning();
    if (isLast && !m_completed && !IsComplete()) Signals::Send(IngameAffirmationController::AFFIRMATION_KEY_LAST_MOVE);
}

void LevelGoals::TellWhenAttemptCounts() {
    if (!m_playerStatistics || !m_gameParameters || !m_outOfMoves) return;
    auto history = m_playerStatistics->GetAttemptsHistory();
    int movesUsed = history->Last() ? history->Last()->MovesUsed : 0;
    if (movesUsed == m_gameParameters->Data()->ClearFirstTryEventMovesLimit)
        m_outOfMoves->OnLevelStartMoveLimitReached();
}

void LevelGoals::CheckMovesThreshold() {
    float threshold = CurrentMovesThreshold();
    if (threshold <= 0 || m_currentGoals->InitialMovesAmount() < 1) return;
    float left =
        static_cast<float>(m_currentGoals->MovesLeft()) / static_cast<float>(m_currentGoals->InitialMovesAmount());
    if (1 - left >= threshold) StartRoutine(DelayedCheckpointCompletionCheck());
}

void LevelGoals::OnMovesAdded(MoveCountEvent* e) {
    if (!e || !m_currentGoals) return;
    int before = m_currentGoals->MovesLeft();
    bool instantly = false;
    if (e->Type == MoveEventType::Add) {
        m_currentGoals->SetMovesAdded(m_currentGoals->MovesAdded() + e->Moves);
        Signals::Send(contracts::Singular::ExtraMove());
        if (m_completionStatistics)
            m_completionStatistics->AddGoalsCompletedAtExtraMoves(
                e->Source, m_completionStatistics->GetCompletedGoalsPercentage());
    } else if (e->Type == MoveEventType::DynamicMoves || e->Type == MoveEventType::PlusMovesBlock) {
        m_currentGoals->SetMovesAmount(m_currentGoals->MovesAmount() + e->Moves);
        instantly = true;
    }
    if (m_currentGoals->MovesLeft() != before) AnnounceMovesLeft(m_currentGoals->MovesLeft(), instantly);
}

void LevelGoals::AddPlusMovesFlyer(int counterIndex, const Ref<ui::RewardObjectFloater>& flyer) {
    m_plusMovesFliers[counterIndex] = flyer;
}

void LevelGoals::RemovePlusMovesFlyer(int counterIndex) { m_plusMovesFliers.erase(counterIndex); }

bool LevelGoals::AreMovesFlying() {
    std::erase_if(m_plusMovesFliers, [](auto& flyer) { return !flyer.second; });  // A lost one brings no moves.
    return !m_plusMovesFliers.empty();
}

// --- no moves left: the level is lost when everything has come to its end and the goals are still not met

void LevelGoals::StartCheckForOutOfMoves() {
    m_checkMovesRoutine.Stop();
    m_checkMovesRoutine = StartRoutine(DelayedCheckForOutOfMoves());
}

void LevelGoals::RestartCheckForOutOfMoves() {
    if (m_checkMovesRoutine) StartCheckForOutOfMoves();
}

void LevelGoals::StopCheckForOutOfMovesRoutine() {
    m_checkMovesRoutine.Stop();
    if (ui::PopupHost::HasInstance()) ui::PopupHost::CloseIfVisible<IOutOfMovesPopup>();
}

bool LevelGoals::HasActiveBoosters() const {
    auto& boosters = m_tevikLevel->Boosters();
    return boosters && boosters->HasActiveBoosters();
}

Ref<FlyingGoalObjectManager> LevelGoals::GetFlyingGoalObjectManager() const {
    auto& variable = m_tevikLevel->FlyingObjectManagerVariable();
    auto object = variable ? variable->CurrentValue() : nullptr;
    return object ? object->Find<FlyingGoalObjectManager>() : nullptr;
}

Routine LevelGoals::DelayedCheckForOutOfMoves() {
    constexpr float LONGEST_WAIT_FOR_BOOSTERS = 10, LONGEST_WAIT_FOR_REST = 5;  // In seconds, each all together.
    bool isRewardLevel = HasRewardGoal();
    auto flyers = isRewardLevel ? GetFlyingGoalObjectManager() : nullptr;
    float waited = 0;
    for (bool atRest = false; !atRest;) {
        atRest = true;
        for (; HasActiveBoosters() && waited < LONGEST_WAIT_FOR_BOOSTERS; waited += Time::Delta()) {
            atRest = false;
            co_await Frames();
        }
        while (flyers && flyers->CurrentFloaterCount() > 0) {
            atRest = false;
            co_await Frames();
        }
    }
    co_await Seconds(isRewardLevel ? 1 : 3);
    // What still rolls or swims may reach its goal.
    for (waited = 0; !m_tevikLevel->LevelStable() && waited < LONGEST_WAIT_FOR_REST; waited += Time::Delta())
        co_await Frames();

    CheckForLevelCompletion();
    if (float threshold = CurrentMovesThreshold(); threshold > 0) Signals::Send(MovesThresholdReachedEvent{threshold});
    if (!m_completed && !AreMovesFlying() && m_currentGoals->MovesLeft() <= 0) m_tevikLevel->OutOfMoves();
}

Routine LevelGoals::DelayedCheckpointCompletionCheck() {
    while (HasActiveBoosters() && m_tevikLevel->IsLevelRunning()) co_await Frames();
    if (m_tevikLevel->IsLevelRunning()) Signals::Send(MovesThresholdReachedEvent{CurrentMovesThreshold()});
}

}  // namespace game::rules
