// The sticker album's schedule. What is missing there would be lost without a word.
#include "Support.h"
#include "engine/scene/Content.h"
#include "shared/progression/AlbumRules.h"

namespace game {
namespace {

struct Album {
    progression::ChapterRarities chapterSnapRarities;
    std::vector<progression::NimbraAlbumTier> tiers;

    void Describe(Fields& f) { f("chapterSnapRarities", chapterSnapRarities)("tiers", tiers); }
};

class AlbumContentTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        ReadJson(Content::ReadJson("events/album/Album.schedule").value()["record"], album);
        ReadJson(Content::ReadJson("config/NimbraAlbumRulesConfig").value()["m_data"], rules);
    }

    Album album;
    progression::NimbraAlbumRulesData rules;
};

// Their claims tell the server that a set or a tier is done.
TEST_F(AlbumContentTest, EverySetAndTierHasAReward) {
    for (auto& tier : album.tiers) {
        EXPECT_FALSE(tier.completionReward.empty()) << tier.tierId;
        EXPECT_EQ(tier.chapterRewards.size(), album.chapterSnapRarities.size()) << tier.tierId;
        for (auto& reward : tier.chapterRewards) EXPECT_FALSE(reward.empty()) << tier.tierId;
    }
}

// They are parts of bundle ids, which the event framework reads too.
TEST_F(AlbumContentTest, TierIdsAreWordsOfTheirOwn) {
    for (auto& tier : album.tiers) {
        EXPECT_NE(tier.tierId, "final");
        EXPECT_EQ(tier.tierId.find_first_of("_0123456789"), std::string::npos) << tier.tierId;
    }
}

TEST_F(AlbumContentTest, TheRulesCanBeUsedAndKnowAllEnvelopes) {
    EXPECT_TRUE(rules.IsUsable());
    auto expectKnown = [&](const progression::AlbumItems& items) {
        for (auto& item : items)
            if (item.ItemType() == "Envelope") EXPECT_TRUE(rules.FindEnvelope(item.itemID)) << item.itemID;
    };
    for (auto& chest : rules.NimbraAlbumChestTierDefinitions) expectKnown(chest.Rewards);
    for (auto& tier : album.tiers) {
        EXPECT_TRUE(rules.FindEnvelope("Envelope" + tier.startingFreeEnvelopeType));
        expectKnown(tier.completionReward);
        for (auto& reward : tier.chapterRewards) expectKnown(reward);
    }
}

}  // namespace
}  // namespace game
