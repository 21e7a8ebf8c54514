// RewardManager turns the bundles of the inventory into rewards that popups show, grants the chests of player levels
// and chapters, and opens and claims those chests.
#pragma once
#include "foundation/records/RewardItem.h"
#include "shared/Forward.h"
#include "shared/bases/RewardManagerBase.h"

namespace game::journey {
class JourneyManager;
}

namespace game::records {
class RewardConfig;
struct DailyRewardWeek;
}  // namespace game::records

namespace game::server {
class ClientOperationManager;
enum class RequestType : int;
}  // namespace game::server

namespace game::rewards {

class RewardManager : public bases::RewardManagerBase, public runtime::IInitializableWithInit {
public:
    using Reward = Ref<records::Reward>;
    using RewardManagerBase::ClaimReward;

    void Init() override;
    void Reset() override;

    // --- rewards as they are shown
    std::vector<Ref<records::RewardItem>> CreateRewardItemList(const Items& items);
    Reward CreateRewardFromBundle(const records::InventoryItemBundle& bundle) override;
    std::string GetChestType(const records::InventoryItemBundle& bundle);  // Only a chapter's chest has one.
    static bool HasVisibleRewards(const Reward& reward);
    // Returns nothing if the item converts to nothing.
    std::optional<records::BundleItem> GetConvertedBundleItem(const records::BundleItem& item);
    // Calls back at once and returns false if a bundle of that source is stored. Otherwise it asks the server first and
    // returns true. The callback gets null if there is none. The bundle's source data must contain the given text.
    bool GetReward(Source source, const std::string& sourceData, Action<Reward> callback,
                   server::RequestType requestType);
    bool GetReward(Source source, Action<Reward> callback, server::RequestType requestType);

    // --- claims
    void ClaimReward(const Reward& reward);
    // These show a chest and claim its bundle when it closes. onFinished is told whether it was claimed.
    void ApplyLevelUpReward(const Reward& reward, int level, Action<bool> onFinished);
    void ApplySagaReward(const Reward& reward, Action<bool> onFinished, const Ref<Entity>& chestSourcePosition);

    // --- grants
    void GrantLevelUpReward(int exp, int64_t timestampInMs) override;  // It raises the player by one level at most.
    void GrantSagaRewardsForLevel(int level, int64_t timestampInMs) override;
    bool IsThereChapterRewardForLevel(int level);

    // --- the configuration
    const Ref<records::RewardConfig>& RewardConfig() const { return m_rewardConfig; }

    std::optional<Item> GetVideoAdChestReward(int seed) override;
    Items GetFacebookRewardFromRewardConfig() override;
    Items GetCorvaneAccountRewardFromRewardConfig() override;
    // Weeks and days count from 0. One that does not exist is logged.
    std::optional<records::DailyRewardWeek> GetDailyRewardsWeek(int week);
    Items GetDailyRewardFromRewardConfig(int week, int day);
    int GetMaxCoinsPerLevel() override;
    int GetNuggetToCoinConversionRate() override;
    int CurrentSagaRewardProgress();  // Returns the position within the current ten levels, from 0.
    Ref<Sprite> CoinSprite() override;

private:
    void OnAppConfigLoaded();
    Reward FindReward(Source source, const std::string& sourceData);
    void ApplySagaOrLevelUpReward(const Reward& reward, int level, Action<bool> onFinished,
                                  const Ref<Entity>& chestSourcePosition);
    void Grant(const std::optional<records::InventoryItemBundle>& bundle);

    Token m_configSubscription;
    Inject<records::RewardConfig> m_rewardConfig;
    Inject<journey::JourneyManager> m_journey;
    Inject<server::ClientOperationManager> m_operationManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::rewards
