// Small rules and holders that several features share around a level.
#pragma once
#include "engine/core/Math.h"
#include "foundation/records/enums/LevelEnums.h"
#include "shared/contracts/ILevelServices.h"

namespace game::services {

struct LevelGoalsHelper {
    static bool IsHardLevel(records::DifficultyLabelType difficulty) {
        return difficulty == records::DifficultyLabelType::Hard || difficulty == records::DifficultyLabelType::VeryHard;
    }
};

struct MoveCountUtils {
    // A share of a level's moves, as whole moves; a begun one does not count.
    static int RoundMoveCountChange(float moveCountChange) { return ToInt(moveCountChange); }
};

class MovesQualityProvider : public Object {  // It finds the tracker among the level's services, if there is one.
public:
    void Initialize(const Ref<contracts::IMoveQualityTracker>& moveQualityTracker) {
        m_moveQualityTracker = moveQualityTracker;
    }

    Ref<contracts::IMoveQualityTracker> MoveQualityTracker() const { return m_moveQualityTracker; }

private:
    Ref<contracts::IMoveQualityTracker> m_moveQualityTracker;
};

}  // namespace game::services
