#include "meta/shop/ShopViewBase.h"

#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "engine/scene/Scene.h"
#include "foundation/signals/Payloads.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/parameters/BuildConfig.h"
#include "shared/ui/popups/SpinnerPopup.h"

namespace game::shop {
namespace {

using contracts::PaymentStatus;
using payments::PurchaseStatus;
using signals::IAPurchaseEvent;
using ui::PopupHost;

struct Reaction {
    bool succeeds = false, closesShop = false;
    void (ShopErrorPopup::*message)() = nullptr;
};

Reaction ReactionTo(const Ref<payments::PurchaseData>& info, bool purchaseCompleted) {
    if (!info && purchaseCompleted)
        return {.succeeds = true, .closesShop = true, .message = &ShopErrorPopup::UseWaitingMessage};
    switch (info ? info->status : PurchaseStatus::Failed) {
        case PurchaseStatus::Succeeded: return {.succeeds = true, .closesShop = true};
        case PurchaseStatus::Failed:
        case PurchaseStatus::Unavailable: return {.message = &ShopErrorPopup::UseFailMessage};
        case PurchaseStatus::Canceled: return {.message = &ShopErrorPopup::UseCancelMessage};
        case PurchaseStatus::Pending: return {.message = &ShopErrorPopup::UsePendingMessage};
        case PurchaseStatus::Waiting: return {.succeeds = true, .message = &ShopErrorPopup::UseWaitingMessage};
        default: return {};
    }
}

// A popup that is closing cannot be used again.
template <class T> Ref<T> OpenedOrNew() {
    for (auto& popup : PopupHost::GetVisiblePopups())
        if (auto open = popup.As<T>(); open && !open->IsDissappearing()) return open;
    return PopupHost::Show<T>();
}

}  // namespace

void StoreNameKeys::Describe(Fields& f) {
    f("StoreIOSKey", StoreIOSKey.Value)("StoreGoogleKey", StoreGoogleKey.Value)("StoreAmazonKey", StoreAmazonKey.Value);
}

std::string StoreNameKeys::StoreName() const {
    bool isAmazon = EqualsIgnoreCase(parameters::BuildConfig::DistributionChannel, "amazon");
    return ui::Localizer::Localize((isAmazon ? StoreAmazonKey : StoreGoogleKey).Value);
}

// --- ShopErrorPopup

void ShopErrorPopup::Describe(Fields& f) {
    MessagePopup::Describe(f);
    m_storeNames.Describe(f);
    f("Title", m_title);
    f("CanceledMessage", m_canceled.message)("CanceledTitle", m_canceled.title);
    f("FailedMessage", m_failed.message)("FailedTitle", m_failed.title);
    f("InitializationFailedMessage", m_initializationFailed.message);
    f("InitializationFailedTitle", m_initializationFailed.title);
    f("WaitingMessage", m_waiting.message)("WaitingTitle", m_waiting.title);
    f("PendingMessage", m_pending.message)("PendingTitle", m_pending.title);
}

void ShopErrorPopup::OnAwake() {
    MessagePopup::OnAwake();
    OverrideSorting("Popup", 200);
}

void ShopErrorPopup::Use(const Keys& keys) {
    Message()->SetArgument("storeName", m_storeNames.StoreName());
    Message()->SetKey(keys.message);
    m_title->SetKey(keys.title);
}

bool ShopErrorPopup::ShowPopupPreview(int index) {
    const Keys* previews[] = {&m_failed, &m_canceled, &m_initializationFailed, &m_waiting};
    if (index < 0 || index >= std::ssize(previews)) return false;
    Use(*previews[index]);
    return true;
}

COMPONENT(ShopErrorPopup);

// --- Waiting for the store

void ShopViewBase::Describe(Fields& f) {
    f("m_loadingSpinner", m_loadingSpinner)("m_errorMessage", m_errorMessage)("m_landingScreen", m_landingScreen);
    m_storeNames.Describe(f);
}

void ShopViewBase::WaitForInitialization(Action<> onSuccess, bool showSpinner) {
    StartRoutine(CoInitialization(std::move(onSuccess), showSpinner));
}

Routine ShopViewBase::CoInitialization(Action<> onSuccess, bool showSpinner) {
    if (showSpinner) {
        SetErrorMessageState(/*visible=*/false);
        SetLoading(/*isLoading=*/true);
    }
    co_await Frames(1);  // The host finishes opening first.

    if (m_osprinServices->InternetReachability() == Reachability::None ||
        m_clientOperationManager->CurrentSyncStatus() == records::SyncStatus::Failed) {
        SetLoading(/*isLoading=*/false);
        SetErrorMessageState(/*visible=*/true);
        CloseShop();
        co_return;
    }
    if (m_payments->CurrentPaymentStatus() != PaymentStatus::Initialized) {
        auto hasAnswered = New<bool>(false);
        m_payments->InitializePayments([hasAnswered] { *hasAnswered = true; });
        while (!*hasAnswered) co_await Frames(1);
    }

    SetLoading(/*isLoading=*/false);
    if (m_payments->CurrentPaymentStatus() != PaymentStatus::Initialized) {
        SetErrorMessageState(/*visible=*/true);
        ShowInitializationErrorPopup();
    } else if (onSuccess) {
        onSuccess();
    }
}

void ShopViewBase::SetLoading(bool isLoading) {
    if (m_loadingSpinner) m_loadingSpinner->SetActive(isLoading);
}

void ShopViewBase::SetErrorMessageState(bool visible) {
    if (!m_errorMessage) return;
    if (auto text = m_errorMessage->FindInChildren<ui::LocalizedRichText>(Include::Inactive))
        text->SetArgument("storeName", m_storeNames.StoreName());
    m_errorMessage->SetActive(visible);
}

void ShopViewBase::ShowInitializationErrorPopup() {
    if (!PopupHost::IsOpen<ShopErrorPopup>()) PopupHost::Show<ShopErrorPopup>()->UseInitializationFailedMessage();
    CloseShop();
}

// --- Purchases

void ShopViewBase::TryPurchase(const Product& product, Action<> successCallback,
                               contracts::Parameters additionalAnalytics, osprin::Properties purchaseMetaData,
                               Action<bool> closedCallback) {
    auto spinner = OpenedOrNew<ui::SpinnerPopup>();
    if (UseRuskWaitingSpinner())
        spinner->UseRuskWaitingAnimation();
    else
        spinner->SetMessage(ui::Localizer::Localize("SHOP/processing"));
    if (product && m_payments->IsFastSpringProduct(product->GetName())) additionalAnalytics.Set("is_direct", "1");

    using enum IAPurchaseEvent::PurchaseEventType;
    auto source = Scenes::Active()->Name() == "CoreLevel" ? IAPurchaseEvent::PurchaseSceneSource::Core
                                                          : IAPurchaseEvent::PurchaseSceneSource::Meta;
    auto onOutcome = [=, self = Ref<ShopViewBase>(this)](Ref<payments::PurchaseData> info, bool purchaseCompleted) {
        if (spinner) spinner->Close();
        HandlePurchaseStatus(self, info, purchaseCompleted, successCallback);
        if (closedCallback) closedCallback(purchaseCompleted);
        Signals::Send(IAPurchaseEvent(source, purchaseCompleted ? Completed : Canceled));
    };
    Signals::Send(IAPurchaseEvent(source, Attempted));
    m_payments->TryPurchase({product, onOutcome, m_landingScreen, additionalAnalytics, purchaseMetaData});
}

void ShopViewBase::HandlePurchaseStatus(const Ref<ShopViewBase>& view, const Ref<payments::PurchaseData>& info,
                                        bool purchaseCompleted, const Action<>& successCallback) {
    auto reaction = ReactionTo(info, purchaseCompleted);
    if (reaction.succeeds && successCallback) successCallback();
    if (reaction.closesShop && view) view->CloseShop();
    if (reaction.message) ((*OpenedOrNew<ShopErrorPopup>()).*reaction.message)();
}

}  // namespace game::shop
