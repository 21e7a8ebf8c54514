// The coin shop's popup has a button for each product. What is bought comes up large, and then flies to its place.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/coinshop/CoinShopEvent.h"
#include "events/ui/BirdFeedback.h"
#include "events/ui/EventPopup.h"
#include "foundation/records/RewardDisplay.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/shell/rewards/RewardFliers.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/bases/LifeManagerBase.h"
#include "shared/bases/ShopPopupBase.h"
#include "shared/contracts/ICheckout.h"
#include "shared/contracts/IEnvelopeBundleOpener.h"
#include "shared/contracts/ILevelPopups.h"
#include "shared/contracts/IPlatformServices.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/services/PrePurchaseModels.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"
#include "shared/ui/popups/ConfirmationPopup.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::coinshop {
namespace {

using parameters::IngameProduct;
using records::ItemType;
using records::RewardForm;
using ui::PopupHost;

// Names this shop in the analytics of a purchase, and tells the regular shop where it was opened
// from.
constexpr const char* PLACEMENT = "coin_shop_event";

// --- What was bought

class PurchaseHighlightPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_reward, m_particles);
    }

    void BackButtonPress() override {}  // It closes by itself.

    // The callback gets the place of the large reward once it has finished growing, which is where
    // the flight to the inventory starts.
    void Setup(const RewardForm& rewardForm, Action<Vec2> onRewardShown) {
        m_reward->Setup(rewardForm, /*showGoldenFrame=*/false, /*showAvatarText=*/false);
        StartRoutine(ShowReward(std::move(onRewardShown)));
    }

private:
    // The reward grows from nothing to 2.5 times its size within one second. It is hidden before
    // the callback runs, so that the flying rewards seem to come out of it. The popup stays half a
    // second longer for the particles and then closes.
    Routine ShowReward(Action<Vec2> onRewardShown) {
        constexpr float SHOWN_SCALE = 2.5f;
        auto reward = m_reward->Owner();
        ScaleTo(reward, SHOWN_SCALE, 1)->SetFrom({})->SetEase(Ease::OutBounce);
        co_await Seconds(1);
        auto place = reward->Position();
        reward->SetActive(false);
        m_particles->SetActive(true);
        onRewardShown(place);
        audio::Core::PostEvent("ui/ui_reward_claim");
        co_await Seconds(0.5f);
        CloseImmediate();
    }

    Ref<ui::RewardObjectFloater> m_reward;
    Ref<Entity> m_particles;
};

// --- One product

class CoinShopButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override {
        STORED(m_button, m_reward, m_priceText, m_particles, m_buttonShine, m_priceBackground);
        STORED(m_priceBackgroundInteractable, m_priceBackgroundNotInteractable, m_rewardFloaterTemplate);
        STORED(m_confirmTitleKey, m_confirmMessageKey);
        f.Operation("OnPressed", this, &CoinShopButton::OnPressed);
    }

    // The index must be the product's place in the event's own list and not its place among the
    // buttons, because purchases are counted by it. The reward form is built once here and later
    // serves the legal confirmation, the highlight popup and the flight.
    void Setup(const Ref<Event>& ev, const IngameProduct& product, int productIndex) {
        m_event = ev;
        m_product = product;
        m_productIndex = productIndex;
        m_rewardForm = {
            m_shopSpriteMapping->GetItemSprite({ToString(product.itemType), product.itemID, product.amount}),
            product.amount, product.itemType, product.itemID};
        m_reward->Setup(m_rewardForm, /*showGoldenFrame=*/false, /*showAvatarText=*/false);
        m_priceText->SetText(std::to_string(product.costAmount));
        RefreshButtonState();
    }

