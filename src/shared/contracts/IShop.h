// Offers, their pictures, and what is asked before a purchase.
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::records {
class IRewardItem;
}  // namespace game::records

namespace game::contracts {

class IOfferManagerBase {
public:
    virtual ~IOfferManagerBase() = default;
};

class IOfferManager {
public:
    virtual ~IOfferManager() = default;
    virtual std::vector<Ref<parameters::Offer>> ActiveOffers() = 0;
    virtual void CloseAllOfferPopups() = 0;
    virtual void BlockOfferInput() = 0;
    virtual void UnblockOfferInput() = 0;

    // Sticker packs are only sold while the player has an album.
    virtual bool IsEnvelopeOfferAllowed(const records::ShopProduct& product) = 0;
};

class IEventOfferHandler {  // Handles the offers that belong to a live event.
public:
    virtual ~IEventOfferHandler() = default;
    virtual bool MatchesOfferGroup(const Ref<parameters::Offer>& offer) = 0;
    virtual bool IsOfferValid() = 0;
    virtual std::string GetProductId() = 0;
    virtual bool CheckProduct() = 0;
    virtual double ClampRemainingTime(double remaining) = 0;  // In seconds.
    virtual bool CanTriggerOnFailScreen(const Ref<parameters::GameParametersBase>& gameParameters) = 0;
    virtual bool RequiresShopConfigProduct() = 0;

    virtual Ref<Entity> BannerTemplate() { return nullptr; }  // Null means the banner of the offer's own bundle.
};

class IShopSpriteMapping {
public:
    virtual ~IShopSpriteMapping() = default;
    virtual Ref<Sprite> GetPowerUpShopSprite(const std::string& itemId) = 0;
    virtual Ref<Sprite> GetPreLevelBoosterSprite(const std::string& itemId) = 0;
    virtual Ref<Sprite> GetItemSprite(const Ref<records::IRewardItem>& item) = 0;
    virtual Ref<Sprite> GetItemSprite(const records::InventoryItemStacked& item) = 0;
    virtual Ref<Sprite> GetItemSprite(const std::string& itemType, const std::string& itemId, int amount,
                                      bool checkSuperBomb) = 0;
};

class IPrePurchasePopupForCore {
public:
    virtual ~IPrePurchasePopupForCore() = default;
    virtual Ref<ui::IPopup> Popup() = 0;
};

class IPrePurchaseCoreModel {
public:
    virtual ~IPrePurchaseCoreModel() = default;
    virtual std::string CoinPrice() const = 0;
    virtual std::string PowerUpProductId() const = 0;
    virtual int Count() const = 0;
};

}  // namespace game::contracts
