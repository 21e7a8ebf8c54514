// EndedEventsPopup hands over at once what several ended events have left, so that a player who comes back does not
// have to go through the end of each.
#pragma once
#include "meta/popups/rewards/RewardResultPopups.h"
#include "shared/Forward.h"

namespace game::events {

class EventManager;
class EventRewardService;

class EndedEventsPopup : public popups::UnclaimedRewardsPopup {
public:
    using Events = std::vector<Ref<Event>>;

    void Describe(Fields& f) override;

    // Returns nothing if fewer events have ended with gifts.
    static Events FindEvents(EventManager& hub, EventRewardService& rewards, int fewestGifts);

    // The other bundles belong to events that are no longer known.
    void Setup(const Events& events, Bundles others, Action<bool> onClosed);

protected:
    void Claim(const Ref<records::InventoryItemBundle>& bundle) override;

private:
    void EndEvents();

    Ref<Image> m_eventPicture;  // It is copied for each event.
    std::vector<std::string> m_eventIds;
    Inject<EventManager> m_hub;
    Inject<EventRewardService> m_eventRewards;
};

}  // namespace game::events
