// Rewards that wait in bundles until the player claims them.
#pragma once
#include <optional>

#include "foundation/records/Items.h"
#include "shared/Forward.h"

namespace game::contracts {

struct InventoryRewardClaimEvent;

class IRewardManager {
public:
    using Bundle = Ref<records::InventoryItemBundle>;
    using Items = std::vector<records::InventoryItemStacked>;

    virtual ~IRewardManager() = default;
    virtual Bundle GetExistingRewardBundle(records::InventoryItemBundleSourceType type) = 0;
    virtual Bundle GetExistingRewardBundle(const std::string& bundleId) = 0;
    // Sends a signal and returns its payload. An empty id returns nothing.
    virtual std::optional<InventoryRewardClaimEvent> ClaimReward(const std::string& giftId, bool flagEventClaimed) = 0;
    virtual std::vector<Bundle> GetExistingRewardBundles(records::InventoryItemBundleSourceType gift) = 0;
    virtual Bundle CreateItemBundle(records::InventoryItemBundleSourceType source, const std::string& bundleId,
                                    const std::string& sourceData, const std::string& message, const Items& items) = 0;
    virtual void ApplyCustomReward(const Ref<Sprite>& boxSprite, const std::string& spriteKey, int amount,
                                   bool autoClaimReward) = 0;
    virtual int GetNuggetToCoinConversionRate() = 0;
    virtual Ref<Sprite> CoinSprite() = 0;
    // Event tokens become other items while their event does not run. Returns nothing if too few are left.
    virtual std::optional<records::InventoryItemStacked> GetConvertedItem(
        const records::InventoryItemStacked& item) = 0;
    virtual Items GetConvertedItems(const Items& items) = 0;
    virtual int GetMaxCoinsPerLevel() = 0;
    virtual Items GetCorvaneAccountRewardFromRewardConfig() = 0;
    virtual Items GetFacebookRewardFromRewardConfig() = 0;
    // The same seed always draws the same item. Returns nothing if no video rewards are configured.
    virtual std::optional<records::InventoryItemStacked> GetVideoAdChestReward(int seed) = 0;
    virtual Ref<records::Reward> CreateRewardFromBundle(const records::InventoryItemBundle& bundle) = 0;

    // The operation of a won level calls these. The server grants the same bundles.
    virtual void GrantLevelUpReward(int exp, int64_t timestampInMs) = 0;  // Call it after the XP was added.
    virtual void GrantSagaRewardsForLevel(int level, int64_t timestampInMs) = 0;
};

}  // namespace game::contracts
