// CoreManager: the puzzle's front to the meta game. It owns the levels there are, opens the one asked for, and leads
// out of it again when it is won, lost or left.
#pragma once
#include "core/level/format/CoreLevelLoader.h"
#include "core/level/root/TevikLevel.h"
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::bases {
class SyncManager;
}  // namespace game::bases

namespace game::contracts {
class IBoosterAdviceManager;
class IGameModeLevelSource;
class IJourneyManagerForCore;
class ILevelCompletePopup;
class ILevelStartAnalytics;
class ILevelTransitionPopup;
class ILossAversionChecker;
class IOutOfMovesPopup;
class IWinStreakForCore;
}  // namespace game::contracts

namespace game::difficulty {
class GameModeLevelSources;
}

namespace game::services {
class LevelPackDownloader;
}  // namespace game::services

namespace game::level {

class LevelGoalsDataRuntime;
class MemoryManager;

class CoreManager : public bases::CoreManagerBase,
                    public runtime::IInitializableWithInitCallback,
                    public contracts::ICoreManager,
                    public contracts::IAssetDownloadPopupProvider,
                    public ILevelLoaderHost,
                    public IDisposable {
public:
    using Screens = records::Screens;
    using SingleGoal = records::LevelGoalsData::SingleGoal;
    using PreLevelBoosterID = records::PreLevelBoosterID;
    using Tokens = std::vector<Ref<records::TokenInfo>>;
    using LoadedInfo = Ref<contracts::ILoadedLevelInfo>;
    static inline const std::string KeyOsprinAssetFolder = "OsprinAssetFolder",
                                    KeyOsprinLevelContentCacheIsValid = "OsprinAssetCacheIsValid";

    // --- start-up and level content (CoreManager.cpp)
    void Init(Action<Ref<runtime::IInitializable>> onComplete) override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override;
    void Reset() override;
    void Dispose() override;
    int TotalLevelCount() override;
    int TotalLevelCount(records::LevelContentType contentType) override;
    Task<int> TotalAvailableLevelCountAsync(records::LevelContentType contentType) override;
    records::LevelContentType CurrentLevelContentType() override;
    bool SetCurrentContent(records::LevelContentType contentType) override;
    bool ProcessingAssets() override;
    std::string GetLevelNameByNumber(int levelNumber) override;

    int GetLevelPackNumber(int levelNumber) override { return bases::GetLevelPackNumberFromLevelNumber(levelNumber); }

    int GetCurrentLevelPackNumber();
    int CurrentSagaLevelNumber() const;
    int CurrentNimbraPeakLevelNumber() const;
    Task<std::string> ReadTextFile(std::string filePath, CancelToken ct) override;
    Task<bool> DoesFileExist(std::string filePath, CancelToken ct) override;
    Task<std::string> LoadLevelFromPack(std::string levelPackFilePath, int levelIndexInPack, CancelToken ct) override;
    Task<bool> TryDownloadLevelsAsync(CancelSource cts, std::vector<int> levelList, int downloadedLevelPackAmountBuffer,
                                      bool showDownloadConfirmation, bool removeUnmatchedAssets,
                                      bool removeUnusedAssets) override;
    Ref<contracts::IAssetDownloadPopup> ShowPopup(int64_t downloadSizeInBytes) override;

    static std::string GetLevelPackName(int levelNumber) {  // "LevelPack12"
        return CoreLevelLoader::GetLevelPackName(bases::GetLevelPackNumberFromLevelNumber(levelNumber));
    }

    static std::string GetLevelPackFileName(int levelNumber) { return GetLevelPackName(levelNumber) + ".zip"; }

    static bool TryParseNumberFromLevelPackName(const std::string& name, int& number) {
        return CoreLevelLoader::TryParsePackNumber(name, number);
    }

    bool IsDownloadingLevels() override { return m_isDownloadingLevels; }

    void OnLevelRead(const std::string& levelPath) override;

    std::string GetLevelTag(const std::string& packName) override {
        return GetLevelTag(packName, /*showErrorForMissingTag=*/true);
    }

    std::string GetLevelTag(const std::string& packName, bool showErrorForMissingTag);
    std::string GetLevelTagForCurrentLevel(bool showErrorForMissingTag);
    std::string GetCurrentLevelTagDebug() override;

    // --- loading a level (LevelLoading.cpp)
    void LoadEditorLevel(const std::string& levelJson);
    void LoadLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry);
    Task<> LoadLevelDataAsync(Ref<bases::LoadCoreLevel> data);
    Ref<contracts::ILevelTransitionPopup> GetLevelTransition();
    Task<> LoadLevelInfoAsync(int loadByLevelNumber, std::vector<int> nextLevels, std::string debugInfo) override;
    void CancelLoadLevelInfo() override;
    bool FindLevelGoalsFromLevelData(const LoadedInfo& levelInfo, const std::string& debugInfo) override;
    float GetLevelLoadTime() const;                            // In seconds since somebody asked for the level.
    void SetTevikLevelInstance(const Ref<TevikLevel>& level);  // Null means that its scene has gone.

