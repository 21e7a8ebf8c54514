// The sticker album's schedule. What is missing there would be lost without a word.
#include <set>

#include "Support.h"
#include "engine/render/SpriteAtlas.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Content.h"
#include "events/kinds/album/AlbumLook.h"
#include "events/kinds/album/NimbraAlbumDataProvider.h"
#include "framework/ui/localisation/Localizer.h"
#include "shared/bundles/ContentBundle.h"
#include "shared/progression/AlbumRules.h"

namespace game {
namespace {

struct Album {
    std::string assetBundle;
    progression::ChapterRarities chapterSnapRarities;
    std::vector<progression::NimbraAlbumTier> tiers;

    void Describe(Fields& f) {
        f("assetBundle", assetBundle)("chapterSnapRarities", chapterSnapRarities)("tiers", tiers);
    }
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

TEST_F(AlbumContentTest, EverySnapAndEverySetHasAPictureAndANameOfItsOwn) {
    using namespace events::album;
    auto bundle = bundles::ContentBundle::OpenBuiltIn(album.assetBundle);
    auto pictures = bundles::ContentBundle::OpenBuiltIn(album.assetBundle + NimbraAlbumEvent::SnapsBundleSuffix);
    auto snaps = bundle->LoadAsset<NimbraAlbumSnapConfig>("Snaps");
    auto sets = bundle->LoadAsset<NimbraAlbumChaptersConfig>("Chapters");
    ASSERT_TRUE(snaps && sets);
    EXPECT_EQ(std::ssize(snaps->Snaps()), progression::CountSnaps(album.chapterSnapRarities));
    EXPECT_EQ(sets->Chapters().size(), album.chapterSnapRarities.size());
    std::set<std::string> names;
    auto expect = [&](const char* atlas, const std::string& picture, const ui::LocalizationKey& name) {
        EXPECT_TRUE(pictures->LoadAsset<SpriteAtlas>(atlas)->GetSprite(picture)) << picture;
        EXPECT_TRUE(names.insert(ui::Localizer::Localize(name.Value)).second) << picture;
    };
    for (auto& snap : snaps->Snaps()) expect("SnapsAtlas", snap.SnapId, snap.DisplayNameKey);
    for (auto& set : sets->Chapters()) expect("SetsAtlas", set.CoverArtName, set.DisplayNameKey);
}

}  // namespace
}  // namespace game
