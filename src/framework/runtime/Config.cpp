/*
 * Names the stored fields of FlierCurveConfig and declares the config types as assets.
 */
#include "framework/runtime/Config.h"

#include "engine/core/Game.h"

namespace game::runtime {

void FlierCurveConfig::Describe(Fields& f) {
    // The quoted names belong to the stored data, so they must stay the same even if a member is
    // renamed.
    f("Position", Position)("Scaling", Scaling)("PathRandomization", PathRandomization);
    f("SpeedRandomization", SpeedRandomization)("SpeedMultiplierPerX", SpeedMultiplierPerX);
    f("SpeedMultiplierPerY", SpeedMultiplierPerY)("Direction", Direction);
}

CONFIG_ASSET(FloatVariable);
CONFIG_ASSET(IntVariable);
CONFIG_ASSET(StringVariable);
CONFIG_ASSET(SceneObjectVariable);
CONFIG_ASSET(AnimationCurveVariable);
CONFIG_ASSET(FlierCurveConfig);

}  // namespace game::runtime
