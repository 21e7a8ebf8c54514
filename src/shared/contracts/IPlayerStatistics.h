// What happened in this level and in this run, and how often each level was tried.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "foundation/records/enums/LevelEnums.h"
#include "foundation/records/enums/StatisticEnums.h"
#include "shared/Forward.h"

namespace game::bases {
struct AttemptsHistory;
class ExtraMovesScreenStatistics;
}  // namespace game::bases

namespace game::records {
struct LevelAttemptData;
enum class LevelHistoryScope : int;
}  // namespace game::records

namespace game::contracts {

struct AdFinishedEvent;
struct BeforeAdCoreEvent;
struct BeforeStartLevelEvent;
struct IAPurchaseEvent;

class IPlayerStatistics {
public:
    using Sequences = std::vector<std::vector<records::BirdType>>;  // Lists the boosters of each chain.
    virtual ~IPlayerStatistics() = default;
    // Totals outlive the level. Neither kind outlives the run.
    virtual void IncreaseStat(records::StatType statType, int deltaCount, bool isTotalStat) = 0;
    virtual int GetStatCount(records::StatType statType, bool isTotalStat) = 0;
    virtual void ProcessSessionStats(bool applyToTotalStats) = 0;
    virtual void ProcessLevelEndStats(const LevelCompleted& data) = 0;
    virtual void ProcessOutOfMovesStats(int currentLevelNumber, records::LevelType mode, bool isRewardLevel) = 0;
    virtual Ref<bases::AttemptsHistory> GetAttemptsHistory() = 0;  // Returns a copy, never null.
    virtual Ref<bases::AttemptsHistory> GetAttemptsHistory(records::LevelHistoryScope scope) = 0;
    virtual int GetFlockFrenzyMadeChainCount() = 0;
    virtual int GetFlockFrenzyLongestChain() = 0;
    virtual Ref<bases::ExtraMovesScreenStatistics> ExtraMovesScreenStats() = 0;
    virtual void IncreaseEventCheatStat(const std::string& eventConfiguration, int value) = 0;
    virtual const Sequences& BoosterSequencesList() = 0;
    virtual bool IsFirstTryAttempt(int level, bool zeroBased) = 0;
    virtual bool IsCurrentLevelFirstTryAttempt() = 0;
    virtual int GetBirdsSpawnedInLevel() = 0;
    virtual void ProcessAnalyticsLevelEndStats(const LevelCompleted& data) = 0;
};

class ILevelAttemptsStatisticsStorage {  // Stores one shared history, and one for each mode that wants its own.
public:
    virtual ~ILevelAttemptsStatisticsStorage() = default;
    virtual Ref<bases::AttemptsHistory> AttemptsHistory() = 0;  // Returns the history of the active scope.
    virtual Ref<bases::AttemptsHistory> GetAttemptsHistory(records::LevelHistoryScope scope) = 0;
    virtual std::optional<records::LevelAttemptData> LastAttemptRemote() = 0;
    virtual void ResetConsecutiveLevelsCompleted() = 0;
    virtual void SaveAttemptsHistory() = 0;
    virtual void SaveAttemptsHistory(records::LevelHistoryScope scope) = 0;
    virtual void UpdateSessionCompletedLevels() = 0;
    // It may come from any of the player's devices.
    virtual std::optional<records::LevelAttemptData> GetMostRecentAttempt() = 0;
    virtual void UpdateLastResetRemoteAttempt(const records::LevelAttemptData& lastResetAttempt) = 0;
    virtual std::optional<records::LevelAttemptData> LastResetRemoteAttempt() = 0;
};

class ILevelCompletionStatistics {  // Records attempts from what happens in levels.
public:
    virtual ~ILevelCompletionStatistics() = default;
    virtual Ref<bases::AttemptsHistory> AttemptsHistory() = 0;  // These return copies, never null.
    virtual Ref<bases::AttemptsHistory> GetAttemptsHistory(records::LevelHistoryScope scope) = 0;
    virtual void RegisterLevelStarted(const BeforeStartLevelEvent& e) = 0;
    virtual void RegisterMovesSpent(int currentLevel, bool isRewardLevel, records::LevelType mode, int movesLeft) = 0;
    virtual void RegisterOutOfMovesShown(int currentLevelNumber, records::LevelType mode, bool isRewardLevel) = 0;
    virtual bool TryRegisterLevelFinished(const LevelCompleted& data) = 0;
    virtual void UpdateSessionCompletedLevels() = 0;
    virtual void RegisterAdStarted(const contracts::BeforeAdCoreEvent& e) = 0;
    virtual void RegisterAdFinished(const contracts::AdFinishedEvent& e) = 0;
    virtual void UpdateAnalyticsAttempts(const LevelCompleted& data) = 0;
    virtual void UpdateAnalyticsAttemptsOnReload() = 0;
    virtual void RegisterPurchaseEvent(const contracts::IAPurchaseEvent& e) = 0;
};

}  // namespace game::contracts
