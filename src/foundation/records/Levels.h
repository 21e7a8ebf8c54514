// Records about levels: catalogues, goals, attempts, cameras and measures.
#pragma once
#include "engine/core/Fields.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LevelEnums.h"

namespace game::records {

enum class TutorialTypeCore : int;  // Few sources need the list of topics, which grows with the elements.

struct LevelsMetaFile {
    std::string ID, tag;

    void Describe(Fields& f) { f("ID", ID)("tag", tag); }
};

struct LevelList {  // The index of a name is its level number minus one.
    std::vector<std::string> Levels;

    void Describe(Fields& f) { f("levelList", Levels); }

    int Count() const { return static_cast<int>(Levels.size()); }

    void Add(std::string levelName) { Levels.push_back(std::move(levelName)); }

    std::string GetLevelByIndex(int index) const;  // Returns "" outside the list.
};

struct LevelNumberList {
    std::vector<int> Levels;

    void Describe(Fields& f) { f("levelNumberList", Levels); }

    void Add(int levelNumber) { Levels.push_back(levelNumber); }
};

struct LevelOrder {  // The levels of a pack in playing order.
    std::string originalLevelPack;
    std::vector<std::string> levels;

    void Describe(Fields& f) { f("originalLevelPack", originalLevelPack)("levels", levels); }
};

struct LevelPackPath {
    int LevelPackNumber = 0;
    std::string Path;

    void Describe(Fields& f) { f("LevelPackNumber", LevelPackNumber)("Path", Path); }
};

class LevelContent {  // The levels that one source provides.
public:
    LevelContent(LevelContentType contentType, std::string levelContentPath);
    bool ProcessingAssets = false;
    records::LevelsMetaFile LevelsMetaFile;
    records::LevelList LevelList;

    const std::string& ContentPath() const { return m_contentPath; }

    LevelContentType ContentType() const { return m_contentType; }

    void SetMetaData(const std::string& metaJson);
    bool TryParseLevelListFromJson(const std::string& levelListJson);

    int TotalLevelCount() const { return LevelList.Count(); }

    void IncreaseLevelCount(int levelCount);  // Adds empty names. It never shortens the list.
    void AddLevel(int levelIndex, const std::string& levelName);

    std::string GetLevelName(int levelIndex) const { return LevelList.GetLevelByIndex(levelIndex); }

    int GetLevelIndex(const std::string& levelName) const;  // -1 when unknown

    bool HasLevelByNumber(int levelNumber) const { return !GetLevelNameByNumber(levelNumber).empty(); }

    std::string GetLevelNameByNumber(int levelNumber) const { return GetLevelName(levelNumber - 1); }

    bool SetLevelPackPath(int levelPackNumber, const std::string& path);  // Refuses a path outside the content path.
    std::string GetLevelPackPath(int levelPackNumber) const;

private:
    LevelContentType m_contentType;
    std::string m_contentPath;
    std::map<int, std::string> m_levelPackPaths;  // They do not begin with the content path.
    std::unordered_map<std::string, int> m_levelNameToLevelIndex;
};

struct LevelDifficultyGroups {  // The place in both lists is the difficulty.
    std::vector<LevelList> levelDifficultyGroups;
    std::vector<LevelNumberList> levelNumberDifficultyGroups;
    int LevelCount = 0;  // It is not stored.
    void Describe(Fields& f);
    void AddLevelToGroup(int difficulty, const std::string& levelPath, int levelNumber);

    void ClearLevelNames() { levelDifficultyGroups.clear(); }

    bool HasLevelNumbers() const { return !levelNumberDifficultyGroups.empty(); }

    const std::vector<int>& GetLevelIndicesByDifficulty(int difficulty) const;
    void SetupLevelCount();  // It is called once, after reading.
};

struct LevelGoalsData {
    ENUM_MEMBER(GoalTarget, Matchable, Spawnable, LevelObject)

