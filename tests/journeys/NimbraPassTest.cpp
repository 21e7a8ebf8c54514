// The track of a Nimbra pass: its gifts, its pictures, the golden pass and the challenge.
#include <fmt/format.h>

#include "engine/scene/Scene.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "events/kinds/nimbrapass/NimbraPassTrack.h"
#include "journeys/Journey.h"

namespace game::events::nimbrapass {
namespace {

class NimbraPassTrackJourney : public Journey {
protected:
    // A won level brings at least 10 points. Free gifts are 1, 2, 4 coins and so on, and golden ones a hundred times
    // that.
    void BeginPass(const std::vector<int>& prices) {
        Settings().events = "nimbrapass";
        Settings().mixesSound = false;
        Begin({.level = 30, .atHome = true});
        std::string free, golden;
        for (int coins = 1; int price : prices) {
            std::string comma = coins > 1 ? "," : "";
            free += comma + CoinTier(price, coins);
            golden += comma + CoinTier(price, 100 * coins);
            coins *= 2;
        }
        Command({"schedule", "nimbrapass",
                 fmt::format(R"({{"stories":[{{"orb":"Star","assetBundle":"event-nimbrapass-star"}}],
                     "record":{{"backgroundUnlockTiers":[0,1,{}],"promoteNimbraPassOnTiers":[],
                     "rewards":[{}],"paidRewards":[{}]}}}})",
                             prices.size() - 1, free, golden)});
        Command({"event", "nimbrapass", "100"});
        Restart();
        Tap("JoinPopup/Join");
        Tap("Infogram/Continue");
        Tap("Track/Close");
        GoHome();
    }

    static Ref<NimbraPassDataProvider> Data() { return Scenes::Services()->Resolve<NimbraPassDataProvider>(); }

    static Ref<NimbraPassEvent> Pass() { return Data()->CurrentPass(); }

    void OpenTrack() {
        Tap("Banner/Plate");
        WaitForPopup("Track");
    }

    void SeeNewPicture() {
        WaitForPopup("StoryBeatRevealPopup");
        Tap("StoryBeatRevealPopup/Close");
    }

    // Takes all gifts of the tiers from here up.
    void TakeGifts(int tier = 0) {
        auto track = Scenes::Find<NimbraPassTrack>();
        for (; tier < track->Count(); ++tier) {
            track->ScrollTo(tier);
            Wait(0.5);
            for (auto* gift : {"Free/Claim", "Golden/Claim"})
                while (CanTap(gift)) {
                    Tap(gift);
                    Wait(1);
                }
        }
    }

    void BuyPass() {
        Tap("PurchasePopup/Buy");
        WaitUntil("the golden pass", [] { return Pass()->PassPurchased(); });
    }
};

TEST_F(NimbraPassTrackJourney, AGiftThatWasTakenBeforeAKillIsPaidOnce) {
    BeginPass({4, 6, 8, 100, 120});
    WinAndGoHome();
    int coins = ItemCount("HardCoin");
    OpenTrack();
    SeeNewPicture();
    Wait(3);
    Scenes::Find<NimbraPassTrack>()->ScrollTo(2);
    Tap("Free/Claim");
    Kill();
    Settle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 4);
    OpenTrack();
    Wait(2);
    TakeGifts();
    Tap("Track/Close");
    Settle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 7);
    Restart();
    Settle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 7);
    Audit();
}

TEST_F(NimbraPassTrackJourney, AKillWhileTheGoldenTicketGrowsLeavesAllGoldenGiftsToBeTaken) {
    BeginPass({4, 6, 8, 100, 120});
    WinAndGoHome();
    OpenTrack();
    SeeNewPicture();
    Wait(3);
    Tap("Track/GetPass");
    BuyPass();
    Wait(2);
    int coins = ItemCount("HardCoin");
    Kill();
    Settle();
    OpenTrack();
    WaitUntil("the locks are open", [] { return Data()->Container.VipBundleProcessed(); });
    TakeGifts();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 707);
    EXPECT_FALSE(CanTap("Track/GetPass"));
    Tap("Track/Close");
    Settle();
    EXPECT_EQ(StateOnServer()["inventory"]["bundles"].Size(), 0) << "The store's bundle is claimed too.";
    Audit();
}

TEST_F(NimbraPassTrackJourney, ATapSkipsTheTrackButNotTheStory) {
    BeginPass({4, 6, 8, 100, 120});
    WinAndGoHome();
    OpenTrack();
    Wait(1);
    Tap("Track/Skip");
    WaitForPopup("StoryBeatRevealPopup");
    Kill();  // The picture was not seen to its end.
    GoHome();
    OpenTrack();
    SeeNewPicture();
    WaitUntil("the picture counts as seen", [] { return Data()->Container.LastStoryBeatImageIndex() == 1; });
    Tap("Track/Close");
}

TEST_F(NimbraPassTrackJourney, AfterTheLastTierTheOrbRisesAndTheTicketsCountAgainstOthers) {
    BeginPass({4, 6, 8});
    WinAndGoHome();
    OpenTrack();
    SeeNewPicture();
    SeeNewPicture();
    Tap("OrbRevealPopup/Anywhere");
    Settle();
    EXPECT_EQ(StateOnServer()["profile"]["UnlockedOrbs"].Size(), 1);
    Tap("Banner/Plate");
    Tap("ChallengeInfogram/Continue");
    WaitForPopup("ChallengePopup");
    int place = Pass()->position;
    EXPECT_GT(place, 1);
    Tap("ChallengePopup/Close");
    WinAndGoHome();
    Sync();
    EXPECT_LT(Pass()->position, place);
    SetOnline(false);
    Tap("Banner/Plate");
    WaitForPopup("ChallengePopup");
    Tap("ChallengePopup/Swap");
    WaitForPopup("Track");
}

TEST_F(NimbraPassTrackJourney, GiftsThatWereTakenOfflineArePaidOnce) {
    BeginPass({4, 6, 8, 100, 120});
    OpenTrack();
    Tap("Track/GetPass");
    BuyPass();
    WaitUntil("the locks are open", [] { return Data()->Container.VipBundleProcessed(); });
    Tap("Track/Close");
    SetOnline(false);
    WinAndGoHome();
    int coins = ItemCount("HardCoin");
    OpenTrack();
    SeeNewPicture();
    Wait(3);
    TakeGifts();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 707);
    Tap("Track/Close");
    Restart();
    GoHome();
    SetOnline(true);
    Settle();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 707);
    EXPECT_EQ(Pass()->GetClaimableRewardCount(), 0);
    Audit();
}

TEST_F(NimbraPassTrackJourney, ThePassThatALostLevelOffersIsNotOfferedAgain) {
    BeginPass({4, 6, 8, 100, 120});
    EnterLevel();
    LoseLevel();
    Wait(3);
    WaitForText("Golden Pass");
    Tap("OfferBanner/Buy");
    WaitForPopup("PurchasePopup");
    BuyPass();
    Wait(3);
    WinLevel();
    GoHome();
    OpenTrack();
    SeeNewPicture();
    Wait(1.5);
    WaitUntil("the locks are open", [] { return Data()->Container.VipBundleProcessed(); });
    EXPECT_FALSE(CanTap("Track/GetPass"));
    int coins = ItemCount("HardCoin");
    TakeGifts();
    EXPECT_EQ(ItemCount("HardCoin"), coins + 707);
    Audit();
}

}  // namespace
}  // namespace game::events::nimbrapass
