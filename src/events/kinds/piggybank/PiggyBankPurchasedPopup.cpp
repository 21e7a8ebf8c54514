// The bought pig jumps until the player taps it. Then it breaks, and its coins fly to the counter.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/tween/Fade.h"
#include "events/framework/EventInMemoryCache.h"
#include "events/hub/EventManager.h"
#include "events/kinds/piggybank/PiggyBankEvent.h"
#include "foundation/records/RewardItem.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/rewards/RewardManager.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IBoughtBundleScreen.h"
#include "shared/contracts/signals/FrozenCoinCount.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::events::piggybank {
namespace {

using records::ItemType;
using records::Reward;
using Animation = ui::SkeletalGraphicAnimator::Animation;

const std::string COIN = records::InventoryStrings::CurrencyHardCoin;

int CoinsIn(const Reward& reward) {
    int coins = 0;
    for (auto& item : reward.items)
        if (item->ItemID() == COIN) coins += item->Amount();
    return coins;
}

class PiggyBankPurchasedPopup : public ui::Popup {
public:
    void Describe(Fields& f) override {
        Popup::Describe(f);
        STORED(m_piggyAnimator, m_piggyFXParticles, m_floater, m_coinAmountWaitTime, m_coinSpawn, m_stage, m_hint);
        f.Operation("BreakPiggy", this, &PiggyBankPurchasedPopup::BreakPiggy);
    }

    void SetReward(const Ref<Reward>& reward) {
        m_reward = reward;
        m_piggyAnimator->AddTrackEntryEventHandler("Crack",
                                                   [] { audio::Core::PostEvent("event/piggybank/piggy_open_crack"); });
        m_piggyAnimator->AddTrackEntryEventHandler("Burst", {this, &PiggyBankPurchasedPopup::OnBurst});
        StartRoutine(Jump());
    }

    // Until the coins have flown, every wish to close it breaks the pig.
    void Close() override {
        if (m_isPaid)
            Popup::Close();
        else
            BreakPiggy();
    }

    bool ShowPopupPreview(int state) override {
        if (state != 0) return false;
        SetReward(New<Reward>("", New<records::RewardItem>(ItemType::Currency, 120, COIN)));
        return true;
    }

private:
    Routine Jump() {
        co_await Frames(1);
        audio::Core::PostEvent("event/piggybank/piggy_open_jump");
        m_piggyAnimator->SetAnimation({"PopUP_Win_Lot_Coins_Full", /*loop=*/true});
    }

    void BreakPiggy() {
        if (!std::exchange(m_isBroken, true)) StartRoutine(BreakAndPay());
    }

    void OnBurst() {
        audio::Core::PostEvent("event/piggybank/piggy_open_burst");
        m_piggyFXParticles->SetActive(true);
    }

    Routine BreakAndPay() {
        constexpr int SMALL_COINS = 5;
        constexpr float FADE_SECONDS = 0.5f, AMOUNT_SCALE = 1.8f;
        audio::Core::PostEvent("event/piggybank/piggy_open_break");
        m_piggyAnimator->ClearStack();
        m_piggyAnimator->SetAnimation({"PopUp_Break"});
        m_hint->SetActive(false);
        Signals::Send(contracts::HapticsSignals::ContinuousEffect{.Amplitude = 0.25f, .Duration = 1});
        co_await Seconds(m_piggyAnimator->GetTrackDuration(0));

        // The counter waits for the coin with the amount.
        auto frozen = std::make_shared<contracts::FrozenCoinCount>();
        m_rewardManager->ClaimReward(m_reward);
        AlphaTo(m_stage, 0, FADE_SECONDS);  // The player sees the counter to which they fly.
        auto amount = MakeCoin(CoinsIn(*m_reward));
        amount->Owner()->SetLocalScale(AMOUNT_SCALE);
        for (int i = 0; i < SMALL_COINS; ++i) {
            co_await Seconds(ui::RewardObjectFloater::WaitTimeBetweenFloaters);
            auto coin = MakeCoin(0);
            coin->Owner()->SetFirstSibling();
            coin->Run();
        }
        co_await Seconds(m_coinAmountWaitTime);
        amount->Run([frozen]() mutable { frozen.reset(); });
        m_isPaid = true;
        Close();
    }

