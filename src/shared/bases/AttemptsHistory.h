// The recent attempts at levels, and when extra moves were offered in the current one.
#pragma once
#include "foundation/records/Levels.h"
#include "shared/Forward.h"
#include "shared/contracts/Parameters.h"

namespace game::bases {

struct AttemptsHistory {  // The oldest one is first.
    std::vector<records::LevelAttemptData> LevelAttempts;
    int LevelsCompletedLastSession = 0, LevelsCompletedConsecutive = 0;

    void Describe(Fields& f) {
        f("m_levelAttempts", LevelAttempts)("LevelsCompletedLastSession", LevelsCompletedLastSession);
        f("LevelsCompletedConsecutive", LevelsCompletedConsecutive);
    }

    // The newest, of that level where one is named; null when there is none. Valid until the next change.
    records::LevelAttemptData* Last() { return LevelAttempts.empty() ? nullptr : &LevelAttempts.back(); }

    records::LevelAttemptData* GetAttemptData(int level);

    void RegisterAttempt(records::LevelAttemptData attemptData) { LevelAttempts.push_back(std::move(attemptData)); }

    void CleanUpAttemptsHistory(int maxAttempts);  // Drops the oldest ones.

    int GetAttemptsAmount(int level);
    int GetAnalyticsAttemptsAmount(int level);  // Returns at least 1.
    int GetOutOfMovesSeen(int level);
    int GetLevelMovesSpend(int level);
    int GetLastCompletedLevelAttemptCount() const;
};

class ExtraMovesScreenStatistics {
public:
    explicit ExtraMovesScreenStatistics(Weak<contracts::IPlayerStatistics> playerStats)
        : m_playerStats(std::move(playerStats)) {}

    void Reset();  // It is called at every level start.
    void OnExtraMovesShown(int screenNumber);
    void OnExtraMovesAdsShown(int screenNumber);  // The first one counts.
    contracts::Parameters GetLevelEndAnalytics() const;

private:
    int LocksOpen() const;
    std::vector<int> m_screensExtraMovesShown, m_locksOpenExtraMovesShown;
    int m_extraMovesVideoAdShownAtScreen = -1, m_locksOpenVideoAdShown = -1;
    Weak<contracts::IPlayerStatistics> m_playerStats;
};

}  // namespace game::bases
