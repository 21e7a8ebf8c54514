#include "foundation/records/Levels.h"

#include <fmt/format.h>

#include "engine/core/Game.h"
#include "foundation/records/enums/TutorialTopics.h"
#include "framework/data/ListExt.h"

namespace game::records {

std::string LevelList::GetLevelByIndex(int index) const { return data::ListExt::At(Levels, index); }

// --- LevelContent

LevelContent::LevelContent(LevelContentType contentType, std::string levelContentPath)
    : LevelsMetaFile{levelContentPath, ToString(contentType)},
      m_contentType(contentType),
      m_contentPath(std::move(levelContentPath)) {}

template <class T> static bool TryRead(const std::string& text, T& to) {
    try {
        auto json = Json::Parse(text);
        if (!json) return false;
        to = {};
        ReadJson(json, to);
        return true;
    } catch (const JsonError& e) {
        LogError(e.what());
        return false;
    }
}

void LevelContent::SetMetaData(const std::string& metaJson) {
    if (metaJson.empty() || !TryRead(metaJson, LevelsMetaFile))
        LevelsMetaFile = {"revision_59369", "version_Production"};
}

bool LevelContent::TryParseLevelListFromJson(const std::string& levelListJson) {
    return TryRead(levelListJson, LevelList);
}

void LevelContent::IncreaseLevelCount(int levelCount) {
    if (levelCount > LevelList.Count()) LevelList.Levels.resize(static_cast<std::size_t>(levelCount));
}

void LevelContent::AddLevel(int levelIndex, const std::string& levelName) {
    if (levelIndex < 0) throw ArgumentError("a level needs an index of 0 or more");
    IncreaseLevelCount(levelIndex + 1);
    LevelList.Levels[static_cast<std::size_t>(levelIndex)] = levelName;
    m_levelNameToLevelIndex[levelName] = levelIndex;
}

int LevelContent::GetLevelIndex(const std::string& levelName) const {
    auto it = m_levelNameToLevelIndex.find(levelName);
    return it == m_levelNameToLevelIndex.end() ? -1 : it->second;
}

bool LevelContent::SetLevelPackPath(int levelPackNumber, const std::string& path) {
    if (path.empty()) return false;
    if (!path.starts_with(m_contentPath)) {
        LogError("Level pack path '" + path + "' does not start with content path '" + m_contentPath + "'");
        return false;
    }
    m_levelPackPaths[levelPackNumber] = path.substr(m_contentPath.size());
    return true;
}

std::string LevelContent::GetLevelPackPath(int levelPackNumber) const {
    auto it = m_levelPackPaths.find(levelPackNumber);
    return m_contentPath + (it == m_levelPackPaths.end() ? "" : it->second);
}

// --- LevelDifficultyGroups

void LevelDifficultyGroups::Describe(Fields& f) {
    f("levelDifficultyGroups", levelDifficultyGroups)("levelNumberDifficultyGroups", levelNumberDifficultyGroups);
}

void LevelDifficultyGroups::AddLevelToGroup(int difficulty, const std::string& levelPath, int levelNumber) {
    if (difficulty < 0) throw ArgumentError("a difficulty is 0 or more");
    auto group = static_cast<std::size_t>(difficulty);
    levelDifficultyGroups.resize(std::max(levelDifficultyGroups.size(), group + 1));
    levelNumberDifficultyGroups.resize(std::max(levelNumberDifficultyGroups.size(), group + 1));
    levelDifficultyGroups[group].Add(levelPath);
    levelNumberDifficultyGroups[group].Add(levelNumber);
}

const std::vector<int>& LevelDifficultyGroups::GetLevelIndicesByDifficulty(int difficulty) const {
    static const std::vector<int> NONE;
    auto group = static_cast<std::size_t>(difficulty);
    return difficulty >= 0 && group < levelNumberDifficultyGroups.size() ? levelNumberDifficultyGroups[group].Levels
                                                                         : NONE;
}

void LevelDifficultyGroups::SetupLevelCount() {
    for (auto& group : levelNumberDifficultyGroups) LevelCount += static_cast<int>(group.Levels.size());
}

// --- LevelGoalsData

void LevelGoalsData::SingleGoal::Describe(Fields& f) {
    f("goalType", Type)("goalTarget", Target)("targetId", TargetId)("amount", Amount)("targetGuid", TargetGuid);
    f("onlySpawnGoalAmount", OnlySpawnGoalAmount)("countPreplacedInSpawn", CountPreplacedInSpawn);
}

LevelGoalsData::SingleGoal LevelGoalsData::SingleGoal::CopyOf() const {
    return {.Type = Type, .Target = Target, .TargetId = TargetId, .Amount = Amount, .TargetGuid = TargetGuid};
}

bool LevelGoalsData::SingleGoal::Equals(const SingleGoal& o) const {
    return Type == o.Type && Target == o.Target && TargetGuid == o.TargetGuid &&
           (Type == GoalType::Rescue || TargetId == o.TargetId);
}

int LevelGoalsData::SingleGoal::GetHashCode() const {
    return 206839 + 529 * static_cast<int>(Type) + 23 * static_cast<int>(Target) + TargetId;
}

void LevelGoalsData::Describe(Fields& f) {
    f("difficulty", Difficulty)("difficultyLabel", DifficultyLabel)("movesAmount", MovesAmount);
    f("superBombMovesAmount", SuperBombMovesAmount)("m_showTutorial", ShowTutorial)("m_tutorialName", TutorialName);
    f("goals", Goals);
}

std::string LevelGoalsData::Text() const {
    std::string text;
    for (auto& goal : Goals) text += fmt::format("{}: {}\n", ToString(goal.Type), goal.Amount);
    return text;
}

std::string LevelGoalsData::GetAnalyticsDifficultyLabel() const {
    switch (DifficultyLabel) {
        case DifficultyLabelType::Normal: return "normal";
        case DifficultyLabelType::Hard: return "hard";
        case DifficultyLabelType::VeryHard: return "very_hard";
        case DifficultyLabelType::Tutorial: return "tutorial";
    }
    return "unknown";
}

bool LevelGoalsData::CompareWith(const LevelGoalsData& o) {
    bool differs = false;
    auto take = [&](auto& mine, const auto& others) {
        differs |= mine != others;
        mine = others;
    };
    take(Difficulty, o.Difficulty);
    take(DifficultyLabel, o.DifficultyLabel);
    take(MovesAmount, o.MovesAmount);
    take(ShowTutorial, o.ShowTutorial);
    take(TutorialName, o.TutorialName);
    return differs;
}

// --- attempts, cameras, measures

void LevelAttemptData::Describe(Fields& f) {
    f("Level", Level)("LevelLaunches", LevelLaunches)("Attempts", Attempts)("AttempsAnalytics", AttempsAnalytics);
    f("NeedToIncreaseAttemptsAnalytics", NeedToIncreaseAttemptsAnalytics)("Completed", Completed);
    f("MovesUsed", MovesUsed)("OoMFirstAttemptsSeen", OoMFirstAttemptsSeen)("IsNimbraPeakLevel", IsNimbraPeakLevel);
    f("IsRewardLevel", IsRewardLevel)("AdStarted", AdStarted)("AdEnded", AdEnded);
    f("ActivationAdditionalRequirementsFulfilled", ActivationAdditionalRequirementsFulfilled)("MovesLeft", MovesLeft);
    f("LevelQuitNormally", LevelQuitNormally)("CorePurchaseAttempted", CorePurchaseAttempted);
    f("CorePurchaseCompleted", CorePurchaseCompleted)("CorePurchaseCancelledManually", CorePurchaseCancelledManually);
    f("MetaPurchaseCompleted", MetaPurchaseCompleted);
    f("MetaPurchaseCompletedAttemptNumber", MetaPurchaseCompletedAttemptNumber);
}

int LevelAttemptData::CompareTo(const LevelAttemptData& o) const {
    if (IsNimbraPeakLevel != o.IsNimbraPeakLevel) return IsNimbraPeakLevel ? 1 : -1;
    return IsNimbraPeakLevel || Level == o.Level ? 0 : Level < o.Level ? -1 : 1;
}

void LevelAttemptData::OnLevelStartedReset() {
    AdStarted = AdEnded = CorePurchaseAttempted = CorePurchaseCompleted = CorePurchaseCancelledManually = false;
    MovesUsed = 0;
    ++LevelLaunches;
}

bool LevelAttemptData::Equals(const LevelAttemptData& o) const {
    return Level == o.Level && Attempts == o.Attempts && IsNimbraPeakLevel == o.IsNimbraPeakLevel &&
           IsRewardLevel == o.IsRewardLevel;
}

void LevelCameraData::Describe(Fields& f) {
    f("dynamic", Dynamic)("followOutOfBoundsObjects", FollowOutOfBoundsObjects)("waypoints", Waypoints);
}

std::vector<std::string> LevelPerformanceStats::ToStringArray() const {
    auto decimals = [](float v) { return fmt::format("{:.2f}", v); };
    return {std::to_string(Level),
            decimals(AverageFps),
            decimals(MinFps),
            decimals(MaxFps),
            std::to_string(SlowFrames50ms),
            std::to_string(SlowFrames100ms),
            std::to_string(SlowFrames200ms)};
}

std::string LevelPerformanceStats::Text() const {
    return fmt::format(
        "Level: {}, AverageFps: {:.2f}, MinFps: {:.2f}, MaxFps: {:.2f}, "
        "SlowFrames50ms: {}, SlowFrames100ms: {}, SlowFrames200ms: {}",
        Level, AverageFps, MinFps, MaxFps, SlowFrames50ms, SlowFrames100ms, SlowFrames200ms);
}

}  // namespace game::records
