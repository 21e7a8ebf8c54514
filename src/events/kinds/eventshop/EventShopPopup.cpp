// Pimsy's shop: its gifts, the tokens that the player has, and the chest that comes with the last gift.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/eventshop/EventShop.h"
#include "events/ui/EventPopup.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardScreens.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/inventory/InventoryHelper.h"
#include "shared/ui/popups/ConfirmationPopup.h"

namespace game::events::eventshop {
namespace {

class EventShopPopup;

class EventPurchasableObject : public Component {  // One gift.
public:
    void Describe(Fields& f) override {
        STORED(m_icon, m_countText, m_priceText, m_cost, m_boughtIcon, m_boughtParticles, m_buyButton, m_glow);
    }

    // The popup calls this once for each block it makes, since onBuy is added to the button here.
    // The sprite is looked up by the type, id and amount of the item, so the same item can have
    // another picture for another amount.
    void Setup(const records::InventoryItemStacked& item, int price, Action<> onBuy) {
        records::RewardItem shown(item);
        m_icon->SetSprite(m_spriteMapping->GetShopSprite(shown.ItemType(), shown.ItemID(), shown.Amount(), false));
        m_countText->SetText(inventory::InventoryHelper::GetItemCountText(item));
        m_priceText->SetText(std::to_string(price));
        m_buyButton->OnClick().Add(onBuy);
    }

    // A bought gift trades its price for the bought mark. The glow and the button follow the same
    // flag, so a gift that glows is one that can be clicked.
    void ShowState(bool isBought, bool isAffordable) {
        m_cost->SetActive(!isBought);
        m_boughtIcon->SetActive(isBought);
        m_glow->SetActive(isAffordable);
        m_buyButton->SetInteractable(isAffordable);
    }

    // The block jumps straight to 1.3 times its size and shrinks back to 1 within 0.4 seconds. Buy
    // calls this after Refresh, so the block already shows its bought state.
    void Celebrate() {
        audio::Core::PostEvent("ui/ui_buyitem");
        m_boughtParticles->SetActive(true);
        Owner()->SetLocalScale(1.3f);
        ScaleTo(Owner(), 1, 0.4f)->SetEase(Ease::OutQuint);
    }

    // The icon's entity, from which a bought item starts its flight.
    Ref<Entity> Place() const { return m_icon->Owner(); }

private:
    Ref<Image> m_icon;
    Ref<RichText> m_countText, m_priceText;
    Ref<Entity> m_cost, m_boughtIcon, m_boughtParticles, m_glow;
    Ref<Button> m_buyButton;
    Inject<economy::ShopSpriteMapping> m_spriteMapping;
};

// Setup makes one block for each gift, and Refresh writes the state of the shop into the blocks
// and counters. Buy, the timer and the server's answers all come back to Refresh, so the display
// is not changed piece by piece. The chest follows its own path: TryOpenChest starts OpenChest,
// and closing the chest's popup leads to SayGoodbye. The methods get the event anew through Shop,
// and check it for null, because it can change while the popup is open.
class EventShopPopup : public EventPopup {
public:
    void Describe(Fields& f) override {
        EventPopup::Describe(f);
        STORED(m_purchasableObjectTemplate, m_purchasableObjectContainer, m_currencyCounter, m_progressCounter);
        STORED(m_progressFill, m_progressContainer, m_message, m_pimsy, m_chestRect);
    }

