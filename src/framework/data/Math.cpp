/*
 * Does plane geometry on 3D vectors, with an AxisSpace choosing the two axes that count, and
 * rounds floats to a step. The functions share no state.
 */
#include "framework/data/Math.h"

#include "engine/core/Game.h"

namespace game::data {

// Turns the tangent a quarter circle within the plane and scales it to length 1. In XY, (3, 4, 0)
// becomes (-4, 3, 0) and then (-0.8, 0.6, 0). A nearly zero length gives the zero vector, since
// dividing by it would blow up.
Vec3 Math::GetCounterClockwiseNormal(Vec3 t, AxisSpace space) {
    auto of = [](Vec3 n) {
        float length = std::hypot(n.x, n.y, n.z);
        return length > 0.00001f ? n * (1 / length) : Vec3();
    };
    switch (space) {
        case AxisSpace::XY: return of({-t.y, t.x, 0});
        case AxisSpace::XZ: return of({-t.z, 0, t.x});
        case AxisSpace::YZ: return of({0, t.z, -t.y});
    }
    return {};
}

void Math::SetVector3MinMax(Vec3& min, Vec3& max, Vec3 from) {
    min = {std::min(min.x, from.x), std::min(min.y, from.y), min.z};
    max = {std::max(max.x, from.x), std::max(max.y, from.y), max.z};
}

static Vec2 Flat(Vec3 v, Math::AxisSpace space) {
    if (space == Math::AxisSpace::YZ) return {v.y, v.z};
    return {v.x, space == Math::AxisSpace::XZ ? v.z : v.y};
}

bool Math::PointInTriangle(Vec3 point, Vec3 p0, Vec3 p1, Vec3 p2, AxisSpace space) {
    Vec2 p = Flat(point, space), a = Flat(p0, space), b = Flat(p1, space), c = Flat(p2, space);
    // Twice the areas that the point spans with two of the sides, and that of the triangle, all of one sign.
    double s = a.y * c.x - a.x * c.y + (c.y - a.y) * p.x + (a.x - c.x) * p.y;
    double t = a.x * b.y - a.y * b.x + (a.y - b.y) * p.x + (b.x - a.x) * p.y;
    double area = -b.y * c.x + a.y * (c.x - b.x) + a.x * (b.y - c.y) + b.x * c.y;
    if ((s < 0) != (t < 0)) return false;
    // A clockwise triangle has all signs reversed, so flipping them makes the winding irrelevant.
    // With an area of 0, the last test cannot hold.
    if (area < 0) s = -s, t = -t, area = -area;
    return s > 0 && t > 0 && s + t < area;
}

float Math::RoundToNearestStep(float val, float step) {
    constexpr float NOTHING = 8 * std::numeric_limits<float>::denorm_min();
    if (std::abs(val) < NOTHING || step < NOTHING) return val;
    // Rounding the absolute value treats both signs alike: -0.6 with step 0.25 gives 2.4, then 2,
    // then -0.5.
    float steps = static_cast<float>(RoundHalfEven(std::abs(val) / step));
    return std::copysign(steps * step, val);
}

}  // namespace game::data
