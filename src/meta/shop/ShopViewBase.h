// ShopViewBase is the base of every view that sells store products. It waits for the store, and sells through
// ICheckout.
//   TryPurchase({.product = product, .successCallback = onBought, .purchaseMetaData = {{"event_id", id}}});
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "framework/ui/localisation/LocalizationKey.h"
#include "platform/payments/OsprinPayments.h"
#include "shared/contracts/ICheckout.h"
#include "shared/ui/popups/MessagePopups.h"

namespace game::shop {

class ShopManager;

struct StoreNameKeys {
    ui::LocalizationKey StoreIOSKey{"SHOP/storeName"}, StoreGoogleKey = StoreIOSKey, StoreAmazonKey = StoreIOSKey;

    void Describe(Fields& f);
    std::string StoreName() const;  // The name of the store that this build sells through, in the player's language.
};

class ShopErrorPopup : public ui::MessagePopup {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;
    bool ShowPopupPreview(int index) override;

    void UseFailMessage() { Use(m_failed); }

    void UseCancelMessage() { Use(m_canceled); }

    void UseInitializationFailedMessage() { Use(m_initializationFailed); }

    void UseWaitingMessage() { Use(m_waiting); }

    void UsePendingMessage() { Use(m_pending); }

private:
    struct Keys {
        std::string message, title;
    };

    void Use(const Keys& keys);
    void OnPurchaseArrived();

    Ref<ui::LocalizedRichText> m_title;
    Keys m_canceled, m_failed, m_initializationFailed, m_waiting, m_pending;
    StoreNameKeys m_storeNames;
    bool m_isOnItsWay = false;  // It says that a purchase is on its way.
};

class ShopViewBase : public runtime::SceneBehaviour {
public:
    using Product = Ref<bases::OsprinProductWrapper>;

    void Describe(Fields& f) override;

    // Names the place of the view, for analytics.
    const std::string& LandingScreen() const { return m_landingScreen; }

    void SetLandingScreen(std::string landingScreen) { m_landingScreen = std::move(landingScreen); }

    // Without a connection, it tries again until there is one or the view closes. A second call takes the place of the
    // first.
    void WaitForInitialization(Action<> onSuccess, bool showSpinner);

    // The view fills in its landing screen and its spinner, and closes once it has sold. The purchase's callbacks also
    // run if the view is gone by then.
    void TryPurchase(contracts::StorePurchase purchase);
    void ShowInitializationErrorPopup();

    virtual bool UseRuskWaitingSpinner() const { return false; }

    virtual void CloseShop() = 0;  // Closes whatever hosts the view.
    virtual void SetErrorMessageState(bool visible);

protected:
    Inject<ShopManager> m_manager;
    Inject<payments::OsprinPayments> m_payments;
    Inject<contracts::IOsprinServices> m_osprinServices;

private:
    Routine CoInitialization(Action<> onSuccess, bool showSpinner);
    Routine WaitForServer();
    void SetLoading(bool isLoading);

    Ref<Entity> m_loadingSpinner, m_errorMessage;
    StoreNameKeys m_storeNames;
    std::string m_landingScreen;
    RoutineHandle m_initialization;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<contracts::ICheckout> m_checkout;
};

}  // namespace game::shop
