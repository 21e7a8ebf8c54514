// Enumerations for screens and their controls.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(ButtonState, Disabled = -1, Locked, ShowMore, ShowCount, Selected, Unlimited)
ENUM(ContentState, Loading, Ready, Error)
ENUM(HorizontalScrollDirection, Left, Right)
ENUM(Screens, undefined, map, seamless_flow, failed_retry, pause_retry, completed = 100, failed, pause)
ENUM(StringComparisonType, Contains, StartsWith, EndsWith, Equals)
ENUM(SurveyPlacement, TransitionScreen, RewardClaim, SplashScreen)
ENUM(TransitionSource, Unknown, Meta, Retry, Quit, LevelComplete)

}  // namespace game::records
