#include "core/level/facade/LevelWonFlow.h"

#include "core/level/facade/CoreManager.h"
#include "core/level/facade/MemoryManager.h"
#include "core/level/facade/OutOfMovesFlow.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "foundation/records/Tokens.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/SyncManager.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/popups/GenericPlayPopup.h"

namespace game::level {

using namespace contracts;
using records::LevelType;

// --- the win. What others do with the news of it must not keep the player in the level.

// The news of the win take a frame of their own, because every live event listens to them. Nobody can leave the level
// meanwhile, since it is won.
void LevelWonFlow::LevelCompleted() {
    auto goal = m_core->GetRewardGoal();
    int coins = m_core->GetCollectedRoundedRewardCount(goal);
    auto record = m_core->GetLevelCompletedData(coins, /*completed=*/true);
    std::string levelText;  // It is taken now, because the news of the win lead on to the next level.
    if (auto source = m_core->ActiveLevelSource(); record.Mode == LevelType::ExpertMode)
        levelText = source->GetHudLevelText();
    Guarded("statistics of a won level", [&] { m_playerStatistics->ProcessLevelEndStats(record); });
    Signals::Send(record);
    Guarded("TutorialStepEvent",
            [] { Signals::Send(TutorialStepEvent{ToString(records::TutorialType::MetaFeature), "LevelComplete", 0}); });
    Guarded("lives after a won level", [&] { m_outOfMoves->RestoreLivesIfNeeded(); });
    m_core->SetExitScreen(records::Screens::completed);
    SendLevelCompleteAnalytics(coins);
    m_celebrate = [=, this] { Celebrate(goal, record, levelText); };
    CelebrateInNextFrame().Forget();
}

Task<> LevelWonFlow::CelebrateInNextFrame() {
    auto self = Ref(this);
    co_await NextFrame();
    if (self) self->CelebrateNow();
}

void LevelWonFlow::CelebrateNow() {
    if (auto celebrate = std::exchange(m_celebrate, {})) celebrate();
}

void LevelWonFlow::Celebrate(const Ref<SingleGoal>& goal, const contracts::LevelCompleted& record,
                             const std::string& levelText) {
    Tokens tokens;
    Guarded("tokens of a won level", [&] {
        m_playerStatistics->ProcessAnalyticsLevelEndStats(record);
        tokens = m_eventTokenInfoProvider->GetTokenEarnedData(m_playerStatistics);
    });
    int level = m_coreProgress->CurrentLevelNumber();
    auto difficulty = m_core->CurrentDifficultyLabel();
    Ref<ILevelCompletePopup> popup;
    Guarded("the popup of a won level", [&] { popup = ShowLevelCompletePopup(goal, tokens); });
    if (m_core->CurrentLevelType() != LevelType::EditorMode) {
        m_core->ResetLevelLoaded();
        Guarded("SyncManager", [&] { m_syncManager->CompleteLevel(level, m_core->CurrentLevelType(), difficulty); });
    }
    CloseAllOutOfMovesPopups();
    Guarded("statistics of the session", [&] { m_playerStatistics->ProcessSessionStats(true); });
    Guarded("saving a won level", [&] { m_userPrefs->Save(); });  // The player may kill the game at any moment.

    bool isRewardLevel = goal || ui::GenericPlayPopup::CheatShowRewardLevelSkin();
    if (!popup) return OnLevelCompletePopupClose(isRewardLevel, nullptr);
    levelText.empty() ? popup->SetLevelNumber(level) : popup->SetLevelText(levelText);
    Ref<ui::IPopup> shown = popup;
    popup->CloseCallback().Add([this, isRewardLevel, shown] { OnLevelCompletePopupClose(isRewardLevel, shown); });
}

void LevelWonFlow::SendLevelCompleteAnalytics(int collectedCoins) {
    try {
        m_levelSummaryAnalyticsHandler->TrySendLevelSummaryAnalytics(records::SummaryTrigger::LevelCompleted);
        if (collectedCoins > 0)
            m_inventory->SendCurrencyGainAnalytics(collectedCoins, 0, records::InventoryStrings::CurrencyHardCoin,
                                                   {.Action = "bonus_level", .ActionSub1 = "bonus_level"});
    } catch (...) {
        LogError("Error in while sending level complete analytics data: " + Describe(std::current_exception()));
    }
}

Ref<ILevelCompletePopup> LevelWonFlow::ShowLevelCompletePopup(const Ref<SingleGoal>& rewardGoal, const Tokens& tokens) {
    auto host = ui::PopupHost::Instance();
    if (rewardGoal) host->SetAnimatePopups(false);  // It is dressed first.
    auto popup = m_popups->Show<ILevelCompletePopup>();
    if (rewardGoal) host->SetAnimatePopups(true);
    if (!popup) return nullptr;
    if (rewardGoal) {
        popup->ApplyBonusLevelSkin();
        popup->PlayAppearAnimation();
    }
    popup->SetEventTokenBonus(tokens, m_core->GetLastCompletedLevelAttemptCount() < 2);
    popup->SetDifficultySkin(m_core->CurrentDifficultyLabel(),
                             /*isRewardLevel=*/rewardGoal || ui::GenericPlayPopup::CheatShowRewardLevelSkin());
    return popup;
}

void LevelWonFlow::CloseAllOutOfMovesPopups() {
    m_popups->CloseIfVisible<IOutOfCoinsPopup>();
    m_popups->CloseIfVisible<IOutOfMovesPopup>();
    m_popups->CloseIfVisible<IOutOfLivesPopup>();
    m_popups->CloseIfVisible<IGenericPlayPopup>();
}

// --- the way out

void LevelWonFlow::OnLevelCompletePopupClose(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup) {
    Guarded("SyncManager", [&] { m_syncManager->Flush(); });
    m_popups->CloseIfVisible<IOutOfCoinsPopup>();
    m_popups->CloseIfVisible<IOutOfMovesPopup>();
    m_popups->CloseIfVisible<IOutOfLivesPopup>();
    auto source = m_core->SourceOfThisLevel();
    if (source && source->TryShowLevelWon([=, this] { ExitAfterLevelWon(isRewardLevel, nullptr); })) {
        if (levelCompletePopup) levelCompletePopup->Close();
        return;
    }
    ExitAfterLevelWon(isRewardLevel, levelCompletePopup);
}

void LevelWonFlow::ExitAfterLevelWon(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup) {
    auto transition = m_core->GetLevelTransition();
    if (isRewardLevel && transition) transition->SetupRewardLevel();
    Signals::Send<LevelCompleteExitSignal>();
    if (!transition) return OnCloudPopupClose(levelCompletePopup);
    transition->SetSource(records::TransitionSource::LevelComplete);
    transition->Open([this, levelCompletePopup] { OnCloudPopupClose(levelCompletePopup); });
}

void LevelWonFlow::OnCloudPopupClose(const Ref<ui::IPopup>& levelCompletePopup) {
    if (levelCompletePopup) levelCompletePopup->Close();
    bool loadMeta = m_journeyManager->IsOnboardingDone();
    int introLevel = m_gameParameters->Data()->IntroCutsceneSagaLevel;
    if (introLevel >= 1 && m_coreProgress->CurrentSagaLevel() == introLevel + 1)
        m_core->OpenIntroCutscene([this, loadMeta] { ContinueFlow(loadMeta); });
    else
        ContinueFlow(loadMeta);
}

void LevelWonFlow::ContinueFlow(bool loadMeta) {
    if (!loadMeta) return Signals::Send<LoadCoreLevelEvent>();
    m_core->LeaveForMeta();
    if (!m_memoryManager) m_memoryManager = New<MemoryManager>(m_gameParameters->Data()->MemoryManagerEnabled);
    m_memoryManager->Unload();
}

static void InstallLevelWonFlow(Container& c) { c.Single<LevelWonFlow>(); }

INSTALLER("App", InstallLevelWonFlow);

}  // namespace game::level
