// Easing: how a change spreads over its time. The numbers are stored in content files and must stay.
#pragma once
#include "engine/core/Game.h"

namespace game {

ENUM(Ease, None, Linear, OutQuad, InQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart, OutQuart, InOutQuart,
     InQuint, OutQuint, InOutQuint, InSine, OutSine, InOutSine, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc,
     InBounce, OutBounce, InOutBounce, InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, Spring, Shake,
     Punch, Once, Clamp, PingPong, Curve)

// t runs from 0 to 1. Spring, Punch and Shake swing; Punch and Shake end where they began.
float Evaluate(Ease ease, float t);

}  // namespace game
