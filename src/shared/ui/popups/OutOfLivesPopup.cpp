// The popups for a player who has run out of lives or coins. They report the player's choice; their opener acts on it.
#include "audio/radio/RadioChannel.h"
#include "engine/core/Game.h"
#include "engine/net/Network.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/CallbackPopups.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/IShop.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseModels.h"
#include "shared/sound/sessions/VideoAdRadioSession.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::ui {

using namespace contracts;
using contracts::AdFinishedEvent;
using sound::VideoAdRadioSession;

// Reports the outcome through the button callbacks: the first after the checkout confirms, the
// second for a decline or a failed video, the third after a completed video. While the popup is
// enabled, inventory signals refresh the coins, the lives and the countdown, and it closes itself
// once lives are full or unlimited. Setup must run before the buttons are used, because it stores
// the product and the placement that their handlers read.
class OutOfLivesPopup : public ThreeButtonCallbackPopup, public IOutOfLivesPopup {
public:
    void Describe(Fields& f) override {
        ThreeButtonCallbackPopup::Describe(f);
        f("m_priceLabel", m_priceLabel)("m_coins", m_coins)("m_coinCounter", m_coinCounter);
        f("m_watchAdButtonRoot", m_watchAdButtonRoot)("m_freeLivesButtonRoot", m_freeLivesButtonRoot);
        f("m_freeLivesCountText", m_freeLivesCountText)("m_livesCountText", m_livesCountText);
        f("m_nextLifeTimer", m_nextLifeTimer);
        f.Operation("ShowAdButton", this, &OutOfLivesPopup::ShowAdButton);
        f.Operation("HandleFreeLivesClicked", this, &OutOfLivesPopup::HandleFreeLivesClicked);
        f.Operation("OpenShop", this, &OutOfLivesPopup::OpenShop);
    }

    void OnEnabled() override {
        ThreeButtonCallbackPopup::OnEnabled();
        // Each connection needs its counterpart in OnDisabled. Lives and timed items share a
        // handler, which reads the whole state afresh and so need not know which of them changed.
        Signals::Connect<InventoryCoinsChangedEvent>(this, &OutOfLivesPopup::UpdateCoinValue);
        Signals::Connect<InventoryLivesChangedEvent>(this, &OutOfLivesPopup::RefreshLivesCountAndTimer);
        Signals::Connect<InventoryTimedChangedEvent>(this, &OutOfLivesPopup::RefreshLivesCountAndTimer);
    }

    void OnDisabled() override {
        Signals::Disconnect<InventoryCoinsChangedEvent>(this, &OutOfLivesPopup::UpdateCoinValue);
        Signals::Disconnect<InventoryLivesChangedEvent>(this, &OutOfLivesPopup::RefreshLivesCountAndTimer);
        Signals::Disconnect<InventoryTimedChangedEvent>(this, &OutOfLivesPopup::RefreshLivesCountAndTimer);
        // The countdown's finish callback points at this popup, so it must not keep running while
        // the popup is disabled.
        StopCountdown();
        ThreeButtonCallbackPopup::OnDisabled();
    }

    Actions<>& Callback1() override { return ThreeButtonCallbackPopup::Callback1(); }

    Actions<>& Callback2() override { return ThreeButtonCallbackPopup::Callback2(); }

    Actions<>& Callback3() override { return ThreeButtonCallbackPopup::Callback3(); }

    Actions<>& OnFreeLivesClicked() override { return m_onFreeLivesClicked; }

    void Setup(const parameters::IngameProduct& livesProduct, bool hideCoinCounter,
               const std::string& placement) override {
        m_livesProduct = livesProduct;
        m_placement = placement;
        // The ad service is asked only when the player is logged in and online. The answer is
        // taken once here, so the button does not follow a later loss of the network.
        bool hasVideo = m_osprinServices->IsLoggedIn() &&
                        m_osprinServices->InternetReachability() != Reachability::None &&
                        m_osprinServices->OsprinAds()->IsAdsReady(AdPlacement());
        // Reported only when the button is really offered, so that the count of shown placements
        // stays true.
        if (hasVideo) m_osprinServices->OsprinAds()->AdsPlacementShown(AdPlacement());
        m_watchAdButtonRoot->SetActive(hasVideo);
        m_coinCounter->SetActive(!hideCoinCounter);
        m_priceLabel->SetArgument("number", livesProduct.costAmount);
        UpdateCoinValue();
        RefreshFreeLivesButton();
        // Comes last because it can close the popup at once, for instance when the lives have
        // refilled in the meantime.
        RefreshLivesCountAndTimer();
    }

