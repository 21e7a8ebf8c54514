// NimbraPassEndPopup says that the pass is over, and shows all that is left of it before it is paid.
#pragma once
#include "events/kinds/nimbrapass/NimbraPassEnd.h"
#include "events/ui/EventPopup.h"
#include "framework/ui/localisation/LocalizationKey.h"

namespace game::rewards {
class RewardManager;
}

namespace game::events::nimbrapass {

class NimbraPassEndPopup : public EventPopup {
public:
    struct BackgroundGroup {  // The look for owners of the golden pass, or for the others.
        Ref<Entity> Root;
        Ref<Button> ContinueButton, CloseButton;  // Both take the gifts.
        Ref<ui::TimerAsync> Timer;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void BackButtonPress() override;

    // The callback runs once all is paid, or if there is nothing to show.
    void Setup(const Ref<Event>& ev, Action<> onPaid) override;

private:
    using Items = std::vector<records::InventoryItemStacked>;

    void ShowLook(bool isVip);
    Items DisplayableRewards(const Bundles& bundles);
    void OnContinueClicked();
    Task<> ClaimAsync();
    Task<> ShowRewardsAsync();
    std::string PassTitle();
    void Finish();

    BackgroundGroup m_background, m_backgroundVip;
    ui::LocalizationKey m_rewardsTitleKey, m_rewardsDescriptionKey;  // Of the popup with the gifts.

    Bundles m_bundles;
    Items m_shownRewards;
    Action<> m_onPaid;
    bool m_isClaiming = false;

    Inject<NimbraPassDataProvider> m_dataProvider;
    Inject<NimbraPassEventManager> m_nimbraPassEventManager;
    Inject<NimbraPassEndClaimFlow> m_claimFlow;
    Inject<rewards::RewardManager> m_rewards;
};

}  // namespace game::events::nimbrapass
