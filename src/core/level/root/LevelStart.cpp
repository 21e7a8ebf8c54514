// TevikLevel: from a built level to the first tap.
#include "core/boosters/BoosterManager.h"
#include "core/boosters/powerups/PowerUpManager.h"
#include "core/hud/popups/IWinStreakPreLevelPopup.h"
#include "core/hud/tutorials/TutorialHandler.h"
#include "core/level/facade/CoreManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/effects/EventsEffectsManager.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/moves/MoveCountAssistants.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/core/Game.h"
#include "engine/physics/Physics.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "foundation/records/GameModes.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPerformance.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/contracts/LoadedLevelInfo.h"

namespace game::level {

using ui::PopupHost;

namespace {
// The pause also ends when the level is left meanwhile.
struct PhysicsPause {
    PhysicsPause() { Physics::SetRunning(false); }

    ~PhysicsPause() { Physics::SetRunning(true); }
};

// Runs a step that the level can be played without. A failure is logged, and the start goes on.
template <class F> void Try(const std::string& problem, F step) {
    try {
        step();
    } catch (const Error& e) { LogError(problem + e.what()); }
}

void ReportMissingForWinStreak(const std::string& reference) {
    LogError("[TevikLevel] " + reference + " reference missing! Cannot give win streak boosters!");
}
}  // namespace

Routine TevikLevel::StartLevel() {
    {
        PhysicsPause pause;
        co_await Frames();
        InitializeLevelComponentManagers();
    }
    co_await Frames();

    if (auto transition = PopupHost::GetOpenedPopup<contracts::ILevelTransitionPopup>()) transition->Close();
    float loadTime = m_coreManager ? m_coreManager->GetLevelLoadTime() : 0;
    bool hasMechanicTutorial = m_tutorialHandler && m_tutorialHandler->LevelHasTutorial();
    co_await WaitForLevelStartTransitions(hasMechanicTutorial);

    if (m_spawner) {
        m_spawner->ResetSafeguardCheckTimestamp();
        m_spawner->SetAutoSpawning(true);
    } else {
        LogError("Start Level - Spawner missing!");
    }
    if (m_levelSummaryAnalyticsHandler) m_levelSummaryAnalyticsHandler->SetLevelLoadTime(loadTime);
    Try("Start Level - Null Reference Exception in analytics setup : ", [&] { HandleLevelStartAnalytics(loadTime); });
    StartMonitoring();
    if (m_tutorialHandler) co_await m_tutorialHandler->TryStartMechanicTutorial(hasMechanicTutorial);

    Activate();
    if (m_tutorialHandler) co_await m_tutorialHandler->RunInteractiveTutorials();
    co_await HandleWinStreakEventBonuses();
    if (m_preLevelBoosters && m_coreManager) co_await m_preLevelBoosters->CreateBoosters(m_skipTransitions);
    if (m_preLevelChoice) m_preLevelChoice->ClearPreLevelBoosters(/*consumePreLevelBoosters=*/true);
}

void TevikLevel::InitializeLevelComponentManagers() {
    if (m_boosters) m_boosters->Init(this);
    m_levelGoals->Init();
    Try("Error instantiating EventsEffectsManager: ",
        [&] { Owner()->Add<rules::EventsEffectsManager>()->Init(this, m_coreEventHooks, m_eventQuery); });
    HandleBeforeLevelStart();
}

// --- Changes before the start

void TevikLevel::HandleBeforeLevelStart() {
    if (m_levelSummaryAnalyticsHandler) {
        m_levelSummaryAnalyticsHandler->ResetAdButtonBoosterUsed();
        m_levelSummaryAnalyticsHandler->ResetMoveThrottleCounter();
    }
    Signals::Send(
        contracts::BeforeStartLevelEvent{.CurrentLevel = m_coreManager ? m_coreManager->CurrentLevelNumber() : 0,
                                         .Mode = m_gameModeService ? m_gameModeService->ActiveMode() : m_levelType,
                                         .IsRewardLevel = m_levelGoals->HasRewardGoal()});
    if (!m_coreManager) return;

    auto& goals = m_levelGoals->Progress();
    Try("Start Level - Null Reference Exception in core modifiers setup or other move count modifications: ", [&] {
        if (m_superBombMoveCountAssistant)
            m_superBombMoveCountAssistant->OnLevelGoalsInit(goals, m_coreManager->IsSuperBombActive());
        if (m_expertModeMoveCountAssistant) m_expertModeMoveCountAssistant->OnLevelGoalsInit(goals);
        Try("Start Level - Null Reference Exception in dynamic moves setup",
            [&] { HandleMoveCountModifiersBeforeLevelStart(); });
        if (m_coreModifiersManager) m_coreModifiersManager->ApplyCoreModifiers();
        if (m_winStreakMoveCountAssistant) m_winStreakMoveCountAssistant->OnLevelGoalsInit(goals);
    });
}

void TevikLevel::HandleMoveCountModifiersBeforeLevelStart() {
    if (!m_coreManager->IsInit()) return;  // A re-login has begun, and is about to end this level.
    if (!m_coreManager->LevelLoader()) return LogError("HandleBeforeStart: Null CoreLevelLoader");
    if (!m_gameModeService || !m_gameModeService->Rules().DynamicDifficultyModifiersAllowed) return;
    float multiplier = m_legacyDifficultyManager ? m_legacyDifficultyManager->GetCurrentMultiplier() : 0;
    if (multiplier <= 0) return;
    int moves = ToInt(static_cast<float>(m_levelGoals->Progress()->MovesAmount()) * multiplier);
    Signals::Send(contracts::MoveCountEvent{
        .Moves = moves, .Type = records::MoveEventType::DynamicMoves, .InstantUpdateUI = true});
    m_coreManager->LevelLoader()->CurrentLoadedLevel()->ReliefMovesAdded = moves;
}

void TevikLevel::HandleLevelStartAnalytics(float loadTime) {
    auto loaded = m_coreManager ? m_coreManager->LevelLoader()->CurrentLoadedLevel() : nullptr;
    if (!m_levelStartAnalytics || !loaded) return;
    m_levelStartAnalytics->SendLevelStartAnalytics(loadTime);
    m_levelStartAnalytics->SendLevelStartImpressions(loaded->LevelContentType);
    m_levelStartAnalytics->SetCrashReportKeys(loaded->LevelName, loaded->LevelVersion(), loaded->LevelTag);
}

// --- The camera preview

Routine TevikLevel::WaitForLevelStartTransitions(bool skipLevelGoalsPopup) {
    m_levelCamera->StartInitialMove();
    if (m_levelGoals->HasRewardGoal() || skipLevelGoalsPopup) m_levelCamera->FinishInitialMove();
    while (!m_levelCamera->PrelevelScrollComplete()) {
        if (m_skipTransitions) {
            m_levelCamera->FinishInitialMove();
            if (m_powerUps) m_powerUps->UpdatePowerButtonsState(/*showFree=*/true);
            co_return;
        }
        co_await Frames();
    }
}

void TevikLevel::SkipLevelStartTransitions() {
    if (!HasTutorial()) m_skipTransitions = true;
}

bool TevikLevel::HasTutorial() {
    return m_levelGoals->Data()->ShowTutorial || (m_tutorialHandler && m_tutorialHandler->HasTutorial());
}

// --- Activation

void TevikLevel::StartMonitoring() {
    Signals::Send<contracts::CoreLevelLoaded>();
    m_levelTime = m_timeSpent = 0;
    RegisterUpdate();
}

void TevikLevel::Activate() {
    if (m_skipLevelTransitionsButton) m_skipLevelTransitionsButton->SetActive(false);
    if (m_performanceMonitor) m_performanceMonitor->StartMonitoring();
    m_isLevelRunning = true;
    m_lastUpdate = Time::Real();
    objects::TouchableObject::SetTouchingEnabled(true);
    if (m_levelGoals->HasRewardGoal()) TouchConversionToggle();
}

// --- Boosters given at the start

Routine TevikLevel::HandleWinStreakEventBonuses() {
    constexpr float DELAY_AFTER_SKIP = 1, SHOWN_BEFORE = 0.1f, LONGEST_WAIT = 5;  // Seconds.
    co_await Seconds(m_skipTransitions ? DELAY_AFTER_SKIP : m_newWinStreakDelay);
    if (m_isExitingLevel || !m_coreManager) co_return;  // A level that a tool opened has no streak.
    if (!m_winStreakEventManager) co_return ReportMissingForWinStreak("WinStreakEventManager");
    if (!m_preLevelBoosters) co_return ReportMissingForWinStreak("PreLevelBooster");
    if (m_gameModeService && !m_gameModeService->Rules().WinStreakUsable) co_return;
    if (!m_winStreakEventManager->HasWinStreak() && m_preLevelBoosters->GetMinimumBoosters() < 1) co_return;

    auto factory = m_container->TryResolve<Factory<hud::IWinStreakPreLevelPopup>>();
    if (auto popup = factory ? factory->Create() : nullptr) {
        PopupHost::Instance()->CreatePopupFromFactory(popup.As<ui::Popup>(), {}, {});
        popup->Setup(m_preLevelBoosters);
        co_await Seconds(SHOWN_BEFORE);
        if (!popup) co_return;
        auto bonuses = popup->ApplyWinStreakBonuses(DestroyToken());
        co_await Until([bonuses] { return bonuses.IsDone(); });
        bonuses.Forget();  // This logs a failure.
    }
    double end = Time::Now() + LONGEST_WAIT;
    co_await Until([this, end] { return !m_preLevelBoosters->WaitingOnLevelStartBlasts() || Time::Now() > end; });
    if (m_preLevelBoosters->WaitingOnLevelStartBlasts())
        LogError("The boosters of the win streak did not end in time. The start goes on.");
}

void TevikLevel::OnExtraBoosters(boosters::PreLevelBoosters::ExtraBoostersEvent& e) {
    if (!e.ExtraBoosters.empty() && m_preLevelBoosters) m_preLevelBoosters->SpawnExtraBoosters(e.ExtraBoosters);
}

// --- The conversion rate of reward levels

void TevikLevel::TouchConversionToggle() {
    if (!m_isLevelRunning) return;
    if (m_conversionShowingRoutine) {
        std::exchange(m_conversionShowingRoutine, {}).Stop();
        ShowBonusLevelConversionRate(false);
    } else {
        m_conversionShowingRoutine = StartRoutine(ShowBonusLevelConversionRateForAWhile());
    }
}

Routine TevikLevel::ShowBonusLevelConversionRateForAWhile() {
    ShowBonusLevelConversionRate(true);
    co_await Seconds(3);
    ShowBonusLevelConversionRate(false);
}

void TevikLevel::ShowBonusLevelConversionRate(bool show) {
    if (!m_bonusLevelConversionInformation || !m_rewardManager) return;
    int rate = m_rewardManager->GetNuggetToCoinConversionRate();
    m_bonusLevelConversionInformation->SetActive(true);
    if (auto label = m_bonusLevelConversionInformation->FindInChildren<RichText>(Include::Inactive))
        label->SetText(std::to_string(rate) + " : 1");
    if (auto clips = m_bonusLevelConversionInformation->Find<ClipPlayer>())
        clips->Play(show ? "TooltipShow" : "TooltipHide");
}

}  // namespace game::level