    Ref<ui::RewardObjectFloaterTargeting> MakeCoin(int count) {
        auto coin = Instantiate(m_floater, m_coinSpawn);
        auto floater = coin->Find<ui::RewardObjectFloater>();
        floater->Setup({m_shopSpriteMapping->GetItemSprite({ToString(ItemType::Currency), COIN, count}), count,
                        ItemType::Currency, COIN},
                       /*showGoldenFrame=*/false, /*showAvatarText=*/false);
        if (count == 0) floater->HideItemCountText();
        floater->OverrideSpeedMultiplier(ui::RewardObjectFloater::FastSpeedMultiplier);
        coin->SetParent(ui::PopupHost::Instance()->RewardContainer(), Keep::World);
        auto targeting = coin->Find<ui::RewardObjectFloaterTargeting>();
        targeting->Init(ItemType::Currency, COIN, count);
        return targeting;
    }

    Ref<ui::SkeletalGraphicAnimator> m_piggyAnimator;
    Ref<Entity> m_piggyFXParticles, m_floater, m_coinSpawn, m_stage, m_hint;
    float m_coinAmountWaitTime = 0.3f;  // In seconds, between the small coins and the one with the amount.

    Ref<Reward> m_reward;
    bool m_isBroken = false, m_isPaid = false;
    Inject<economy::ShopSpriteMapping> m_shopSpriteMapping;
    Inject<rewards::RewardManager> m_rewardManager;
};

// Shows each bought pig, also after a restart.
class BoughtPigs : public Object, public contracts::IBoughtBundleScreen {
public:
    Task<bool> TryShow(Ref<records::InventoryItemBundle> bundle, CancelToken ct) override {
        // The event may be gone by now, so the product's name decides.
        if (!bundle->SourceData.starts_with("piggy_bank")) co_return false;
        co_await NextFrame(ct);  // Whoever has sold it still looks for the bundle.
        for (auto& pig : m_manager->Events()) EmptyBank(*pig.As<PiggyBankEvent>());

        auto reward = m_rewardManager->CreateRewardFromBundle(*bundle);
        if (CoinsIn(*reward) == 0)
            reward->items.push_back(New<records::RewardItem>(
                ItemType::Currency, m_userData->GetInt(PiggyBankEvent::PURCHASED_COINS_KEY), COIN));
        auto popup = ui::PopupHost::Show<PiggyBankPurchasedPopup>();
        if (!popup) co_return false;
        popup->SetReward(reward);
        while (popup && !popup->IsClosed()) co_await NextFrame(ct);
        for (auto& pig : EventList(m_manager->Events()))
            if (pig.As<PiggyBankEvent>()->IsSoldOut() && !pig->RewardsClaimed())
                m_eventManager->ClaimAndEndEvent(pig, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
        co_return true;
    }

private:
    void EmptyBank(const PiggyBankEvent& pig) {
        m_manager->ResetOnPurchase(pig);
        m_eventInMemoryCache->SetLastShownValues(pig.Id(), /*score=*/0, /*position=*/0);
    }

    Inject<PiggyBankEventManager> m_manager;
    Inject<EventManager> m_eventManager;
    Inject<EventInMemoryCache> m_eventInMemoryCache;
    Inject<rewards::RewardManager> m_rewardManager;
    Inject<bases::UserDataBase> m_userData;
};

void InstallBoughtPigs(Container& c) { c.Single<BoughtPigs, contracts::IBoughtBundleScreen>(); }

COMPONENT(PiggyBankPurchasedPopup);
INSTALLER("App", InstallBoughtPigs);

}  // namespace
}  // namespace game::events::piggybank