    // The opener goes on only when it hears an answer, so the back key declines.
    void BackButtonPress() override {
        // During a video the back key is ignored, since EndVideo will give the answer and a
        // decline here would be a second one.
        if (!IsDissappearing() && !m_isVideoRunning) Button2Clicked();
    }

    void Button1Clicked() override {
        if (IsDissappearing()) return;
        // The checkout answers later, so the popup may be gone or closing by then. Callback1 is
        // invoked directly because Button1Clicked would ask for confirmation again. A refusal
        // leaves the popup open for another choice.
        auto onAnswer = [self = Ref<OutOfLivesPopup>(this)](bool isConfirmed) {
            if (isConfirmed && self && !self->IsDissappearing()) self->Callback1()();
        };
        auto& product = m_livesProduct;
        // The amount is the current maximum, overrides included, and not the number of missing
        // lives: with a maximum of 5, a player who has 2 still gets a form that says 5.
        records::RewardForm lives{
            m_shopSpriteMapping->GetItemSprite(ToString(product.itemType), "LifeReward", 1, /*checkSuperBomb=*/false),
            MaxLives(), product.itemType, product.itemID};
        m_checkout->Confirm(New<services::PrePurchaseRewardFormModel>(
            onAnswer, "out_of_lives_popup", lives, std::to_string(product.costAmount), std::nullopt, 0));
    }

private:
    // This placement selects the ad. The member m_placement goes only into the analytics of the
    // life gained.
    std::string AdPlacement() const { return m_gameParameters->Data()->outOfMovesPlacement; }

    int MaxLives() const { return m_lifeManager->CurrentMaxLifeAmount(/*includeOverrideMaxLives=*/true); }

    void HandleFreeLivesClicked() { m_onFreeLivesClicked(); }

    void OpenShop() { bases::ShopPopupBase::Open("popup_buymorelives", {}); }

    void UpdateCoinValue() { m_coins->SetText(std::to_string(m_inventory->GetCoins())); }

    void RefreshFreeLivesButton() {
        // Read only during Setup, so the count does not follow changes to the inbox while the
        // popup is open.
        int count = m_inboxManager->LivesCount();
        m_freeLivesButtonRoot->SetActive(count > 0);
        m_freeLivesCountText->SetText(std::to_string(count));
    }

    void RefreshLivesCountAndTimer() {
        int lives = m_lifeManager->GetLives(/*updateLives=*/true);
        // With a maximum of 5, a change to 4 lives updates the label and the timer, while a change
        // to 5 closes the popup. Unlimited lives close it at any count.
        if (lives >= MaxLives() || m_lifeManager->IsUnlimitedLivesEnabled()) return Close();
        m_livesCountText->SetText(std::to_string(lives));
        // Every signal leads here, so the old countdown has to go before a new one starts;
        // otherwise several would run side by side.
        StopCountdown();
        // When the time is up, the timer calls this method again, which starts the wait for the
        // next life. From 3 of 5 lives it counts to the fourth, then to the fifth, and then the
        // popup closes. A negative time starts no countdown.
        if (float seconds = m_lifeManager->GetSecondsToNextLife(); seconds >= 0)
            m_nextLifeTimerSubscription = m_nextLifeTimer->UpdateTimerSubscription(
                seconds, /*showFinished=*/false, {this, &OutOfLivesPopup::RefreshLivesCountAndTimer});
    }

    void StopCountdown() {
        // The member is emptied before Dispose, so a repeated or nested call finds null and does
        // nothing.
        if (auto countdown = std::exchange(m_nextLifeTimerSubscription, nullptr)) countdown->Dispose();
    }

    // --- A life for a video

