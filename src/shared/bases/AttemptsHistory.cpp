#include "shared/bases/AttemptsHistory.h"

#include "engine/core/Game.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::bases {

records::LevelAttemptData* AttemptsHistory::GetAttemptData(int level) {
    auto it = std::find_if(LevelAttempts.rbegin(), LevelAttempts.rend(), [&](auto& a) { return a.Level == level; });
    return it == LevelAttempts.rend() ? nullptr : &*it;
}

void AttemptsHistory::CleanUpAttemptsHistory(int maxAttempts) {
    auto surplus = static_cast<std::ptrdiff_t>(LevelAttempts.size()) - std::max(maxAttempts, 0);
    if (surplus > 0) LevelAttempts.erase(LevelAttempts.begin(), LevelAttempts.begin() + surplus);
}

int AttemptsHistory::GetAttemptsAmount(int level) {
    auto* attempt = GetAttemptData(level);
    return attempt ? attempt->Attempts : 0;
}

int AttemptsHistory::GetAnalyticsAttemptsAmount(int level) {
    auto* attempt = GetAttemptData(level);
    return attempt ? std::max(1, attempt->AttempsAnalytics) : 1;
}

int AttemptsHistory::GetOutOfMovesSeen(int level) {
    auto* attempt = GetAttemptData(level);
    return attempt ? attempt->OoMFirstAttemptsSeen : 0;
}

int AttemptsHistory::GetLevelMovesSpend(int level) {
    auto* attempt = GetAttemptData(level);
    return attempt ? attempt->MovesUsed : 0;
}

int AttemptsHistory::GetLastCompletedLevelAttemptCount() const {
    auto it = std::find_if(LevelAttempts.rbegin(), LevelAttempts.rend(), [](auto& a) { return a.Completed; });
    return it == LevelAttempts.rend() ? 0 : it->Attempts;
}

int ExtraMovesScreenStatistics::LocksOpen() const {
    return m_playerStats.Lock()->GetStatCount(records::StatType::LocksOpen, /*isTotalStat=*/false);
}

void ExtraMovesScreenStatistics::Reset() {
    m_screensExtraMovesShown.clear();
    m_locksOpenExtraMovesShown.clear();
    m_extraMovesVideoAdShownAtScreen = m_locksOpenVideoAdShown = -1;
}

void ExtraMovesScreenStatistics::OnExtraMovesShown(int screenNumber) {
    m_screensExtraMovesShown.push_back(screenNumber);
    if (m_playerStats.Lock()) m_locksOpenExtraMovesShown.push_back(LocksOpen());
}

void ExtraMovesScreenStatistics::OnExtraMovesAdsShown(int screenNumber) {
    if (m_extraMovesVideoAdShownAtScreen >= 0) return;
    m_extraMovesVideoAdShownAtScreen = screenNumber;
    if (m_playerStats.Lock()) m_locksOpenVideoAdShown = LocksOpen();
}

contracts::Parameters ExtraMovesScreenStatistics::GetLevelEndAnalytics() const {
    contracts::Parameters parameters;
    auto addFirstThree = [&](const std::string& name, const std::vector<int>& values) {
        for (std::size_t i = 0; i < values.size() && i < 3; ++i)
            parameters.Set(name + std::to_string(i + 1), std::to_string(values[i]));
    };
    addFirstThree("screen_extra_moves_", m_screensExtraMovesShown);
    if (m_extraMovesVideoAdShownAtScreen >= 0)
        parameters.Set("screen_extra_moves_videoad", std::to_string(m_extraMovesVideoAdShownAtScreen));
    addFirstThree("locks_opened_extra_moves_", m_locksOpenExtraMovesShown);
    if (m_locksOpenVideoAdShown >= 1)
        parameters.Set("locks_opened_extra_moves_videoad", std::to_string(m_locksOpenVideoAdShown));
    return parameters;
}

}  // namespace game::bases
