// Offers all gifts of a season pass at once, when it has ended or, without manual claiming, when it was bought.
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
    void Describe(Fields& f) override;

    // The callback runs in any case: at once if nothing waits, and otherwise when all has been claimed. The additional
    // items are only shown, and the caller claims them.
    void Setup(const Ref<SeasonPassEvent>& ev, std::vector<records::InventoryItemStacked> additionalRewards,
               Action<> onCloseCallback);

protected:
    void Claim(const Ref<records::InventoryItemBundle>& bundle) override;

private:
    Ref<ui::LocalizedRichText> m_text;

    std::string m_eventId;
    Inject<EventManager> m_eventManager;
    Inject<EventRewardService> m_eventRewardService;
    Inject<bases::UserDataBase> m_userData;
    Inject<economy::LifeManager> m_lifeManager;
};

}  // namespace seasonpass
}  // namespace game::events
