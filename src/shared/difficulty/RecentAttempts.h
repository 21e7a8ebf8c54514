// RecentAttempts tells dynamic difficulty where the player is and how the last levels went.
#pragma once
#include "engine/core/Container.h"
#include "foundation/records/Levels.h"
#include "shared/Forward.h"

namespace game::difficulty {

class RecentAttempts {
public:
    struct Statistics {
        int Fails = 0, OutOfMoves = 0;
    };

    bool IsPeakMode() const;
    int CurrentSagaLevel() const;
    int CurrentProgress() const;  // In the peak mode it counts the event's levels; otherwise it is the saga level.

    Statistics SumOfLast(int levels) const;
    Statistics OfCurrentLevel() const;
    int CountFailedLevels(int levels) const;

private:
    std::vector<records::LevelAttemptData> Last(int levels) const;

    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::INimbraPeakManager> m_nimbraPeakManager;
    Inject<contracts::IGameModeService> m_gameModeService;
    Inject<contracts::ILevelCompletionStatistics> m_levelCompletionStatistics;
};

}  // namespace game::difficulty
