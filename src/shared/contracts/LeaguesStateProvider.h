// Derives what the leagues screen shows from a snapshot of their state.
#pragma once
#include "foundation/records/enums/LiveEventEnums.h"

namespace game::records {
struct LeaguesStateData;
}

namespace game::contracts {

class LeaguesStateProvider {
public:
    using State = records::LeaguesEventState;
    using Data = records::LeaguesStateData;
    static State GetLeaguesEventState(const Data& data);

    // Each throws for a snapshot that it is not meant for.
    static State HandleNoConnectionState(const Data& data);
    static State HandleEmptyOrClaimedState(const Data& data);
    static State HandleLockedState(const Data& data);
    static State HandleFinishedState(const Data& data);
    static State HandleStartedState(const Data& data);
    static State HandleNotStartedState(const Data& data);
};

}  // namespace game::contracts
