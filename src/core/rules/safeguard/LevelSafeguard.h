// LevelSafeguard keeps the level winnable when something that a goal or a collector needs can no longer come.
// It has the missing items spawned, or credits them when they cannot be spawned.
#pragma once
#include <string>
#include <vector>

#include "core/rules/safeguard/LevelSafeguardLogger.h"
#include "core/rules/safeguard/LevelSafeguardMissingCounter.h"
#include "core/rules/safeguard/StrandedPieces.h"

namespace game::level {
class TevikLevel;
}

namespace game::objects {
class ICollector;
}

namespace game::rules {

class LevelObjectOnCameraTracker;

class LevelSafeguard {
public:
    // Call this once the level is built. Collectors that appear later are not checked.
    LevelSafeguard(const Ref<LevelObjectOnCameraTracker>& tracker, const Ref<level::TevikLevel>& level);

    void CheckSafeguard();

    std::string GetSafeguardIssueLog() const { return m_levelSafeguardLogger.GetSafeguardIssueLog(); }

    std::string GetSafeguardIssueLogSummary() const { return m_levelSafeguardLogger.GetSafeguardIssueLogSummary(); }

private:
    struct Shortfall;

    void CheckGoals();
    void CheckCollector(const Ref<objects::ICollector>& collector);
    void RepairMatchables(int index, int required, int collectorId);
    void Repair(const Shortfall& shortfall);
    void NudgeAwake();

    Ref<LevelObjectOnCameraTracker> m_levelObjectOnCameraTracker;
    Ref<level::TevikLevel> m_level;
    LevelSafeguardLogger m_levelSafeguardLogger;
    LevelSafeguardMissingCounter m_safeguardMissingCounter;
    StrandedPieces m_strandedPieces;
    std::vector<Ref<objects::ICollector>> m_collectors;  // They are sorted by kind.
};

}  // namespace game::rules
