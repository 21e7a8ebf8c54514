// What the player sees before the garden and after it.
#pragma once
#include "events/hub/EventEndStrategy.h"
#include "meta/popups/rewards/RewardResultPopups.h"
#include "shared/Forward.h"

namespace game::events {
class EventRewardService;
}  // namespace game::events

namespace game::events::flowercoop {

// Shows everything that the garden still owes. Its claim ends the event.
class FlowerCoopFinalRewardsPopup : public popups::UnclaimedRewardsPopup {
public:
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback);

protected:
    void Claim(const Ref<records::InventoryItemBundle>& bundle) override;

private:
    std::string m_eventId;
    bool m_hasEnded = false;
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
};

class FlowerCoopEventEndStrategy : public DefaultEventEndStrategy {
public:
    using DefaultEventEndStrategy::DefaultEventEndStrategy;

    Ref<ui::Popup> OnEventEnd(const Parameters& analytics, Action<bool>& onClose) override;
};

}  // namespace game::events::flowercoop
