// Outlines: closed lines of points around an area, concave ones too, as long as they do not cross themselves.
#pragma once
#include <span>

#include "engine/core/Math.h"

namespace game {

class Outline {
public:
    using Points = std::vector<Vec2>;
    static float Area(std::span<const Vec2> points);  // negative when they run clockwise
    static bool Contains(std::span<const Vec2> points, Vec2 point);
    static Vec2 Closest(std::span<const Vec2> points, Vec2 point, bool closed);  // on the line

    // Three indices a triangle, counter-clockwise. An outline that crosses itself is filled roughly.
    static std::vector<int> Triangles(std::span<const Vec2> points);
    // Convex parts of at most so many corners that cover the same area.
    static std::vector<Points> ConvexParts(std::span<const Vec2> points, std::size_t mostCorners);
};

}  // namespace game
