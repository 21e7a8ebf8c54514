// PreLevelHatchlings: the hatchlings that a win streak sends against the board at the start of a level.
#pragma once
#include "engine/core/Math.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
class TevikLevel;
}

namespace game::boosters {

class PreLevelHatchlings : public runtime::SceneBehaviour {
public:
    virtual Task<> WaitForHatchlingsAsync(int hatchlings, Ref<level::TevikLevel> level, Vec2 topCenterPosition,
                                          CancelToken ct, Action<> onBeginAttack, Action<> completionCallback) = 0;
};

}  // namespace game::boosters
