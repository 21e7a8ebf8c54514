// Small geometry for curves and meshes, and comparisons of rounded numbers.
#pragma once
#include "engine/core/Math.h"

namespace game::data {

class Math {
public:
    ENUM_MEMBER(AxisSpace, XY, XZ, YZ)  // The plane in which places are compared.

    static Vec3 GetCounterClockwiseNormal(Vec3 tangent, AxisSpace space);  // Its length is 1, or 0 without a normal.
    static void SetVector3MinMax(Vec3& min, Vec3& max, Vec3 from);         // It leaves z as it is.
    static bool PointInTriangle(Vec3 p, Vec3 p0, Vec3 p1, Vec3 p2, AxisSpace space);  // The edge is outside.
    // Halves go to the even multiple. Without a step, val stays.
    static float RoundToNearestStep(float val, float step);

    static bool AlmostEqual(double a, double b, double epsilon = 0.0001) { return std::abs(a - b) <= epsilon; }
};

}  // namespace game::data
