// Tells skilled new players by their first levels: all won at the first try, in few moves.
#pragma once
#include "engine/core/Enum.h"

namespace game::services {

ENUM(PlayerSkillResult, None, P90, P75)  // The player is better than so many in a hundred.

class PlayerSkillAnalyticsLogic {
public:
    static constexpr int TargetLevelCount = 20;
    static constexpr int MaxTotalMovesP90 = 225;
    static constexpr int MaxTotalMovesP75 = 240;

    // Kept by the caller between two levels.
    int LevelsCompleted = 0;
    bool AllFirstTryAttempt = true;
    int TotalMovesUsed = 0;

    bool IsFinished() const { return LevelsCompleted >= TargetLevelCount; }

    PlayerSkillResult ProcessLevelCompleted(int currentLevel, int movesUsed, bool isFirstTryAttempt) {
        if (currentLevel > TargetLevelCount || IsFinished()) return PlayerSkillResult::None;
        ++LevelsCompleted;
        TotalMovesUsed += movesUsed;
        AllFirstTryAttempt = AllFirstTryAttempt && isFirstTryAttempt;
        if (!IsFinished() || !AllFirstTryAttempt || TotalMovesUsed > MaxTotalMovesP75) return PlayerSkillResult::None;
        return TotalMovesUsed <= MaxTotalMovesP90 ? PlayerSkillResult::P90 : PlayerSkillResult::P75;
    }
};

}  // namespace game::services