    void Setup(const Ref<Event>& ev, Action<> onCloseCallback) override {
        EventPopup::Setup(ev, std::move(onCloseCallback));
        auto shop = Shop();
        if (!shop) return CloseImmediate();
        // Gifts count from 0, and the first index without a tier ends the list. The names count
        // from 1, so index 0 becomes "Gift1".
        for (int index = 0; shop->HasTier(index); ++index) {
            auto block = m_blocks.emplace_back(Instantiate(m_purchasableObjectTemplate, m_purchasableObjectContainer));
            block->Owner()->SetName("Gift" + std::to_string(index + 1));
            auto& gift = shop->Rewards()[index];
            // The index is copied into the handler, as the loop changes its own. A block shows the
            // first item of its gift, so the items must not be empty.
            block->Setup(gift.items.front(), gift.price, [self = Ref(this), index] { self->Buy(index); });
        }
        RegisterUpdate();
        UpdateTimer(/*animateClock=*/true);
        Refresh();
        Greet("waving 1");
        audio::Core::PostEvent("character/pimsy/voice_pimsy_hello");
        // The last gift may have been bought before this popup was opened, with its chest still
        // waiting. The chest then opens from here, without a purchase.
        TryOpenChest();
    }

    // The end of the time does not end the event here. Refresh changes the message, and Close
    // decides what happens to the tokens that are left.
    void OnEventTimerExpired() override { Refresh(); }

    // While the event runs, this just closes the popup. Once it has ended, leaving also concludes
    // it, and the player is asked first if the tokens still buy a gift.
    void Close() override {
        if (IsDissappearing() || IsClosed()) return;
        auto shop = Shop();
        if (!shop) return EventPopup::Close();
        // Stored before the branches below, so the count is kept even if the player then decides
        // to stay.
        m_eventManager->SetLastScore(*shop, shop->GetEventCurrency());
        if (!m_eventManager->HasEventEnded(shop)) return EventPopup::Close();
        if (!shop->CanAffordAnyReward()) return End();
        // The popup stays open behind the question. End runs from the confirmation.
        ui::ConfirmationPopup::Show("EVENTS/PIMSY_SHOP/LeaveTitle", "EVENTS/PIMSY_SHOP/Leave",
                                    Action<>(this, &EventShopPopup::End))
            ->FlipButtonColors();
    }

private:
    // Updates the event data before reading it. The result is null if the reference does not hold
    // a shop event.
    Ref<SinglePlayerShopEvent> Shop() {
        RefreshEventData();
        return m_eventReference.As<SinglePlayerShopEvent>();
    }

