// LevelSafeguardMissingCounter works out how many items a goal or a collector lacks.
#pragma once
#include "core/rules/safeguard/Queries.h"
#include "foundation/records/Levels.h"

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class LevelSafeguardMissingCounter {
public:
    struct LevelSafeguardCounterResult {
        int Missing = 0;  // Zero or less means that nothing is missing.
        int OutOfBounds = 0;
    };

    explicit LevelSafeguardMissingCounter(Ref<level::TevikLevel> level) : m_level(std::move(level)) {}

    int CheckForMissingMatchables(int index, int required, int collectorId);
    LevelSafeguardCounterResult CheckForMissingMechanics(const records::LevelGoalsData::SingleGoal& goal, int required,
                                                         int collectorId);

private:
    Ref<level::TevikLevel> m_level;
    QueryCountSystem m_queryCountSystem;
};

}  // namespace game::rules
