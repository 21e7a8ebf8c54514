// Remembers the attempts at levels for this run only.
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class LevelAttempts : public Object, public ILevelCompletionStatistics, public IInitialize {
public:
    void Initialize() override { Signals::Connect<LevelAttemptCounted>(this, &LevelAttempts::OnAttemptCounted); }

    Ref<bases::AttemptsHistory> AttemptsHistory() override { return New<bases::AttemptsHistory>(m_history); }

    Ref<bases::AttemptsHistory> GetAttemptsHistory(records::LevelHistoryScope) override { return AttemptsHistory(); }

    void RegisterLevelStarted(const BeforeStartLevelEvent& e) override {
        constexpr int REMEMBERED = 20;
        auto* data = m_history.Last();
        if (!data || data->Level != e.CurrentLevel || data->Completed) {
            m_history.RegisterAttempt({.Level = e.CurrentLevel});
            m_history.CleanUpAttemptsHistory(REMEMBERED);
        } else {
            ++data->LevelLaunches;
            data->MovesUsed = 0;
            data->AttempsAnalytics = data->Attempts + 1;
        }
    }

    void RegisterMovesSpent(int, bool, records::LevelType, int) override {
        if (m_history.Last()) ++m_history.Last()->MovesUsed;
    }

    void RegisterOutOfMovesShown(int, records::LevelType, bool) override {
        if (m_history.Last()) ++m_history.Last()->OoMFirstAttemptsSeen;
    }

    bool TryRegisterLevelFinished(const LevelCompleted& data) override {
        if (m_history.Last()) m_history.Last()->Completed = data.IsCompleted;
        m_history.LevelsCompletedConsecutive = data.IsCompleted ? m_history.LevelsCompletedConsecutive + 1 : 0;
        return true;
    }

    void UpdateSessionCompletedLevels() override {}

    void RegisterAdStarted(const signals::BeforeAdCoreEvent&) override {}

    void RegisterAdFinished(const signals::AdFinishedEvent&) override {}

    void UpdateAnalyticsAttempts(const LevelCompleted&) override {}

    void UpdateAnalyticsAttemptsOnReload() override {}

    void RegisterPurchaseEvent(const signals::IAPurchaseEvent&) override {}

private:
    void OnAttemptCounted() {
        if (m_history.Last()) ++m_history.Last()->Attempts;
    }

    bases::AttemptsHistory m_history;
};

void InstallLevelAttempts(Container& c) { c.Single<LevelAttempts, ILevelCompletionStatistics>(); }

STAND_IN(InstallLevelAttempts);

}  // namespace
}  // namespace game::standins
