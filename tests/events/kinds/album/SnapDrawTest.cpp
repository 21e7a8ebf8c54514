/*
 * Checks that envelope draws are repeatable and obey the rules for rarity, pity and available
 * chapters. Each test adjusts the fixture's rules, envelope or owned snaps, then calls Draw, which
 * builds a new drawer from them. Many tests loop over seeds, so that a rule has to hold for more
 * than one lucky draw.
 */
#include "events/kinds/album/SnapDraw.h"

#include <gtest/gtest.h>

#include "framework/data/GameRandom.h"

namespace game::events::album {
namespace {

using progression::EnvelopeDefinition;

class SnapDrawTest : public testing::Test {
protected:
    SnapDrawTest() {
        rules.PoolCopiesPerRarity = {3, 2, 1};
        for (int i = 0; i < 24; ++i) ids.push_back("snap" + std::to_string(i));
    }

    std::optional<SnapDrawResult> Draw(int64_t seed = 7, int drawableChapters = NimbraAlbumSnapDrawer::ALL_CHAPTERS) {
        NimbraAlbumSnapDrawer drawer(rules, ids, chapters, drawableChapters, /*albumTierIndex=*/0);
        return drawer.DrawSnaps(seed, envelope, owned, pityCounter, {});
    }

    // Ownership is keyed by bare index ("0"), not by the "snap0" form used in ids.
    void Own(int count) {
        for (int i = 0; i < count; ++i) owned[std::to_string(i)] = 1;
    }

    progression::NimbraAlbumRulesData rules;
    // Eight chapters of three make 24 snaps, and index % 3 + 1 gives the rarity.
    progression::ChapterRarities chapters = std::vector(8, std::vector{1, 2, 3});
    std::vector<std::string> ids;
    EnvelopeDefinition envelope{.EnvelopeTier = "Common", .SnapRarityWeights = {1, 1, 1}, .SnapCount = 4};
    progression::OwnedSnaps owned;
    int pityCounter = 0;
};

TEST_F(SnapDrawTest, KnownSeedsGiveTheirKnownNumbers) {
    auto seed = NimbraAlbumSeed::Build("abc", "u1", 0, 0);
    // Pins the exact seed and number sequence; a change to the hashing or the generator would
    // alter what existing seeds draw.
    EXPECT_EQ(static_cast<uint64_t>(seed), 0x848E4190170E4891);
    data::GameRandom random(seed);
    for (int number : {1991386903, 37213639, 124890308}) EXPECT_EQ(random.NextInt(), number);
}

TEST_F(SnapDrawTest, TheSameSeedDrawsTheSameSnapsAndNoneTwice) {
    for (int64_t seed = 1; seed < 200; ++seed) {
        auto drawn = Draw(seed), again = Draw(seed);
        EXPECT_EQ(drawn->SnapIds, again->SnapIds);
        std::set<int> different(drawn->SnapIndices.begin(), drawn->SnapIndices.end());
        EXPECT_EQ(different.size(), 4u);
    }
}

TEST_F(SnapDrawTest, APlayerWithoutSnapsDrawsOnlyFromTheFirstSets) {
    // Two chapters of three snaps leave indices 0 to 5.
    for (int64_t seed = 1; seed < 100; ++seed) EXPECT_LT(std::ranges::max(Draw(seed, 2).value().SnapIndices), 6);
}

TEST_F(SnapDrawTest, AnEnvelopeHoldsItsGuaranteedRarity) {
    // Rarity 3 has about a 0.1% chance per draw here, so only the guarantee can make all 99 seeds
    // pass.
    envelope.SnapRarityWeights = {1, 0.001f, 0.001f};
    envelope.GuaranteedMinRarity = 3;
    for (int64_t seed = 1; seed < 100; ++seed)
        EXPECT_EQ(std::ranges::max(Draw(seed)->DrawnRarities), 3) << "Seed " << seed;
}

TEST_F(SnapDrawTest, PityForcesANewSnapAfterEnvelopesWithout) {
    Own(23);
    rules.PoolCopiesPerRarity = {9, 9, 1};  // The missing snap is of rarity 3, and none is drawn by chance.
    envelope.SnapRarityWeights = {1, 1, 0};
    // The counter picks the entry: 0 and 1 give no chance, 2 gives certainty, and 9 lies past the
    // end but still forces the snap. The forced snap comes last in the result and resets the
    // counter; otherwise it grows by one.
    envelope.PityProbabilities = {0, 0, 1};
    for (int counter : {0, 1, 2, 9}) {
        pityCounter = counter;
        auto drawn = Draw();
        bool isForced = counter >= 2;
        EXPECT_EQ(drawn->SnapIndices.back() == 23, isForced);
        EXPECT_EQ(drawn->UpdatedPityCounter, isForced ? 0 : counter + 1);
    }
}

TEST_F(SnapDrawTest, AFullAlbumStillFillsItsEnvelopes) {
    Own(24);
    // No new snap exists to satisfy this guarantee, so the envelope is filled with duplicates
    // instead of failing.
    envelope.GuaranteedNewSnap = true;
    auto drawn = Draw();
    ASSERT_TRUE(drawn);
    EXPECT_EQ(drawn->SnapIds.size(), 4u);
    EXPECT_EQ(std::ranges::count(drawn->IsNewSnap, true), 0);
}

TEST_F(SnapDrawTest, RulesThatLeaveNoSnapDrawNothing) {
    rules.ChapterWeights = {{std::vector<float>(8, 0.0f)}};
    // An impossible draw gives an empty optional, not a result with no snaps, so callers must test
    // it before reading.
    EXPECT_FALSE(Draw());
    ids.clear();
    EXPECT_FALSE(Draw());
}

}  // namespace
}  // namespace game::events::album
