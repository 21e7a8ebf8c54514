// Path: a line through points that bends as each point says, open or closed. Grounds are built on it.
#pragma once
#include "engine/core/Enum.h"
#include "engine/core/Math.h"

namespace game {

// How the line passes a point. Free: by two handles. Locked: by one, mirrored on the other side. Auto: smoothly,
// without handles; AutoSymmetrical: with the same bend on both sides. Sharp: as a corner. CircleCorner: as a corner
// rounded off.
ENUM(PathPointType, Free, Locked, Auto, AutoSymmetrical, Sharp, CircleCorner)

struct PathPointControl {
    float radius = 0;               // of a rounded corner
    Vec2 controlNext, controlPrev;  // the handles, from the point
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
    float point;  // which point it lies at; 1.5 is halfway between the second and the third
};

// Straight pieces that follow the line closely, the ends included. Of a closed one the last piece leads to the first
// sample.
std::vector<PathSample> SamplePath(const std::vector<PathPoint>& points, bool closed);

}  // namespace game
