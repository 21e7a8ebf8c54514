#include "events/kinds/nimbrapass/NimbraPassEvent.h"

#include "engine/scene/Scene.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassRewardClaimer.h"
#include "journeys/Journey.h"

namespace game::events::nimbrapass {
namespace {

// Five tiers, at 4, 6, 8, 30 and 40 points. A won level brings 10. The story has a picture at the first, the second
// and the last one.
constexpr const char* SCHEDULE = R"({"record":{"backgroundUnlockTiers":[0,1,4],"rewards":[
    {"price":4,"items":[{"type":"Currency","id":"HardCoin","amount":1}]},
    {"price":6,"items":[{"type":"Currency","id":"HardCoin","amount":2}]},
    {"price":8,"items":[{"type":"Currency","id":"HardCoin","amount":4}]},
    {"price":30,"items":[{"type":"Currency","id":"HardCoin","amount":8}]},
    {"price":40,"items":[{"type":"Currency","id":"HardCoin","amount":16}]}]}})";

class NimbraPassJourney : public Journey {
protected:
    using Tiers = std::vector<int>;

    void BeginPass() {
        Settings().events = "nimbrapass";
        Settings().mixesSound = false;
        Begin({.level = 30, .atHome = true});
        Command({"schedule", "nimbrapass", SCHEDULE});
        Command({"event", "nimbrapass", "100"});
        Restart();
        GoHome();
    }

    template <class T> static Ref<T> Service() { return Scenes::Services()->Resolve<T>(); }

    static Ref<NimbraPassEventManager> Manager() { return Service<NimbraPassEventManager>(); }

    static Ref<NimbraPassEvent> Pass() { return Service<NimbraPassDataProvider>()->CurrentPass(); }
};

TEST_F(NimbraPassJourney, AGiftIsPaidOnceAlsoWithoutAConnection) {
    BeginPass();
    ASSERT_TRUE(Pass());
    WinAndGoHome();
    EXPECT_EQ(Pass()->GetClaimableRewardCount(), 3);
    SetOnline(false);
    int coins = ItemCount("HardCoin");
    auto claimer = Service<NimbraPassRewardClaimer>();
    EXPECT_TRUE(claimer->ClaimFreeReward(Pass(), 1));
    EXPECT_FALSE(claimer->ClaimFreeReward(Pass(), 1));
    EXPECT_FALSE(claimer->ClaimVipReward(Pass(), 1)) << "The pass is not bought.";
    EXPECT_EQ(ItemCount("HardCoin"), coins + 2);
    Restart();
    GoHome();
    EXPECT_FALSE(Service<NimbraPassRewardClaimer>()->ClaimFreeReward(Pass(), 1));
    SetOnline(true);
    Sync();
    EXPECT_TRUE(Manager()->CreateTierData(*Pass(), 1)->FreeRewardClaimed);
    EXPECT_EQ(Pass()->GetClaimableRewardCount(), 2);
    EXPECT_EQ(ItemCount("HardCoin"), coins + 2);
}

TEST_F(NimbraPassJourney, APictureOfTheStoryIsNewUntilItWasViewed) {
    BeginPass();
    EXPECT_EQ(Pass()->GetUnlockedNarrativeTiers(), Tiers{0}) << "The story begins with the pass.";
    WinAndGoHome();
    EXPECT_EQ(Manager()->GetUnviewedStoryBeatTiers(*Pass()), Tiers{1});
    Manager()->MarkStoryBeatsViewed(*Pass(), {0, 1, 2});
    EXPECT_EQ(Manager()->GetRevealedStoryBeatCount(*Pass()), 2);
    EXPECT_TRUE(Manager()->HasAnyUnviewedStoryBeats(*Pass())) << "The last picture is not reached yet.";

    // An earlier form of the list held the numbers of the pictures.
    Manager()
        ->ChangeState(Pass()->Id(), [](NimbraPassEventState& state) { state.ViewedStoryBeatTiers = {2}; })
        .Forget();
    Sync();
    EXPECT_EQ(Manager()->GetEventState(*Pass())->ViewedStoryBeatTiers, (Tiers{0, 1}));
}

}  // namespace
}  // namespace game::events::nimbrapass
