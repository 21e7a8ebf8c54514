// The reports and the sounds of the tower of fortune.
#pragma once
#include "engine/core/Container.h"
#include "events/kinds/tower/TowerOfFortuneEvent.h"
#include "shared/Forward.h"

namespace game::audio {
class PostResult;
}

namespace game::events {
class EventManager;
}

namespace game::events::tower {

class TowerOfFortuneAnalytics : public Object {
public:
    // SendEventActionAnalytics compares sub1 with the reward text to pick the round, so callers
    // must pass this constant and not a wording of their own.
    static constexpr const char *GoToNextStageOutCome = "reward", *PigOutCome = "pig";

    struct Details {
        std::string sub1, sub2;
        // Left unset, the report has no amount_item; a set 0 is still sent.
        std::optional<int> amountItem;
    };

    void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName,
                                  const Details& details = {});

private:
    Inject<TowerOfFortuneEventManager> m_manager;
    Inject<EventManager> m_hub;
};

class TowerOfFortuneAudioHandler : public Object {
public:
    void OnSelectDoor();
    void OnDoorOpen();
    void OnCardMove(float delay = 0);
    void OnRevealDrumRoll();
    void OnRevealDrumRollStop();
    void OnRevealPositive();
    void OnRevealPositiveApplause();
    void OnRevealNegative();
    void OnStinger();
    void OnNewRound(bool isSafe);
    void OnPopupOpen();   // The tower has its own music.
    void OnPopupClose();  // The game's music returns.
    void SetupRewardFloater(ui::RewardObjectFloater& floater);

private:
    // Handles of the sounds that a later call has to stop. The music loop lasts from a new round
    // until the stinger or the closing of the popup.
    Ref<audio::PostResult> m_selectDoor, m_drumRoll, m_musicLoop;
};

}  // namespace game::events::tower
