/*
 * Connects the meta game with the puzzle: it listens for requests to load a level, and answers
 * questions about the level from two sources. What was read from the level's data comes from the
 * library's loader, and what happens in play comes from the TevikLevel instance. Either can be
 * absent, so most answers go through LoadedLevel, GoalData or GoalProgress, which return null
 * then, and fall back to a neutral value. Init subscribes to the signals and opens the library.
 * BeforeReset cancels running work, and Reset then takes down what Init built.
 */
#include "core/level/facade/CoreManager.h"

#include "core/boosters/BoosterManager.h"
#include "core/level/facade/PreLevelChoice.h"
#include "core/level/facade/SagaLevelSource.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "core/rules/spawn/SpawnDefinitions.h"
#include "core/rules/spawn/SpawnSequence.h"
#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IAnalyticsManager.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/LoadedLevelInfo.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/difficulty/GameModeLevelSources.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::level {

using namespace contracts;
using records::ItemType;
using records::LevelType;

// --- start-up

void CoreManager::Init(Action<Ref<runtime::IInitializable>> onComplete) {
    // A repeated call must not subscribe again, or each signal would be handled twice.
    if (m_isInit) return;
    // Reset leaves a cancelled source behind, so each start needs a fresh one before its token
    // goes to the library.
    m_lifeTime = CancelSource();
    m_preLevelChoice->ResetAdButtonBooster();
    m_subscriptions.Add(Signals::Connect<LoadCoreLevelEvent>(this, &CoreManager::LoadSagaLevel));
    m_subscriptions.Add(Signals::Connect<LoadNimbraPeakLevelEvent>(this, &CoreManager::LoadNimbraPeakLevel));
    m_subscriptions.Add(Signals::Connect<LoadExpertModeLevelEvent>(this, &CoreManager::LoadExpertModeLevel));
    m_subscriptions.Add(Signals::Connect<LoadMetaSceneEvent>(this, &CoreManager::OnLoadMetaScene));

    auto sources = m_container->ResolveAll<IGameModeLevelSource>();
    // The saga's source is made here because it needs this manager. It joins the ones that the
    // container knows.
    sources.push_back(New<SagaLevelSource>(this, m_coreProgress, m_popups));
    m_levelSources = New<difficulty::GameModeLevelSources>(std::move(sources));
    m_library->Open(m_lifeTime.Token());
    m_isInit = true;
    // The callback comes last, so whoever waits for it finds the level sources and the library
    // ready.
    if (onComplete) onComplete(Ref<runtime::IInitializable>(this));
}

// This is a step of its own so that running tasks see the cancellation before Reset takes the
// loader from them.
void CoreManager::BeforeReset() { m_lifeTime.Cancel(); }

void CoreManager::Reset() {
    m_subscriptions.Clear();
    // Closing the library drops its loader, which is why the questions below test LevelLoader()
    // first.
    if (m_library) m_library->Close();
    m_levelSources = nullptr;
    m_isInit = m_isLoadingLevel = false;
}

void CoreManager::Dispose() {
    // The order matters: cancel first, then take down.
    BeforeReset();
    Reset();
}

// --- the game mode that the level belongs to

Ref<IGameModeLevelSource> CoreManager::LevelSourceOf(LevelType mode) const {
    // Before Init and after Reset there are no sources, and the answer is null.
    return m_levelSources ? m_levelSources->For(mode) : nullptr;
}

Ref<IGameModeLevelSource> CoreManager::ActiveLevelSource() {
    // A mode without a source of its own falls back to the saga. The result is still null while
    // the manager is not initialised.
    auto source = LevelSourceOf(m_gameModeService->ActiveMode());
    return source ? source : LevelSourceOf(LevelType::Saga);
}

Ref<IGameModeLevelSource> CoreManager::SourceOfThisLevel() {
    // This goes by the type of the level that runs, not by the active mode, and it does not fall
    // back to the saga.
    return m_tevikLevelInstance ? LevelSourceOf(CurrentLevelType()) : nullptr;
}

// --- questions about the level

Ref<LoadedLevelInfo> CoreManager::LoadedLevel() const {
    return LevelLoader() ? LevelLoader()->CurrentLoadedLevel() : nullptr;
}

CoreManager::LoadedInfo CoreManager::LoadedLevelInfo() { return LoadedLevel(); }

void CoreManager::SetCurrentLoadedLevelInfo(const LoadedInfo& info) {
    // The loader has to exist here. The interface is cast back to the concrete class that the
    // loader keeps.
    LevelLoader()->SetCurrentLoadedLevel(info.As<contracts::LoadedLevelInfo>());
}

void CoreManager::ResetLevelLoaded() { SetCurrentLoadedLevelInfo(nullptr); }

std::optional<int> CoreManager::CurrentDifficulty() {
    auto loaded = LoadedLevel();
    // An empty optional means that no level is loaded, which differs from a difficulty of 0.
    return loaded ? std::optional(loaded->Difficulty()) : std::nullopt;
}

std::optional<int> CoreManager::TotalDynamicMoves() {
    auto loaded = LoadedLevel();
    return loaded ? std::optional(loaded->TotalDynamicMoves()) : std::nullopt;
}

