// LevelSafeguard: keeps the level winnable when something that a goal needs can no longer come.
#pragma once
#include <string>

#include "engine/core/Ref.h"

namespace game::level {
class TevikLevel;
}

namespace game::rules {

class LevelObjectOnCameraTracker;

class LevelSafeguard {  // bound as transient; without a binding levels have none
public:
    virtual ~LevelSafeguard() = default;
    virtual void Init(const Ref<LevelObjectOnCameraTracker>& tracker, const Ref<level::TevikLevel>& level) = 0;
    virtual void CheckSafeguard() = 0;
    virtual std::string GetSafeguardIssueLog() const = 0;
    virtual std::string GetSafeguardIssueLogSummary() const = 0;
};

}  // namespace game::rules
