// What follows a round of the heist: clouds or bubbles that hide the change of the map, and the gifts that are left
// when the event's time is up.
#pragma once
#include "events/hub/EventEndStrategy.h"
#include "events/kinds/heist/NimbraHeistEvent.h"
#include "meta/popups/rewards/RewardResultPopups.h"
#include "shared/Forward.h"
#include "shared/ui/popups/ClassicCloudTransitionPopup.h"

namespace game::events {
class EventRewardService;
}

namespace game::events::heist {

class NimbraHeistFinalRewardsPopup : public popups::UnclaimedRewardsPopup {
public:
    // The claim hands out everything at once. The other callback runs when the popup has closed, whatever it showed.
    void Setup(Items rewards, Action<> claim, Action<> onClosed);

protected:
    void Claim(const Ref<records::InventoryItemBundle>&) override;

private:
    Action<> m_claim;
};

class HeistTransitionPopup : public ui::ClassicCloudTransitionPopup {
public:
    // Closes the old popup behind the clouds, and opens that of the next round. The callback runs when that has closed.
    void ChangeRound(Ref<ui::Popup> old, std::string eventId, Action<> onClosed);

private:
    Inject<EventManager> m_hub;
    Inject<contracts::IEventPopupService> m_eventPopupService;
};

// What the player still carries when the event's time is up.
class HeistEndStrategy : public DefaultEventEndStrategy {
public:
    using DefaultEventEndStrategy::DefaultEventEndStrategy;

    Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override;

private:
    Inject<EventRewardService> m_eventRewardService;
};

}  // namespace game::events::heist
