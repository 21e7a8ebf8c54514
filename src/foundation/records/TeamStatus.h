// The game server's results for requests about teams.
#pragma once
#include "engine/core/Enum.h"

namespace game::records {

ENUM(TeamStatus, Failed, Success, CreateTeamFailedMissingRequiredFields, CreateTeamFailedNotEnoughCoins,
     UpdateTeamFailed, UpdateTeamFailedNotLeader, JoinRequestPending, JoinFailedTeamFull, JoinFailedPlayerLevel,
     InvalidTeamName, InvalidTeamDescription, RequestLivesFailed, SendLivesFailed, JoinFailedCooldownActive,
     JoinFailedKickCooldownActive)

}  // namespace game::records
