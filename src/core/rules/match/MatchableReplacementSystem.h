// Picks bubbles in view that may become something else.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/core/Math.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class Matchable;
}

namespace game::rules {

class MatchableReplacementSystem {
public:
    using Matchables = std::vector<Ref<objects::Matchable>>;
    static constexpr int NEIGHBOR_LIMIT = 4;  // So many others should be beside it.

    struct ReplacementSpecifications {
        int amount = 0;
        int unallowedColor = 0;  // A negative one means every colour.
        Func<bool, const Ref<objects::Matchable>&> additionalCondition;
        std::optional<Vec2> origin;
        float maxRange = 0;  // The distance from the origin.
        bool checkNeighborCount = false;
        Ref<level::TevikLevel> level;
        int overrideNeighborLimit = 0;  // 0: NEIGHBOR_LIMIT
        int minVisibleMatchables = 0;   // With fewer to choose from, none is chosen.
        bool IsApplicable(const Ref<objects::Matchable>& matchable) const;
    };

    static std::pair<Matchables, int> GetMatchables(
        const ReplacementSpecifications& specs);  // The number is how many are missing.
    static Ref<objects::Matchable> GetMatchable(ReplacementSpecifications specs);
    static Matchables GetMatchablesWithNullForAmountNotFound(const ReplacementSpecifications& specs);
    static bool IsPositionInsideGround(Vec2 position);
    static int GetNeighbourMatchableCount(const Ref<objects::Matchable>& matchable, const Matchables& matchables,
                                          bool ignoreChained);
};

}  // namespace game::rules
