/*
 * Builds small levels from JSON and checks where a sky puts its objects, clouds and skins for a
 * given camera. Open makes the level, gives the camera one waypoint and announces the screen size,
 * and the tests then read positions and child counts from the sky's entity. Tests that open
 * several levels destroy each tree before the next, so that a single level answers the signals.
 */
#include "core/objects/presentation/BackgroundSky.h"

#include "Support.h"
#include "core/objects/presentation/LevelCamera.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"

namespace game::objects {
namespace {

class BackgroundSkyTest : public GameTest {
protected:
    // The text in objects follows a comma in the children list, so it must hold at least one whole
    // JSON object.
    void Open(float depth, const std::string& objects) {
        auto text = R"({"children": [{"name": "Main", "Camera": {}, "LevelCamera": {"cam": "#Main"}}, {"name": "Sky",
            "BackgroundSky": {"m_cloudsParent": "#Clouds", "m_cloudLayerTemplate": "core/skies/Cloud"},
            "children": [{"name": "Clouds"}, )" +
                    objects + "]}]}";
        auto tree = Instantiate(Assets::Template("Level", Json::Parse(text)));
        camera = tree->FindInChildren<LevelCamera>();
        camera->SetWaypoints({{.depth = depth}});
        camera->FinishInitialMove();
        sky = tree->FindInChildren<BackgroundSky>();
        // It is sent last, when the waypoint that sets the level's depth is known and the camera
        // stands at its start.
        Signals::Send<LevelCamera::ScreenSizeChanged>();
    }

    Ref<LevelCamera> camera;
    Ref<BackgroundSky> sky;
};

TEST_F(BackgroundSkyTest, ThingsReachAlongTheLevelOrStandOnItsEnds) {
    struct Case {
        std::string position;
        float depth, y, scale;
    };

    constexpr auto SHARES = R"("AutoSize": true, "TopSizeOffsetType": "Percentage", "TopSizeOffset": 0.1,
                               "BottomSizeOffsetType": "Percentage", "BottomSizeOffset": 0.2)";
    // The view reaches 3 up and down from its centre. For depth -14 the height is 20, so 10% off
    // the top and 20% off the bottom leave 1 to -13: centre -6, scale 14. For depth 14 the level
    // runs from 17 to -3, which leaves 15 to 1.
    for (auto& c : std::vector<Case>{{SHARES, -14, -6, 14},  // It reaches from 3 to -17.
                                     {SHARES, 14, 8, 14},
                                     {R"("BottomSizeOffset": 1)", -6, -8, 1},
                                     {R"("TopSizeOffset": 2)", -6, 1, 1}}) {
        Open(c.depth, R"({"name": "Thing", "BackgroundObject": {"Position": {)" + c.position + "}}}");
        auto thing = sky->Owner()->FindChild("Thing");
        EXPECT_NEAR(thing->Position().y, c.y, 1e-4) << c.position;
        EXPECT_NEAR(thing->LocalScale().y, c.scale, 1e-4) << c.position;
        DestroyNow(sky->Owner()->Parent());
    }
}

TEST_F(BackgroundSkyTest, CloudsAreScatteredAndDriftRoundTheSky) {
    // The lowest and the highest density show the bounds: at least one cloud and at most 50.
    for (auto [density, count] : {std::pair(0.1f, 1u), {4.f, 6u}, {100.f, 50u}}) {
        Open(-6, R"({"name": "Layer", "children": [{"name": "Cloud"}], "BackgroundParallaxLayer":
                    {"m_depth": 0.5, "m_speed": 1, "m_objectDensity": )" +
                     std::to_string(density) + "}}");
        auto layer = sky->Owner()->FindChild("Layer");
        ASSERT_EQ(layer->ChildCount(), count);
        float before = layer->Child(0)->LocalPosition().x;
        RunFrames(25);  // Half a second at half the speed covers a quarter of the way.
        float way = layer->Child(0)->LocalPosition().x - before;
        // A cloud that came round the edge in the meantime shows -4.5, and the width of 6 added to
        // it gives 1.5 again.
        EXPECT_NEAR(way < 0 ? way + 6 : way, 1.5f, 0.1f);
        camera->SetCameraPosition({0, -6});
        RunFrames(1);
        EXPECT_EQ(layer->Position().y, -3);
        DestroyNow(sky->Owner()->Parent());
    }
}

TEST_F(BackgroundSkyTest, ASkinBringsItsOwnClouds) {
    Open(0, R"({"name": "Thing"})");
    auto clouds = [&] { return sky->Owner()->FindChild("Clouds")->ChildCount(); };
    auto skin = New<skins::CoreLevelSkin>();
    // The entry without a sprite makes no cloud, hence one and not two.
    skin->CloudSprites = {{.ImageSprite = Assets::Get<Sprite>("art/backgrounds/cloud_2")}, {}};
    sky->ApplyCoreLevelSkin(skin);
    EXPECT_EQ(clouds(), 1u);
    skin->CloudSprites = {{}};  // None of them can be seen, so the old ones stay.
    sky->ApplyCoreLevelSkin(skin);
    EXPECT_EQ(clouds(), 1u);
}

}  // namespace
}  // namespace game::objects