    const Ref<TevikLevel>& TevikLevelInstance() const { return m_tevikLevelInstance; }

    bool IsOnCoreScene() override { return HasTevikLevelInstance(); }

    bool HasTevikLevelInstance() override { return static_cast<bool>(m_tevikLevelInstance); }

    bool IsTevikLevelLoaded() override { return HasTevikLevelInstance(); }

    Actions<>& OnCoreSceneLoaded() override { return m_onCoreSceneLoaded; }

    Actions<>& OnCoreSceneDestroyed() override { return m_onCoreSceneDestroyed; }

    LoadedInfo LoadedLevelInfo() override;

    LoadedInfo CurrentLoadedLevelInfo() override { return LoadedLevelInfo(); }

    void SetCurrentLoadedLevelInfo(const LoadedInfo& info) override;
    void ResetLevelLoaded();

    bool CoreLevelLoaded() override { return static_cast<bool>(LoadedLevelInfo()); }

    int CurrentLoadedLevel();  // Returns its number or -1.
    std::optional<int> CurrentDifficulty() override;
    std::optional<int> TotalDynamicMoves() override;
    int MovesAmount() override;
    int InitialMovesCount() override;
    int LevelGoalProgressMoves() override;

    bool IsLevelRunning() override { return m_tevikLevelInstance && m_tevikLevelInstance->IsLevelRunning(); }

    int CurrentLevelNumber() override { return CoreManagerBase::CurrentLevelNumber(); }

    int GetLastCompletedLevelAttemptCount() override { return CoreManagerBase::GetLastCompletedLevelAttemptCount(); }

    records::LevelType CurrentLevelType() override { return m_tevikLevelInstance->CurrentLevelType(); }

    records::DifficultyLabelType CurrentDifficultyLabel() override;
    std::optional<records::CoreLevelAnalyticsData> GetCoreLevelAnalytics() override;

    int LastLoadedLevelNumber() override { return m_lastLoadedLevelNumber; }

    std::string LastLoadedLevelName() override;

    Screens ExitScreen() override { return m_exitScreen; }

    Screens OriginScreen() const { return m_originScreen; }

    void SetOriginScreenToMapOrSeamlessFlow() override;

    // --- won, and out of it (LevelWon.cpp)
    void LevelCompleted();
    Ref<SingleGoal> GetRewardGoal();  // It is null on levels without one.

    bool IsRewardLevel() override { return static_cast<bool>(GetRewardGoal()); }

    int GetCollectedRoundedRewardCount(const Ref<SingleGoal>& goal);
    // The earned event tokens, and one for collected coins. With coins, the coin counters on the screen are frozen.
    Tokens GetTokenEarnedLevelCompleteData(int collectedRewardCount);
    contracts::LevelCompleted GetLevelCompletedData(int collectedRewardCount, bool completed);
    void RestoreLivesIfNeeded();
    void OnLevelCompletePopupClose(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup);
    void ContinueFlow(bool loadMeta);
    void OpenIntroCutscene(Action<> onClose) override;

    // --- attempts, and no moves left (OutOfMoves.cpp)
    void OnLevelStartMoveLimitReached() override;
    void StartOutOfMovesFlow();
    void StartLossAversionFlow(bool showSafetyNetAd);
    bool ShouldShowLossAversion();
    bool CanAffordExtraMoves(int& price);
    bool CanShowExtraMovesAd();
    int GetPlusMovesAmount() override;
    int GetPlusMovesAmount(int baseMoves) override;
    bool PurchaseOperationThrottleAllowed();
    void PurchaseExtraMoves();
    void ApplyVideoAdMoves();
    int GetObjectiveClearedPercentage();
    std::string GetObjectiveClearedAnalytics();
    int GetMovesModified();
    bool IsAttemptCounted();  // Enough moves were made for a failure to cost something.

    int ExtraMovesPurchasesThisAttempt() const { return m_extraMovesPurchasesThisAttempt; }

