// A service that takes its part of every valid player state. Binding it under this contract is enough:
//   c.Single<InboxManager, IInboxManager, server::IPlayerStateReader>();
#pragma once

namespace game::server {

struct PlayerStateResponse;

class IPlayerStateReader {
public:
    // Readers are called in this order, after the inventory, the user data and the lives.
    enum class Step { Events, Team, Inbox, Profile, DailyRewards, Safety, Others };

    virtual ~IPlayerStateReader() = default;
    virtual Step PlayerStateStep() const = 0;
    virtual void ReadPlayerState(const PlayerStateResponse& state) = 0;
};

}  // namespace game::server
