// What the player sees at the end of a round: the podium with the prize, or the result of a race that was not won.
#pragma once
#include "events/ui/EventPopup.h"
#include "foundation/records/Items.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "shared/Forward.h"

namespace game::contracts {
class IItemReceiveAnimator;
}

namespace game::events::flashrace {

class FlashRaceEventManager;

class FlashRacePodiumPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    // The rank counts from 0. onClaim opens the chest after the button was pressed. After the back key, the items fly
    // out of it at once, and onClose runs.
    void Setup(int rank, std::vector<records::InventoryItemStacked> reward, Action<> onClaim, Action<> onClose);
    void BackButtonPress() override;

private:
    void Leave(Action<> then);
    Routine ProcessReward();

    Ref<ui::LocalizedRichText> m_messageTxt;
    Ref<Button> m_okButton;
    Ref<Image> m_chestImage;
    std::vector<Ref<Sprite>> m_chestSprites;  // The last one serves all later places.
    std::vector<Ref<Entity>> m_medals;
    Ref<Entity> m_particles;
    std::vector<records::InventoryItemStacked> m_reward;
    Action<> m_onClose;
    bool m_isLeaving = false;
    Inject<contracts::IItemReceiveAnimator> m_itemAnimator;
    Inject<contracts::IRewardManager> m_rewardManager;
};

class FlashRaceEndRacePopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;

protected:
    void OnDisappearing() override;  // However it closes, the event ends.

private:
    Ref<Puppet> m_skeleton;
    Ref<RichText> m_rankTxt;
    Ref<ui::LocalizedRichText> m_endMessageText;
    ui::LocalizationKey m_endAfterCompletedRoundContent;
    Inject<FlashRaceEventManager> m_manager;
};

}  // namespace game::events::flashrace