    int ExtraMovesAdShownCount() const { return m_extraMovesAdShownCount; }

    int CountOOMSeenThisAttempt() const { return m_countOOMSeenThisAttempt; }

    int CountPinchesThisAttempt() const { return m_countPinchesThisAttempt; }

    int ConsecutiveWinsAtLevelStart() const { return m_consecutiveWinsAtLevelStart; }

    // --- boosters before the level, and help by dynamic difficulty (PreLevelChoice.cpp)
    void SetPreLevelBooster(PreLevelBoosterID id, bool selected, bool unlimited) override;
    void ClearPreLevelBoosters(bool consumePreLevelBoosters) override;

    bool PreLevelBoosterUsed(int index) const { return m_preLevelBoostersUsed.at(static_cast<std::size_t>(index)); }

    OrderedMap<PreLevelBoosterID, records::PreLevelBoosterDefinition>& SelectedPreLevelBoosters() {
        return m_selectedPreLevelBoosters;
    }

    PreLevelBoosterID GetAdButtonBoosterType() override;
    void UseAdButtonBooster();
    void ResetAdButtonBooster();
    void ApplyBoosterModifier(float width, float bomb) override;
    void AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType adjustType) override;
    bool SequenceModifierFound() override;
    int ReliefMovesAdded() override;
    void SetReliefMovesAdded(int moves) override;
    int CurrentScreenMatchablesCount() override;

    bool IsSuperBombActive() override { return CoreManagerBase::IsSuperBombActive; }

    // --- lost, left, and played again (LevelLost.cpp)
    void LevelFailed(bool firstEntry, Screens exitScreen);
    void ExitLevel();
    void LoadMetaAfterFailedRun();
    void ShowPlayLevelPopup(Screens exitScreen, bool autoSelectBoosters);
    void RetryLevel(Screens exitScreen);
    void RetryLevelFromFailPopup();
    void OutOfLives(Action<> negativeCallback, Action<> positiveCallback);
    void OutOfCoins(const std::string& landingScreen, Action<> callback);

    const Ref<parameters::GameParametersBase>& GameParameters() const { return m_gameParameters; }

    const Ref<CoreLevelLoader>& LevelLoader() const { return m_coreLevelLoader; }

    const Ref<contracts::IRewardManager>& RewardManager() const { return m_rewardManager; }

    const Ref<contracts::IJourneyManagerForCore>& JourneyManagerRef() const { return m_journeyManager; }

    const Ref<contracts::IWinStreakForCore>& WinStreakEventManagerFactoryRef() const { return m_winStreak; }

    const Ref<bases::SyncManager>& SyncManagerRef() const { return m_syncManager; }

    const Ref<contracts::IPlayerStatistics>& PlayerStats() const { return m_playerStatistics; }

    const Ref<contracts::ICoreModifiersManagerForCore>& CoreModifiersManager() const { return m_coreModifiersManager; }

    Ref<contracts::IGameModeLevelSource> ActiveLevelSource();  // The active game mode's, or else the saga's.