    // Calls the base class's Close, because the one above could ask its question again.
    void End() {
        if (auto shop = Shop())
            m_eventManager->ClaimAndEndEvent(shop, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
        EventPopup::Close();
    }

    // Plays the animation and then returns to the idle loop, so Pimsy does not stop in the last
    // frame.
    void Greet(const std::string& animation) {
        m_pimsy->Set(animation);
        m_pimsy->Queue("idle", /*loop=*/true);
    }

    void Refresh() {
        auto shop = Shop();
        if (!shop) return;
        int count = static_cast<int>(m_blocks.size()), bought = shop->BoughtCount();
        // The blocks are made once, in Setup, so a list of another length no longer fits them.
        // With 5 blocks, a tier at index 5 means that the list has grown, and none at index 4 that
        // it has shrunk. The loop below relies on this when it reads the rewards by block index.
        if (shop->HasTier(count) || !shop->HasTier(count - 1)) return EventPopup::Close();  // The operator's new list.
        for (int index = 0; index < count; ++index)
            m_blocks[index]->ShowState(shop->Rewards()[index].Claimed(), shop->CanPurchaseReward(index));
        m_currencyCounter->SetText(std::to_string(shop->GetEventCurrency()));
        m_progressCounter->SetText(std::to_string(bought) + "/" + std::to_string(count));
        // With 3 of 5 gifts bought, the counter reads "3/5" and the bar is filled to 0.6. Without
        // the casts, the integer division would give 0 until the last gift.
        m_progressFill->SetFillAmount(static_cast<float>(bought) / static_cast<float>(count));
        bool hasAllTokens = shop->score >= shop->GetMaxScore();
        // The first match wins. A player who has bought everything gets the thanks even after the
        // end, and the end of the event goes before the news that all tokens were found.
        m_message->SetKey(bought == count                       ? "EVENTS/PIMSY_SHOP/Thanks"
                          : m_eventManager->HasEventEnded(shop) ? "EVENTS/PIMSY_SHOP/Leaving"
                          : hasAllTokens                        ? "EVENTS/PIMSY_SHOP/FoundAll"
                                                                : "EVENTS/PIMSY_SHOP/Hello");
    }

    void Buy(int index) {
        auto shop = Shop();
        if (!shop) return Close();
        auto operation = New<SinglePlayerEventRewardOperation>(shop->Id(), index);
        // The operation decides whether the purchase is valid. If it fails, nothing is celebrated,
        // and Refresh shows the true state.
        if (m_operations->ApplyOperation(operation) != records::ClientOperationResult::Succeed) return Refresh();
        // The purchase is on disk before the queue is flushed, so it does not depend on the flush
        // to be kept.
        m_operations->SaveToDisk();
        m_operations->Flush();
        audio::Core::PostEvent("ui/ui_buyshop");
        Signals::Send<contracts::Singular::TradeStore>();
        m_eventManager->SendEventProgressAnalytics(shop, {.claimedRewardIndex = index});
        Refresh();
        m_blocks[index]->Celebrate();
        m_itemReceiveAnimator->AnimateItemReceive(shop->Rewards()[index].items.front(), m_blocks[index]->Place(),
                                                  Owner());
        Greet("thank you 1");
    }

    // After the last purchase the chest may not be there yet, so each answer from the server is
    // another chance to open it.
    void OnServerAnswer() override {
        Refresh();
        TryOpenChest();
    }

    // The server adds the chest with the last gift. Its claim ends the event.
    void TryOpenChest() {
        auto shop = Shop();
        auto bundle = shop && shop->AllEventRewardsClaimed()
                          ? m_rewardManager->GetExistingRewardBundle(m_eventManager->GetEventExtraBundleId(*shop))
                          : nullptr;
        // The flag is tested last, so it is set only when there is a chest to open. A call that
        // comes too early leaves it false, and the next one can still succeed. Later calls find it
        // true and stop, so a second answer does not open a second chest.
        if (!bundle || bundle->Items.empty() || std::exchange(m_isChestOpen, true)) return;
        StartRoutine(OpenChest(m_rewardManager->CreateRewardFromBundle(*bundle)));
    }

    Routine OpenChest(Ref<records::Reward> reward) {
        constexpr float GIFT_SECONDS = 1.2f;  // The last gift flies to its place first.
        co_await Seconds(GIFT_SECONDS);
        // The event may have changed during the wait, so it is fetched again.
        auto shop = Shop();
        auto popup = shop ? ui::PopupHost::Show<popups::ChestReceivedPopup>() : nullptr;
        if (!popup) co_return;
        popup->OnCloseActions().emplace_back([self = Ref(this)] {
            // This popup may be gone by the time the player closes the chest.
            if (self) self->SayGoodbye();
        });
        popup->Setup(records::ChestType::MediumChest, reward, shop, m_chestRect);
    }

    // Ends the event as End does, but leaves the popup open so that the player sees the farewell.
    // The progress bar has no more use by then.
    void SayGoodbye() {
        audio::Core::PostEvent("ui/ui_eventend_celebration");
        Greet("thank you 1");
        m_progressContainer->SetActive(false);
        if (auto shop = Shop())
            m_eventManager->ClaimAndEndEvent(shop, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
    }

    Ref<EventPurchasableObject> m_purchasableObjectTemplate;
    Ref<Entity> m_purchasableObjectContainer, m_progressContainer, m_chestRect;
    Ref<RichText> m_currencyCounter, m_progressCounter;
    Ref<Image> m_progressFill;
    Ref<ui::LocalizedRichText> m_message;
    Ref<Puppet> m_pimsy;

    std::vector<Ref<EventPurchasableObject>> m_blocks;  // By the gift's index.
    bool m_isChestOpen = false;

    Inject<server::ClientOperationManager> m_operations;
    Inject<contracts::IItemReceiveAnimator> m_itemReceiveAnimator;
};

COMPONENT(EventPurchasableObject);
COMPONENT(EventShopPopup);

}  // namespace
}  // namespace game::events::eventshop
