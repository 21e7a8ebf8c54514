#include "server/operations/LevelCompleteOperations.h"

#include "engine/core/Game.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/bases/SyncManager.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/IWinStreak.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::server {

using namespace contracts;
using records::InventoryStrings;
using records::ItemType;
using records::StatType;

LevelCompleteOperationBase::LevelCompleteOperationBase(std::string type, LevelCompletionResult result,
                                                       const Ref<IPlayerStatistics>& statistics,
                                                       std::vector<EventScore> scores, int difficulty)
    : OperationBase(std::move(type)),
      result(result),
      stats(ParseCollectableStatistics(statistics).stats),
      eventScores(std::move(scores)),
      levelDifficulty(difficulty),
      attemptCount(statistics ? statistics->GetStatCount(StatType::AttemptCount, /*isTotalStat=*/false) : 0) {}

CollectableStats LevelCompleteOperationBase::ParseCollectableStatistics(const Ref<IPlayerStatistics>& statistics) {
    struct Sum {
        const char* key;
        StatType first, last;
    };

    static constexpr Sum SUMS[] = {
        {RuskBoostersKey, StatType::Booster1BlownS, StatType::Booster1BlownL},
        {QuilloBoostersKey, StatType::Booster2BlownS, StatType::Booster2BlownL},
        {GuskBoostersKey, StatType::Booster3BlownS, StatType::Booster3BlownL},
        {RuskBoostersCreatedKey, StatType::Booster1SpawnedS, StatType::Booster1SpawnedL},
        {QuilloBoostersCreatedKey, StatType::Booster2SpawnedS, StatType::Booster2SpawnedL},
        {GuskBoostersCreatedKey, StatType::Booster3SpawnedS, StatType::Booster3SpawnedL},
        {PowerUpsUsedKey, StatType::PowerUp1Used, StatType::PowerUp4Used},
        {SpecialKey, StatType::EventCollectableDestroyed0, StatType::EventCollectableDestroyed4},
        {MovesLeft, StatType::MovesLeft, StatType::MovesLeft},
        {RewardCoins, StatType::RewardCoins, StatType::RewardCoins},
        {MatchablesCollected, StatType::BallCollected1, StatType::BallCollected6},
    };

    CollectableStats summary;
    if (!statistics) return summary;
    for (auto& sum : SUMS)
        for (int type = static_cast<int>(sum.first); type <= static_cast<int>(sum.last); ++type)
            summary.stats[sum.key] += statistics->GetStatCount(static_cast<StatType>(type), /*isTotalStat=*/false);
    return summary;
}

void LevelCompleteOperationBase::Describe(Fields& f) {
    OperationBase::Describe(f);
    f("result", result)("stats", stats)("eventScores", eventScores);
    f("levelDifficulty", levelDifficulty)("attemptCount", attemptCount);
}

bool LevelCompleteOperationBase::IsEqualTo(const OperationBase& other) const {
    auto* completion = dynamic_cast<const LevelCompleteOperationBase*>(&other);
    return completion && OperationBase::IsEqualTo(other) && result == completion->result;
}

void LevelCompleteOperationBase::GrantGains(IPlayerDataProvider& data) const {
    int gain = data.GameParameters()->PlayerXpFromLevelComplete();
    int xp = data.Inventory()->AddItem(ItemType::Progress, InventoryStrings::PlayerXP, gain, timestamp);
    data.RewardManager()->GrantLevelUpReward(xp, timestamp);
    if (int coins = stats.Get(RewardCoins); coins > 0)
        data.Inventory()->AddItem(ItemType::Currency, InventoryStrings::CurrencyHardCoin, coins, timestamp);
}

void LevelCompleteOperationBase::CountWinForEvents(IPlayerDataProvider& data) {
    data.WinStreakManager()->LevelCompleted();
    data.TokenRewardHandler()->SendLevelCompleteTokenRewardsAnalytics();
}

SagaLevelCompleteOperation::SagaLevelCompleteOperation(int levelIndex, LevelCompletionResult result,
                                                       const Ref<IPlayerStatistics>& statistics,
                                                       std::vector<EventScore> scores, int difficulty)
    : LevelCompleteOperationBase("SagaLevel", result, statistics, std::move(scores), difficulty), level(levelIndex) {}

void SagaLevelCompleteOperation::Describe(Fields& f) {
    LevelCompleteOperationBase::Describe(f);
    f("level", level)("hasRaisedLevel", m_hasRaisedLevel);
}

OperationBase::Result SagaLevelCompleteOperation::Apply(IPlayerDataProvider& data) {
    int reached = data.Inventory()->GetSagaLevel();
    // An answer of the server replaces all but the level, which it never moves back.
    if (!IsReApply()) m_hasRaisedLevel = level >= reached;
    if (!m_hasRaisedLevel) return Result::Succeed;
    data.Inventory()->SetItemCount(ItemType::Progress, InventoryStrings::SagaLevel, std::max(level + 1, reached));
    GrantGains(data);
    data.RewardManager()->GrantSagaRewardsForLevel(level, timestamp);
    if (!IsReApply()) CountWinForEvents(data);
    data.EventLevelResults()->LevelCompleted(eventScores, IsReApply());
    return Result::Succeed;
}

bool SagaLevelCompleteOperation::IsEqualTo(const OperationBase& other) const {
    auto* saga = dynamic_cast<const SagaLevelCompleteOperation*>(&other);
    return saga && LevelCompleteOperationBase::IsEqualTo(other) && level == saga->level;
}

OPERATION(SagaLevelCompleteOperation, "m_sagaLevelCompleteOperations");

namespace {

// The puzzle reports its wins here, and then saves the preferences, which hold the queue.
class SyncManager : public bases::SyncManager {
public:
    void CompleteLevel(int level, records::LevelType levelType, records::DifficultyLabelType difficulty) override {
        auto events = m_eventQuery->GetAllParticipatingEvents(/*onlyEligible=*/true);
        auto scores = m_eventResults->GetEventScoresForLevel(events, m_playerStatistics);
        int label = static_cast<int>(difficulty);
        if (levelType == records::LevelType::Saga)
            m_operationManager->ApplyOperation(New<SagaLevelCompleteOperation>(level, LevelCompletionResult::Success,
                                                                               m_playerStatistics, scores, label));
        else if (levelType == records::LevelType::NimbraPeak && m_peak)
            m_operationManager->ApplyOperation(m_peak->CreateLevelCompleteOperation(m_playerStatistics, scores, label));
    }

    void Flush() override { m_operationManager->Flush(); }

private:
    Inject<ClientOperationManager> m_operationManager;
    Inject<IPeakLevelOperations> m_peak{Optional};
    Inject<IPlayerStatistics> m_playerStatistics;
    Inject<IEventQuery> m_eventQuery;
    Inject<IEventLevelResults> m_eventResults;
};

void InstallSyncManager(Container& c) { c.Single<SyncManager, bases::SyncManager>(); }

INSTALLER("App", InstallSyncManager);

}  // namespace
}  // namespace game::server
