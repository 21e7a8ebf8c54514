// Turns what happens in levels into the records of attempts, on which the protections of the win streak decide.
#include "engine/core/Game.h"
#include "engine/scene/Scene.h"
#include "foundation/records/GameModes.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/ILevelServices.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {
namespace {

using namespace contracts;
using records::LevelType;
using Attempt = records::LevelAttemptData;
using History = bases::AttemptsHistory;

Attempt NewRecord(int level, LevelType mode, bool isRewardLevel, int attempts, int movesLeft) {
    return {.Level = level,
            .Attempts = attempts,
            .AttempsAnalytics = 1,
            .IsNimbraPeakLevel = mode == LevelType::NimbraPeak,
            .IsRewardLevel = isRewardLevel,
            .ActivationAdditionalRequirementsFulfilled = true,
            .MovesLeft = movesLeft};
}

bool IsOfLevel(const Attempt& record, int level, LevelType mode) {
    return record.Level == level && record.MatchesMode(mode);
}

int LevelNumberOf(const LevelCompleted& data) {
    if (data.Mode == LevelType::NimbraPeak) return data.CurrentNimbraPeakLevel;
    return data.Mode == LevelType::ExpertMode ? data.CurrentExpertModeLevel : data.CurrentLevel;
}

class LevelCompletionStatistics : public Object, public ILevelCompletionStatistics {
public:
    Ref<History> AttemptsHistory() override { return New<History>(*m_storage->AttemptsHistory()); }

    Ref<History> GetAttemptsHistory(records::LevelHistoryScope scope) override {
        return New<History>(*m_storage->GetAttemptsHistory(scope));
    }

    void UpdateSessionCompletedLevels() override { m_storage->UpdateSessionCompletedLevels(); }

    void RegisterLevelStarted(const BeforeStartLevelEvent& e) override {
        if (auto* record = NewestOf(e.CurrentLevel, e.Mode))
            record->OnLevelStartedReset();
        else
            Append(NewRecord(e.CurrentLevel, e.Mode, e.IsRewardLevel, /*attempts=*/0, /*movesLeft=*/1));
        TrimAndSave();
    }

    void RegisterMovesSpent(int currentLevel, bool isRewardLevel, LevelType mode, int movesLeft) override {
        auto* record = NewestOf(currentLevel, mode);
        if (!record)
            return RegisterUnannouncedLevel(currentLevel, isRewardLevel, mode, movesLeft,
                                            Newest() ? Newest()->MovesUsed : 0);
        record->MovesLeft = movesLeft;
        bool counts = ++record->MovesUsed == Parameters().clearEventStateScoreOnQuitMoveLimit;
        if (counts) {
            record->NeedToIncreaseAttemptsAnalytics = true;
            ++record->Attempts;
        }
        if (UpdateMoveQuality(*record) || counts) m_storage->SaveAttemptsHistory();
    }

    void RegisterOutOfMovesShown(int currentLevelNumber, LevelType mode, bool isRewardLevel) override {
        if (auto* record = NewestOf(currentLevelNumber, mode))
            ++record->OoMFirstAttemptsSeen;
        else
            RegisterUnannouncedLevel(currentLevelNumber, isRewardLevel, mode, /*movesLeft=*/0, /*movesUsed=*/0);
        TrimAndSave();
    }

    bool TryRegisterLevelFinished(const LevelCompleted& data) override {
        auto history = m_storage->AttemptsHistory();
        if (data.IsCompleted) {
            ++history->LevelsCompletedLastSession;
            ++history->LevelsCompletedConsecutive;
        } else if (data.ConsideredAsAttempt) {
            history->LevelsCompletedConsecutive = 0;
        }
        int level = LevelNumberOf(data);
        if (!NewestOf(level, data.Mode))
            Append(NewRecord(level, data.Mode, data.IsRewardLevel, /*attempts=*/1, data.RemainingMoves));
        auto& record = *Newest();
        if (record.Completed) return false;
        record.NeedToIncreaseAttemptsAnalytics = false;
        record.LevelQuitNormally = true;
        record.Completed = data.IsCompleted;
        TrimAndSave();
        return true;
    }

    void UpdateAnalyticsAttempts(const LevelCompleted& data) override {
        auto* record = Newest();
        if (!record || data.IsCompleted || record->MovesUsed < Parameters().ClearFirstTryEventMovesLimit) return;
        ++record->AttempsAnalytics;
        m_storage->SaveAttemptsHistory();
    }

