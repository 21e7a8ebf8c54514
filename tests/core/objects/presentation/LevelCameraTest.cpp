/*
 * Drives a level camera through its preview, its waypoints and its dynamic following, and compares
 * its height and the signals it sends with what is expected. SetUp connects three signals that
 * write words into one string, so a test sees their order as well as their number. Open supplies
 * the waypoints and must come before the camera is moved, and Drop supplies a bubble for the
 * camera to react to. Frames last 0.02 s, and the view reaches 3 up and down from the camera.
 */
#include "core/objects/presentation/LevelCamera.h"

#include "Support.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Matchable.h"
#include "core/rules/spawn/SpawnableSpawner.h"
#include "engine/physics/Body.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "shared/contracts/signals/LevelSignals.h"

namespace game::objects {
namespace {

class LevelCameraTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto tree = Instantiate(Assets::Template("Level", Json::Parse(R"({
            "SpawnableSpawner": {}, "TevikLevel": { "spawner": "#Level" },
            "children": [ { "name": "Main", "Camera": {}, "LevelCamera": { "cam": "#Main", "m_prelevelScrollDelay": 0.5 } } ]})")));
        spawner = tree->Find<rules::SpawnableSpawner>();
        camera = tree->FindInChildren<LevelCamera>();
        Signals::Connect<LevelCamera::WaypointReached>([this] { told += "waypoint "; });
        Signals::Connect<contracts::LastCameraWaypointReached>([this] { told += "last "; });
        Signals::Connect<contracts::PreLevelScrollCompleted>([this] { told += "preview "; });
    }

    void Open(std::vector<float> depths, bool dynamic = false) {
        auto data = New<records::LevelCameraData>();
        data->Dynamic = dynamic;
        for (float depth : depths) data->AddWaypoint(depth);
        camera->SetData(data);
    }

    // The body is static, so the bubble stays at the height a test gives it and moves only by
    // SetPosition. It is also entered with the spawner, since it was not made by it.
    Ref<Spawnable> Drop(float height) {
        auto bubble = Instantiate(Assets::Get<Entity>("core/bubbles/Bubble"));
        bubble->Find<Body>()->SetType(BodyType::Static);
        bubble->SetPosition({0, height});
        auto spawnable = bubble->Find<Spawnable>();
        spawner->AddToSpawnedObjects(spawnable);
        return spawnable;
    }

    float Height() const { return camera->Camera()->Owner()->Position().y; }

    Ref<rules::SpawnableSpawner> spawner;
    Ref<LevelCamera> camera;
    std::string told;
};

TEST_F(LevelCameraTest, ShowsTheWholeLevelFirst) {
    Open({-6, -12});
    EXPECT_EQ(Height(), -12);
    camera->StartInitialMove();
    // These 25 frames are the half second of m_prelevelScrollDelay, during which the camera must
    // still rest at the deepest waypoint.
    RunFrames(25);
    EXPECT_EQ(Height(), -12);
    RunFrames(40);
    EXPECT_GT(Height(), -11);
    RunFrames(40);
    EXPECT_EQ(Height(), 0);
    EXPECT_EQ(told, "preview ");
    // The preview is over already, so finishing it again must not send its signal a second time.
    camera->FinishInitialMove();
    EXPECT_EQ(told, "preview ");
}

TEST_F(LevelCameraTest, MovesOnWhenSomethingHasLeftTheScreen) {
    Open({-6, -12});
    camera->FinishInitialMove();
    // This drops what finishing the preview has told, so that only the later moves are compared.
    told.clear();
    // With the camera at 0 the lower edge is at -3: a bubble at -2.9 is still seen, one at -3.1 is
    // not. After the move to -6 the edge is at -9, which is why -9.1 sets off the next one.
    auto bubble = Drop(-2.9f);
    RunFrames(20);
    EXPECT_EQ(Height(), 0);
    bubble->Owner()->SetPosition({0, -3.1f});
    RunFrames(100);
    EXPECT_EQ(Height(), -6);
    EXPECT_EQ(told, "waypoint ");
    EXPECT_EQ(camera->CurrentSpawnScreen(), 2);
    bubble->Owner()->SetPosition({0, -9.1f});
    RunFrames(100);
    EXPECT_EQ(Height(), -12);
    EXPECT_EQ(told, "waypoint waypoint last ");
}

TEST_F(LevelCameraTest, FollowsWhatSinksAndRestsMeanwhile) {
    Open({-12}, true);
    camera->FinishInitialMove();
    told.clear();
    auto bubble = Drop(-2.6f);  // The camera does not follow so small a distance.
    RunFrames(60);
    EXPECT_EQ(Height(), 0);
    EXPECT_EQ(told, "");
    // The camera keeps the bubble 2.4 below its centre: -5.4 + 2.4 = -3. For -2.6 that would be a
    // way of just 0.2, which it ignores.
    bubble->Owner()->SetPosition({0, -5.4f});
    RunFrames(200);
    EXPECT_NEAR(Height(), -3, 1e-4);
    EXPECT_EQ(told, "waypoint ");
    // Following would lead to -17.6, but the last waypoint at -12 is the limit.
    bubble->Owner()->SetPosition({0, -20});
    RunFrames(500);
    EXPECT_EQ(Height(), -12);
    EXPECT_EQ(told, "waypoint waypoint last ");
}

TEST_F(LevelCameraTest, KnowsWhatLiesOnItsScreens) {
    EXPECT_EQ(camera->GetScreenBounds(2).Center().y, 0);  // There are no waypoints yet.
    Open({-6, -12});
    // Screens are counted from 1, and the first is the start at 0, before the waypoints. Numbers
    // outside the range get the nearest screen, so 0 gives the first and 5 the third.
    for (auto [screen, height] : {std::pair(0, 0.f), {1, 0}, {2, -6}, {3, -12}, {5, -12}})
        EXPECT_EQ(camera->GetScreenBounds(screen).Center().y, height) << screen;
    camera->FinishInitialMove();
    camera->MoveToNextWaypoint();

    struct Case {
        float height;
        CameraRangeLimit limit;
        bool within;
    };

    // The view around -6 reaches from -3 to -9, and the margin of 0.5 widens it to -2.5 and -9.5.
    // A limit of Bottom or Top tests that edge alone, so -9.6 passes for Top and -2.4 for Bottom.
    for (auto& c : std::vector<Case>{{-9.4f, CameraRangeLimit::Bottom, true},
                                     {-9.4f, CameraRangeLimit::Both, true},
                                     {-9.6f, CameraRangeLimit::Bottom, false},
                                     {-9.6f, CameraRangeLimit::Top, true},
                                     {-2.4f, CameraRangeLimit::Bottom, true},
                                     {-2.4f, CameraRangeLimit::Both, false}})
        EXPECT_EQ(camera->IsPositionWithinCameraRange({0, c.height}, 0.5f, c.limit), c.within) << c.height;
}

TEST_F(LevelCameraTest, ANarrowScreenShowsMoreHeight) {
    // Half the width must stay at least 3 * 0.5625 = 1.6875. At an aspect of 0.5 this takes a half
    // height of 1.6875 / 0.5 = 3.375, while wider screens keep 3.
    for (auto [width, half] : {std::pair(500.f, 3.375f), {562.5f, 3}, {750, 3}}) {
        Screen::SetSize({width, 1000});
        EXPECT_NEAR(camera->Camera()->HalfHeight(), half, 1e-4) << width;
    }
}

}  // namespace
}  // namespace game::objects
