#include "Support.h"
#include "journeys/Journey.h"
#include "shared/bases/RewardManagerBase.h"
#include "shared/contracts/IEventTokens.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events {
class SeasonPassEvent;
}

namespace game::bases {
namespace {

using namespace contracts;
using Source = records::InventoryItemBundleSourceType;
using Item = records::InventoryItemStacked;

struct SeasonPassRuns : Object, IEventTokenRewardHandler {
    bool runs = false;

    void SendLevelCompleteTokenRewardsAnalytics() override {}

    int GetLevelTokensForDifficulty(const Ref<events::Event>&, int, bool) override { return 0; }

    void AddTokenRewardsTo(TypeKey, int, const std::string&) override {}

    bool HasActiveEventOf(TypeKey event) override { return runs && event == &KeyName<events::SeasonPassEvent>; }
};

class RewardManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        services = Scenes::Services();
        Installer::Run("App", *services);
        services->Instance<parameters::GameParametersBase>(parameters);
        services->Instance<SeasonPassRuns, IEventTokenRewardHandler>(pass);
        rewards = services->Resolve<RewardManagerBase>();
        inventory = services->Resolve<inventory::InventoryBase>();
    }

    std::string Convert(const std::string& token, int count) {
        auto item = rewards->GetConvertedItem({"Progress", token, count});
        return item ? item->itemID + ' ' + std::to_string(item->count) : "nothing";
    }

    Ref<parameters::GameParametersBase> parameters = New<parameters::GameParametersBase>();
    Ref<SeasonPassRuns> pass = New<SeasonPassRuns>();
    Ref<Container> services;
    Ref<RewardManagerBase> rewards;
    Ref<inventory::InventoryBase> inventory;
};

TEST_F(RewardManagerTest, TokensWithoutTheirPassBecomeSomethingElse) {
    EXPECT_EQ(Convert("SeasonPassToken", 40), "SeasonPassToken 40");
    ExpectError("No conversion values found for pass tokens");
    auto data = New<parameters::GameParameterData>();
    data->passTokenConversionsValues = {{"SeasonPassToken", "UnlimitedLives", 15, 120, 1.5f},
                                        {"NimbraPassToken", "SeasonPassToken", 0, 10, 0.1f}};
    parameters->SetData(data);
    EXPECT_EQ(Convert("SeasonPassToken", 40), "UnlimitedLives 60");
    EXPECT_EQ(Convert("SeasonPassToken", 200), "UnlimitedLives 120");
    EXPECT_EQ(Convert("SeasonPassToken", 5), "UnlimitedLives 15");
    EXPECT_EQ(Convert("NimbraPassToken", 40), "NimbraPassToken 40") << "no value for lives";
    EXPECT_EQ(Convert("Hammer", 2), "Hammer 2");
    pass->runs = true;
    EXPECT_EQ(Convert("SeasonPassToken", 40), "SeasonPassToken 40");
    EXPECT_EQ(Convert("NimbraPassToken", 40), "SeasonPassToken 4");
    EXPECT_EQ(rewards->GetConvertedItems({{"Progress", "NimbraPassToken", 9}, {"PowerUp", "Hammer", 1}}).size(), 1u);
}

// A claim is an operation of the queue, so this needs a game that has started.
using RewardClaimTest = Journey;

TEST_F(RewardClaimTest, ClaimedBundlesBecomeThePlayersAndAreAnnounced) {
    Begin({.level = 5, .items = {{"Hammer", 0}}});
    auto rewards = Service<RewardManagerBase>();
    auto inventory = Service<inventory::InventoryBase>();
    std::string claimed;
    Signals::Connect<InventoryRewardClaimEvent>(
        [&](const InventoryRewardClaimEvent& e) { claimed += e.Bundle ? e.Bundle->Id : "none"; });
    auto chapter =
        rewards->CreateItemBundle(Source::SagaProgress, "a", R"({"chapterId":3})", "", {{"PowerUp", "Hammer", 2}});
    EXPECT_TRUE(rewards->IsSagaProgressRewardAvailable());
    EXPECT_FALSE(rewards->IsMilestoneCelebrationRewardAvailable());
    EXPECT_FALSE(rewards->ClaimReward("", false));
    rewards->ClaimReward("a", false);
    rewards->ClaimReward("gone", false);
    EXPECT_EQ(claimed, "anone");
    EXPECT_EQ(inventory->GetItemCount(records::ItemType::PowerUp, "Hammer"), 2);
    EXPECT_FALSE(rewards->InventoryHasBundle(Source::SagaProgress));

    auto gift = rewards->CreateItemBundle(Source::Gift, "b", "", "", {});
    auto nameless = rewards->CreateItemBundle(Source::Gift, "", "", "", {});
    rewards->RemoveExistingRewardBundles({gift, nameless});
    EXPECT_EQ(rewards->GetExistingRewardBundles(Source::Gift), std::vector{nameless});
}

}  // namespace
}  // namespace game::bases
