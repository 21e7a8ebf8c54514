/*
 * Loads path terrain and curved ground from records built in code, then checks the colliders they
 * make and the records they save. IsGroundAt asks the physics world whether a point is covered, so
 * the tests see the real shape and not just the stored data.
 */
#include "Support.h"
#include "core/mechanics/grounds/BezierGround.h"
#include "core/mechanics/grounds/TerrainPathObject.h"
#include "engine/physics/Physics.h"
#include "framework/geometry/BezierCurve.h"

namespace game::mechanics {
namespace {

using GroundsTest = GameTest;

bool IsGroundAt(Vec2 point) {
    Physics::Found found;
    // The layer mask keeps colliders of other layers from counting as ground.
    Physics::AtPoint(point, found, {Layers::Mask({"Ground"})});
    return !found.empty();
}

TEST_F(GroundsTest, ATerrainStandsWhereItsRecordSaysAndGivesTheRecordBack) {
    auto object = Instantiate(Assets::Get<Entity>("core/grounds/Terrain"));
    auto terrain = object->Find<TerrainPathObject>();
    level::TerrainPathData data{.Path = level::TerrainPathPoints(), .Terrain = level::TerrainPathModes()};
    // The three lists run in parallel, one entry for each corner, and outline a box 2 wide and 1
    // high that contains the tested point.
    for (Vec2 corner : {Vec2(-1, 0), Vec2(1, 0), Vec2(1, -1), Vec2(-1, -1)}) {
        data.Path->PositionList.push_back(corner);
        data.Path->PointControlList.push_back({.type = PathPointType::Sharp});
        data.Path->PointList.push_back({.scale = NAN});
    }
    data.Terrain->ColliderMode = PathColliderMode::Polygon2D;
    terrain->SetData(data);
    EXPECT_TRUE(IsGroundAt({0.5f, -0.5f}));

    level::TerrainPathData saved;
    terrain->SaveTo(saved);
    EXPECT_EQ(saved.Path->PositionList, data.Path->PositionList);
    // The NaN scale given above is replaced by 1 on the way through.
    EXPECT_EQ(saved.Path->PointList[0].scale, 1);
    EXPECT_EQ(saved.Terrain->ColliderMode, PathColliderMode::Polygon2D);

    data.Path->PointList.pop_back();
    terrain->SetData(data);
    EXPECT_FALSE(IsGroundAt({0.5f, -0.5f})) << "lists of different lengths give no path";
}

TEST_F(GroundsTest, ACurvedGroundFollowsTheCurveOfItsRecord) {
    auto object = Instantiate(Assets::Get<Entity>("core/grounds/CurvedGround"));
    level::BezierGroundData data;
    data.BezierPrecision = 40;
    data.Loop = true;
    for (Vec2 at : {Vec2(-1, 1), Vec2(1, 1), Vec2(1, -1), Vec2(-1, -1)}) data.BezierCurve.AddNode(at, {});
    auto ground = object->Find<BezierGround>();
    ground->SetData(data);
    EXPECT_EQ(ground->Data().BezierPrecision, 40);
    level::BezierGroundData saved;
    ground->SaveTo(saved);
    // The saved record has precision 15, although Data() still returns the 40 that was set.
    EXPECT_EQ(saved.BezierPrecision, 15);
    EXPECT_EQ(saved.BezierCurve.Count(), 4);
    // The collider is looked up after two frames here, while the terrain above is tested directly
    // after SetData.
    RunFrames(2);
    EXPECT_TRUE(IsGroundAt({0, 0}));
}

}  // namespace
}  // namespace game::mechanics
