// Small geometry for curves and meshes, and comparisons of rounded numbers.
#pragma once
#include "engine/core/Math.h"

namespace game::data {

class Math {
public:
    ENUM_MEMBER(AxisSpace, XY, XZ, YZ)  // the plane in which places are looked at

    static Vec3 GetCounterClockwiseNormal(Vec3 tangent, AxisSpace space);  // of length 1; zero when there is none
    static void SetVector3MinMax(Vec3& min, Vec3& max, Vec3 from);         // z stays
    static bool PointInTriangle(Vec3 p, Vec3 p0, Vec3 p1, Vec3 p2, AxisSpace space);  // false on its edge
    static float RoundToNearestStep(float val, float step);  // halves to the even multiple; as it is for a step up to 0

    static bool AlmostEqual(double a, double b, double epsilon = 0.0001) { return std::abs(a - b) <= epsilon; }
};

}  // namespace game::data
