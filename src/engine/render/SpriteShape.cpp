#include "engine/render/SpriteShape.h"

#include "engine/core/Game.h"

namespace game {
namespace {

// One axis of an area, cut where the picture is stretched or repeated differently.
struct Strip {
    float from, to;      // In the area.
    float uvFrom, uvTo;  // In the texture.
    bool middle;
};

constexpr std::size_t MOST_TILES = 100;  // This counts along an axis. A finer pattern is stretched.

struct Axis {
    float from, to;               // In the area.
    float uvFrom, uvTo;           // In the sprite.
    float pixels;                 // The sprite's size.
    float lowBorder, highBorder;  // In the sprite's pixels.
};

void Cut(const Axis& a, float pixel, bool tiled, std::vector<Strip>& strips) {
    strips.clear();
    float length = a.to - a.from, low = a.lowBorder * pixel, high = a.highBorder * pixel;
    if (float squeeze = (low + high) / length; squeeze > 1) {
        low /= squeeze;
        high /= squeeze;
    }
    float uvPixel = (a.uvTo - a.uvFrom) / a.pixels;
    float uvLow = a.uvFrom + a.lowBorder * uvPixel, uvHigh = a.uvTo - a.highBorder * uvPixel;
    float start = a.from + low, end = a.to - high, tile = (a.pixels - a.lowBorder - a.highBorder) * pixel;
    if (low > 0) strips.push_back({a.from, start, a.uvFrom, uvLow, false});
    if (tiled && tile > 0 && (end - start) / tile < MOST_TILES) {
        for (float at = start; at < end - 1e-4f * tile; at += tile) {
            float part = std::min(1.0f, (end - at) / tile);
            strips.push_back({at, at + part * tile, uvLow, uvLow + part * (uvHigh - uvLow), true});
        }
    } else if (end > start) {
        strips.push_back({start, end, uvLow, uvHigh, true});
    }
    if (high > 0) strips.push_back({end, a.to, uvHigh, a.uvTo, false});
}

Vec2 PointOf(FillFrom from) {
    static constexpr Vec2 POINTS[] = {{0, .5f}, {1, .5f}, {.5f, 0}, {.5f, 1}, {0, 0}, {0, 1}, {1, 1}, {1, 0}};
    return POINTS[static_cast<std::size_t>(from)];
}

// The swept part of the unit square as a fan: its centre, then points along the square's edge.
void Sweep(const SpriteShape& s, std::vector<Vec2>& fan) {
    static constexpr Vec2 MIDDLE{0.5f, 0.5f};
    static constexpr float SWEEPS[] = {0, 90, 180, 360};
    Vec2 from = PointOf(s.from), centre = s.fill == FillWay::Radial360 ? MIDDLE : from;
    float full = SWEEPS[static_cast<std::size_t>(s.fill)], sign = s.clockwise ? -1.0f : 1.0f;
    float begin = (MIDDLE - from).Angle() - sign * full / 2;
    // Angles are measured where the reach from the centre is 1 along either axis, so that half an amount is half the
    // picture.
    Vec2 reach(std::max(centre.x, 1 - centre.x), std::max(centre.y, 1 - centre.y));
    auto onEdge = [&](float angle) {
        Vec2 way = Vec2(1, 0).Turned(angle) * reach;
        float far = 4;
        for (auto [c, w] : {std::pair(centre.x, way.x), {centre.y, way.y}})
            if (std::abs(w) > 1e-4f) far = std::min(far, (w > 0 ? 1 - c : c) / std::abs(w));
        return centre + way * far;
    };
    std::vector<std::pair<float, Vec2>> corners;
    for (Vec2 corner : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        Vec2 way = (corner - centre) * Vec2(1 / reach.x, 1 / reach.y);
        float turn = std::fmod((way.Angle() - begin) * sign + 720, 360.0f);
        if (way != Vec2() && turn > 0.01f && turn < full * s.amount - 0.01f) corners.emplace_back(turn, corner);
    }
    std::sort(corners.begin(), corners.end(), [](auto& a, auto& b) { return a.first < b.first; });
    fan = {centre, onEdge(begin)};
    for (auto& [turn, corner] : corners) fan.push_back(corner);
    fan.push_back(onEdge(begin + sign * full * s.amount));
}

class Builder {
public:
    Builder(const Sprite* sprite, const Affine& place, const Area& area, const SpriteShape::Paint& paint)
        : m_place(place), m_area(area), m_light(paint.light.Packed()), m_dark(paint.dark.Packed()) {
        if (sprite) m_uv = sprite->uv;
        s_vertices.clear();
        s_indices.clear();
    }

