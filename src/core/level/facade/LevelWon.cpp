#include "core/level/facade/CoreManager.h"
#include "core/level/facade/MemoryManager.h"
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

// --- what was won

Ref<CoreManager::SingleGoal> CoreManager::GetRewardGoal() {
    auto goals = m_tevikLevelInstance ? m_tevikLevelInstance->LevelGoals() : nullptr;
    return goals ? goals->GetRewardGoal() : nullptr;
}

int CoreManager::GetCollectedRoundedRewardCount(const Ref<SingleGoal>& goal) {
    if (!goal) return 0;
    int nuggetsForCoin = std::max(1, m_rewardManager->GetNuggetToCoinConversionRate());
    return static_cast<int>(std::ceil(static_cast<double>(goal->Amount) / nuggetsForCoin));
}

CoreManager::Tokens CoreManager::GetTokenEarnedLevelCompleteData(int collectedRewardCount) {
    auto tokens = m_eventTokenInfoProvider->GetTokenEarnedData(m_playerStatistics);
    if (collectedRewardCount < 1) return tokens;
    auto coins = tokens.emplace_back(New<records::TokenInfo>());
    coins->Sprite = m_rewardManager->CoinSprite();
    coins->Amount = coins->AnalyticsAmount = collectedRewardCount;
    Signals::Send(InventoryBlockCoinUpdatesEvent{.Block = true});
    return tokens;
}

bool CoreManager::IsAttemptCounted() {
    return m_playerStatistics->GetAttemptsHistory()->GetLevelMovesSpend(CurrentLevelNumber()) >=
           m_gameParameters->Data()->ClearFirstTryEventMovesLimit;
}

contracts::LevelCompleted CoreManager::GetLevelCompletedData(int collectedRewardCount, bool completed) {
    auto loaded = LoadedLevel();
    auto progress = GoalProgress();
    auto mode = CurrentLevelType();
    return {.LevelName = loaded ? loaded->LevelName : "",
            .CurrentLevel = m_coreProgress->CurrentLevelNumber(),
            .MoveCount = MovesAmount(),
            .RemainingMoves = progress ? progress->MovesLeft() : 0,
            .TimeSpent = m_tevikLevelInstance->TimeSpentInLevel(),
            .Mode = mode,
            .CurrentNimbraPeakLevel = m_nimbraPeakManager->GetCurrentLevelNumber(),
            .CurrentExpertModeLevel = mode == LevelType::ExpertMode ? ExpertModeLevelNumber : 0,
            .IsRewardLevel = IsRewardLevel(),
            .IsCompleted = completed,
            .CollectedCoins = collectedRewardCount,
            .ConsideredAsAttempt = IsAttemptCounted()};
}

// --- the win. What others do with the news of it must not keep the player in the level.

// The news of the win take a frame of their own, because every live event listens to them. Nobody can leave the level
// meanwhile, since it is won.
void CoreManager::LevelCompleted() {
    auto goal = GetRewardGoal();
    int coins = GetCollectedRoundedRewardCount(goal);
    auto record = GetLevelCompletedData(coins, /*completed=*/true);
    std::string levelText;  // It is taken now, because the news of the win lead on to the next level.
    if (auto source = ActiveLevelSource(); record.Mode == LevelType::ExpertMode) levelText = source->GetHudLevelText();
    Guarded("statistics of a won level", [&] { m_playerStatistics->ProcessLevelEndStats(record); });
    Signals::Send(record);
    Guarded("TutorialStepEvent",
            [] { Signals::Send(TutorialStepEvent{ToString(records::TutorialType::MetaFeature), "LevelComplete", 0}); });
    Guarded("lives after a won level", [&] { RestoreLivesIfNeeded(); });
    m_exitScreen = Screens::completed;
    SendLevelCompleteAnalytics(coins);
    CelebrateInNextFrame(goal, record, levelText).Forget();
}

Task<> CoreManager::CelebrateInNextFrame(Ref<SingleGoal> goal, contracts::LevelCompleted record,
                                         std::string levelText) {
    auto self = Ref(this);
    co_await NextFrame();
    if (!self) co_return;
    Tokens tokens;
    Guarded("tokens of a won level", [&] {
        m_playerStatistics->ProcessAnalyticsLevelEndStats(record);
        tokens = m_eventTokenInfoProvider->GetTokenEarnedData(m_playerStatistics);
    });
    int level = m_coreProgress->CurrentLevelNumber();
    auto difficulty = CurrentDifficultyLabel();
    Ref<ILevelCompletePopup> popup;
    Guarded("the popup of a won level", [&] { popup = ShowLevelCompletePopup(goal, tokens); });
    if (CurrentLevelType() != LevelType::EditorMode) {
        ResetLevelLoaded();
        Guarded("SyncManager", [&] { m_syncManager->CompleteLevel(level, CurrentLevelType(), difficulty); });
    }
    CloseAllOutOfMovesPopups();
    Guarded("statistics of the session", [&] { m_playerStatistics->ProcessSessionStats(true); });
    Guarded("saving a won level", [&] { m_userPrefs->Save(); });  // The player may kill the game at any moment.

    bool isRewardLevel = goal || ui::GenericPlayPopup::CheatShowRewardLevelSkin();
    if (!popup) co_return OnLevelCompletePopupClose(isRewardLevel, nullptr);
    levelText.empty() ? popup->SetLevelNumber(level) : popup->SetLevelText(levelText);
    Ref<ui::IPopup> shown = popup;
    popup->CloseCallback().Add([this, isRewardLevel, shown] { OnLevelCompletePopupClose(isRewardLevel, shown); });
}

