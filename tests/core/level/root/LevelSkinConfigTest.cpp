/*
 * Reads a skin configuration from JSON and checks which skin wins for a name, a level number and
 * the water flag. AssetResolver turns the names in the JSON into the skins that were put under
 * them, so these must exist before Describe runs.
 */
#include "core/level/root/LevelSkinConfig.h"

#include "Support.h"
#include "engine/scene/Assets.h"
#include "shared/skins/CoreLevelSkin.h"

namespace game::level {
namespace {

using skins::CoreLevelSkin;

struct AssetResolver : Resolver {
    AnyRef Resolve(Fields&, const Json& reference, const RefType& type) override {
        return Assets::Find(std::string(reference.AsText()), type);
    }
};

struct LevelSkinConfigTest : GameTest {};

TEST_F(LevelSkinConfigTest, ANamedSkinComesBeforeWaterAndWaterBeforeTheCycleAndTheDefault) {
    for (auto name : {"Default", "Named", "First", "Second", "Water"}) Assets::Put(name, New<CoreLevelSkin>());
    auto json = Json::Parse(R"({ "m_defaultSkin": "Default", "m_automationSkinCycle": [ "First", "Second" ],
        "m_skins": [ { "Name": "Fixed", "Skin": "Named" }, { "Name": "Cycling" } ] })");
    AssetResolver assets;
    Fields fields(json, &assets);
    auto config = New<LevelSkinConfig>();
    config->Describe(fields);
    // "Fixed" has a skin of its own, which beats water. "Cycling" is listed without one, so water
    // comes first and otherwise the level number picks from the cycle: 100 gives the second, 250
    // the first. A name that is not listed skips the cycle and gets the default.
    const std::tuple<const char*, int, bool, const char*> cases[]{
        {"Fixed", 1, true, "Named"},      {"Cycling", 1, true, "Water"},    {"Cycling", 100, false, "Second"},
        {"Cycling", 250, false, "First"}, {"Unknown", 1, false, "Default"}, {"Unknown", 1, true, "Water"}};
    for (auto [name, level, isWater, expected] : cases)
        EXPECT_EQ(config->GetSkin(name, level, isWater, Assets::Get<CoreLevelSkin>("Water"))->Path(), expected)
            << name << " " << level;
}

}  // namespace
}  // namespace game::level
