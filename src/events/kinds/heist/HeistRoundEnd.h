// What follows a round of the heist: the rewards of its end, and clouds or bubbles that hide the change of the map.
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
    void Describe(Fields& f) override;

    // The claim hands out everything at once. The other callback runs when the popup has closed, whatever it showed.
    void Setup(Items rewards, bool isHighestEnd, Action<> claim, Action<> onClosed);

protected:
    void Claim(const Ref<records::InventoryItemBundle>&) override;

private:
    Ref<ui::LocalizedRichText> m_finalText;
    std::string m_finalTextKey;  // For a way that did not lead to the farthest end.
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
