// The prizes of an open music box with a sticker. They rise at once, and are claimed by a tap or after a short while.
#pragma once
#include "foundation/records/Items.h"
#include "framework/ui/popups/Popup.h"
#include "shared/Forward.h"

namespace game::contracts {
class IAudioEventSystem;
}  // namespace game::contracts

namespace game::popups {
class RewardsPlacement;
}

namespace game::events::musicboxes {

class GusksBalletChestPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void Close() override;

    void Setup(const std::vector<records::InventoryItemStacked>& items, const Ref<Sprite>& iconSticker);

    const Ref<Image>& StickerIcon() const { return m_stickerIcon; }

    std::vector<Action<>> OnRewardsClaim;  // These run once, when the prizes start to fly.

protected:
    void OnAppeared() override;

private:
    void AnimateSticker();
    Routine ClaimAfterAWhile();

    Ref<Image> m_stickerIcon, m_autoClaimFiller;
    Ref<Entity> m_stickerText, m_postOpen, m_openParticles;
    Ref<popups::RewardsPlacement> m_rewardsPlacement;
    float m_autoClaimTime = 2;  // Seconds.

    std::vector<records::InventoryItemStacked> m_items;
    bool m_isClaimed = false;
    Inject<contracts::IAudioEventSystem> m_audio;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IShopSpriteMapping> m_shopSpriteMapping;
};

}  // namespace game::events::musicboxes
