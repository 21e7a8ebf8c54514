// Offers all gifts of a season pass at once, as when it has ended.
#pragma once
#include "meta/popups/rewards/RewardResultPopups.h"
#include "shared/Forward.h"

namespace game::economy {
class LifeManager;
}

namespace game::events {

class EventManager;
class EventRewardService;
class SeasonPassEvent;

namespace seasonpass {

class SeasonPassAllClaimPopup : public popups::UnclaimedRewardsPopup {
public:
    // The callback runs in any case: at once if nothing waits, and otherwise when all has been claimed. The additional
    // items are only shown, and the caller claims them.
    void Setup(const Ref<SeasonPassEvent>& ev, std::vector<records::InventoryItemStacked> additionalRewards,
               Action<> onCloseCallback);

protected:
    void Claim(const Ref<records::InventoryItemBundle>& bundle) override;

private:
    std::string m_eventId;
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<bases::UserDataBase> m_userData;
    Inject<economy::LifeManager> m_lifeManager;
};

}  // namespace seasonpass
}  // namespace game::events
