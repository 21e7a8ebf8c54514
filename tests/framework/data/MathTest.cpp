/*
 * Checks rounding to a step, normals within a coordinate plane and the test of a point against a
 * triangle, with exact results.
 */
#include "framework/data/Math.h"

#include "Support.h"

namespace game::data {
namespace {

using Space = Math::AxisSpace;

class MathTest : public GameTest {};

TEST_F(MathTest, RoundsToSteps) {
    // Halves go to the even multiple: 2.5 gives 2, but 3.5 gives 4. A step of zero or below leaves
    // the value unchanged.
    struct {
        float val, step, result;
    } cases[] = {{2.5f, 1, 2}, {3.5f, 1, 4}, {-2.5f, 1, -2}, {7, 0, 7}, {7, -2, 7}, {0.26f, 0.25f, 0.25f}};

    for (auto& c : cases) EXPECT_EQ(Math::RoundToNearestStep(c.val, c.step), c.result) << c.val;
}

TEST_F(MathTest, NormalsLieInTheirPlane) {
    // The normal has length one whatever the tangent's length. A tangent at right angles to the
    // plane has no direction within it and gives the zero vector.
    struct {
        Vec3 tangent;
        Space space;
        Vec3 normal;
    } cases[] = {{{2, 0, 0}, Space::XY, {0, 1, 0}}, {{1, 0, 0}, Space::XZ, {0, 0, 1}},
                 {{0, 0, 3}, Space::YZ, {0, 1, 0}}, {{0, 0, 1}, Space::XY, {}},
                 {{0, 1, 0}, Space::XZ, {}},        {{1, 0, 0}, Space::YZ, {}}};

    for (auto& c : cases) EXPECT_EQ(Math::GetCounterClockwiseNormal(c.tangent, c.space), c.normal);
}

TEST_F(MathTest, APointLiesWithinATriangleWhateverItsTurn) {
    Vec3 a(0, 0), b(3, 0), c(0, 3), flat(6, 0);
    EXPECT_TRUE(Math::PointInTriangle({1, 1}, a, b, c, Space::XY));
    EXPECT_TRUE(Math::PointInTriangle({1, 1}, a, c, b, Space::XY));
    EXPECT_TRUE(Math::PointInTriangle({1, 9, 1}, a, b, {0, 9, 3}, Space::XZ));
    // Corners and edges count as outside: (1.5, 1.5) lies right on the edge x + y = 3.
    for (auto p : {Vec3(1, 0), Vec3(0, 0), Vec3(2, 2), Vec3(1.5f, 1.5f)})
        EXPECT_FALSE(Math::PointInTriangle(p, a, b, c, Space::XY));
    EXPECT_FALSE(Math::PointInTriangle({1, 0}, a, b, flat, Space::XY));
}

}  // namespace
}  // namespace game::data
