// PassTierSide: one half of a tier on the track of a pass. It shows the rewards, the button that claims them, and for
// the paid half a lock. The template is ui/events/PassTierSide.
//   side->SetRewards(*pass->GetFreeRewardsForTier(tier));
//   side->ShowClaimButton([this, tier] { Claim(tier, /*premium=*/false); });
// The claim runs at the press, and the items fly afterwards. So nothing is lost if the popup closes meanwhile.
#pragma once
#include "engine/scene/Entity.h"
#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::events {

class RewardButton;
class SeasonPassItemReward;

class PassTierSide : public Component {
public:
    using Item = records::InventoryItemStacked;

    void Describe(Fields& f) override;

    // Replaces the views that are there. With a template for it, a chest holds what would be more than two items.
    void SetRewards(const std::vector<Item>& items);
    void ShowClaimButton(Action<> onPressed);  // It takes one press, also on the half itself.
    void HideClaimButton();                    // At once, and without a claim.
    void SetItemsCollected();                  // It also hides the button and the lock.

    // The callback runs once, when the last item has arrived. Avatars do not fly, nor do envelopes that open by
    // themselves.
    void FlyRewards(Action<> onArrived = {});

    bool IsClaimable() const { return static_cast<bool>(m_onPressed); }

    bool IsCollected() const { return m_collected->IsActiveSelf(); }

    const Ref<Button>& GreenBtn() const { return m_greenBtn; }  // For a tutorial that points at it.

    void SetImageShine(bool value);

    // --- The lock. While this side is locked, each tap on it reaches the button that sells the pass.
    void SetLock(bool value);
    Routine OpenLock();  // It shakes, springs open and vanishes.

private:
    void OnPressed();
    void AddView(const Item& item);
    void OpenChest();

    Ref<Entity> m_section, m_collected, m_lock, m_openLock, m_openParticles;
    Ref<Button> m_mainBtn, m_greenBtn;
    Ref<SeasonPassItemReward> m_rewardTemplate;
    Ref<RewardButton> m_chestTemplate;
    Ref<Sprite> m_openChest;
    Ref<ui::RewardObjectFloaterTargeting> m_template;  // An item in flight.

    Ref<RewardButton> m_chest;  // Null without one.
    Action<> m_onPressed;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_shopSprites;
    Inject<records::IBadgeSpriteMapping> m_badgeSprites;
    Inject<contracts::INimbraAlbumDataProvider> m_album{Optional};
    Inject<Container> m_container;
};

}  // namespace game::events
