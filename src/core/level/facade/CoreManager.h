// CoreManager: the puzzle's front to the meta game. It opens the level that is asked for, and answers what others want
// to know of it. What comes before and after the play is in the classes beside it.
#pragma once
#include "core/level/facade/LevelLibrary.h"
#include "core/level/root/TevikLevel.h"
#include "framework/runtime/Initializable.h"
#include "framework/signals/Disposables.h"
#include "shared/Forward.h"
#include "shared/bases/CoreManagerBase.h"
#include "shared/contracts/ICoreManager.h"

namespace game::contracts {
class IGameModeLevelSource;
class ILevelStartAnalytics;
class ILevelTransitionPopup;
}  // namespace game::contracts

namespace game::difficulty {
class GameModeLevelSources;
}

namespace game::level {

class LevelGoalsDataRuntime;
class LevelLostFlow;
class MemoryManager;
class OutOfMovesFlow;
class PreLevelChoice;

// Two states are kept apart here. A level is loaded when the library's loader holds its info, and
// it is present when m_tevikLevelInstance is set. Ask CoreLevelLoaded for the first, and
// HasTevikLevelInstance for the second.
class CoreManager : public bases::CoreManagerBase,
                    public runtime::IInitializableWithInitCallback,
                    public contracts::ICoreManager,
                    public IDisposable {
public:
    using Screens = records::Screens;
    using SingleGoal = records::LevelGoalsData::SingleGoal;
    using LoadedInfo = Ref<contracts::ILoadedLevelInfo>;

    void Init(Action<Ref<runtime::IInitializable>> onComplete) override;

    // It is true from the end of Init until Reset.
    bool IsInit() const override { return m_isInit; }

    // Call this before Reset. Dispose does both in that order.
    void BeforeReset() override;
    void Reset() override;
    void Dispose() override;

    // --- opening and leaving a level (LevelLoading.cpp)
    void LoadEditorLevel(const std::string& levelJson);
    Task<> LoadLevelInfoAsync(int loadByLevelNumber, std::vector<int> nextLevels, std::string debugInfo) override;
    void CancelLoadLevelInfo() override;
    bool FindLevelGoalsFromLevelData(const LoadedInfo& levelInfo, const std::string& debugInfo) override;
    float GetLevelLoadTime() const;  // In seconds since somebody asked for the level.
    Ref<contracts::ILevelTransitionPopup> GetLevelTransition();
    void LeaveForMeta();
    void SetTevikLevelInstance(const Ref<TevikLevel>& level);  // Null means that its scene has gone.

    // It hands out the list itself, so callers add and remove their own handlers.
    Actions<>& OnCoreSceneLoaded() override { return m_onCoreSceneLoaded; }

    Actions<>& OnCoreSceneDestroyed() override { return m_onCoreSceneDestroyed; }

    // --- the level that runs
    const Ref<TevikLevel>& TevikLevelInstance() const { return m_tevikLevelInstance; }

    // The presence of the instance stands for the scene, so this and the next two give the same
    // answer.
    bool IsOnCoreScene() override { return HasTevikLevelInstance(); }

    bool HasTevikLevelInstance() override { return static_cast<bool>(m_tevikLevelInstance); }

    bool IsTevikLevelLoaded() override { return HasTevikLevelInstance(); }

    // Without an instance this is false, so callers need no test of their own.
    bool IsLevelRunning() override { return m_tevikLevelInstance && m_tevikLevelInstance->IsLevelRunning(); }

    // The qualified name is needed: without it, the function would call itself without end.
    int CurrentLevelNumber() override { return CoreManagerBase::CurrentLevelNumber(); }

    int GetLastCompletedLevelAttemptCount() override { return CoreManagerBase::GetLastCompletedLevelAttemptCount(); }

    // It reads the instance without a test, so make sure that there is a level first.
    records::LevelType CurrentLevelType() override { return m_tevikLevelInstance->CurrentLevelType(); }

    records::DifficultyLabelType CurrentDifficultyLabel() override;

    // This function hides the member of the same name in the base class, which is why the class
    // name stands before it.
    bool IsSuperBombActive() override { return CoreManagerBase::IsSuperBombActive; }

    bool IsAttemptCounted();  // Enough moves were made for a failure to cost something.
    // The three numbers differ in their source: this one comes from the level's data, and the next
    // two from the progress of the attempt. All are 0 without a level.
    int MovesAmount() override;
    int InitialMovesCount() override;
    int LevelGoalProgressMoves() override;
    int GetMovesModified();
    // It returns -1 when there are no goals to measure.
    int GetObjectiveClearedPercentage();
    // The same as text, and empty instead of -1.
    std::string GetObjectiveClearedAnalytics();
    Ref<SingleGoal> GetRewardGoal();  // It is null on levels without one.

    // A level counts as a reward level when its goals include a reward goal, so without a level
    // this is false.
    bool IsRewardLevel() override { return static_cast<bool>(GetRewardGoal()); }

    // Part of a coin is rounded up, and a null goal gives 0.
    int GetCollectedRoundedRewardCount(const Ref<SingleGoal>& goal);
    // It needs the level instance, so call it before the scene goes.
    contracts::LevelCompleted GetLevelCompletedData(int collectedRewardCount, bool completed);
    void SendItemUseAnalytics(records::ItemType type, const std::string& itemId);

    // --- the level that is loaded
    const Ref<LevelLibrary>& Library() const { return m_library; }

    // It can be null while the library is closed, so test it before use.
    const Ref<CoreLevelLoader>& LevelLoader() const { return m_library->Loader(); }

    // This speaks of the loaded info alone. It tells nothing about whether the scene exists.
    bool CoreLevelLoaded() override { return static_cast<bool>(LoadedLevelInfo()); }

    LoadedInfo LoadedLevelInfo() override;

    LoadedInfo CurrentLoadedLevelInfo() override { return LoadedLevelInfo(); }

    // Null clears the info, which is what ResetLevelLoaded does. The loader has to exist in both
    // cases.
    void SetCurrentLoadedLevelInfo(const LoadedInfo& info) override;
    void ResetLevelLoaded();

    int LastLoadedLevelNumber() override { return m_lastLoadedLevelNumber; }

    std::string LastLoadedLevelName() override;
    std::optional<int> CurrentDifficulty() override;
    std::optional<int> TotalDynamicMoves() override;
    std::optional<records::CoreLevelAnalyticsData> GetCoreLevelAnalytics() override;
    std::string GetCurrentLevelTagDebug() override;

    // --- help by dynamic difficulty
    void ApplyBoosterModifier(float width, float bomb) override;
    // It logs an error and changes nothing when there is no level to adjust.
    void AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType adjustType) override;
    bool SequenceModifierFound() override;
    // Without a loaded level this logs an error and returns 0, so 0 can also mean that nobody was
    // asked.
    int ReliefMovesAdded() override;
    void SetReliefMovesAdded(int moves) override;
    // It counts those of the current screen together with those that belong to every screen.
    int CurrentScreenMatchablesCount() override;