void CoreManager::RestoreLivesIfNeeded() {
    if (std::exchange(m_wasLifeConsumed, false))
        m_lifeManager->AddLives(1, /*callLivesChangedEvent=*/true, /*ignoreMaxLives=*/true,
                                /*callLivesChangedOnFloatingEvent=*/false);
}

void CoreManager::SendLevelCompleteAnalytics(int collectedCoins) {
    try {
        m_levelSummaryAnalyticsHandler->TrySendLevelSummaryAnalytics(records::SummaryTrigger::LevelCompleted);
        if (collectedCoins > 0)
            m_inventory->SendCurrencyGainAnalytics(collectedCoins, 0, records::InventoryStrings::CurrencyHardCoin,
                                                   {.Action = "bonus_level", .ActionSub1 = "bonus_level"});
    } catch (...) {
        LogError("Error in while sending level complete analytics data: " + Describe(std::current_exception()));
    }
}

Ref<ILevelCompletePopup> CoreManager::ShowLevelCompletePopup(const Ref<SingleGoal>& rewardGoal, const Tokens& tokens) {
    auto host = ui::PopupHost::Instance();
    if (rewardGoal) host->SetAnimatePopups(false);  // It is dressed first.
    auto popup = m_popups->Show<ILevelCompletePopup>();
    if (rewardGoal) host->SetAnimatePopups(true);
    if (!popup) return nullptr;
    if (rewardGoal) {
        popup->ApplyBonusLevelSkin();
        popup->PlayAppearAnimation();
    }
    popup->SetEventTokenBonus(tokens, GetLastCompletedLevelAttemptCount() < 2);
    popup->SetDifficultySkin(CurrentDifficultyLabel(),
                             /*isRewardLevel=*/rewardGoal || ui::GenericPlayPopup::CheatShowRewardLevelSkin());
    return popup;
}

void CoreManager::CloseAllOutOfMovesPopups() {
    m_popups->CloseIfVisible<IOutOfCoinsPopup>();
    m_popups->CloseIfVisible<IOutOfMovesPopup>();
    m_popups->CloseIfVisible<IOutOfLivesPopup>();
    m_popups->CloseIfVisible<IGenericPlayPopup>();
}

// --- the way out

void CoreManager::OnLevelCompletePopupClose(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup) {
    Guarded("SyncManager", [&] { m_syncManager->Flush(); });
    m_popups->CloseIfVisible<IOutOfCoinsPopup>();
    m_popups->CloseIfVisible<IOutOfMovesPopup>();
    m_popups->CloseIfVisible<IOutOfLivesPopup>();
    auto source = m_tevikLevelInstance ? LevelSourceOf(CurrentLevelType()) : nullptr;
    if (source && source->TryShowLevelWon([=, this] { ExitAfterLevelWon(isRewardLevel, nullptr); })) {
        if (levelCompletePopup) levelCompletePopup->Close();
        return;
    }
    ExitAfterLevelWon(isRewardLevel, levelCompletePopup);
}

void CoreManager::ExitAfterLevelWon(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup) {
    auto transition = GetLevelTransition();
    if (isRewardLevel && transition) transition->SetupRewardLevel();
    Signals::Send<LevelCompleteExitSignal>();
    if (!transition) return OnCloudPopupClose(levelCompletePopup);
    transition->SetSource(records::TransitionSource::LevelComplete);
    transition->Open([this, levelCompletePopup] { OnCloudPopupClose(levelCompletePopup); });
}

void CoreManager::OnCloudPopupClose(const Ref<ui::IPopup>& levelCompletePopup) {
    if (levelCompletePopup) levelCompletePopup->Close();
    bool loadMeta = m_journeyManager->IsOnboardingDone();
    int introLevel = m_gameParameters->Data()->IntroCutsceneSagaLevel;
    if (introLevel >= 1 && m_coreProgress->CurrentSagaLevel() == introLevel + 1)
        OpenIntroCutscene([this, loadMeta] { ContinueFlow(loadMeta); });
    else
        ContinueFlow(loadMeta);
}

void CoreManager::ContinueFlow(bool loadMeta) {
    if (!loadMeta) return Signals::Send<LoadCoreLevelEvent>();
    LeaveForMeta();
    m_memoryManager->Unload();
}

void CoreManager::OpenIntroCutscene(Action<> onClose) {
    Signals::Send(
        OpenCutsceneEvent{.AnalyticsEventName = "intro_viewed", .SceneName = "IntroVideoScene", .OnClose = onClose});
}

}  // namespace game::level