    struct SingleGoal {
        GoalType Type = GoalType::Collect;
        GoalTarget Target = GoalTarget::Matchable;
        int TargetId = -1;
        int Amount = 0;
        std::string TargetGuid;
        bool OnlySpawnGoalAmount = false, CountPreplacedInSpawn = false;
        bool AutomateGoalAmountCalculation = false;  // It is not stored.
        void Describe(Fields& f);
        SingleGoal CopyOf() const;                   // The copy lacks the three flags.
        bool Equals(const SingleGoal& other) const;  // Rescue goals ignore the target's id.
        int GetHashCode() const;

        std::string GetAnalyticName() const { return ToString(Type) + "_" + ToString(Target); }
    };

    int Difficulty = 0;
    DifficultyLabelType DifficultyLabel = DifficultyLabelType::Normal;
    int MovesAmount = 0, SuperBombMovesAmount = 0;
    bool ShowTutorial = false;
    TutorialTypeCore TutorialName{};
    std::vector<SingleGoal> Goals;
    void Describe(Fields& f);
    std::string Text() const;
    std::string GetAnalyticsDifficultyLabel() const;
    bool CompareWith(const LevelGoalsData& other);  // Copies all but the goals. Returns true if anything differed.
};

struct PreLevelBoosterDefinition {
    BlastFlag Type = BlastFlag::None;
    int MatchCount = 0;
    bool IsUnlimited = false;
};

struct WinStreakSpawnData {
    int BoosterFlagIndex = 0, BoosterCount = 0;
};

struct LevelAttemptData {
    int Level = 0, LevelLaunches = 1, Attempts = 0, AttempsAnalytics = 0;
    bool NeedToIncreaseAttemptsAnalytics = false, Completed = false;
    int MovesUsed = 0, OoMFirstAttemptsSeen = 0;
    bool IsNimbraPeakLevel = false, IsRewardLevel = false, AdStarted = false, AdEnded = false;
    bool ActivationAdditionalRequirementsFulfilled = false;
    int MovesLeft = 0;
    bool LevelQuitNormally = false;
    bool CorePurchaseAttempted = false, CorePurchaseCompleted = false, CorePurchaseCancelledManually = false;
    bool MetaPurchaseCompleted = false;
    int MetaPurchaseCompletedAttemptNumber = 0;

    void Describe(Fields& f);

    LevelType Mode() const { return IsNimbraPeakLevel ? LevelType::NimbraPeak : LevelType::Saga; }

    int Fails() const { return Completed ? Attempts - 1 : Attempts; }

    bool MatchesMode(LevelType mode) const { return IsNimbraPeakLevel == (mode == LevelType::NimbraPeak); }

    int CompareTo(const LevelAttemptData& other) const;  // Compares levels. Peak levels come last, unordered.
    void OnLevelStartedReset();
    bool Equals(const LevelAttemptData& other) const;
};

struct LevelCameraData {
    struct Waypoint {
        float depth = 0, triggerDepth = 0;

        void Describe(Fields& f) { f("depth", depth)("triggerDepth", triggerDepth); }
    };

    bool Dynamic = false, FollowOutOfBoundsObjects = false;
    std::vector<Waypoint> Waypoints;
    void Describe(Fields& f);

    void AddWaypoint(float newDepth) { Waypoints.push_back({newDepth, newDepth - 3}); }

    void RemoveLastWaypoint() {
        if (!Waypoints.empty()) Waypoints.pop_back();
    }
};

struct LevelPerformanceStats {
    float AverageFps = 0, MinFps = 0, MaxFps = 0;
    int SlowFrames50ms = 0, SlowFrames100ms = 0, SlowFrames200ms = 0;  // They count longer frames.
    int Level = 0;
    std::vector<std::string> ToStringArray() const;
    std::string Text() const;
};

struct CoreLevelAnalyticsData {
    int DifficultyTarget = 0;
    std::string AnalyticsDifficultyLabel, LevelVersion;
    int CameraWaypointsCount = 0;
    std::string LevelTag;
};

}  // namespace game::records
