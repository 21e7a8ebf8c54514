// The views that sell one product: a triggered offer as a popup or a banner, and the shop product of a lost level.
#pragma once
#include "foundation/records/ShopConfig.h"
#include "framework/ui/popups/ContentTags.h"
#include "framework/ui/popups/Popup.h"
#include "meta/offers/OfferContents.h"
#include "shared/Forward.h"
#include "shared/contracts/ILevelPopups.h"

namespace game::economy {
class ShopSpriteMapping;
}

namespace game::offers {

class OfferManager;

class ProductPopup : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    void Close() override;  // It runs the callback of the set-up, once.

    virtual void OnConfirm() = 0;
    std::string GetLandingScreen() const;
    void SetLandingScreen(const std::string& landingScreen);

    Ref<ui::Popup> ParentPopup;  // A banner closes together with this popup.

protected:
    bool CanBuy(const std::string& className) const;
    bool PassBackKeyToParent();  // Returns false if there is no active parent.

    Ref<IOfferView> m_shopView;
    OfferContents m_contents;
    Inject<OfferManager> m_offerManager;
    Inject<IOfferStore> m_store;
    Inject<economy::ShopSpriteMapping> m_spriteMapping;

    std::string m_productId;
    Ref<records::ShopProduct> m_product;
    StoreProduct m_iap;
    Action<> m_callback;

private:
    void OnBuyTapped();
    void OnPopupClosed(const Ref<ui::Popup>& popup);

    Token m_popupClosedSubscription;
};

class OfferPopup : public ProductPopup, public contracts::IOfferPopup {
public:
    using Offer = Ref<parameters::Offer>;

    void Describe(Fields& f) override;

    void BackButtonPress() override { OnPlayerClose(); }

    // Returns false, and closes at once, if the product cannot be sold. The time is in seconds.
    virtual bool Setup(const Offer& offer, double timeLeft, Action<> callback, const std::string& iapIdOverride = "",
                       const std::string& iapIdReferenceOverride = "");
    virtual std::string OfferAnalyticsType() const;

    virtual int ExtraMovesToGrant() const { return 0; }

    void OnConfirm() override;
    void OnPlayerClose();

    void SetOnPLayerCloseCallback(Action<> callback) { m_onPlayerCloseCallback = std::move(callback); }

    const Offer& GetActualOffer() const { return m_offer; }

    std::string TryGetTitleText() const;  // The key of the popup's title, or an empty text.
    bool IsPassEvent(const Offer& offer) const;

    const Ref<Sprite>& BadgeSprite() const { return m_badgeSprite; }

    const Ref<Sprite>& BadgeRibbon() const { return m_badgeRibbon; }

protected:
    virtual bool SetOfferVisuals(const Offer& offer, double timeLeft, const std::string& price,
                                 const std::string& oldPrice);

private:
    Ref<ui::LocalizedRichText> FindHeader() const;
    void SetPrices(const std::string& price, const std::string& oldPrice);
    void SetDiscounts(int percentage);
    void SetSkinVisual(const std::string& skinName);

    Ref<Sprite> m_defaultSkin, m_badgeSprite, m_badgeRibbon;
    Ref<RichText> m_priceOldBtn, m_priceNewBtn;
    std::vector<Ref<ui::LocalizedRichText>> m_discountTexts;
    Ref<Entity> m_buttonContainer, m_spinner;
    Ref<Image> m_baseBackground;
    std::vector<ui::TagObjectList> m_dynamicObjects;

    Offer m_offer;
    double m_timeLeft = 0;
    Action<> m_onPlayerCloseCallback;
};

// Shows each list's objects exactly when its tag is among the given ones.
void ShowTaggedObjects(const std::vector<ui::TagObjectList>& lists, const std::vector<std::string>& tags);

class OfferExtraMovesSection : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void Show(int moves);

private:
    Ref<ui::LocalizedRichText> m_badgeText;
};

class OfferBanner : public OfferPopup {
public:
    static void SetPlusMovesTexts(const std::vector<Ref<ui::LocalizedRichText>>& texts, int moves);

    void Describe(Fields& f) override;
    void BackButtonPress() override;

    int ExtraMovesToGrant() const override { return m_extraMoves; }

    void SetupExtraMoves(const Offer& offer);
    int ResolveExtraMoves(const Offer& offer, bool grantsMovesByDefault);

protected:
    bool SetOfferVisuals(const Offer& offer, double timeLeft, const std::string& price,
                         const std::string& oldPrice) override;

private:
    Ref<OfferExtraMovesSection> m_extraMovesSection;
    int m_extraMoves = 0;
};

class FailShopProductBanner : public ProductPopup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;

    // Returns false, and closes at once, if the product cannot be sold.
    bool Setup(const records::ShopProductInFailScreenConfigData& data, Action<> callback);

    const records::ShopProductInFailScreenConfigData& Data() const { return m_data; }

    void OnConfirm() override;

private:
    bool FindProduct();
    void SetOfferVisuals(const std::string& price);

    Ref<RichText> m_priceButtonText;
    Ref<ui::LocalizedRichText> m_productName;
    Ref<Image> m_productIcon;
    Ref<Entity> m_productIconGlow;
    std::vector<Ref<Entity>> m_coinIcons;
    Inject<contracts::IOsprinServices> m_osprinServices;

    records::ShopProductInFailScreenConfigData m_data;
};

}  // namespace game::offers