private:
    // How many more times the product can be bought. A configured limit of 0 means the usual 10,
    // so after 3 purchases 7 are left. The result can fall below zero, for instance when the limit
    // is lowered during the event.
    int CountLeft() {
        constexpr int USUAL_LIMIT = 10;
        int limit = m_gameParameters->Data()->CoinShopPurchaseLimit;
        if (limit == 0) limit = USUAL_LIMIT;
        // An avatar ignores the configured limit: it can be bought once, and not at all if the
        // profile already lists it. Bought here, it gives 0 - 1 = -1, which is why callers test
        // for more than zero and not for zero itself.
        if (m_product.itemType == records::ItemType::Avatar) limit = IsAvatarOwned() ? 0 : 1;
        return limit - m_coinShopEventManager->GetPurchaseCount(*m_event, m_productIndex);
    }

    // The profile has numbers and the product has text, so they are compared as text. An item id
    // of "7" matches the number 7, while "07" would not.
    bool IsAvatarOwned() {
        auto owned = m_profile->GetUnlockedAvatars();
        return std::ranges::any_of(owned, [&](int id) { return std::to_string(id) == m_product.itemID; });
    }

    // Only the purchases left decide whether the button is active, not the coins. A player with
    // too few coins can still press it, and is then offered more.
    void RefreshButtonState() {
        bool isBuyable = CountLeft() > 0;
        m_button->SetInteractable(isBuyable);
        m_buttonShine->SetActive(isBuyable);
        m_priceBackground->SetTint(isBuyable ? m_priceBackgroundInteractable : m_priceBackgroundNotInteractable);
    }

    bool CanPay() { return m_inventory->GetCoins() >= m_product.costAmount; }

    // Coins come first, since there is nothing to confirm without them. After that, each way to
    // buy ends in Purchase, either directly or through the answer to a popup. The confirmation for
    // the payment act takes the place of the configured one, so the player is not asked twice.
    void OnPressed() {
        if (!CanPay()) return OfferCoins();
        Action<> purchase{this, &CoinShopButton::Purchase};
        if (m_paymentActProvider->IsServicePaymentActEnabled()) return ConfirmByLaw(purchase);
        int setting = m_gameParameters->Data()->CoinShopConfirmPurchase;
        // With 2 each purchase is confirmed, with 1 only the first in this shop, and with other
        // values none. HasPurchased looks at the whole shop, so under 1 buying the product at
        // index 0 also spares the question for the one at index 4.
        bool mustConfirm = setting == 2 || (setting == 1 && !m_coinShopEventManager->HasPurchased(*m_event));
        if (!mustConfirm) return purchase();
        auto popup = ui::ConfirmationPopup::Show(m_confirmTitleKey.Value, m_confirmMessageKey.Value, purchase);
        // If the popup cannot be shown, nothing is bought, because the purchase hangs on its
        // answer.
        if (!popup) return;
        popup->Message()->SetArgument("n", m_product.costAmount);
        ShowProductOn(popup->Owner()->FindChild("Panel/Stage"));
    }

    // Puts a double-sized copy of the button's reward where the bird usually stands. The
    // confirmation popup must keep the path Panel/Stage and the child Bird, as both are found by
    // name.
    void ShowProductOn(const Ref<Entity>& stage) {
        stage->FindChild("Bird")->SetActive(false);
        auto picture = Instantiate(m_reward, stage)->Owner();
        picture->Rect().SetAnchoredPosition({});
        picture->SetLocalScale(2);
    }

    void ConfirmByLaw(Action<> purchase) {
        m_checkout->Confirm(New<services::PrePurchaseRewardFormModel>(
            [purchase](bool isConfirmed) {
                // The answer can come after the button is gone, so the bound action is tested
                // before it is called.
                if (isConfirmed && !purchase.Dead()) purchase();
            },
            "coins_shop", m_rewardForm, std::to_string(m_product.costAmount),
            ui::Localizer::Localize("EVENTS/COINSHOP_PIMSY/EventTitle"), m_eventManager->GetTimeLeft(m_event)));
    }

    // The product that was pressed is not remembered. Once the player has more coins, the button
    // must be pressed again.
    void OfferCoins() {
        // It captures nothing from the button, so the popup's callback can run it even after the
        // button is gone.
        auto openShop = [] { bases::ShopPopupBase::Open(PLACEMENT, {}); };
        if (m_gameParameters->Data()->disableOutOfCoinsPopup) return openShop();
        auto popup = PopupHost::Show<contracts::IOutOfCoinsPopup>();
        if (!popup) return;
        popup->Callback1().Add([openShop, popup] {
            openShop();
            popup->Close();
        });
        popup->Callback2().Add([popup] { popup->Close(); });
    }

    void Purchase() {
        // Both conditions are tested again, because coins or purchases may have changed while a
        // confirmation was open. They stand before the inventory operation, which therefore does
        // not run if either fails.
        bool isBought = CanPay() && CountLeft() > 0 &&
                        m_inventory->ApplyInventoryPurchaseOperation(m_product.productID) ==
                            records::ClientOperationResult::Succeed;
        // Nothing has been counted, reported or celebrated at this point. The refresh locks the
        // button if the limit turned out to be used up.
        if (!isBought) return RefreshButtonState();
        // The count must be stored before the refresh at the end, which reads it back to decide
        // whether the button stays active.
        m_coinShopEventManager->AddPurchaseCount(*m_event, m_productIndex);
        if (m_product.itemID == records::InventoryStrings::LifeReward)
            m_lifeManager->ConsumeLifeReward(records::AddLifeUpdateMode::Immediate);
        if (m_product.itemID == records::InventoryStrings::UnlimitedLives) m_clientOperationManager->Flush();

        // Both reports below use the same name, so that the coins spent and the item gained can be
        // matched.
        auto name = inventory::InventoryHelper::GetItemAnalyticName(m_product.itemType, m_product.itemID);
        m_inventory->SendCurrencyUseAnalytics(m_product.costAmount, m_product.amount, m_product.costItemID, "purchase",
                                              PLACEMENT, name, /*sourceId=*/"");
        m_inventory->SendItemGainAnalytics("coin_shop_product", name, m_product.amount,
                                           {.Action = "purchase", .ActionSub1 = PLACEMENT});
        Celebrate();
        RefreshButtonState();
    }

    // The burst of particles, the sound and the bounce come with each purchase. Only items without
    // a screen of their own go on to the highlight popup and the flight.
    void Celebrate() {
        constexpr float RAISED = 0.35f;  // In world units.
        // The effects take turns: with three of them the index runs 0, 1, 2, 0, and exchange
        // returns the one before the step. A quick second purchase thus leaves the first burst
        // playing. The list must not be empty, since its size is the divisor.
        auto& particles = m_particles[std::exchange(m_particleIndex, (m_particleIndex + 1) % m_particles.size())];
        // An effect that had its turn before may still be active, and activating it again would
        // change nothing. Switching it off first makes it start anew.
        particles->SetActive(false);
        particles->SetActive(true);
        audio::Core::PostEvent("ui/ui_buyitem");
        ScaleTo(m_button->Owner(), 1, 1)->SetFrom({1.25f, 1.25f})->SetEase(Ease::OutQuint);
        // An avatar and a pack of stickers have screens of their own.
        if (m_product.itemType == records::ItemType::Avatar) return;
        if (m_product.itemType == records::ItemType::Envelope) {
            // The opener is optional. Without it, a pack of stickers is bought all the same, but
            // shows only the effects on the button.
            if (m_envelopeOpener)
                m_envelopeOpener->OpenFromItems({{ToString(m_product.itemType), m_product.itemID, m_product.amount}});
            return;
        }
        // The callback runs about a second later, so it checks that the button still exists. If
        // the highlight popup cannot be shown, there is no flight either, but the purchase stands.
        if (auto popup = PopupHost::Show<PurchaseHighlightPopup>())
            popup->Setup(m_rewardForm, [self = Ref<CoinShopButton>(this)](Vec2 place) {
                if (self) self->FlyRewards(place + Vec2{0, RAISED});
            });
    }

    void FlyRewards(Vec2 startPosition) {
        shell::UIEventUtils::ProcessFloatingRewards(m_rewardFloaterTemplate, m_rewardForm.sprite, startPosition,
                                                    m_rewardForm, m_diContainer);
    }

    Ref<Button> m_button;
    Ref<ui::RewardObjectFloater> m_reward;
    Ref<RichText> m_priceText;
    std::vector<Ref<Entity>> m_particles;  // They are used in turn.
    Ref<Entity> m_buttonShine;
    Ref<Image> m_priceBackground;
    Color m_priceBackgroundInteractable, m_priceBackgroundNotInteractable;
    Ref<ui::RewardObjectFloaterTargeting> m_rewardFloaterTemplate;
    ui::LocalizationKey m_confirmTitleKey, m_confirmMessageKey;

    Ref<Event> m_event;  // The server may have dropped it meanwhile. The shop stays open until the player leaves it.
    // Kept by value from Setup, so the price that is checked, shown and reported is the one the
    // button was made with.
    IngameProduct m_product;
    int m_productIndex = 0;
    std::size_t m_particleIndex = 0;
    RewardForm m_rewardForm;
    Inject<inventory::InventoryBase> m_inventory;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<bases::LifeManagerBase> m_lifeManager;
    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<contracts::IServicePaymentActProvider> m_paymentActProvider;
    Inject<contracts::ICheckout> m_checkout;
    Inject<EventManager> m_eventManager;
    Inject<Container> m_diContainer;
    Inject<CoinShopEventManager> m_coinShopEventManager;
    Inject<contracts::IPlayerProfile> m_profile;
    Inject<contracts::IEnvelopeBundleOpener> m_envelopeOpener{Optional};
};

