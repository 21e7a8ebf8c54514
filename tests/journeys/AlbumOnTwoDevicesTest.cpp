#include "journeys/AlbumJourney.h"
#include "journeys/TwoDevices.h"

namespace game {
namespace {

class AlbumOnTwoDevices : public OnTwoDevices<AlbumJourney> {
protected:
    void Give(const std::string& kind, int packs) {
        Command({"set", PlayerTag(), "Envelope", kind, std::to_string(packs)});
    }

    progression::OwnedSnaps Owned() { return State().OwnedSnapCounts; }

    progression::OwnedSnaps OwnedOnServer() {
        progression::OwnedSnaps owned;
        ReadJson(AlbumOnServer()["ownedSnapCounts"], owned);
        return owned;
    }
};

TEST_F(AlbumOnTwoDevices, DifferentPacksThatWereOpenedOfflineAreAllKept) {
    BeginWithAlbum();
    Sync();
    TakeUp("tablet");
    TakeUp("phone");
    auto before = Owned();
    Give("EnvelopeCommon", 1);
    Sync();
    SetOnline(false);
    TearPack();
    auto onPhone = Owned();
    EXPECT_NE(onPhone, before);

    TakeUp("tablet");
    EXPECT_EQ(Owned(), before);
    SetOnline(true);
    Give("EnvelopeCommon", 0);
    Give("EnvelopeEpic", 1);
    Sync();
    TearPack();
    Sync();
    auto all = Owned();
    EXPECT_EQ(OwnedOnServer(), all);
    for (auto& [snap, copies] : onPhone) all[snap] += copies - (before.contains(snap) ? before[snap] : 0);

    Give("EnvelopeCommon", 1);  // It is the one that the phone has opened.
    SetOnline(false);
    TakeUp("phone");
    EXPECT_EQ(Owned(), onPhone);
    SetOnline(true);
    Sync();
    EXPECT_EQ(OwnedOnServer(), all);
    EXPECT_EQ(Owned(), all);
    TakeUp("tablet");
    Sync();
    EXPECT_EQ(Owned(), all);
}

// The pack lies on both devices, until one of them has told the server that it was opened.
TEST_F(AlbumOnTwoDevices, TheSamePackHoldsTheSameCardsAndCountsOnce) {
    BeginWithAlbum();
    GivePacks(1);
    Sync();
    SetOnline(false);
    WaitForPopup("EnvelopeRevealPopup");
    TakeUp("tablet");
    TearPack();
    auto all = Owned();
    TakeUp("phone");
    EXPECT_EQ(Owned(), all);
    SetOnline(true);
    Sync();
    EXPECT_EQ(Owned(), all);
    EXPECT_EQ(OwnedOnServer(), all);
}

// The tablet still knows nothing of the album, and has the same free pack to show.
TEST_F(AlbumOnTwoDevices, ATabletThatWasOfflineShowsNoSecondStart) {
    StartAlbum();
    SetOnline(false);
    TakeUp("tablet");
    TakeUp("phone");
    SetOnline(true);
    Wait(2);
    if (IsOpen("JoinPopup")) Tap("JoinPopup/Open");
    TearPack();
    Sync();
    FollowFinger();
    Sync();
    auto all = Owned();
    SetOnline(false);
    TakeUp("tablet");
    Wait(2);
    if (IsOpen("JoinPopup")) Tap("JoinPopup/Open");
    TearPack();
    EXPECT_EQ(Owned(), all);
    SetOnline(true);
    Sync();
    EXPECT_EQ(Owned(), all);
    EXPECT_EQ(OwnedOnServer(), all);
    TakeUp("phone");
    Sync();
    Wait(5);
    EXPECT_FALSE(IsOpen("JoinPopup"));
    EXPECT_FALSE(IsOpen("EnvelopeRevealPopup"));
    EXPECT_EQ(Owned(), all);
}

// One device fills a set and is paid, while the other one shows the same feast offline.
TEST_F(AlbumOnTwoDevices, AFullSetIsPaidOnce) {
    BeginWithAlbum();
    Sync();
    OpenUnseenUntil([this] { return State().CompletedChapterIndices.size() == 1; });
    WaitForPopup("SetCompleted");
    SetOnline(false);
    TakeUp("tablet");
    TakeUp("phone");
    SetOnline(true);
    ClaimSet();
    Sync();
    int coins = ItemCount("HardCoin");
    SetOnline(false);
    TakeUp("tablet");
    ClaimSet();
    EXPECT_EQ(ItemCount("HardCoin"), coins);
    SetOnline(true);
    Sync();
    EXPECT_EQ(ItemCount("HardCoin"), coins);
    EXPECT_EQ(State().ClaimedChapterIndices.size(), 1u);
    TakeUp("phone");
    Sync();
    Wait(5);
    EXPECT_FALSE(IsOpen("SetCompleted"));
    EXPECT_EQ(ItemCount("HardCoin"), coins);
}

// Each device fills a part of the album, and the end is the same on both.
TEST_F(AlbumOnTwoDevices, StarsAndChestsAgreeInTheEnd) {
    BeginWithAlbum();
    OpenUnseenUntil([this] { return State().StarBalance >= 40; });
    ClaimFullSets();
    Sync();
    TakeUp("tablet");
    TakeUp("phone");
    int stars = State().StarBalance, coins = ItemCount("HardCoin");
    for (auto device : {"phone", "tablet"}) {  // Offline, both of them spend the same stars.
        SetOnline(false);
        TakeUp(device);
        Wait(1);
        Tap("AlbumTab");
        Wait(0.5);
        Tap("Header/Chests");
        Tap("Row1/Buy");
        WaitForPopup("ChestReceivedPopup");
        TearPack();
        PressBack();
        Wait(1);
        EXPECT_EQ(ItemCount("HardCoin"), coins + 20);
    }
    for (auto device : {"phone", "tablet", "phone"}) {
        SetOnline(false);
        TakeUp(device);
        SetOnline(true);
        Sync();
        Wait(2);
        EXPECT_LT(State().StarBalance, stars);
        EXPECT_EQ(ItemCount("HardCoin"), coins + 20);
        EXPECT_EQ(State().StarBalance, AlbumOnServer()["stars"].AsInt());
        EXPECT_EQ(Owned(), OwnedOnServer());
    }
}

}  // namespace
}  // namespace game
