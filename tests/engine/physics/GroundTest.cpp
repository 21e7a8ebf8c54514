/*
 * Tests how a path of points becomes ground: the cutting of outlines into convex parts, the
 * sampling of the line between points, and the colliders and picture that come of it. The first
 * two are checked by geometry alone. The last is checked through physics queries and a recording
 * painter, with a Rebuild after changes and before the questions.
 */
#include "engine/physics/Ground.h"

#include "RecordingPainter.h"
#include "Support.h"
#include "engine/physics/Body.h"
#include "engine/physics/Outline.h"
#include "engine/physics/Physics.h"

namespace game {
namespace {

class GroundTest : public GameTest {
protected:
    static GroundPoint At(Vec2 at, PathPointType type = PathPointType::Sharp, float radius = 0) {
        GroundPoint point;
        point.at = at;
        point.control.type = type;
        point.control.radius = radius;
        return point;
    }

    // Adds the points at the end, so they keep their order. It does not rebuild.
    static Ref<Ground> Make(const std::vector<GroundPoint>& points) {
        auto ground = Entity::Make("Ground")->Add<Ground>();
        for (auto& p : points) ground->InsertPoint(ground->Points().size(), p);
        return ground;
    }

    // Asks for colliders that contain the point. A mere line has no inside, so the tests below
    // cross lines with Physics::Line instead.
    static bool IsSolid(Vec2 at) {
        Physics::Found found;
        Physics::AtPoint(at, found, {.triggers = false});
        return !found.empty();
    }
};

TEST_F(GroundTest, AnyOutlineFallsIntoConvexPartsOfTheSameArea) {
    std::vector<Outline::Points> outlines;
    Random random(5);
    // Corners go 3, 10, 17 and so on to 59, so odd and even take turns. The angles rise, which
    // runs counterclockwise, and the odd ones are reversed.
    for (int corners = 3; corners < 60; corners += 7) {  // These are stars. Every other one runs clockwise.
        auto& star = outlines.emplace_back();
        for (int i = 0; i < corners; ++i)
            star.push_back(
                Vec2(random.Range(0.5f, 3.0f), 0).Turned(static_cast<float>(i) * 360 / static_cast<float>(corners)));
        if (corners % 2) std::reverse(star.begin(), star.end());
    }
    auto& band = outlines.emplace_back();  // This is a ring whose ends meet, with doubled points.
    // Both loops include 0 and 360 degrees, which are the same place. The outline goes round
    // outside, steps in by 0.05 and comes back, so its ends lie on each other.
    for (int i = 0; i <= 40; ++i) band.push_back(Vec2(2, 0).Turned(static_cast<float>(i) * 9));
    for (int i = 40; i >= 0; --i) band.push_back(Vec2(1.95f, 0).Turned(static_cast<float>(i) * 9));
    for (auto& outline : outlines) {
        auto parts = Outline::ConvexParts(outline, 8);
        float area = 0;
        for (auto& part : parts) {
            ASSERT_LE(part.size(), 8u);
            // No corner may turn right, which means the part is convex and runs counterclockwise.
            // Straight corners are allowed.
            for (std::size_t i = 0, n = part.size(); i < n; ++i)
                EXPECT_GE(Cross(part[(i + 1) % n] - part[i], part[(i + 2) % n] - part[(i + 1) % n]), 0);
            area += Outline::Area(part);
        }
        // A clockwise outline has a negative area, hence the absolute value. Gaps or overlaps
        // between the parts would change the sum.
        EXPECT_NEAR(area, std::abs(Outline::Area(outline)), 1e-3) << outline.size();
        // This keeps the cutting from falling into mere triangles: 10 corners may give at most 7
        // parts.
        EXPECT_LT(parts.size(), outline.size() * 3 / 4 + 1);
    }
}

TEST_F(GroundTest, PointsBendTheLineAsTheySay) {
    // The tested point is the right-angled corner at (1, 0). Its neighbours are sharp, so a change
    // in the line comes from its type.
    auto sample = [](PathPointType type, float radius = 0) {
        std::vector<PathPoint> points{At({0, 0}), At({1, 0}, type, radius), At({1, 1})};
        points[1].control.controlNext = {0, 0.5f};
        points[1].control.controlPrev = {-0.2f, 0.2f};
        return SamplePath(points, false);
    };
    auto distance = [](const std::vector<PathSample>& line, Vec2 p) {
        std::vector<Vec2> points;
        for (auto& s : line) points.push_back(s.at);
        return Distance(Outline::Closest(points, p, false), p);
    };
    EXPECT_EQ(sample(PathPointType::Sharp).size(), 3u);
    auto round = sample(PathPointType::CircleCorner, 0.3f);
    // A circle of 0.3 that touches both sides has its centre at (0.7, 0.3). The condition picks
    // the samples between the two places where it touches.
    for (auto& s : round)
        if (s.point == 1 && s.at.x > 0.71f && s.at.y < 0.29f) EXPECT_NEAR(Distance(s.at, {0.7f, 0.3f}), 0.3f, 0.002f);
    // The corner is 0.3 * sqrt(2) from the centre and the arc 0.3, so the arc passes it at about
    // 0.124.
    EXPECT_NEAR(distance(round, {1, 0}), 0.3f * (std::sqrt(2.0f) - 1), 0.002f);
    for (auto type :
         {PathPointType::Free, PathPointType::Locked, PathPointType::Auto, PathPointType::AutoSymmetrical}) {
        auto line = sample(type);
        // Unlike the round corner, these types lead the line through the point itself.
        EXPECT_NEAR(distance(line, {1, 0}), 0, 1e-5);
        EXPECT_GT(line.size(), 6u);
        EXPECT_EQ(line.back().at, Vec2(1, 1));
    }
    EXPECT_GT(distance(sample(PathPointType::Locked), {0.9f, 0}),
              0.05f);  // The mirrored handle bends the first side, too.
    auto ring = SamplePath(
        {At({0, 0}, PathPointType::Auto), At({1, 0}, PathPointType::Auto), At({0, 1}, PathPointType::Auto)}, true);
    // A closed line does not repeat its first sample at the end.
    EXPECT_NE(ring.front().at, ring.back().at);
}

TEST_F(GroundTest, ModesDecideWhatIsSolidAndWhatIsSeen) {
    // A slab from y = -1 to 0. The ball with its radius of 0.2 must come to rest at 0.2.
    auto ground = Make({At({-2, 0}), At({2, 0}), At({2, -1}), At({-2, -1})});
    ground->Rebuild();
    auto ball = Entity::Make("Ball");
    ball->SetPosition({0, 0.5f});
    ball->Add<Body>();
    ball->Add<CircleCollider>()->SetRadius(0.2f);
    RunFrames(60);
    EXPECT_NEAR(ball->Position().y, 0.2f, 0.01f);
    // From here on, the ground alone can answer the queries.
    ball->SetActive(false);
    EXPECT_TRUE(IsSolid({0, -0.5f}));
    EXPECT_FALSE(IsSolid({0, -1.5f}));
    // Now the inside is empty and a margin around the slab is solid. It reaches one unit out, so
    // the bounds go from -1 down to -2.
    ground->SetFill(PathSectionMode::Invert);
    ground->Rebuild();
    EXPECT_FALSE(IsSolid({0, -0.5f}));
    EXPECT_TRUE(IsSolid({0, -1.5f}));
    EXPECT_TRUE(IsSolid({-2.5f, 0.5f}));
    EXPECT_NEAR(ground->Bounds().min.y, -2, 0.1f);
    ground->SetFill(PathSectionMode::Normal);
    ground->SetColliderMode(PathColliderMode::Mesh3D);
    ground->Rebuild();
    EXPECT_FALSE(IsSolid({0, -0.5f}));
    // In this mode a point inside finds nothing, but a line does, even one that lies wholly inside
    // and crosses no side.
    EXPECT_TRUE(Physics::Line({0, -0.5f}, {0, -0.6f}));
    // An open line at y = 2 now: nothing below it is solid, but a ray from above meets it. The
    // bounds still reach one unit down.
    ground->SetColliderMode(PathColliderMode::Edge2D);
    ground->SetClosed(false);
    ground->ClearPath();
    ground->InsertPoint(0, At({-1, 2}));
    ground->InsertPoint(1, At({1, 2}));
    ground->Rebuild();
    EXPECT_FALSE(IsSolid({0, 1.5f}));
    EXPECT_TRUE(Physics::Line({0, 3}, {0, 1}));
    EXPECT_NEAR(ground->Bounds().min.y, 1, 0.1f);
    // Rebuilding without points must take away the old collider and the old picture, too.
    ground->ClearPath();
    ground->Rebuild();
    EXPECT_FALSE(Physics::Line({0, 3}, {0, 1}));
    EXPECT_TRUE(RecordingPainter::Of(*ground).empty());
}

}  // namespace
}  // namespace game
