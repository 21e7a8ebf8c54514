/*
 * Checks how outlines and curves become meshes and colliders. MeshTool fills a polygon or lays a
 * band along a curve, and BezierMesh puts both to use for a piece of ground with a border. The
 * fixture counts the outlines that MeshTool refuses, and every ground test must end without one.
 * Meshes are checked by their indices and corners, colliders by asking the physics at a point.
 */
#include "framework/geometry/MeshTool.h"

#include "Support.h"
#include "engine/physics/Outline.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Assets.h"
#include "framework/geometry/BezierCurve.h"
#include "framework/geometry/BezierMesh.h"

namespace game::geometry {
namespace {

class MeshToolTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        // MeshTool reports an outline that it cannot fill through this signal, and the count makes
        // the report visible to the tests.
        MeshTool::onCreateTerrainSafeCounterReached.Add([this] { ++m_refused; });
    }

    int m_refused = 0;

    static const Mesh& MeshOf(const Ref<Entity>& polygon) { return *polygon->Find<MeshRenderer>()->GetMesh(); }

    // Any collider at the point counts, whichever object it belongs to.
    static bool IsSolid(Vec2 at) {
        Physics::Found found;
        Physics::AtPoint(at, found);
        return !found.empty();
    }
};

TEST_F(MeshToolTest, OutlinesAreFilledWhenTheyRunClockwise) {
    const MeshTool::Points square{{0, 0}, {0, 2}, {2, 2}, {2, 0}}, hollow{{0, 0}, {1, 1}, {0, 3}, {3, 3}, {3, 0}};

    struct {
        MeshTool::Points outline;
        std::size_t triangles;
        int refused;
    } cases[] = {{square, 2, 0},
                 {hollow, 3, 0},
                 {{square.rbegin(), square.rend()}, 0, 1},
                 {{{0, 0}, {2, 2}, {2, 0}, {0, 2}}, 0, 1},  // It has the shape of an eight.
                 {{{0, 0}, {0, 2}, {1, 2}, {1, -1}, {3, -1}, {3, 1}}, 0, 1}};

    for (auto& c : cases) {
        m_refused = 0;
        auto triangles = MeshTool::CreateTrianglesFromPolygonVertices(c.outline);
        EXPECT_EQ(m_refused, c.refused);
        if (c.refused) continue;
        EXPECT_EQ(triangles.size(), c.triangles * 3);
        // The right number of triangles does not show which way they face. A negative area means
        // that each runs clockwise, like the outline.
        for (std::size_t i = 0; i < triangles.size(); i += 3)
            EXPECT_LT(Outline::Area(std::vector{c.outline[triangles[i]], c.outline[triangles[i + 1]],
                                                c.outline[triangles[i + 2]]}),
                      0);
    }
}

TEST_F(MeshToolTest, BandsFollowTheirCurve) {
    // All six points lie at zero, since just the indices and texture coordinates are looked at.
    // The points form three pairs, one for each cross-section, and two neighbouring pairs make two
    // triangles.
    auto strip = MeshTool::CreateMeshStrip(MeshTool::Points(6), Entity::Make("x"), 0.5f);
    EXPECT_EQ(MeshOf(strip).Indices(), (std::vector<uint16_t>{0, 2, 1, 1, 2, 3, 2, 4, 3, 3, 4, 5}));
    // Corner 3 gets 3 x 0.5 along the band, and 1 across it because it is on the second side.
    EXPECT_EQ(MeshOf(strip).Vertices()[3].uv, Vec2(1.5f, 1));

    auto curve = Entity::Make("curve")->Add<BezierCurve>();
    curve->SetBezierPrecision(2);
    curve->Curve().AddNode({0, 0}, {1, 0});
    curve->Curve().AddNode({4, 0}, {1, 0});
    auto ends = [&] {
        auto& v = MeshOf(MeshTool::CreateMeshStripFromBezier(curve, curve->Owner(), 0.5f, 1)).Vertices();
        EXPECT_EQ(v.size(), 10u);
        // These are the first and the last pair of corners. With a width of 1 the sides lie 0.5 to
        // the left and right of the curve.
        return std::vector{v[0].at, v[1].at, v[8].at, v[9].at};
    };
    EXPECT_EQ(ends(), (std::vector<Vec2>{{0, 0.5f}, {0, -0.5f}, {4, 0.5f}, {4, -0.5f}}));
    // Once closed, the band ends on the very corners it began with, so no gap is left.
    curve->SetLoop(true);
    EXPECT_EQ(ends(), (std::vector<Vec2>{{0, 0.5f}, {0, -0.5f}, {0, 0.5f}, {0, -0.5f}}));
}

TEST_F(MeshToolTest, AGroundIsSeenAndSolid) {
    Assets::Template("Soil", Json::Parse(R"({"BezierCurve": {"loop": true}, "BezierMesh": {"filledCollider": true,
        "mainMaterial": "materials/Soil", "secondMaterial": "materials/Grass", "borderWidth": 0.1,
        "colliderLayerName": "Ground"}})"));
    auto ground = Instantiate(Assets::Get<Entity>("Soil"));
    auto mesh = ground->Find<BezierMesh>();
    // The curve needs its nodes before the frame runs. No call here builds the mesh; it is there
    // after that frame.
    ground->Find<BezierCurve>()->Init();
    RunFrames(1);
    auto polygon = ground->FindChild("Polygon");
    EXPECT_NEAR(MeshOf(polygon).Bounds().Size().x, 2.75f, 1e-4);
    EXPECT_EQ(polygon->Find<MeshRenderer>()->SharedMaterial(), mesh->MainMaterialInstance());
    EXPECT_TRUE(polygon->FindChild("Border/Polygon"));
    EXPECT_EQ(ground->FindChild("Colliders")->Layer(), Layers::Find("Ground"));
    EXPECT_TRUE(IsSolid({0, 0}));

    mesh->CreateMesh();  // It replaces the first one.
    // The two children are Polygon and Colliders. The border hangs below Polygon and is not
    // counted.
    EXPECT_EQ(ground->ChildCount(), 2u);
    // The filled collider has to be gone at once, or the middle would still be solid in the check
    // below.
    DestroyNow(ground->FindChild("Colliders"));
    mesh->CreateColliderStrip();  // It is hollow, with a rim of 0.05.
    EXPECT_FALSE(IsSolid({0, 0}));
    EXPECT_TRUE(IsSolid({1, 0.98f}) || IsSolid({0.98f, 0.98f}));
    mesh->DeleteMesh();
    // The children go without a frame in between.
    EXPECT_EQ(ground->ChildCount(), 0u);
    EXPECT_EQ(m_refused, 0);
}

}  // namespace
}  // namespace game::geometry
