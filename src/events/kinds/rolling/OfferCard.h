// One offer of a chain: what it holds, its price, and the lock that springs open when the offer before it is taken.
#pragma once
#include "engine/scene/Entity.h"
#include "events/kinds/rolling/OfferChain.h"
#include "shared/Forward.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::payments {
class OsprinPayments;
}

namespace game::records {
class RewardItem;
}  // namespace game::records

namespace game::ui {
class GridLayoutGroupAligned;
}  // namespace game::ui

namespace game::events::rolling {

class RollingOfferPopup;

class OfferCard : public Component {
public:
    ENUM_MEMBER(Visibility, Visible, NotVisible, TransparentOverlay)  // How a locked card shows its price and items.

    struct TierGraphics {  // Each look of a card has a background of its own.
        std::string tierName;
        Ref<Sprite> background;

        void Describe(Fields& f) { f("tierName", tierName)("background", background); }
    };

    void Describe(Fields& f) override;
    void Setup(const Ref<RollingOfferPopup>& popup, const OfferChainEvent& chain, int index);
    void ShowState(const OfferChainEvent& chain, bool isUnlocked);
    void Press();

private:
    void ShowLock(bool isLocked, bool springsOpen);
    void ShowContents(const records::ShopProduct& product);
    void FillSlot(const Ref<Entity>& slot, const records::RewardItem& item);
    void ShowAvatar(const std::string& avatar);
    std::string PriceOf(const Offer& offer, bool hasProduct) const;
    Routine SpringOpen();

    Ref<Entity> m_discountParent, m_coinsContainer, m_itemsContainer, m_coinsOnlyLayout, m_lockOverlay,
        m_priceCheckmark;
    Ref<ui::LocalizedRichText> m_discountLabel;
    Ref<RichText> m_coinsLabel, m_coinsOnlyLabel, m_priceLabel;
    Ref<Image> m_coinsPile, m_coinsOnlyPile, m_background;
    std::vector<Ref<Entity>> m_itemContainers;
    Ref<Button> m_purchaseButton;
    Ref<ui::FrameBadgeBase> m_avatarBadge;
    Ref<ui::GridLayoutGroupAligned> m_gridLayout;
    Ref<Puppet> m_lock;
    Ref<ClipPlayer> m_lockAnimation;  // Its clip "Open" takes the chains away.
    std::string m_priceFreeKey, m_priceErrorKey, m_offerLockedKey;
    std::vector<TierGraphics> m_tierGraphics;
    bool m_hidesTakenItems = false;

    Ref<RollingOfferPopup> m_popup;
    int m_index = 0;
    Visibility m_priceVisibility = Visibility::NotVisible, m_rewardVisibility = Visibility::NotVisible;
    bool m_isLocked = false, m_isOver = false, m_isSoldOut = false, m_isForSale = false, m_isShown = false;
    bool m_hasCoins = false, m_hasItems = false;
    double m_lastPress = -1;

    Inject<records::ShopConfig> m_shopConfig;
    Inject<economy::ShopSpriteMapping> m_spriteMapping;
    Inject<assets::BadgeSpriteMapping> m_badgeSpriteMapping;
    Inject<payments::OsprinPayments> m_payments;
};

}  // namespace game::events::rolling