    // --- where it began and ended
    Ref<contracts::IGameModeLevelSource> ActiveLevelSource();  // The active game mode's, or else the saga's.
    // Unlike ActiveLevelSource, it has no fallback, so the result shows whether the mode of this
    // level has a source.
    Ref<contracts::IGameModeLevelSource> SourceOfThisLevel();  // It may be null.

    Screens OriginScreen() const { return m_originScreen; }

    void SetOriginScreen(Screens screen) { m_originScreen = screen; }

    void SetOriginScreenToMapOrSeamlessFlow() override;

    Screens ExitScreen() override { return m_exitScreen; }

    void SetExitScreen(Screens screen) { m_exitScreen = screen; }

    int ConsecutiveWinsAtLevelStart() const { return m_consecutiveWinsAtLevelStart; }

    void OpenIntroCutscene(Action<> onClose) override;

private:
    void LoadSagaLevel(contracts::LoadCoreLevelEvent* e);
    void LoadNimbraPeakLevel();
    void LoadExpertModeLevel(contracts::LoadExpertModeLevelEvent& e);
    void OnLoadMetaScene();
    bool BeginLoading(const std::string& mode);  // Returns false while another level is loading.
    void LoadCoreLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry);
    void LoadLevel(const Ref<bases::LoadCoreLevel>& data, bool isRetry);
    Task<> LoadLevelAsync(Ref<bases::LoadCoreLevel> data, bool isRetry, CancelToken ct);
    Task<> CoverScreen(bool isRetry);
    Task<> LoadLevelDataAsync(Ref<bases::LoadCoreLevel> data);
    void FinishLoading(bool built);
    Task<Ref<contracts::LoadedLevelInfo>> ReadLevelInfo(int levelNumber, std::vector<int> nextLevels,
                                                        CancelSource source);
    // The concrete type behind LoadedLevelInfo, for use inside the class, where its fields are
    // needed.
    Ref<contracts::LoadedLevelInfo> LoadedLevel() const;
    Ref<records::LevelGoalsData> GoalData();                                            // Null without a level.
    Ref<LevelGoalsDataRuntime> GoalProgress();                                          // Null before the level starts.
    Ref<contracts::IGameModeLevelSource> LevelSourceOf(records::LevelType mode) const;  // It may be null.

    // This class opens and closes the library, and the library's work ends with m_lifeTime.
    Inject<LevelLibrary> m_library;
    Inject<PreLevelChoice> m_preLevelChoice;
    Inject<OutOfMovesFlow> m_outOfMoves;
    Inject<LevelLostFlow> m_levelLost;
    Inject<Container> m_container;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<contracts::IPopupService> m_popups;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<analytics::CrashlyticsKeys> m_crashlyticsKeys;
    Inject<contracts::ILevelStartAnalytics> m_levelStartAnalytics;
    Inject<contracts::IGameModeWriter> m_gameModeWriter;
    Inject<services::MetaLoadingTimeTracker> m_metaLoadingTimeTracker;

    // Init builds it and Reset drops it, so go through LevelSourceOf, which tests for null.
    Ref<difficulty::GameModeLevelSources> m_levelSources;
    int m_lastLoadedLevelNumber = 0;
    // Both stay undefined until somebody sets them.
    Screens m_originScreen = Screens::undefined, m_exitScreen = Screens::undefined;
    Actions<> m_onCoreSceneLoaded, m_onCoreSceneDestroyed;
    // Nearly all questions about the play depend on it, and it is null whenever there is no level
    // scene.
    Ref<TevikLevel> m_tevikLevelInstance;
    // Reset clears both, so a load that was under way does not leave its mark on the next start.
    bool m_isInit = false, m_isLoadingLevel = false;
    signals::CompositeDisposable m_subscriptions;
    CancelSource m_lifeTime;                      // It lasts until the next reset.
    std::optional<CancelSource> m_loadLevelInfo;  // It has a value while the next level is read ahead.
    double m_metaToLevelLoadStartTime = 0;        // In real time.
    int m_consecutiveWinsAtLevelStart = 0;
};

}  // namespace game::level
