// Enumerations for moves.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(MoveEventSource, None, Purchase, VideoAd, Offer)
ENUM(MoveEventType, Total, Add, Remove, DynamicMoves, PlusMovesBlock)
ENUM(MoveQualityEvent, BirdCreated, BoosterActivated, DestroyableDamaged, GoalCollectorProgressed)

}  // namespace game::records
