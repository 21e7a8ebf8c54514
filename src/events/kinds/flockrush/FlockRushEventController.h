// What happens to the player at the start and at the end of a competition: the free lives, and the chest of the place.
#pragma once
#include "events/kinds/flockrush/FlockRushEvent.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::events {
class EventManager;
}

namespace game::events::flockrush {

ENUM(FlockRushEventState, JoinedNotStarted, JoinedStarted, CompetedWithRewards, CompetedWithoutRewards,
     CompletedWithoutBundle, FinalRewardClaimed)

class FlockRushEventController : public Object, public contracts::ILandingScreenEventSource {
public:
    using Bundle = Ref<records::InventoryItemBundle>;

    FlockRushEventState GetFlockRushEventState(const Ref<FlockRushEvent>& evt);
    Bundle FinalBundle(const Event& evt);  // It may be empty, and is null until the server has sent it.

    // Call it once the server has put the player into a group. The callback runs after the lives were shown.
    void StartCompetition(const Ref<FlockRushEvent>& evt, Action<> onStarted);
    // Also ends the event. The callback runs once, and learns whether a chest was shown.
    void ClaimFinalReward(const Ref<FlockRushEvent>& evt, Action<bool> onDone);
    void SendEventActionAnalytics(const Ref<FlockRushEvent>& evt, const std::string& actionName);

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& step) override;

private:
    Bundle LivesBundle(const Event& evt);
    void EndCompetition(const Ref<FlockRushEvent>& evt);

    Inject<FlockRushEventManager> m_manager;
    Inject<EventManager> m_hub;
    Inject<contracts::IRewardManager> m_rewardManager;
};

}  // namespace game::events::flockrush
