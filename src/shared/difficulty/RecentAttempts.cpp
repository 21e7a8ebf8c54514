/*
 * Answers questions about the player's position and recent results by combining the active game
 * mode, the progress services and the shared attempts history. The statistics are built on Last,
 * which copies the newest entries from the end of that history.
 */
#include "shared/difficulty/RecentAttempts.h"

#include "engine/core/Game.h"
#include "foundation/records/GameModes.h"
#include "shared/bases/AttemptsHistory.h"
#include "shared/contracts/IGameMode.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/INimbraPeakManager.h"
#include "shared/contracts/IPlayerStatistics.h"

namespace game::difficulty {

bool RecentAttempts::IsPeakMode() const { return m_gameModeService->ActiveMode() == records::LevelType::NimbraPeak; }

int RecentAttempts::CurrentSagaLevel() const { return m_coreProgress->CurrentSagaLevel(); }

int RecentAttempts::CurrentProgress() const {
    return IsPeakMode() ? m_nimbraPeakManager->CurrentEventLevelCount() : CurrentSagaLevel();
}

std::vector<records::LevelAttemptData> RecentAttempts::Last(int levels) const {
    auto history = m_levelCompletionStatistics->GetAttemptsHistory(records::LevelHistoryScope::Shared);
    auto& all = history->LevelAttempts;
    // Clamping keeps the start iterator inside the list: asking for 10 levels of a history of 4
    // returns 4, and a negative count returns none.
    return {all.end() - Clamp(levels, 0, static_cast<int>(all.size())), all.end()};
}

RecentAttempts::Statistics RecentAttempts::SumOfLast(int levels) const {
    Statistics sum;
    for (auto& level : Last(levels)) {
        sum.Fails += level.Fails();
        sum.OutOfMoves += level.OoMFirstAttemptsSeen;
    }
    return sum;
}

RecentAttempts::Statistics RecentAttempts::OfCurrentLevel() const {
    auto last = Last(1);
    // The history holds the levels' own numbers. A long peak repeats its levels, but goes on counting.
    int level = IsPeakMode() ? m_nimbraPeakManager->GetCurrentLevelNumber() : CurrentSagaLevel();
    // The newest entry may belong to an earlier level, so its number must match. Otherwise the
    // current level has no attempts yet and the result is zeros.
    return !last.empty() && last.back().Level == level ? SumOfLast(1) : Statistics();
}

// Counts levels, not failures: fails of 3, 0 and 1 give 2 here, while SumOfLast gives 4.
int RecentAttempts::CountFailedLevels(int levels) const {
    return static_cast<int>(std::ranges::count_if(Last(levels), [](auto& level) { return level.Fails() > 0; }));
}

}  // namespace game::difficulty