// --- The popup

class CoinShopEventPopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_buttonTemplate, m_buttonContainer, m_coinAmountText, m_lastChance, m_birdFeedback);
        f.Operation("OpenShop", this, &CoinShopEventPopup::OpenShop);
    }

    void OnEnabled() override {
        EventPopup::OnEnabled();
        // Connected only while the popup is enabled. OnDisabled must name the same signal and
        // method to undo it.
        Signals::Connect<contracts::InventoryCoinsChangedEvent>(this, &CoinShopEventPopup::OnCoinsChanged);
    }

    void OnDisabled() override {
        Signals::Disconnect<contracts::InventoryCoinsChangedEvent>(this, &CoinShopEventPopup::OnCoinsChanged);
        EventPopup::OnDisabled();
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        UpdateTimer(/*animateClock=*/true);
        RegisterUpdate();
        m_coinAmountText->SetText(std::to_string(m_inventory->GetCoins()));
        m_birdFeedback->InitFeedback(/*maxTier=*/0, /*count=*/0, /*token=*/nullptr);
        ShowProducts(ev.As<CoinShopEvent>());
        // The shop can be opened with its time already up, and OnUpdate would switch only later.
        // The product buttons are made before this in either case.
        if (m_eventManager->GetTimeLeft(ev) <= 0) SetEndedState();
    }

    void OnUpdate() override {
        EventPopup::OnUpdate();
        // This runs with each update, so the flag keeps the switch to the ended state from being
        // repeated.
        if (m_eventEnded && !m_seenEventEnd) SetEndedState();
    }

    void SetEndedState() override {
        EventPopup::SetEndedState();
        m_seenEventEnd = true;
        m_birdFeedback->SetEndedState();
        m_timerAsync->Owner()->SetActive(false);
        m_lastChance->SetActive(true);
    }

    void Close() override {
        // The event is claimed and ended only if the player has seen the ended state. Closing a
        // running shop leaves it as it is. The exchange clears the flag, so a second call does not
        // claim again.
        if (std::exchange(m_seenEventEnd, false))
            m_eventManager->ClaimAndEndEvent(m_eventReference, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
        EventPopup::Close();
    }

private:
    // Builds the buttons anew from the event's list. A product that is unknown, not sold for
    // currency or too cheap is logged and left out, and the others keep their index: if index 1 is
    // skipped, the buttons carry 0 and 2. Closing the gap would mix up the stored purchase counts.
    void ShowProducts(const Ref<CoinShopEvent>& shop) {
        constexpr int USUAL_MINIMUM = 50;
        int minimum = m_gameParameters->Data()->CoinShopMinimumPrice;
        // A minimum of 0 counts as not set. With the usual 50, a product for 49 coins is skipped
        // and one for 50 is shown.
        if (minimum == 0) minimum = USUAL_MINIMUM;
        m_buttonContainer->ClearChildren();
        for (int i = 0; shop && i < std::ssize(shop->productIds); ++i) {
            auto& id = shop->productIds[static_cast<std::size_t>(i)];
            auto product = m_gameParameters->GetIngameProduct(id);
            if (!product)
                LogError("In-game product not found " + id);
            else if (product->costItemType != ItemType::Currency)
                LogError("costItemType should be Currency, but is " + ToString(product->costItemType));
            else if (product->costAmount < minimum)
                LogError("Skipping " + id + " as cost is below minimum price: " + std::to_string(product->costAmount) +
                         "/" + std::to_string(minimum));
            else
                Instantiate(m_buttonTemplate, m_buttonContainer, m_diContainer)
                    ->Find<CoinShopButton>()
                    ->Setup(shop, *product, i);
        }
    }

    void OpenShop() { bases::ShopPopupBase::Open(PLACEMENT, {}); }

    void OnCoinsChanged() {
        auto coins = std::to_string(m_inventory->GetCoins());
        // The signal may come without a new amount to show, and then the bird and the text stay
        // still. A lower amount is celebrated as well as a higher one.
        if (m_coinAmountText->Text() == coins) return;
        m_coinAmountText->SetText(coins);
        m_birdFeedback->BirdCelebrate(/*onlyWhenIdle=*/true);
        ScaleTo(m_coinAmountText->Owner(), 1, 1)->SetFrom({0.75f, 0.75f})->SetEase(Ease::OutQuint);
    }

    Ref<Entity> m_buttonTemplate, m_buttonContainer, m_lastChance;
    Ref<RichText> m_coinAmountText;
    Ref<BirdFeedback> m_birdFeedback;
    Inject<inventory::InventoryBase> m_inventory;
};

COMPONENT(PurchaseHighlightPopup);
COMPONENT(CoinShopButton);
COMPONENT(CoinShopEventPopup);

}  // namespace
}  // namespace game::events::coinshop