int CoreManager::MovesAmount() {
    auto goals = GoalData();
    // This is the number in the level's goal data, while InitialMovesCount and
    // LevelGoalProgressMoves read the progress of the running attempt.
    return goals ? goals->MovesAmount : 0;
}

Ref<records::LevelGoalsData> CoreManager::GoalData() {
    auto goals = m_tevikLevelInstance ? m_tevikLevelInstance->LevelGoals() : nullptr;
    return goals ? goals->Data() : nullptr;
}

Ref<LevelGoalsDataRuntime> CoreManager::GoalProgress() {
    auto goals = m_tevikLevelInstance ? m_tevikLevelInstance->LevelGoals() : nullptr;
    return goals ? goals->Progress() : nullptr;
}

int CoreManager::InitialMovesCount() {
    auto progress = GoalProgress();
    return progress ? progress->InitialMovesAmount() : 0;
}

int CoreManager::LevelGoalProgressMoves() {
    auto progress = GoalProgress();
    return progress ? progress->MovesAmount() : 0;
}

records::DifficultyLabelType CoreManager::CurrentDifficultyLabel() {
    auto goals = GoalData();
    // There is no neutral label to fall back to, so this throws where its neighbours return 0 or
    // null.
    if (!goals) throw NullReferenceError("TevikLevelInstance is null");
    return goals->DifficultyLabel;
}

std::optional<records::CoreLevelAnalyticsData> CoreManager::GetCoreLevelAnalytics() {
    auto loaded = LoadedLevel();
    // The goals come from the loaded data here, so this works without a TevikLevel instance.
    auto goals = loaded && loaded->LevelData ? loaded->LevelData->LevelGoalData() : nullptr;
    if (!goals) return {};
    auto camera = loaded->LevelData->LevelCameraData();
    return records::CoreLevelAnalyticsData{
        .DifficultyTarget = goals->Difficulty,
        .AnalyticsDifficultyLabel = goals->GetAnalyticsDifficultyLabel(),
        .LevelVersion = loaded->LevelVersion(),
        .CameraWaypointsCount = camera ? static_cast<int>(camera->Waypoints.size()) : 0,
        .LevelTag = loaded->LevelTag};
}

std::string CoreManager::LastLoadedLevelName() { return LevelLoader() ? LevelLoader()->LastLoadedLevelName() : ""; }

Ref<CoreManager::SingleGoal> CoreManager::GetRewardGoal() {
    auto goals = m_tevikLevelInstance ? m_tevikLevelInstance->LevelGoals() : nullptr;
    return goals ? goals->GetRewardGoal() : nullptr;
}

int CoreManager::GetCollectedRoundedRewardCount(const Ref<SingleGoal>& goal) {
    if (!goal) return 0;
    // The lower bound of 1 keeps a rate of 0 from causing a division by zero.
    int nuggetsForCoin = std::max(1, m_rewardManager->GetNuggetToCoinConversionRate());
    // A started coin counts as a whole one: 25 nuggets at 10 for a coin give 2.5, and so 3 coins.
    return static_cast<int>(std::ceil(static_cast<double>(goal->Amount) / nuggetsForCoin));
}

bool CoreManager::IsAttemptCounted() {
    // Reaching the limit exactly is enough: with a limit of 3, the third move makes the attempt
    // count.
    return m_playerStatistics->GetAttemptsHistory()->GetLevelMovesSpend(CurrentLevelNumber()) >=
           m_gameParameters->Data()->ClearFirstTryEventMovesLimit;
}

// Call this while the level still exists, because its type and the time spent are read from the
// instance without a test.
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

void CoreManager::SendItemUseAnalytics(ItemType type, const std::string& itemId) {
    auto progress = GoalProgress();
    m_analyticsManager->SendItemUseAnalytics({.ItemType = type,
                                              .ItemID = itemId,
                                              .ObjectiveCleared = GetObjectiveClearedAnalytics(),
                                              .MoveCount = progress ? progress->MovesLeft() : 0,
                                              .MovesLimit = MovesAmount(),
                                              .MovesModified = GetMovesModified(),
                                              .Amount = 1});
}

int CoreManager::GetObjectiveClearedPercentage() {
    auto progress = GoalProgress();
    auto data = GoalData();
    // The answer -1 stands for unknown, and GetObjectiveClearedAnalytics turns it into an empty
    // text.
    if (!progress || !data) return -1;
    int starting = 0, remaining = 0;
    // The two lists are matched by index, and the shorter one sets the end.
    for (std::size_t i = 0; i < std::min(progress->Goals().size(), data->Goals.size()); ++i) {
        starting += data->Goals[i].Amount;
        remaining += progress->Goals()[i]->Amount;
    }
    // Without any amount to collect there is no share, and the division below would be by zero.
    if (starting <= 0) return -1;
    // With goals of 10 and 30, of which 5 and 10 remain, 15 / 40 is 37.5%. That rounds to 38, so
    // 62 is returned.
    return 100 - RoundHalfEven(static_cast<float>(remaining) / static_cast<float>(starting) * 100);
}

