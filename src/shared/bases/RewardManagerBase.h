// RewardManagerBase: bundles that wait in the inventory, claiming them, and tokens that the player has no use for.
//   if (auto gift = m_rewards->GetExistingRewardBundle(Source::Gift)) m_rewards->ClaimReward(gift->Id, false);
#pragma once
#include "engine/core/Container.h"
#include "engine/scene/Assets.h"
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/contracts/IRewardManager.h"

namespace game::contracts {
class IEnvelopeBundleOpener;
}  // namespace game::contracts

namespace game::parameters {
struct TokenConversionValues;
}  // namespace game::parameters

namespace game::bases {

class RewardManagerBase : public Object, public virtual runtime::IInitializable, public contracts::IRewardManager {
public:
    using Source = records::InventoryItemBundleSourceType;
    using Item = records::InventoryItemStacked;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override {}

    void Reset() override { m_isInit = false; }

    // --- bundles. Null when there is none; which of several comes first is nobody's business.
    Bundle GetExistingRewardBundle(Source type) override;
    virtual Bundle GetExistingRewardBundle(Source type, const std::string& id);
    Bundle GetExistingRewardBundle(const std::string& bundleId) override;
    std::vector<Bundle> GetExistingRewardBundles(Source type) override;

    bool InventoryHasBundle(Source type) { return !GetExistingRewardBundles(type).empty(); }

    bool InventoryHasBundle(Source type, const std::string& id) {
        return static_cast<bool>(GetExistingRewardBundle(type, id));
    }

    bool IsUnclaimedLevelUpBundleAvailable() { return InventoryHasBundle(Source::LevelUp); }

    bool IsSagaProgressRewardAvailable() { return HasSagaBundleWith("\"chapterId\""); }

    bool IsMilestoneCelebrationRewardAvailable() { return HasSagaBundleWith("\"milestoneLevel\""); }

    Bundle CreateItemBundle(Source source, const std::string& bundleId, const std::string& sourceData,
                            const std::string& message, const Items& items) override;  // Nothing is sent to the server.
    void RemoveExistingRewardBundles(const std::vector<Bundle>& bundles);
    std::optional<contracts::InventoryRewardClaimEvent> ClaimReward(const std::string& bundleId,
                                                                    bool flagEventClaimed) override;

    // --- tokens of passes and events that do not run become something else, as the game parameters say
    void ConvertPassTokens(records::IRewardItem& item);
    std::optional<Item> GetConvertedItem(const Item& item) override;
    Items GetConvertedItems(const Items& items) override;

    // --- for the derived class to replace
    void ApplyCustomReward(const Ref<Sprite>& boxSprite, const std::string& spriteKey, int amount,
                           bool autoClaimReward) override;

    int GetMaxCoinsPerLevel() override { return 0; }

    Items GetCorvaneAccountRewardFromRewardConfig() override { return {}; }

    Items GetFacebookRewardFromRewardConfig() override { return {}; }

    std::optional<Item> GetVideoAdChestReward(int /*seed*/) override { return {}; }

    Ref<records::Reward> CreateRewardFromBundle(const records::InventoryItemBundle&) override { return nullptr; }

    void GrantLevelUpReward(int /*exp*/, int64_t /*timestampInMs*/) override {}

    void GrantSagaRewardsForLevel(int /*level*/, int64_t /*timestampInMs*/) override {}

    int GetNuggetToCoinConversionRate() override { return 1; }

protected:
    Inject<inventory::InventoryBase> m_inventory;
    Inject<LifeManagerBase> m_lifeManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IEventTokenRewardHandler> m_tokenRewardHandler;
    Inject<contracts::IEnvelopeBundleOpener> m_envelopeOpener{Optional};
    bool m_isInit = false;

private:
    bool HasSagaBundleWith(const std::string& key);
    std::string GetTokenToConvertTo(const std::string& itemId);
    std::optional<parameters::TokenConversionValues> FindConversion(const std::string& itemId);
};

}  // namespace game::bases
