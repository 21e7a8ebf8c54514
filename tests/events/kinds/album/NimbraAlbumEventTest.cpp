/*
 * Checks how server data is merged into the local event state, and which interrupted step is
 * resumed first. The fixture holds a server-side album and a local state; each test fills both,
 * calls Sync and inspects the state. The flag passed to Sync decides the outcome: while true,
 * local progress ahead of the server survives, and once false the server's values replace it.
 */
#include "events/kinds/album/NimbraAlbumEvent.h"

#include <gtest/gtest.h>

namespace game::events::album {
namespace {

using progression::OwnedSnaps;

class AlbumLedgerTest : public testing::Test {
protected:
    AlbumLedgerTest() {
        // Three snaps in two chapters: snaps 0 and 1 fill chapter 0, snap 2 fills chapter 1.
        album.chapterSnapRarities = {{1, 1}, {2}};
        album.ownedSnapCounts = OwnedSnaps{};
    }

    bool Sync(bool isUnconfirmed) { return NimbraAlbumServerStateSync::Apply(album, state, isUnconfirmed); }

    NimbraAlbumEvent album;
    NimbraAlbumEventState state;
};

TEST_F(AlbumLedgerTest, WinsOverTheGameExceptForWhatTheServerHasNotSeen) {
    for (bool isUnconfirmed : {true, false}) {
        state = {};
        state.OwnedSnapCounts = {{"0", 3}, {"1", 1}};
        state.NewSnapIds = {"0", "1"};
        state.StarBalance = 55;
        album.ownedSnapCounts = OwnedSnaps{{"0", 2}, {"2", 1}};
        album.stars = 40;
        EXPECT_TRUE(Sync(isUnconfirmed));
        // Unconfirmed, each snap keeps the higher count, so "0" stays at max(3, 2) = 3 and "2" is
        // added. Confirmed, "1" disappears, which reopens chapter 0 and removes one new-snap mark.
        OwnedSnaps expected = isUnconfirmed ? OwnedSnaps{{"0", 3}, {"1", 1}, {"2", 1}} : OwnedSnaps{{"0", 2}, {"2", 1}};
        EXPECT_EQ(state.OwnedSnapCounts, expected);
        EXPECT_EQ(state.StarBalance, isUnconfirmed ? 55 : 40);
        EXPECT_EQ(state.CompletedChapterIndices, isUnconfirmed ? std::vector({0, 1}) : std::vector({1}));
        EXPECT_EQ(state.NewSnapIds.size(), isUnconfirmed ? 2u : 1u);
        EXPECT_FALSE(Sync(isUnconfirmed)) << "The second time, nothing changes.";
    }
}

TEST_F(AlbumLedgerTest, KeepsATierThatTheServerHasNotHeardOf) {
    state.AlbumTierIndex = 2;
    state.RegularBadgeUnlocked = state.GrandBadgeUnlocked = true;
    state.OwnedSnapCounts = {{"0", 1}};
    album.currentTier = 1;
    // False means that nothing changed: tier 2 is ahead of the server's 1, so it stays.
    EXPECT_FALSE(Sync(/*isUnconfirmed=*/true));
    EXPECT_TRUE(Sync(/*isUnconfirmed=*/false));
    EXPECT_EQ(state.AlbumTierIndex, 1);
    EXPECT_TRUE(state.RegularBadgeUnlocked);
    EXPECT_FALSE(state.GrandBadgeUnlocked);
    EXPECT_TRUE(state.OwnedSnapCounts.empty());
}

TEST_F(AlbumLedgerTest, EndsAClaimThatAnotherDeviceHasMade) {
    state.PendingClaimSetIndex = 1;
    state.ChapterCrashRecoveryPending = true;
    album.claimedChapters = {1};
    // Even an unconfirmed sync takes over the claim on chapter 1, so recovery has nothing left to
    // resume.
    Sync(/*isUnconfirmed=*/true);
    EXPECT_EQ(state.ClaimedChapterIndices, std::vector({1}));
    EXPECT_EQ(state.PendingCrashRecovery(), NimbraAlbumCrashRecoveryType::None);
}

TEST_F(AlbumLedgerTest, RepeatsNothingAfterAnotherDeviceHasStoredAnOldState) {
    state.StarterRevealPending = true;
    state.ChestPurchaseCounter = 1;
    album.starterIsOpen = true;
    album.openedEnvelopes = 5;
    album.lastChestNumber = 3;
    Sync(/*isUnconfirmed=*/false);
    EXPECT_EQ(state.StartPopupShownTierIndex, 0);
    EXPECT_FALSE(state.StarterRevealPending);
    // Both counters rise to the server's numbers, 0 to 5 and 1 to 3.
    EXPECT_EQ(std::pair(state.EnvelopeOpenCounter, state.ChestPurchaseCounter), std::pair(5, 3));
}

TEST_F(AlbumLedgerTest, ReadsKeysWithALabelAndSkipsWhatIsNoSnap) {
    OwnedSnaps ledger{{"snap 2", 4}, {" 1", 1}, {"3", 1}, {"-1", 1}, {"label", 1}, {"0", 0}};
    // With three snaps the valid indices are 0 to 2, so "3" and "-1" drop out, as does "0" for its
    // zero count. "snap 2" becomes "2".
    EXPECT_EQ(NimbraAlbumServerStateSync::ParseLedger(ledger, 3), (OwnedSnaps{{"1", 1}, {"2", 4}}));
}

TEST(AlbumRecoveryTest, FinishesAnEnvelopeBeforeAChest) {
    NimbraAlbumEventState state;
    state.ChestPurchaseCrashRecoveryPending = true;
    state.EnvelopeCrashRecoveryPending = true;
    EXPECT_EQ(state.PendingCrashRecovery(), NimbraAlbumCrashRecoveryType::Envelope);
    *state.RecoveryFlag(NimbraAlbumCrashRecoveryType::Envelope) = false;
    // Clearing the flag through the returned pointer lets the waiting chest come next.
    EXPECT_EQ(state.PendingCrashRecovery(), NimbraAlbumCrashRecoveryType::Chest);
}

}  // namespace
}  // namespace game::events::album
