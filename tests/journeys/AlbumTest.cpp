#include "events/kinds/album/AlbumContracts.h"
#include "journeys/AlbumJourney.h"

namespace game {
namespace {

TEST_F(AlbumJourney, TheBookShowsWhatThePlayerOwnsAndWhatIsNew) {
    BeginWithAlbum();
    OpenUnseenUntil([this] { return State().OwnedSnapCounts.size() >= 16; });
    auto owned = State().OwnedSnapCounts.size();
    int firstSet = 0;
    for (int i = 0; i < 9; ++i) firstSet += static_cast<int>(State().OwnedSnapCounts.count(std::to_string(i)));
    ASSERT_GT(firstSet, 0);

    Tap("AlbumTab");
    Wait(0.5);
    EXPECT_EQ(TextOf("Total/Bar/Label"), std::to_string(owned) + "/72");
    EXPECT_EQ(TextOf("SetItem/Bar/Label"), std::to_string(firstSet) + "/9");
    EXPECT_EQ(TextOf("SetItem/Dot"), "!");
    Tap("Rows/SetItem");
    WaitForPopup("SetPopup");
    EXPECT_EQ(TextOf("PageA/Number"), "Set 1 of 8");
    EXPECT_TRUE(Shows("New!"));

    Drag(Vec2(300, 900), Vec2(800, 900));  // The page before the first one is the last one.
    Wait(0.5);
    EXPECT_EQ(TextOf("PageB/Number"), "Set 8 of 8");
    Tap("Next");
    Wait(0.5);
    EXPECT_EQ(TextOf("PageA/Number"), "Set 1 of 8");
    EXPECT_FALSE(Shows("New!"));

    Tap("PageA/SnapCard");
    Wait(0.5);
    PressBack();
    Wait(0.5);
    EXPECT_TRUE(IsOpen("SetPopup"));
    PressBack();
    Wait(1);
    EXPECT_EQ(std::ranges::count(State().SetsWithUnseenContent, 0), 0);
    Audit();
}

// The chest holds another pack, and neither of the two may wait for the other.
TEST_F(AlbumJourney, AChestIsPaidOnceWhileTheCardsOfAPackLieOpen) {
    BeginWithAlbum();
    OpenUnseenUntil([this] { return State().StarBalance >= 40; });
    ClaimFullSets();
    GivePacks(1);
    Sync();
    int stars = State().StarBalance, coins = ItemCount("HardCoin");
    WaitForPopup("EnvelopeRevealPopup");
    Wait(1);
    Tap("EnvelopeRevealPopup/Tap");
    Wait(3);
    Tap("EnvelopeRevealPopup/Chests");
    Tap("Row1/Buy");
    TapOver("Row1/Buy");
    WaitForPopup("ChestReceivedPopup");
    EXPECT_EQ(State().StarBalance, stars - 40);
    WaitUntil("the chest was claimed", [this] { return !IsOpen("ChestReceivedPopup"); });
    EXPECT_EQ(ItemCount("HardCoin"), coins + 20);
    Wait(1);
    PressBack();
    Wait(1);
    for (int tap = 0; tap < 3; ++tap) {  // The first one sends the open cards away.
        Tap("EnvelopeRevealPopup/Tap");
        Wait(5);
    }
    EXPECT_FALSE(IsOpen("EnvelopeRevealPopup"));
    Sync();
    EXPECT_EQ(StateOnServer()["nimbraAlbumEvents"][0]["stars"].AsInt(), State().StarBalance);
    Audit();
}

TEST_F(AlbumJourney, ChestsThatOpenWhileTheCardsFlyAwayHoldBackWhateverFollows) {
    BeginWithAlbum();
    GivePacks(1);
    Sync();
    WaitForPopup("EnvelopeRevealPopup");
    Wait(1);
    Tap("EnvelopeRevealPopup/Tap");
    Wait(3);
    Tap("EnvelopeRevealPopup/Tap");
    Tap("EnvelopeRevealPopup/Chests");
    Wait(5);
    EXPECT_TRUE(IsOpen("EnvelopeRevealPopup"));
    PressBack();
    Wait(2);
    EXPECT_FALSE(IsOpen("EnvelopeRevealPopup"));
}

TEST_F(AlbumJourney, AChestThatWasBoughtBeforeAKillIsPaidAtTheNextStart) {
    BeginWithAlbum();
    OpenUnseenUntil([this] { return State().StarBalance >= 40; });
    ClaimFullSets();
    int stars = State().StarBalance, coins = ItemCount("HardCoin");
    Tap("AlbumTab");
    Wait(0.5);
    Tap("Header/Chests");
    Tap("Row1/Buy");
    WaitForPopup("ChestReceivedPopup");
    Sync();
    Kill();
    WaitUntil("the player is back at home", [this] { return CanTap("Play"); });
    auto chests = Service<events::album::INimbraAlbumChestPurchases>();
    for (int time = 0; time < 2; ++time) {
        chests->ResumePendingChestPurchase(Album());
        chests->ClaimUnclaimedChestBundlesAsync().Forget();
        Wait(1);
        EXPECT_EQ(ItemCount("HardCoin"), coins + 20);
    }
    EXPECT_EQ(State().StarBalance, stars - 40);
    Sync();
    EXPECT_EQ(State().StarBalance, stars - 40);
}

}  // namespace
}  // namespace game
