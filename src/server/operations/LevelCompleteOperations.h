// The operations that report a won level, with a summary of what happened in it.
#pragma once
#include "server/queue/OperationBase.h"
#include "shared/contracts/IEventLevelResults.h"

namespace game::server {

ENUM(LevelCompletionResult, Success, Fail)

struct CollectableStats {
    OrderedMap<std::string, int> stats;
    std::map<std::string, int> cheatEventScoreStats;
};

class LevelCompleteOperationBase : public OperationBase {
public:
    // These are the keys of the summary.
    static constexpr const char *RuskBoostersKey = "ruskBoosters", *RuskBoostersCreatedKey = "ruskBoostersCreated";
    static constexpr const char *QuilloBoostersKey = "quilloBoosters",
                                *QuilloBoostersCreatedKey = "quilloBoostersCreated";
    static constexpr const char *GuskBoostersKey = "guskBoosters", *GuskBoostersCreatedKey = "guskBoostersCreated";
    static constexpr const char *PowerUpsUsedKey = "powerUpsUsed", *SpecialKey = "special", *MovesLeft = "movesLeft";
    static constexpr const char *RewardCoins = "rewardCoins", *MatchablesCollected = "matchablesCollected";

    LevelCompletionResult result = LevelCompletionResult::Success;
    OrderedMap<std::string, int> stats;
    std::vector<contracts::EventScore> eventScores;
    int levelDifficulty = 0, attemptCount = 0;

    // Without statistics the summary is empty.
    static CollectableStats ParseCollectableStatistics(const Ref<contracts::IPlayerStatistics>& statistics);
    void Describe(Fields& f) override;

    Result Apply(IPlayerDataProvider&) override { return Result::Succeed; }

    bool IsEqualTo(const OperationBase& other) const override;

protected:
    LevelCompleteOperationBase(std::string type, LevelCompletionResult result,
                               const Ref<contracts::IPlayerStatistics>& statistics,
                               std::vector<contracts::EventScore> scores, int difficulty);

    void GrantGains(IPlayerDataProvider& data) const;          // The experience, and the coins of a reward level.
    static void CountWinForEvents(IPlayerDataProvider& data);  // Not again when the operation is applied again.
};

class SagaLevelCompleteOperation : public LevelCompleteOperationBase {
public:
    int level;  // The number of the level that was won.

    explicit SagaLevelCompleteOperation(int levelIndex = 0, LevelCompletionResult result = {},
                                        const Ref<contracts::IPlayerStatistics>& statistics = nullptr,
                                        std::vector<contracts::EventScore> scores = {}, int difficulty = 0);
    void Describe(Fields& f) override;
    Result Apply(IPlayerDataProvider& data) override;
    bool IsEqualTo(const OperationBase& other) const override;

private:
    bool m_hasRaisedLevel = false;
};

class IPeakLevelOperations {  // The peak mode binds this to report its own levels.
public:
    virtual ~IPeakLevelOperations() = default;
    virtual Ref<OperationBase> CreateLevelCompleteOperation(const Ref<contracts::IPlayerStatistics>& statistics,
                                                            std::vector<contracts::EventScore> scores,
                                                            int difficulty) = 0;
};

}  // namespace game::server
