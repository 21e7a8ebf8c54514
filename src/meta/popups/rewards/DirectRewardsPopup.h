// DirectRewardsPopup shows a reward without a chest. The first tap hurries its items, and the next one claims them.
//   PopupHost::Show<DirectRewardsPopup>()->Setup(DefaultDirectRewardsPopupModel(reward));
#pragma once
#include "foundation/records/RewardItem.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "shared/Forward.h"

namespace game::rewards {
class RewardManager;
}

namespace game::shell {
class FlyingRewardItemContainer;
}

namespace game::ui {
class RadialLayout;
}  // namespace game::ui

namespace game::popups {

struct DirectRewardsPopupModelBase {
    Ref<records::Reward> reward;
    ui::LocalizationKey titleKey;          // It wins over the title text.
    std::optional<std::string> titleText;  // It is shown as it is.
    std::string descriptionText;
};

struct DefaultDirectRewardsPopupModel : DirectRewardsPopupModelBase {  // Its title is "Reward" or "Rewards".
    explicit DefaultDirectRewardsPopupModel(const Ref<records::Reward>& reward);
};

class DirectRewardsPopup : public ui::ButtonCallbackPopup {
public:
    void Describe(Fields& f) override;
    void OnDisabled() override;
    bool ShowPopupPreview(int state) override;

    void BackButtonPress() override { StartItemClaimFlow(); }

    void Setup(const DirectRewardsPopupModelBase& model);

    void SetScaleSmallRewardCounts(bool scale) { m_scaleSmallRewardCounts = scale; }  // Call it before Setup.

    void SetTitleWrapping(bool wrapping);
    float GetItemScale(int itemCount) const;
    void CloseScreen();  // A tap anywhere calls this.

protected:
    virtual void ConfigureLayoutGroup(int itemCount);

private:
    void StartItemClaimFlow();

    void OnAnimationsComplete() { m_readyToClose = true; }

    Ref<shell::FlyingRewardItemContainer> m_newRadialItemContainer;
    Ref<ui::RadialLayout> m_radialLayout;
    Ref<Entity> m_tapToContinue;
    Ref<ui::LocalizedRichText> m_rewardTitle;
    Ref<RichText> m_description;
    bool m_scaleSmallRewardCounts = true;

    Ref<records::Reward> m_reward;
    bool m_readyToClose = false, m_claimed = false;
    Inject<rewards::RewardManager> m_rewardManager;
};

class DirectRewardsGridPopup : public DirectRewardsPopup {  // Its template lays the items out in a grid.
protected:
    void ConfigureLayoutGroup(int /*itemCount*/) override {}
};

}  // namespace game::popups
