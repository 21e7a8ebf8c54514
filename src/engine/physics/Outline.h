// Outlines: closed lines of points around an area, concave ones too, as long as they do not cross themselves.
#pragma once
#include <span>

#include "engine/core/Math.h"

namespace game {

class Outline {
public:
    using Points = std::vector<Vec2>;
    static float Area(std::span<const Vec2> points);  // The area is negative if the points run clockwise.
    static bool Contains(std::span<const Vec2> points, Vec2 point);
    // Returns the nearest point on the line.
    static Vec2 Closest(std::span<const Vec2> points, Vec2 point, bool closed);

    // Returns three indices per triangle, counter-clockwise. An outline that crosses itself is filled only roughly.
    static std::vector<int> Triangles(std::span<const Vec2> points);
    // Splits the area into convex parts with at most mostCorners corners each.
    static std::vector<Points> ConvexParts(std::span<const Vec2> points, std::size_t mostCorners);
};

}  // namespace game