    Vec2 UvAt(Vec2 spot) const { return {Lerp(m_uv.min.x, m_uv.max.x, spot.x), Lerp(m_uv.max.y, m_uv.min.y, spot.y)}; }

    uint16_t Add(Vec2 at, Vec2 uv) {
        Vec2 size = m_area.Size();
        s_vertices.push_back(
            {m_place * at, uv, m_light, m_dark, {(at.x - m_area.min.x) / size.x, (at.y - m_area.min.y) / size.y}});
        return static_cast<uint16_t>(s_vertices.size() - 1);
    }

    void Quad(const Strip& x, const Strip& y) {
        uint16_t a = Add({x.from, y.from}, {x.uvFrom, y.uvFrom}), b = Add({x.to, y.from}, {x.uvTo, y.uvFrom}),
                 c = Add({x.from, y.to}, {x.uvFrom, y.uvTo}), d = Add({x.to, y.to}, {x.uvTo, y.uvTo});
        s_indices.insert(s_indices.end(), {a, b, c, c, b, d});
    }

    void Fan(const std::vector<Vec2>& spots) {
        for (auto spot : spots) Add(m_area.min + spot * m_area.Size(), UvAt(spot));
        for (uint16_t i = 2; i < spots.size(); ++i)
            s_indices.insert(s_indices.end(), {0, static_cast<uint16_t>(i - 1), i});
    }

    void Draw(Painter& painter, const Ref<Texture>& texture, const SpriteShape::Paint& paint) const {
        if (!s_indices.empty()) painter.Triangles(texture, s_vertices, s_indices, paint.material, paint.overrides);
    }

private:
    const Affine& m_place;
    const Area& m_area;
    uint32_t m_light, m_dark;
    Area m_uv{{0, 0}, {1, 1}};
    static inline std::vector<Vertex> s_vertices;  // They keep their memory between calls.
    static inline std::vector<uint16_t> s_indices;
};
}  // namespace

void SpriteShape::Describe(Fields& f) {
    f("mode", mode)("fill", fill)("from", from)("clockwise", clockwise)("amount", amount)("hollow", hollow);
}

void SpriteShape::Draw(Painter& painter, const Ref<Sprite>& sprite, const Affine& place, const Area& area, float pixel,
                       const Paint& paint) const {
    Vec2 size = area.Size();
    if (!(size.x > 0) || !(size.y > 0) || paint.light.a <= 0) return;
    auto texture = sprite ? sprite->texture : nullptr;
    if (mode == SpriteMode::Simple || (!sprite && mode != SpriteMode::Filled)) {
        painter.Quad(texture, place, area, sprite ? sprite->uv : Area({0, 0}, {1, 1}), paint.light, paint.dark,
                     paint.material, paint.overrides);
        return;
    }
    Builder builder(sprite.Get(), place, area, paint);
    if (mode == SpriteMode::Filled) {
        if (!(amount > 0)) return;
        auto shape = *this;
        shape.amount = std::min(amount, 1.0f);
        std::vector<Vec2> fan;
        if (fill != FillWay::Straight) {
            Sweep(shape, fan);
        } else {
            Area part{{0, 0}, {1, 1}};
            Vec2 edge = PointOf(from);
            if (edge.x == 0) part.max.x = shape.amount;
            if (edge.x == 1) part.min.x = 1 - shape.amount;
            if (edge.y == 0) part.max.y = shape.amount;
            if (edge.y == 1) part.min.y = 1 - shape.amount;
            fan = {part.min, {part.max.x, part.min.y}, part.max, {part.min.x, part.max.y}};
        }
        builder.Fan(fan);
    } else {
        static std::vector<Strip> s_columns, s_rows;
        bool tiled = mode == SpriteMode::Tiled;
        auto& border = sprite->border;
        auto& uv = sprite->uv;
        Cut({area.min.x, area.max.x, uv.min.x, uv.max.x, sprite->pixels.x, border.min.x, border.max.x}, pixel, tiled,
            s_columns);
        Cut({area.min.y, area.max.y, uv.max.y, uv.min.y, sprite->pixels.y, border.min.y, border.max.y}, pixel, tiled,
            s_rows);
        for (auto& row : s_rows)
            for (auto& column : s_columns)
                if (!hollow || !row.middle || !column.middle) builder.Quad(column, row);
    }
    builder.Draw(painter, texture, paint);
}

}  // namespace game
