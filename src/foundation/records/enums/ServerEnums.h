// Enumerations for the exchange with the game server.
// Their names and numbers appear in stored data, in requests and in analytics, so they must not change.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(ClientOperationResult, Unknown, Succeed, Fail)
ENUM(PlayerResponseStatus, NA, Ok, Error, PartialReject, Invalid)
ENUM(SyncStatus, Ok, Pending, Syncing, Failed)

}  // namespace game::records
