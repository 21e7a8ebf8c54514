// Enumerations for tutorials.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(PointerRotation, Up, Right, Down, Left)
ENUM(TutorialType, BasicCoreGameplay, CoreMechanicTutorial, MetaFeature, PowerTutorial, Other)

}  // namespace game::records
