#include "events/framework/JoinEventLeaderboard.h"

#include "events/framework/LeaderboardEvent.h"
#include "shared/contracts/IEventQuery.h"

namespace game::events {

server::OperationBase::Result JoinEventLeaderboard::Apply(server::IPlayerDataProvider& data) {
    return data.EventManager()->GetEventById<LeaderboardEvent>(eventId) ? Result::Succeed : Result::Fail;
}

OPERATION(JoinEventLeaderboard, "m_joinEventLeaderboardOperations");

}  // namespace game::events
