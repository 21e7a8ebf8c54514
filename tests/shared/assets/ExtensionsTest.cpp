#include "../Fakes.h"
#include "Support.h"
#include "foundation/records/Items.h"
#include "shared/assets/ContainerExtensions.h"
#include "shared/assets/EventExtensions.h"
#include "shared/assets/SmallUtilities.h"

namespace game::assets {
namespace {

using records::BoosterType;
using ExtensionsTest = GameTest;

TEST_F(ExtensionsTest, AChargedBoosterConfigurationIsCopiedBothWaysAndUnknownBoostersBecomeRusk) {
    auto sent = FromJson<records::ChargedBoosterConfig>(R"({"enabled": true, "collectingMethod": "Matching",
        "launchWhenCharged": true, "maxCharges": 40, "chargesPerBoosterType": [1], "chargesPerPowerUpType": [2],
        "chargesPerMatchSize": [3, 4], "spawnedBoosters": ["Gusk", "Dodo"]})");
    auto local = EventFrameworkExtensions::ToLocalConfig(sent);
    ExpectError("Failed to parse 'Dodo' to type BoosterType. Using default value 'Rusk'");
    EXPECT_EQ(local.collectingMethod, parameters::ChargedBoosterCollectingMethods::Matching);
    EXPECT_EQ(local.spawnedBoosters, (std::vector{BoosterType::Gusk, BoosterType::Rusk}));

    sent.spawnedBoosters.back() = "Rusk";
    EXPECT_EQ(ToJson(EventFrameworkExtensions::ToFrameworkConfig(local)), ToJson(sent));
}

TEST_F(ExtensionsTest, BoosterAndItemNamesAreParsed) {
    EXPECT_EQ(EventFrameworkExtensions::GetBoosterType({"MediumQuillo"}), BoosterType::MediumQuillo);
    EXPECT_EQ(EventFrameworkExtensions::GetBoosterType({"Dodo"}), BoosterType::Rusk);
    ExpectError("Unknown booster type Dodo");
    EXPECT_TRUE(EventFrameworkExtensions::IsAvatar({"avatar", "7"}));
    EXPECT_FALSE(EventFrameworkExtensions::IsAvatar({"PowerUp", "Hammer"}));
}

TEST_F(ExtensionsTest, AnUnreadableStoredDocumentIsLoggedWithItsText) {
    MemoryPrefs prefs;
    auto read = [&] { return UserPrefsExtensions::Deserialize<AssetBundleDownloadPriorityData>(prefs, "Kite", "key"); };
    EXPECT_FALSE(read());
    prefs.SetString("key", R"({"Priority": 3})");
    EXPECT_EQ(read()->Priority, 3);
    prefs.SetString("key", "{broken");
    EXPECT_FALSE(read());
    ExpectError("json: {broken");
}

}  // namespace
}  // namespace game::assets
