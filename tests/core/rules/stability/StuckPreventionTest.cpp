/*
 * Checks how eggs free themselves, where the screen ends, and how help given to stuck objects is
 * counted. The fixture puts the parameters and the camera tracker into a container of its own, and
 * pieces are built with it. A test that needs the screen calls Init on the tracker with the
 * board's level before asking it anything.
 */
#include "core/rules/stability/StuckPrevention.h"

#include "Support.h"
#include "core/rules/Board.h"
#include "core/rules/stability/LevelObjectOnCameraTracker.h"
#include "engine/physics/Body.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::rules {
namespace {

class StuckPreventionTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        auto data = New<parameters::GameParameterData>();
        data->LevelStuckPreventionConfig.SelfNudgerEgg = New<parameters::SelfNudgerSetup>();
        parameters->SetData(data);
        services->Instance<parameters::GameParametersBase>(parameters);
        services->Single<LevelObjectOnCameraTracker>();
        board.emplace(Board::Rows{"."});
    }

    // Gravity is off, so an egg at rest stays there until something pushes it.
    Ref<Entity> Egg(Vec2 at) {
        return Put(R"({"layer": "MatchInteractable", "Body": {"gravityScale": 0}, "SelfNudger": {},
                       "CircleCollider": {"radius": 0.2}})",
                   at);
    }

    Ref<Entity> Put(const char* json, Vec2 at) {
        auto piece = Instantiate(Assets::Template("Piece", Json::Parse(json)), nullptr, services);
        piece->SetPosition(at);
        return piece;
    }

    static bool Moves(const Ref<Entity>& piece) { return piece->Find<Body>()->Velocity().Length() > 0.5f; }

    Ref<parameters::GameParametersBase> parameters = New<parameters::GameParametersBase>();
    Ref<Container> services = New<Container>();
    std::optional<Board> board;
};

TEST_F(StuckPreventionTest, OnlyEggsThatNothingElseTouchesNudgeThemselves) {
    auto tracker = services->Resolve<LevelObjectOnCameraTracker>();
    tracker->Init(board->level);
    // Centres 0.45 apart with radii of 0.2 leave a gap of 0.05, which still counts as touching.
    // Another egg that close does not stop a nudge, but the Touchable piece does. The last egg
    // lies at -5.5, below the screen.
    auto alone = Egg({-1, 0}), besideEgg = Egg({0, 1}), touched = Egg({1, 0}), below = Egg({0, -5.5f});
    Egg({0.45f, 1});
    Put(R"({"layer": "Touchable", "CircleCollider": {"radius": 0.2}})", {1.45f, 0});
    auto useMove = [] { Signals::Send(contracts::MoveCountEvent{.Type = records::MoveEventType::Remove}); };
    RunFrames(5);
    // A used move sets off the nudge, and the speed is read one frame later, before it can fade.
    useMove();
    RunFrames(1);
    EXPECT_TRUE(Moves(alone));
    EXPECT_TRUE(Moves(besideEgg));
    EXPECT_FALSE(Moves(touched));
    EXPECT_FALSE(Moves(below));
}

TEST_F(StuckPreventionTest, TheScreenReachesFiveUnitsFromTheCamera) {
    auto tracker = services->Resolve<LevelObjectOnCameraTracker>();
    tracker->Init(board->level);
    auto piece = Entity::Make("Piece");

    // The edges belong to the screen: 5 and -5 are within it, 5.01 and -5.01 are not.
    struct Case {
        float height;
        bool below, within, above;
    } cases[] = {
        {-5.01f, true, false, false}, {-5, false, true, false}, {5, false, true, false}, {5.01f, false, false, true}};

    for (auto& c : cases) {
        SCOPED_TRACE(c.height);
        piece->SetPosition({0, c.height});
        EXPECT_EQ(tracker->IsSceneObjectBelowScreen(piece), c.below);
        EXPECT_EQ(tracker->IsSceneObjectWithinScreen(piece), c.within);
        EXPECT_EQ(tracker->IsSceneObjectAboveScreen(piece), c.above);
        EXPECT_EQ(tracker->IsSceneObjectOutOfBounds(piece, false), c.below || c.above);
        // With true, leaving through the bottom is allowed and only the top counts.
        EXPECT_EQ(tracker->IsSceneObjectOutOfBounds(piece, true), c.above);
    }
    // The piece still stands at 5.01 from the last case, so only being inactive keeps it from
    // being out of bounds.
    piece->SetActive(false);
    EXPECT_FALSE(tracker->IsSceneObjectOutOfBounds(piece, true));
}

TEST_F(StuckPreventionTest, EachHelpedObjectCountsOnce) {
    auto tracker = Entity::Make("Level")->Add<StuckObjectTracker>();
    parameters::LevelStuckPreventionConfig config;
    tracker->Initialize(&config);
    tracker->RecordPushHelp("egg_0");
    // The same id a second time must leave the push count at 1.
    tracker->RecordPushHelp("egg_0");
    tracker->RecordWallStuck("egg_1");
    auto summary = tracker->GetLevelSummaryAnalytics();
    EXPECT_EQ(summary.At("stuck_physics_force_help_count"), "1");
    EXPECT_EQ(summary.At("stuck_physics_friction_help_count"), "0");
    EXPECT_EQ(summary.At("stuck_physics_wall_stuck_help_count"), "1");
    // Without a config the three counts go, and a single entry is left.
    tracker->Initialize(nullptr);
    EXPECT_EQ(tracker->GetLevelSummaryAnalytics().Size(), 1u);
}

}  // namespace
}  // namespace game::rules
