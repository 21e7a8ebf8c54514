// A band of triangles along a line of points, for trails.
#pragma once
#include "engine/particles/TriangleBatch.h"

namespace game {

struct RibbonPoint {
    Vec2 at;
    float width = 0;
    uint32_t color = 0xFFFFFFFF;
};

// The picture's height spans the band. Its right edge is at the first point and its left edge at the last.
void DrawRibbon(TriangleBatch& batch, const Ref<Texture>& texture, const Area& uv, std::span<const RibbonPoint> points);

// A round spot of light that fades to its edge, for effects without a picture of their own.
Ref<Sprite> SoftDot();

}  // namespace game
