#include "meta/rewards/milestones/MilestoneCelebrationRewardPopup.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ShopSpriteMapping.h"
#include "meta/popups/rewards/SampleRewards.h"
#include "meta/rewards/RewardManager.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/floaters/RewardObjectFloater.h"
#include "shared/ui/floaters/RewardObjectFloaterTargeting.h"

namespace game::rewards {

using records::ItemType;

void MilestoneCelebrationRewardPopup::Describe(Fields& f) {
    Popup::Describe(f);
    STORED(m_levelNumberText, m_celebrationText, m_rewardItem, m_rewardHolder, m_claimButton, m_rewardItemParent,
           m_ruskAnimation, m_idleAnimation, m_coinFloaterSpawnDuration, m_maxCoinFloaters, m_closeRewardsDelay);
    f.Operation("Claim", this, &MilestoneCelebrationRewardPopup::Claim);
}

void MilestoneCelebrationRewardPopup::Setup(int levelNumber, const records::Reward::Items& rewards, Action<> onDone) {
    m_callback = std::move(onDone);
    m_levelNumberText->SetArgument("level", levelNumber);
    m_celebrationText->SetArgument("levels", levelNumber);
    m_ruskAnimation->Queue(m_idleAnimation, /*loop=*/true);
    m_rewardItemParent->ClearChildren();
    m_floaters.clear();
    m_currencyFloaterCount = 0;
    for (auto& item : rewards) CreateIcons(item);
}

// Coins are a pile of icons that share the amount. Only the topmost icon shows a count.
void MilestoneCelebrationRewardPopup::CreateIcons(const Ref<records::IRewardItem>& item) {
    constexpr float LEAST_BEND = 0.45f, MOST_BEND = 0.55f;
    records::RewardForm form{m_shopSpriteMapping->GetItemSprite(item), item->Amount(), item->ItemType(),
                             item->ItemID()};
    bool isCurrency = form.itemType == ItemType::Currency;
    int count = isCurrency ? std::min(form.amount, m_maxCoinFloaters) : 1;
    auto holder = Instantiate(m_rewardHolder, m_rewardItemParent);
    for (int number = 1, shared = 0; number <= count; ++number) {
        auto floater = Instantiate(m_rewardItem, holder)->Find<ui::RewardObjectFloater>();
        floater->Setup(form, /*showGoldenFrame=*/false, /*showAvatarText=*/false);
        float fraction = static_cast<float>(number) / static_cast<float>(count);
        int share = std::max(0, static_cast<int>(std::lrint(fraction * static_cast<float>(form.amount))) - shared);
        shared += share;
        auto targeting = floater->Find<ui::RewardObjectFloaterTargeting>();
        if (targeting->Init(form.itemType, form.itemId, share)) m_floaters.push_back(targeting);
        if (number < count) floater->HideItemCountText();
        if (!isCurrency) continue;
        ++m_currencyFloaterCount;
        floater->SetPathRandomizationLimits(LEAST_BEND, MOST_BEND);
    }
}

void MilestoneCelebrationRewardPopup::Claim() {
    auto root = ui::PopupHost::Instance()->PopupRoot();
    if (!root) return Close();
    if (std::exchange(m_isClaiming, true)) return;
    m_claimButton->SetActive(false);
    LaunchIcons(root);
    if (auto bundle = m_inventory->GetBundleWithSourceData(RewardManager::Source::SagaProgress, "{\"milestoneLevel\""))
        m_rewardManager->ClaimReward(bundle->Id, /*flagEventClaimed=*/false);
    CloseAfterDelayAsync().Forget();
}

void MilestoneCelebrationRewardPopup::LaunchIcons(const Ref<Entity>& parent) {
    float interval = m_coinFloaterSpawnDuration / static_cast<float>(std::max(m_currencyFloaterCount, 1));
    int coins = 0;
    for (auto& floater : std::exchange(m_floaters, {})) {
        floater->Owner()->SetParent(parent, Keep::World);
        if (floater->ItemType() != ItemType::Currency || coins++ == 0)
            floater->Run();
        else
            floater->RunDelayed(interval * static_cast<float>(coins - 1)).Forget();
    }
}

Task<> MilestoneCelebrationRewardPopup::CloseAfterDelayAsync() {
    co_await Delay(static_cast<float>(m_closeRewardsDelay) / 1000, DestroyToken());
    Close();
}

// The next level's window opens only over a home screen without popups, so it waits until this one is gone.
void MilestoneCelebrationRewardPopup::OnDestroyed() {
    Popup::OnDestroyed();
    if (auto callback = std::exchange(m_callback, {})) callback();
}

bool MilestoneCelebrationRewardPopup::ShowPopupPreview(int state) {
    constexpr std::pair<int, int> LEVEL_AND_ITEM_COUNT[] = {{5, 1}, {100, 4}};
    if (state < 0 || state >= std::ssize(LEVEL_AND_ITEM_COUNT)) return false;
    auto [level, itemCount] = LEVEL_AND_ITEM_COUNT[state];
    Setup(level, popups::SampleReward(itemCount)->items, {});
    return true;
}

COMPONENT(MilestoneCelebrationRewardPopup);

}  // namespace game::rewards
