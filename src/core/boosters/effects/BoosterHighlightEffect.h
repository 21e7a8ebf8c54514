// The hint that points at a booster: what it would hit shines, and arrows run along its blast lines.
#pragma once
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {

class BoosterBall;

class BoosterHighlightEffect : public runtime::SceneBehaviour {
public:
    virtual Routine ShowBoosterEffectHighlight(Ref<BoosterBall> booster, bool manual) = 0;
};

}  // namespace game::boosters
