/*
 * Draws a band along a line of points and supplies the picture for effects without a sprite.
 * DrawRibbon writes two vertices per point, one on each side of the line. SoftDot builds its
 * sprite on the first call and shares it until the reset.
 */
#include "engine/particles/Ribbon.h"

#include "engine/core/Game.h"

namespace game {

void DrawRibbon(TriangleBatch& batch, const Ref<Texture>& texture, const Area& uv,
                std::span<const RibbonPoint> points) {
    if (points.size() < 2) return;
    auto* v = batch.Band(texture, points.size());
    Vec2 side;
    for (std::size_t i = 0; i < points.size(); ++i) {
        auto& p = points[i];
        // The direction comes from both neighbours, which evens out corners. An end uses itself in
        // place of the neighbour it lacks.
        Vec2 ahead = points[i ? i - 1 : 0].at - points[std::min(i + 1, points.size() - 1)].at;
        if (ahead.LengthSquared() > 0)
            side = Vec2(-ahead.y, ahead.x).Normalized();  // Points at one place keep the last side.
        float along = 1 - static_cast<float>(i) / static_cast<float>(points.size() - 1);
        float u = Lerp(uv.min.x, uv.max.x, along);
        *v++ = {p.at + side * (p.width / 2), {u, uv.min.y}, p.color, 0, {along, 1}};
        *v++ = {p.at - side * (p.width / 2), {u, uv.max.y}, p.color, 0, {along, 0}};
    }
}

static Ref<Sprite> s_dot;

STATIC_RESET(ForgetSoftDot) { s_dot = nullptr; }

Ref<Sprite> SoftDot() {
    if (s_dot) return s_dot;
    constexpr int SIZE = 64;
    std::vector<uint8_t> pixels;
    for (int y = 0; y < SIZE; ++y)
        for (int x = 0; x < SIZE; ++x) {
            Vec2 p(static_cast<float>(2 * x + 1) / SIZE - 1, static_cast<float>(2 * y + 1) / SIZE - 1);
            // The limit at 0 keeps a negative base out of pow in the corners. Half way out, the
            // light is 0.33.
            float light = std::pow(std::max(0.0f, 1 - p.Length()), 1.6f);
            pixels.insert(pixels.end(), 4, static_cast<uint8_t>(light * 255 + 0.5f));  // This is white.
        }
    return s_dot = Sprite::Of(New<Texture>(SIZE, SIZE, std::move(pixels)), "soft dot");
}

}  // namespace game
