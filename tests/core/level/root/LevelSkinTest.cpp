/*
 * Checks which skin a level chooses and which background sky it then shows. The fixture builds a
 * small scene with a camera and a level that refer to each other and to three named skins, and
 * adds a season service whose skin a test can set. GetSkinToUse is asked about level data and
 * goals, while SkyWith applies a skin and reads back the name of the sky.
 */
#include "Support.h"
#include "core/level/format/LevelData.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/skins/CoreLevelSkin.h"
#include "shared/skins/SeasonalCoreSkinManagerBase.h"

namespace game::level {
namespace {

using skins::CoreLevelSkin;

class TestSky : public skins::BackgroundSkyBehaviour {
public:
    void ApplyCoreLevelSkin(const Ref<CoreLevelSkin>&) override {}
};

COMPONENT(TestSky);

struct Season : skins::SeasonalCoreSkinManagerBase {
    // Null, the initial value, means that no season is running.
    Ref<CoreLevelSkin> skin;

    Ref<CoreLevelSkin> ActiveCoreLevelSkin() override { return skin; }

    bool IsInit() const override { return true; }

    void Init() override {}

    void BeforeReset() override {}

    void Reset() override {}
};

class LevelSkinTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        // The skins have to be stored before the scene is made, because its JSON refers to them by
        // name.
        for (auto* name : {"Default", "Water", "Bonus"}) Assets::Put(name, New<CoreLevelSkin>());
        Scenes::Services()->Instance<skins::SeasonalCoreSkinManagerBase>(m_season);
        auto scene = Assets::Template("Scene", Json::Parse(R"({ "children": [
            { "name": "Camera", "Camera": {}, "LevelCamera": { "cam": "#Camera" } },
            { "name": "Level", "LevelGoals": {}, "TevikLevel": { "levelCamera": "#Camera", "levelGoals": "#Level",
              "DefaultSkin": "Default", "WaterLevelSkin": "Water", "BonusLevelSkin": "Bonus" } } ] })"));
        m_level = Instantiate(scene)->FindInChildren<TevikLevel>();
    }

    static Ref<CoreLevelSkin> Skin(const char* name) { return Assets::Get<CoreLevelSkin>(name); }

    static void AddSky(const Ref<CoreLevelSkin>& skin, const std::string& name, float height) {
        // The sky takes the given name, by which SkyWith later recognises it.
        auto sky = Assets::Template(name, Json::Parse(R"({ "name": ")" + name + R"(", "TestSky": {} })"));
        skin->LevelBackgrounds.push_back({height, sky->Find<TestSky>()});
    }

    std::string SkyWith(const Ref<CoreLevelSkin>& skin) {
        m_level->ApplyCoreSkin(skin);
        auto sky = m_level->BackgroundSky();
        return sky ? sky->Owner()->Name() : "";
    }

    Ref<Season> m_season = New<Season>();
    Ref<TevikLevel> m_level;
};

TEST_F(LevelSkinTest, RewardsComeBeforeWaterAndWaterBeforeTheSeason) {
    auto level = New<LevelData>();
    // The sources are added one by one and none is taken away, so each later answer shows that the
    // new source beats those before it.
    EXPECT_FALSE(m_level->GetSkinToUse(level));
    m_season->skin = New<CoreLevelSkin>();
    EXPECT_EQ(m_level->GetSkinToUse(level), m_season->skin);
    level->WaterControllerDatas.emplace_back();
    EXPECT_EQ(m_level->GetSkinToUse(level), Skin("Water"));
    EXPECT_TRUE(m_level->IsWaterLevel());
    int told = 0;
    Signals::Connect("BonusLevelSkinApplied", [&] { ++told; });
    m_level->LevelGoals()->Data()->Goals.push_back({.Type = records::GoalType::Reward});
    EXPECT_EQ(m_level->GetSkinToUse(level), Skin("Bonus"));
    // Choosing the bonus skin also sends a signal; the choices before it sent none.
    EXPECT_EQ(told, 1);
}

TEST_F(LevelSkinTest, TheSkyFollowsTheDepthOfTheLevel) {
    auto own = New<CoreLevelSkin>();
    AddSky(own, "Own", 0);
    // The skin has a sky here, but the default skin has none yet, and that alone keeps the level
    // without one.
    EXPECT_EQ(SkyWith(own), "") << "without a usual sky there is none";
    for (float height : {0.0f, 10.0f, 20.0f}) AddSky(Skin("Default"), std::to_string(static_cast<int>(height)), height);

    struct Case {
        float depth;
        const char* sky;
    };

    // The applied skin is empty, so the skies of the default skin are used. Only the distance from
    // 0 counts: 15 up and 15 down both give "10". A sky begins beyond its height, so -10 still
    // shows "0".
    for (auto& c : {Case{0, "0"}, {-10, "0"}, {-15, "10"}, {-25, "20"}, {15, "10"}}) {
        m_level->LevelCamera()->SetWaypoints({{c.depth, 0}});
        EXPECT_EQ(SkyWith(New<CoreLevelSkin>()), c.sky) << c.depth;
    }
    EXPECT_EQ(SkyWith(own), "Own");
}

}  // namespace
}  // namespace game::level
