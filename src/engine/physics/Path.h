// A Path is an open or closed curve through points. Grounds are built on it.
#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Math.h"

namespace game {

// How the line passes a point. Free: by two handles. Locked: by one, mirrored on the other side. Auto: smoothly,
// without handles; AutoSymmetrical: with the same bend on both sides. Sharp: as a corner. CircleCorner: as a corner
// rounded off.
ENUM(PathPointType, Free, Locked, Auto, AutoSymmetrical, Sharp, CircleCorner)

struct PathPointControl {
    float radius = 0;               // The radius of a rounded corner.
    Vec2 controlNext, controlPrev;  // The handles are relative to the point.
    PathPointType type = PathPointType::Auto;

    void Describe(Fields& f) {
        f("radius", radius)("controlNext", controlNext)("controlPrev", controlPrev).Number("type", type);
    }
};

struct PathPoint {
    Vec2 at;
    PathPointControl control;
};

struct PathSample {
    Vec2 at;
    float point;  // The position along the path: 1.5 is halfway between the second point and the third.
};

// Returns samples that follow the curve closely, including its ends. A closed path does not repeat its first sample.
std::vector<PathSample> SamplePath(const std::vector<PathPoint>& points, bool closed);

}  // namespace game