std::string CoreManager::GetObjectiveClearedAnalytics() {
    int percentage = GetObjectiveClearedPercentage();
    return percentage < 0 ? "" : std::to_string(percentage);
}

int CoreManager::GetMovesModified() {
    // Both parts count: the moves that the loaded level was given dynamically, and those acquired,
    // taken from the statistic that is not the total.
    return TotalDynamicMoves().value_or(0) +
           m_playerStatistics->GetStatCount(records::StatType::MovesAcquired, /*isTotalStat=*/false);
}

std::string CoreManager::GetCurrentLevelTagDebug() {
    // The tag is looked up from the most direct source to the most general: the loaded level, the
    // analytics cache, the active mode's source, the pack of the current saga level, and last the
    // meta file. The first one that is not empty wins.
    auto cachedInfo = m_analyticsManager ? m_analyticsManager->GetCachedCurrentLevelInfo() : std::nullopt;
    auto cached = cachedInfo ? cachedInfo->LevelTag : "";
    if (auto loaded = LoadedLevel(); loaded && !loaded->LevelTag.empty()) {
        if (loaded->LevelTag != cached)
            LogError("Loaded level's level_tag and cached level_tag mismatch: " + loaded->LevelTag + " vs " + cached);
        // When the two differ, the mismatch is logged, but the tag of the loaded level still wins.
        return loaded->LevelTag;
    }
    if (!cached.empty()) return cached;
    auto source = ActiveLevelSource();
    if (auto tag = source ? source->GetLevelTagForCurrentLevel() : ""; !tag.empty()) return tag;
    auto pack = CoreLevelLoader::GetLevelPackName(m_library->GetLevelPackNumber(m_coreProgress->CurrentSagaLevel()));
    if (auto tag = m_library->GetLevelTag(pack, /*showErrorForMissingTag=*/false); !tag.empty()) return tag;
    auto content = LevelLoader() ? LevelLoader()->CurrentLevelContent() : nullptr;
    return content ? content->LevelsMetaFile.tag : "";
}

// --- help by dynamic difficulty

void CoreManager::ApplyBoosterModifier(float width, float bomb) {
    auto boosters = m_tevikLevelInstance ? m_tevikLevelInstance->Boosters() : nullptr;
    if (!boosters) return LogError("TevikLevelInstance is null in ApplyBoosterModifier");
    boosters->ApplyBoosterModifier(width, bomb);
}

void CoreManager::AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType adjustType) {
    if (!m_tevikLevelInstance || !m_tevikLevelInstance->SpawnDefinitions())
        return LogError("TevikLevelInstance is null in AdjustSpawnDefinitions");
    // The modifier is set on the class and not on this level's definitions. SequenceModifierFound
    // can therefore read it without a level.
    rules::SpawnDefinitions::SetSequenceModifier(rules::MakeSpawnSequence(adjustType));
}

bool CoreManager::SequenceModifierFound() { return static_cast<bool>(rules::SpawnDefinitions::SequenceModifier()); }

int CoreManager::ReliefMovesAdded() {
    // The number is stored in the loaded level's info, so it goes away when another info takes its
    // place.
    if (auto loaded = LoadedLevel()) return loaded->ReliefMovesAdded;
    LogError("CurrentLoadedLevel is null in ReliefMovesAdded");
    return 0;
}

void CoreManager::SetReliefMovesAdded(int moves) {
    if (auto loaded = LoadedLevel())
        loaded->ReliefMovesAdded = moves;
    else
        LogError("CurrentLoadedLevel is null in ReliefMovesAdded");
}

int CoreManager::CurrentScreenMatchablesCount() {
    auto definitions = m_tevikLevelInstance ? m_tevikLevelInstance->SpawnDefinitions() : nullptr;
    if (!definitions) {
        LogError("TevikLevelInstance or SpawnDefinitions is null in CurrentScreenMatchablesCount");
        return 0;
    }
    // The camera decides which screen is current, so the count can change as the level scrolls on.
    int screen = m_tevikLevelInstance->LevelCamera()->CurrentSpawnScreen();
    auto& matchables = definitions->Data()->Matchables;
    return static_cast<int>(std::count_if(matchables.begin(), matchables.end(), [&](auto& matchable) {
        return matchable.SpawnScreen == 0 || matchable.SpawnScreen == screen;  // 0: on every screen
    }));
}

void CoreManager::SetOriginScreenToMapOrSeamlessFlow() {
    m_originScreen = analytics::AnalyticsUtils::AutoOpenPlayPopup ? Screens::seamless_flow : Screens::map;
}

void CoreManager::OpenIntroCutscene(Action<> onClose) {
    Signals::Send(
        OpenCutsceneEvent{.AnalyticsEventName = "intro_viewed", .SceneName = "IntroVideoScene", .OnClose = onClose});
}

static void InstallCoreManager(Container& c) {
    c.Single<CoreManager, bases::CoreManagerBase, ICoreManager, ICoreSceneLifecycle>();
}

INSTALLER("App", InstallCoreManager);
START_UP(13, ICoreManager);

}  // namespace game::level