private:
    void AddBuiltInLevelContent();
    void AddOsprinLevelContent();
    void RemoveLegacyLevelFiles();
    void OnOsprinLogin();
    Task<bool> DownloadLevels(CancelToken ct, std::vector<int> packs, bool allAssets, bool removeUnmatchedAssets,
                              bool removeUnusedAssets);
    Task<bool> AddDownloadedContent(CancelToken ct);  // Returns false if there are no levels in it.
    Ref<contracts::IGameModeLevelSource> LevelSourceOf(records::LevelType mode) const;  // It may be null.

    void LoadSagaLevel(contracts::LoadCoreLevelEvent* e);
    void LoadNimbraPeakLevel();
    void LoadExpertModeLevel(contracts::LoadExpertModeLevelEvent& e);
    void OnLoadMetaScene();
    bool BeginLoading(const std::string& mode);  // Returns false while another level is loading.
    void LoadCoreLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry);
    Task<> LoadLevelAsync(Ref<bases::LoadCoreLevel> data, bool isRetry, CancelToken ct);
    Task<> CoverScreen(bool isRetry);
    void FinishLoading(bool built);
    void LeaveForMeta();
    Task<Ref<contracts::LoadedLevelInfo>> ReadLevelInfo(int levelNumber, std::vector<int> nextLevels,
                                                        CancelSource source);
    Ref<contracts::LoadedLevelInfo> LoadedLevel() const;
    Ref<records::LevelGoalsData> GoalData();    // This and the next one are null without a level.
    Ref<LevelGoalsDataRuntime> GoalProgress();  // It is also null before the level starts.

    Task<> CelebrateInNextFrame(Ref<SingleGoal> goal, contracts::LevelCompleted record, std::string levelText);
    void SendLevelCompleteAnalytics(int collectedCoins);
    Ref<contracts::ILevelCompletePopup> ShowLevelCompletePopup(const Ref<SingleGoal>& rewardGoal, const Tokens& tokens);
    void CloseAllOutOfMovesPopups();
    void ExitAfterLevelWon(bool isRewardLevel, const Ref<ui::IPopup>& levelCompletePopup);
    void OnCloudPopupClose(const Ref<ui::IPopup>& levelCompletePopup);

    void SendItemUseAnalytics(records::ItemType type, const std::string& itemId);
    void OfferExtraMoves(bool showSafetyNetAd);
    void BuyExtraMoves(const Ref<contracts::IOutOfMovesPopup>& popup);
    bool TryPurchaseExtraMoves();

    void ReportFailure(const contracts::LevelCompleted& record, Screens exitScreen);
    void OfferRetry(Screens exitScreen);
    void ShowBoosterAdvicePopup(Screens exitScreen);
    void RetryOr(Action<> withoutLives);
    void CoverAndLeave(const Ref<contracts::ILevelTransitionPopup>& transition);
    void OpenReceivedLives(const Ref<ui::IPopup>& outOfLives, const std::string& placement, Action<> onLives);
    bool BuyLives(const parameters::IngameProduct& product, const std::string& placement);

    Inject<Container> m_container;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<bases::SyncManager> m_syncManager;
    Inject<contracts::IUserAccount> m_userAccount;
    Inject<contracts::IPopupService> m_popups;
    Inject<contracts::ICoreEventHooks> m_coreEventHooks;
    Inject<contracts::ILossAversionChecker> m_lossAversionChecker;
    Inject<contracts::IJourneyManagerForCore> m_journeyManager;
    Inject<contracts::ICoreModifiersManagerForCore> m_coreModifiersManager;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IBoosterAdviceManager> m_boosterAdviceManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<analytics::CrashlyticsKeys> m_crashlyticsKeys;
    Inject<contracts::ILevelStartAnalytics> m_levelStartAnalytics;
    Inject<contracts::ILevelSummaryAnalyticsHandler> m_levelSummaryAnalyticsHandler;
    Inject<contracts::IEventTokenInfoProvider> m_eventTokenInfoProvider;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
    Inject<contracts::IWinStreakForCore> m_winStreak;
    Inject<contracts::ICheckout> m_checkout;
    Inject<services::MetaLoadingTimeTracker> m_metaLoadingTimeTracker;

    std::string m_lifeRefillProductName = "LifeRefill";
    Ref<CoreLevelLoader> m_coreLevelLoader;
    Ref<services::LevelPackDownloader> m_levelPackDownloader;
    Ref<MemoryManager> m_memoryManager;
    Ref<difficulty::GameModeLevelSources> m_levelSources;
    AsyncGate m_levelDownloadGate;  // It lets one download run at a time.
    int m_lastLoadedLevelNumber = 0;
    Screens m_originScreen = Screens::undefined, m_exitScreen = Screens::undefined;
    OrderedMap<PreLevelBoosterID, records::PreLevelBoosterDefinition> m_selectedPreLevelBoosters;
    std::array<bool, 3> m_preLevelBoostersUsed{};
    PreLevelBoosterID m_adButtonBoosterType = PreLevelBoosterID::Undefined;
    Actions<> m_onCoreSceneLoaded, m_onCoreSceneDestroyed;
    Ref<TevikLevel> m_tevikLevelInstance;
    bool m_isInit = false, m_isLoadingLevel = false, m_isDownloadingLevels = false;
    signals::CompositeDisposable m_subscriptions;
    CancelSource m_lifeTime;                      // It lasts until the next reset.
    std::optional<CancelSource> m_loadLevelInfo;  // It has a value while the next level is read ahead.
    double m_lastExtraMovesPurchase = -1000;      // In real time.
    double m_metaToLevelLoadStartTime = 0;        // In real time.
    // Of this attempt.
    int m_extraMovesAdShownCount = 0, m_countOOMSeenThisAttempt = 0, m_extraMovesPurchasesThisAttempt = 0;
    int m_countPinchesThisAttempt = 0, m_consecutiveWinsAtLevelStart = 0;
    bool m_wasLifeConsumed = false;
};

}  // namespace game::level
