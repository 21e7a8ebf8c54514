// Hands out everything that a Nimbra pass gives: the gifts of its tiers, its orb, and what is left at its end.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"
#include "shared/Forward.h"

namespace game::server {
class ClientOperationManager;
}

namespace game::events {

class EventManager;
class EventRewardService;

namespace nimbrapass {

class NimbraPassDataProvider;

// All of these take any record of the pass, also one that an answer of the server has replaced.
class NimbraPassRewardClaimer : public Object {
public:
    using Pass = const Ref<NimbraPassEvent>&;

    // These two return whether there was a gift to claim.
    bool ClaimFreeReward(Pass evt, int rewardIndex) { return ClaimTier(evt, rewardIndex, /*isPaid=*/false); }

    bool ClaimVipReward(Pass evt, int rewardIndex) { return ClaimTier(evt, rewardIndex, /*isPaid=*/true); }

    // Whether the golden pass should be shown now that the tier's free gift is taken.
    bool ShouldPromoteVip(Pass evt, int rewardIndex);

    void ClaimOrbBundle(Pass evt);  // Puts the orb into the orb room. A second call changes nothing.

private:
    bool ClaimTier(Pass evt, int rewardIndex, bool isPaid);

    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace nimbrapass
}  // namespace game::events
