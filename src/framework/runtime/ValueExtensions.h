// Small changes and measures of colours, vectors, areas and texts.
#pragma once
#include "engine/core/Math.h"

namespace game::runtime {

class ColorExtensions {
public:
    static Color WithR(Color c, float r) { return {r, c.g, c.b, c.a}; }

    static Color WithG(Color c, float g) { return {c.r, g, c.b, c.a}; }

    static Color WithB(Color c, float b) { return {c.r, c.g, b, c.a}; }

    static Color WithA(Color c, float a) { return {c.r, c.g, c.b, a}; }

    static float Distance(Color a, Color b) {  // Compares the channel with the largest difference.
        Color d = a - b;
        return std::max({std::abs(d.r), std::abs(d.g), std::abs(d.b), std::abs(d.a)});
    }
};

class VectorExtensions {
public:
    static Vec2 WithX(Vec2 v, float x) { return {x, v.y}; }

    static Vec2 WithY(Vec2 v, float y) { return {v.x, y}; }

    static Vec3 WithX(Vec3 v, float x) { return {x, v.y, v.z}; }

    static Vec3 WithY(Vec3 v, float y) { return {v.x, y, v.z}; }

    static Vec3 WithZ(Vec3 v, float z) { return {v.x, v.y, z}; }

    static Vec3 WithXY(Vec3 v, float x, float y) { return {x, y, v.z}; }

    static Vec3 WithXZ(Vec3 v, float x, float z) { return {x, v.y, z}; }

    static Vec3 WithYZ(Vec3 v, float y, float z) { return {v.x, y, z}; }
};

class RectExt {
public:
    static bool OverlapsCircle(const Area& rect, Vec2 center, float radius) {  // Touching is not enough.
        Vec2 nearest(Clamp(center.x, rect.min.x, rect.max.x), Clamp(center.y, rect.min.y, rect.max.y));
        return (center - nearest).LengthSquared() < radius * radius;
    }
};

class StringExt {
public:
    template <class Texts> static std::string Join(std::string_view delimiter, const Texts& collection) {
        std::string all;
        for (bool first = true; const auto& text : collection) {
            if (!std::exchange(first, false)) all += delimiter;
            all += text;
        }
        return all;
    }
};

}  // namespace game::runtime
