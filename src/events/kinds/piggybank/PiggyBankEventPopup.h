// The piggy bank's popup shows the pig and how much is in it, and sells what it holds.
#pragma once
#include "events/ui/EventPopup.h"
#include "meta/shop/ShopViewBase.h"
#include "shared/Forward.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::landing {
class LandingScreenManager;
}

namespace game::events::piggybank {

class PiggyBankEvent;
class PiggyBankEventManager;

class PiggyBankOfferView : public shop::ShopViewBase {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void CloseShop() override {}  // The popup closes itself.

    void SetErrorMessageState(bool visible) override;

private:
    Ref<Entity> m_errorIcon;  // It takes the price's place on the button.
};

class PiggyBankEventPopup : public EventPopup {
public:
    void Describe(Fields& f) override;
    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override;
    void OnInfoButtonClicked() override;

    void OnEventTimerExpired() override { RefreshValues(); }

    void OnStoreClosed();
    void ClickPiggy();
    void ClickBuy();
    void Play();

    void ShowNotEnoughCoinsInfo() { ShowTooltip(m_notFullEnoughTooltipLocalization); }

protected:
    void OnDisappearing() override;

private:
    enum class Fill { Empty, Half, Full };

    Ref<PiggyBankEvent> Pig();  // As the server has sent it last, or null if it is gone.
    void RefreshValues();
    void ShowFill(const PiggyBankEvent& pig);
    void ShowView(const PiggyBankEvent& pig);
    void ShowTexts(const std::string& key);
    void ShowButton(const Ref<Button>& shown);
    bool CanSell() const;  // The store is ready, and no purchase of the pig is on its way.
    void SetPurchaseButton();
    void SendOfferViewEvent();
    void Purchase();
    void OnPurchased(int coins);
    void ShowTooltip(const ui::LocalizationKey& text);
    Routine SetInitialAnimation();

    Ref<PiggyBankOfferView> m_offerView;
    Ref<RichText> m_piggyCoinsCounter, m_minimumClaimableAmount, m_maximumClaimableAmount;
    Ref<ui::LocalizedRichText> m_topDescriptionText, m_descriptionText;
    Ref<Button> m_playButton, m_buyButton, m_notEnoughCoinsButton;
    Ref<RichText> m_buttonText, m_notEnoughCoinsButtonText;
    Ref<Image> m_progressBar, m_piggyBackground;
    Ref<Sprite> m_goldenBGSprite;
    Ref<Entity> m_progressContainer, m_eventEndedContainer, m_minimumPurchaseHolder, m_minimumPurchaseIcon;
    Ref<Entity> m_tooltipTransform, m_infoPopup;
    ui::LocalizationKey m_notFullEnoughTooltipLocalization, m_noNetworkConnectionTooltipLocalization;
    Ref<ui::SkeletalGraphicAnimator> m_piggyAnimator;

    Fill m_fill = Fill::Empty;
    Ref<bases::OsprinProductWrapper> m_product;  // It is null until the store is ready.
    bool m_isLastChance = false, m_isStoreOpen = false;

    Inject<PiggyBankEventManager> m_manager;
    Inject<bases::UserDataBase> m_userData;
    Inject<payments::OsprinPayments> m_payments;
    Inject<landing::LandingScreenManager> m_landingScreenManager;
};

}  // namespace game::events::piggybank
