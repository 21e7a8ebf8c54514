#include "shared/assets/BadgeSpriteMapping.h"

#include "Support.h"
#include "app/root/Application.h"
#include "shared/bundles/AssetBundleManager.h"

namespace game::assets {
namespace {

using BadgeSpriteMappingTest = GameTest;

TEST_F(BadgeSpriteMappingTest, TheShippedCatalogueIsInOrderAndTheBundleExtendsIt) {
    root::Application game;
    RunFrames(10);
    auto badges = Scenes::Services()->Resolve<BadgeSpriteMapping>();
    badges->Validate();
    EXPECT_EQ(badges->GetPlayerBadge("1000")->id, 1000);
    EXPECT_EQ(badges->GetPlayerBadge(-5)->id, 1);
    EXPECT_FALSE(badges->GetPlayerBadge("owl"));
    EXPECT_EQ(badges->GetTeamBadge(99), badges->TeamBadges.front());
    EXPECT_FALSE(badges->GetFrame(-1));

    int notices = 0;
    badges->OnAvatarBundleReady.Add([&] { ++notices; });
    for (int lookup = 1; lookup <= 4; ++lookup) {
        std::erase_if(badges->PlayerBadges, [](auto& badge) { return badge->id == 1000; });
        EXPECT_EQ(badges->GetPlayerBadge(1234), badges->NotFoundAvatarBadge);
        RunFrames(2);
        EXPECT_EQ(badges->PlayerBadges.back()->id == 1000, lookup <= 3) << "Only three lookups load the bundle again.";
    }
    EXPECT_EQ(notices, 0) << "It was raised at the start.";
}

TEST_F(BadgeSpriteMappingTest, AKnownIdIsReplacedOnlyWhenTheExpansionSaysSo) {
    auto badge = [](int id) { return New<records::BadgeData>(records::BadgeData{.id = id}); };
    auto catalogue = New<BadgeSpriteMapping>();
    auto expansion = New<BadgeExpansionMapping>();
    auto shipped = badge(7);
    catalogue->PlayerBadges = {shipped};
    expansion->PlayerBadges = {badge(7), badge(1001)};
    catalogue->MergeDataFrom(*expansion);
    EXPECT_EQ(catalogue->PlayerBadges, (Badges{shipped, expansion->PlayerBadges[1]}));
    expansion->ReplaceExisting = true;
    catalogue->MergeDataFrom(*expansion);
    EXPECT_EQ(catalogue->PlayerBadges, expansion->PlayerBadges);

    catalogue->Validate();
    ExpectError("PlayerBadge id: 7 changed into id: 0");
    ExpectError("You can't change PlayerBadge");
}

TEST_F(BadgeSpriteMappingTest, ABundleThatNeverGetsReadyDoesNotBlockTheNextAttempt) {
    root::Application game;
    RunFrames(10);
    auto badges = Scenes::Services()->Resolve<BadgeSpriteMapping>();
    auto loaded = Scenes::Services()->Resolve<bundles::AssetBundleManager>()->LoadAssetBundle("avatarbundle");
    auto content = std::exchange(loaded->AssetBundleRef, nullptr);
    badges->PlayerBadges.pop_back();
    EXPECT_EQ(badges->GetPlayerBadge(1000), badges->NotFoundAvatarBadge);
    RunFrames(2500);

    loaded->AssetBundleRef = content;
    RunFrames(30);
    EXPECT_EQ(badges->GetPlayerBadge(1000), badges->NotFoundAvatarBadge) << "The first attempt has given up.";
    RunFrames(2);
    EXPECT_EQ(badges->GetPlayerBadge(1000)->id, 1000);
}

}  // namespace
}  // namespace game::assets