    void UpdateAnalyticsAttemptsOnReload() override {
        auto* record = Newest();
        if (!record || !std::exchange(record->NeedToIncreaseAttemptsAnalytics, false)) return;
        ++record->AttempsAnalytics;
        m_storage->SaveAttemptsHistory();
    }

    void RegisterAdStarted(const contracts::BeforeAdCoreEvent& e) override {
        auto* record = NewestOf(e.CurrentLevel, e.IsNimbraPeakLevel ? LevelType::NimbraPeak : LevelType::Saga);
        if (!record) return;
        record->AdStarted = true;
        TrimAndSave();
    }

    void RegisterAdFinished(const contracts::AdFinishedEvent& e) override {
        if (e.AdType != contracts::AdFinishedEvent::AdTypes::ExtraMoves) return;
        auto* record = Newest();
        if (!record || !record->AdStarted)
            return LogWarning(std::string("[Ads crash protection] Ad finished with result: ") +
                              (e.completed ? "True" : "False") + " but last level ad was not started");
        record->AdEnded = true;
        TrimAndSave();
    }

    void RegisterPurchaseEvent(const contracts::IAPurchaseEvent& e) override {
        using enum contracts::IAPurchaseEvent::PurchaseEventType;
        auto* record = Newest();
        if (!record) return;
        if (e.SceneSource == contracts::IAPurchaseEvent::PurchaseSceneSource::Core) {
            record->CorePurchaseAttempted |= e.Type == Attempted;
            record->CorePurchaseCancelledManually |= e.Type == Canceled;
            record->CorePurchaseCompleted |= e.Type == Completed;
        } else if (e.Type == Completed) {
            record->MetaPurchaseCompleted = true;
            record->MetaPurchaseCompletedAttemptNumber = record->Attempts;
        }
        TrimAndSave();
    }

private:
    const parameters::GameParameterData& Parameters() { return *m_gameParameters->Data(); }

    Attempt* Newest() { return m_storage->AttemptsHistory()->Last(); }

    Attempt* NewestOf(int level, LevelType mode) {
        auto* record = Newest();
        return record && IsOfLevel(*record, level, mode) ? record : nullptr;
    }

    void Append(const Attempt& record) { m_storage->AttemptsHistory()->RegisterAttempt(record); }

    void TrimAndSave() {
        m_storage->AttemptsHistory()->CleanUpAttemptsHistory(Parameters().levelHistorySize);
        m_storage->SaveAttemptsHistory();
    }

    // Something happened in a level whose start was not recorded.
    void RegisterUnannouncedLevel(int level, bool isRewardLevel, LevelType mode, int movesLeft, int movesUsed) {
        auto history = m_storage->AttemptsHistory();
        if (std::ranges::any_of(history->LevelAttempts, [&](auto& record) { return IsOfLevel(record, level, mode); }))
            return LogWarning(
                "[LevelAttemptsLogger] Level already exists in history but not last level. "
                "Current level: " +
                std::to_string(level) + " History: " + ToJson(*history));
        auto record = NewRecord(level, mode, isRewardLevel, /*attempts=*/1, movesLeft);
        record.MovesUsed = movesUsed;
        Append(record);
        m_storage->SaveAttemptsHistory();
    }

    // A player who was trying hard and kills the game after the last move did not suffer a crash.
    // The record's MovesLeft still includes the move that is being made.
    // Returns whether the record has changed.
    bool UpdateMoveQuality(Attempt& record) {
        using enum records::MoveQualityEvent;
        int fewMoves = Parameters().MovesQualityMinMovesThreshold;
        int window = Parameters().MovesQualityMaxBadMovesThreshold;
        if (fewMoves < 1 && window < 1) return false;
        if (record.MovesLeft > fewMoves || fewMoves - record.MovesLeft < window) return false;
        auto tracker = Scenes::Find<IMoveQualityTracker>();
        if (!tracker) return false;
        bool isFulfilled = record.MovesLeft > 1 || !tracker->DoLastMovesContainQualityEvents(
                                                       window, {DestroyableDamaged, GoalCollectorProgressed});
        return std::exchange(record.ActivationAdditionalRequirementsFulfilled, isFulfilled) != isFulfilled;
    }

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<ILevelAttemptsStatisticsStorage> m_storage;
};

void InstallLevelCompletionStatistics(Container& c) {
    c.Single<LevelCompletionStatistics, ILevelCompletionStatistics>();
}

INSTALLER("App", InstallLevelCompletionStatistics);

}  // namespace
}  // namespace game::events
