// Asks the server for a place in an event's leaderboard before the player has scored. A kind queues it in
// EventRules::AfterIntake, or when the player joins. Without it, the first score brings the place.
#pragma once
#include "server/operations/EventOperation.h"

namespace game::events {

class JoinEventLeaderboard : public server::EventOperation {
public:
    explicit JoinEventLeaderboard(std::string eventId = "")
        : EventOperation("JoinEventLeaderboard", std::move(eventId)) {}

    Result Apply(server::IPlayerDataProvider& data) override;  // Fails if the event has no leaderboard.
};

}  // namespace game::events