    void ShowAdButton() {
        // The exchange raises the flag and returns its old value, so a second tap sees true and
        // starts nothing. The closing check comes first, so that a tap on a closing popup does not
        // raise the flag.
        if (!IsDissappearing() && !std::exchange(m_isVideoRunning, true)) ShowAdButtonAsync().Forget();
    }

    // The life is granted even if the popup is gone when the video ends.
    Task<> ShowAdButtonAsync() {
        Ref<OutOfLivesPopup> self(this);
        // Holds its own references to the lives and the inventory and a copy of the placement,
        // because the popup's members cannot be relied on once it is gone. Only EndVideo receives
        // the popup, and it tests it.
        auto onComplete = [self, lives = Ref<bases::LifeManagerBase>(m_lifeManager),
                           inventory = Ref<inventory::InventoryBase>(m_inventory), placement = m_placement] {
            lives->AddLives(1, /*callLivesChangedEvent=*/true, /*ignoreMaxLives=*/false,
                            /*callLivesChangedOnFloatingEvent=*/false);
            inventory->SendItemGainAnalytics("life", "life", 1, {"ad_life", placement, "", ""});
            EndVideo(self, /*completed=*/true);
        };
        try {
            // Consent must be settled before the ad is shown. The token cancels the wait when the
            // popup is destroyed; in that case neither the start nor the end of a video is
            // announced, and no answer is sent.
            co_await m_osprinServices->GdprConsentFlowAsync(GdprConsentPlacement::BeforeRewardVideoAd, DestroyToken());
            audio::RadioChannel<VideoAdRadioSession::OnVideoAdStarted>::Send();
            m_osprinServices->OsprinAds()->ShowVideoForReward(AdPlacement(), onComplete,
                                                              [self] { EndVideo(self, /*completed=*/false); });
        } catch (const CancelledError&) { m_isVideoRunning = false; } catch (...) {
            LogError("[OutOfLivesPopup] Exception in ShowAdButtonAsync: " + game::Describe(std::current_exception()));
            // An unexpected error counts as a video that was not completed, so the opener still
            // gets an answer.
            EndVideo(self, /*completed=*/false);
        }
    }

    // The radio message and the signal go out even without a popup, since their listeners have to
    // learn that the ad is over. The answer needs the popup: a completed video presses the third
    // button, any other end the second, which is a decline. The flag is lowered first, so the
    // popup is no longer blocked when the button's listeners run.
    static void EndVideo(const Ref<OutOfLivesPopup>& popup, bool completed) {
        audio::RadioChannel<VideoAdRadioSession::OnVideoAdEnded>::Send();
        Signals::Send(AdFinishedEvent{AdFinishedEvent::AdTypes::ExtraLife, completed});
        if (!popup) return;
        popup->m_isVideoRunning = false;
        completed ? popup->Button3Clicked() : popup->Button2Clicked();
    }

    Ref<LocalizedRichText> m_priceLabel;
    Ref<RichText> m_coins, m_freeLivesCountText, m_livesCountText;
    Ref<Entity> m_coinCounter, m_watchAdButtonRoot, m_freeLivesButtonRoot;
    Ref<TimerAsync> m_nextLifeTimer;

    parameters::IngameProduct m_livesProduct;
    std::string m_placement;  // Names the opener, for analytics.
    Ref<IDisposable> m_nextLifeTimerSubscription;
    Actions<> m_onFreeLivesClicked;
    bool m_isVideoRunning = false;

    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<IInboxManager> m_inboxManager;
    Inject<IOsprinServices> m_osprinServices;
    Inject<ICheckout> m_checkout;
    Inject<IShopSpriteMapping> m_shopSpriteMapping;
};

COMPONENT(OutOfLivesPopup);

// Its first button leads to the shop. Its second declines, as the back key does.
class OutOfCoinsPopup : public TwoButtonCallbackPopup, public IOutOfCoinsPopup {
public:
    Actions<>& Callback1() override { return TwoButtonCallbackPopup::Callback1(); }

    Actions<>& Callback2() override { return TwoButtonCallbackPopup::Callback2(); }

    void BackButtonPress() override {
        // A back key pressed while the popup is closing must not send a second answer.
        if (!IsDissappearing()) Button2Clicked();
    }
};

COMPONENT(OutOfCoinsPopup);

}  // namespace game::ui
