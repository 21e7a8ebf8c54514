#include "shared/progression/AlbumRules.h"

#include <gtest/gtest.h>

namespace game::progression {
namespace {

TEST(AlbumRulesTest, RoundsBeyondTheTiersRepeatTheLastOneUnderNamesOfTheirOwn) {
    std::vector<NimbraAlbumTier> tiers{
        {.tierId = "A", .badgeId = "a"}, {.tierId = "B"}, {.tierId = "C", .badgeId = "c"}};

    struct {
        int tier;
        const char *id, *content, *emblem;
    } cases[] = {{0, "A", "A", "a"}, {1, "B", "B", ""}, {2, "C", "C", ""}, {3, "loop3C", "C", ""}, {-1, "", "A", ""}};

    for (auto& each : cases) {
        EXPECT_EQ(NimbraAlbumBundleIds::ResolveTierId(tiers, each.tier), each.id);
        EXPECT_EQ(NimbraAlbumTierRules::RewardTier(tiers, each.tier)->tierId, each.content);
        EXPECT_EQ(NimbraAlbumTierRules::EmblemIdFor(tiers, each.tier), each.emblem);
    }
    EXPECT_EQ(NimbraAlbumTierRules::RewardTier({}, 0), nullptr);
}

TEST(AlbumRulesTest, AnEnvelopeIsFoundByItsTierInAnyCase) {
    NimbraAlbumRulesData rules;
    for (auto tier : {"unknown", "rare", "Rare"}) rules.EnvelopeDefinitions.push_back({.EnvelopeTier = tier});
    EXPECT_EQ(rules.FindEnvelope("EnvelopeCommon"), rules.FindEnvelope(0));
    EXPECT_EQ(rules.FindEnvelope("EnvelopeRare"), rules.FindEnvelope(1));
    EXPECT_EQ(rules.FindEnvelope(3), nullptr);
    EXPECT_EQ(rules.FindEnvelope(-1), nullptr);
}

TEST(AlbumRulesTest, RulesOutsideTheirLimitsAreNotUsable) {
    auto isUsable = [](EnvelopeDefinition envelope) {
        NimbraAlbumRulesData rules;
        rules.EnvelopeDefinitions = {envelope};
        return rules.IsUsable();
    };
    EXPECT_TRUE(isUsable({.SnapCount = 12}));
    EXPECT_FALSE(isUsable({.SnapCount = 13}));
    EXPECT_FALSE(isUsable({.SnapCount = 0}));
    EXPECT_FALSE(isUsable({.GuaranteedMinRarity = 7, .SnapCount = 3}));
    EXPECT_FALSE(isUsable({.SnapRarityWeights = std::vector(7, 1.0f), .SnapCount = 3}));
}

TEST(AlbumRulesTest, SnapKeysAreWholeNumbers) {
    int snap = 0;
    for (auto key : {"12", " 12 ", "+12"}) EXPECT_TRUE(NimbraAlbumSnapKey::TryParse(key, snap) && snap == 12) << key;
    for (auto key : {"", " ", "12a", "snap 12", "1 2"}) EXPECT_FALSE(NimbraAlbumSnapKey::TryParse(key, snap)) << key;
}

}  // namespace
}  // namespace game::progression
