// The puzzle as the meta game sees it: the level that runs or is loaded, what is taken into it, and the levels there
// are.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Task.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/ScreenEnums.h"

namespace game::records {
struct CoreLevelAnalyticsData;
}

namespace game::contracts {

class ILoadedLevelInfo;

class ICoreSceneLifecycle {
public:
    virtual ~ICoreSceneLifecycle() = default;
    virtual bool IsOnCoreScene() = 0;
    virtual Actions<>& OnCoreSceneLoaded() = 0;
    virtual Actions<>& OnCoreSceneDestroyed() = 0;
};

// Without a level, numbers are 0 and other results are empty, unless a comment says otherwise.
class ICoreManager : public virtual ICoreSceneLifecycle {
public:
    // --- the level that runs
    virtual int CurrentLevelNumber() = 0;  // The number of the saga level.
    virtual bool IsLevelRunning() = 0;
    virtual bool HasTevikLevelInstance() = 0;
    virtual bool IsTevikLevelLoaded() = 0;
    virtual records::LevelType CurrentLevelType() = 0;                  // It is valid only while a level runs.
    virtual records::DifficultyLabelType CurrentDifficultyLabel() = 0;  // Throws if no level runs.
    virtual int InitialMovesCount() = 0;
    virtual int LevelGoalProgressMoves() = 0;
    virtual bool IsSuperBombActive() = 0;
    virtual int CurrentScreenMatchablesCount() = 0;  // Counts the kinds of bubbles that spawn on this screen.
    virtual bool SequenceModifierFound() = 0;
    virtual records::Screens ExitScreen() = 0;  // The screen through which the level was left.
    virtual int GetLastCompletedLevelAttemptCount() = 0;

    // --- the level that is loaded
    virtual bool CoreLevelLoaded() = 0;
    virtual Ref<ILoadedLevelInfo> LoadedLevelInfo() = 0;
    virtual Ref<ILoadedLevelInfo> CurrentLoadedLevelInfo() = 0;
    virtual void SetCurrentLoadedLevelInfo(const Ref<ILoadedLevelInfo>& info) = 0;
    virtual int LastLoadedLevelNumber() = 0;
    virtual std::string LastLoadedLevelName() = 0;
    virtual std::optional<int> CurrentDifficulty() = 0;
    virtual bool IsRewardLevel() = 0;
    virtual int MovesAmount() = 0;
    virtual std::optional<int> TotalDynamicMoves() = 0;
    virtual int ReliefMovesAdded() = 0;
    virtual void SetReliefMovesAdded(int moves) = 0;
    virtual std::optional<records::CoreLevelAnalyticsData> GetCoreLevelAnalytics() = 0;
    virtual std::string GetCurrentLevelTagDebug() = 0;
    virtual Task<> LoadLevelInfoAsync(int loadByLevelNumber, std::vector<int> nextLevels, std::string debugInfo) = 0;
    virtual void CancelLoadLevelInfo() = 0;
    virtual bool FindLevelGoalsFromLevelData(const Ref<ILoadedLevelInfo>& levelInfo, const std::string& debugInfo) = 0;

    // --- before and during play
    virtual void SetOriginScreenToMapOrSeamlessFlow() = 0;
    virtual void OpenIntroCutscene(Action<> onClose) = 0;
    virtual void ApplyBoosterModifier(float width, float bomb) = 0;
    virtual void AdjustSpawnDefinitions(records::SpawnDefinitionsAdjustType adjustType) = 0;
};

class IPreLevelChoice {  // The boosters that the player takes into the next level.
public:
    virtual ~IPreLevelChoice() = default;
    virtual void SetPreLevelBooster(records::PreLevelBoosterID id, bool selected, bool unlimited) = 0;
    virtual void ClearPreLevelBoosters(bool consumePreLevelBoosters) = 0;
};

class IExtraMovesOffer {
public:
    virtual ~IExtraMovesOffer() = default;
    // Returns how many moves are offered when none are left.
    virtual int GetPlusMovesAmount(int baseMoves) = 0;
};

class ILevelLibrary {  // The levels there are.
public:
    virtual ~ILevelLibrary() = default;
    virtual int TotalLevelCount() = 0;
    virtual int TotalLevelCount(records::LevelContentType contentType) = 0;
    virtual Task<int> TotalAvailableLevelCountAsync(records::LevelContentType contentType) = 0;
    virtual records::LevelContentType CurrentLevelContentType() = 0;
    virtual bool SetCurrentContent(records::LevelContentType contentType) = 0;
    virtual bool ProcessingAssets() = 0;                            // True while downloaded assets are being processed.
    virtual std::string GetLevelNameByNumber(int levelNumber) = 0;  // Returns "" if there is no such level.
    virtual int GetLevelPackNumber(int levelNumber) = 0;            // Ten levels make a pack.
    virtual Task<std::string> ReadTextFile(std::string filePath, CancelToken ct = {}) = 0;
    virtual Task<bool> DoesFileExist(std::string filePath, CancelToken ct = {}) = 0;
    virtual Task<std::string> LoadLevelFromPack(std::string levelPackFilePath, int levelIndexInPack,
                                                CancelToken ct = {}) = 0;
    virtual Task<bool> TryDownloadLevelsAsync(CancelSource cts, std::vector<int> levelList,
                                              int downloadedLevelPackAmountBuffer, bool showDownloadConfirmation,
                                              bool removeUnmatchedAssets, bool removeUnusedAssets) = 0;
};

}  // namespace game::contracts
