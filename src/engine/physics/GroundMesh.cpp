/*
 * Turns the path of a ground into the outline of its solid area and into triangles. The
 * constructor samples the path, and FindSolid derives the outline and m_out, the sign that makes
 * normals point away from the solid. Build then adds the filling, the shade and rim, and the edge
 * pictures, in that order. Borders are drawn from strips: MakeStrip lays nodes along the path,
 * FitBends and PointEnds thin them, and AddBand spans triangles between parallel lines along them.
 * Finished triangles gather in m_batches, which Build hands over, so it serves for one call per
 * mesh.
 */
#include "engine/physics/GroundMesh.h"

#include "engine/core/Game.h"
#include "engine/physics/Outline.h"

namespace game {

static const GroundMaterial& Plain() {
    static const GroundMaterial plain;
    return plain;
}

// Members are set up in the order of the class, so m_closed must stay declared before m_line,
// which reads it. The ground and its look are held by reference and must outlive the mesh. Fewer
// than three points count as an open path.
GroundMesh::GroundMesh(const Ground& ground)
    : m_ground(ground),
      m_look(ground.m_look ? *ground.m_look : Plain()),
      m_closed(ground.m_closed && ground.m_points.size() > 2),
      m_line(SamplePath({ground.m_points.begin(), ground.m_points.end()}, m_closed)) {
    FindSolid();
}

std::vector<Vec2> GroundMesh::Border() const {
    std::vector<Vec2> border;
    for (auto& sample : m_line) border.push_back(sample.at);
    return border;
}

void GroundMesh::FindSolid() {
    m_solid = Border();
    // Without points m_out stays unset, and Build returns before it is read.
    if (m_solid.empty()) return;
    Area all(m_solid[0], m_solid[0]);
    for (auto& p : m_solid) all = all.With(p);
    float depth = m_ground.m_depth;
    if (!m_closed) {
        // Closes an open path below its lowest point: from (0, 0) to (4, 1) with a depth of 1, the
        // added corners are (4, -1) and (0, -1).
        m_solid.push_back({m_solid.back().x, all.min.y - depth});
        m_solid.push_back({m_solid.front().x, all.min.y - depth});
    }
    m_out = Outline::Area(m_solid) < 0 ? 1 : -1;
    if (m_ground.m_fill != PathSectionMode::Invert || !m_closed) return;
    // A frame around the path, opened at the corner that the path comes nearest to.
    m_out = -m_out;
    // The frame is the path's box widened by the depth: a box from (0, 0) to (4, 2) with a depth
    // of 1 gives (-1, -1) to (5, 3).
    Vec2 corner = all.min - Vec2(depth, depth), far = all.max + Vec2(depth, depth);
    if (m_out > 0) std::reverse(m_solid.begin(), m_solid.end());  // A hole runs clockwise.
    auto nearest = std::min_element(m_solid.begin(), m_solid.end(),
                                    [&](Vec2 a, Vec2 b) { return Distance(a, corner) < Distance(b, corner); });
    std::rotate(m_solid.begin(), nearest, m_solid.end());
    // Repeating the first point closes the hole. The outline then crosses to the corner, runs
    // counter-clockwise round the frame and returns over the same bridge, so hole and frame form
    // one outline that can be cut into triangles.
    m_solid.push_back(m_solid.front());
    m_solid.insert(m_solid.end(), {corner, {far.x, corner.y}, far, {corner.x, far.y}, corner});
}

// --- the border

Vec2 GroundMesh::Direction(std::size_t piece) const {
    return (m_line[(piece + 1) % m_line.size()].at - m_line[piece].at).Normalized();
}

const PathPointData& GroundMesh::DataOf(std::size_t piece) const {
    // The whole part of a sample's position is the index of the path point it follows.
    return m_ground.m_points[static_cast<std::size_t>(m_line[piece].point) % m_ground.m_points.size()].data;
}

GroundSide GroundMesh::SideOf(std::size_t piece) const {
    auto side = DataOf(piece).directionOverride;
    if (side != GroundSide::ByAngle) return side;
    Vec2 along = Direction(piece), out = Vec2(-along.y, along.x) * m_out;
    constexpr float STEEP = 0.5f;  // 60 degrees
    // The unit normal's y is the cosine of the slope: ground at 45 degrees has 0.71 and counts as
    // Top, a wall at 70 degrees has 0.34 and goes by x.
    if (std::abs(out.y) > STEEP) return out.y > 0 ? GroundSide::Top : GroundSide::Bottom;
    return out.x < 0 ? GroundSide::Left : GroundSide::Right;
}

GroundMesh::Strip GroundMesh::MakeStrip(std::size_t from, std::size_t pieces) const {
    constexpr float LONGEST_CORNER = 1.6f;
    // A strip round the whole path averages directions across its seam too, so its first and last
    // nodes match. Other strips end square to their last piece.
    bool around = m_closed && pieces == m_line.size();
    Strip strip;
    float along = 0;
    for (std::size_t i = 0; i <= pieces; ++i) {
        std::size_t here = (from + i) % m_line.size(), before = (here + m_line.size() - 1) % m_line.size();
        Vec2 arriving = Direction(i > 0 || around ? before : here),
             leaving = Direction(i < pieces || around ? here : before);
        Vec2 middle = (arriving + leaving).Normalized();
        // Dividing by the cosine of half the turn keeps the band equally wide round a corner: 1.41
        // at 90 degrees. From about 103 degrees on, the limit stops long spikes.
        float stretch = std::min(LONGEST_CORNER, 1 / std::max(0.1f, Dot(middle, leaving)));
        if (i > 0) along += Distance(strip.back().at, m_line[here].at);
        auto& points = m_ground.m_points;
        auto point = static_cast<std::size_t>(m_line[here].point);
        // Blends the scales of the two neighbouring points: at position 3.25, scales of 1 and 2
        // give 1.25.
        float thickness = Lerp(points[point % points.size()].data.scale, points[(point + 1) % points.size()].data.scale,
                               m_line[here].point - static_cast<float>(point));
        strip.push_back({m_line[here].at, Vec2(-middle.y, middle.x) * (m_out * stretch), along, thickness});
    }
    return strip;
}

// Keeps lines at this distance from the border from folding where it bends tightly.
void GroundMesh::FitBends(Strip& strip, float distance, bool onlyInwards) const {
    constexpr float ROOM = 0.8f, SLOPE = 0.7f;
    auto limit = [&](std::size_t i, std::size_t beside) {
        float gained = SLOPE * std::abs(strip[i].along - strip[beside].along) / distance;
        strip[i].thickness = std::min(strip[i].thickness, strip[beside].thickness + gained);
    };
    for (std::size_t i = 1; i + 1 < strip.size(); ++i) {
        Vec2 arriving = strip[i].at - strip[i - 1].at, leaving = strip[i + 1].at - strip[i].at;
        // The remainder brings the turn into -180 to 180 degrees. Bends towards the solid come out
        // positive; others are negative and set no limit when onlyInwards is given.
        float turn = -m_out * Radians(std::remainder(leaving.Angle() - arriving.Angle(), 360.0f));
        if (!onlyInwards) turn = std::abs(turn);
        // Length over turn is the bend's radius: pieces of 0.1 that turn by 30 degrees give 0.19,
        // which at a distance of 0.25 allows a thickness of 0.61.
        float radius = (arriving.Length() + leaving.Length()) / 2 / std::max(turn, 1e-3f);
        strip[i].thickness = std::min(strip[i].thickness, ROOM * radius / distance);
    }
    // One pass each way, so that a narrow spot tapers off gradually on both sides.
    for (std::size_t i = 1; i < strip.size(); ++i) limit(i, i - 1);
    for (std::size_t i = strip.size() - 1; i > 0; --i) limit(i - 1, i);
}

// Lets both ends run out into tips.
void GroundMesh::PointEnds(Strip& strip) {
    constexpr float TIP = 0.22f, PIECE = 0.02f;
    Strip fine;
    float length = strip.back().along;
    for (std::size_t i = 0; i + 1 < strip.size(); ++i) {
        auto &a = strip[i], &b = strip[i + 1];
        bool atEnd = a.along < TIP || b.along > length - TIP;
        // Pieces near the ends are split finely, as the curve of the tip would otherwise be cut
        // short by long straight pieces.
        int pieces = atEnd ? std::max(1, ToInt((b.along - a.along) / PIECE)) : 1;
        for (int k = 0; k < pieces; ++k) {
            float t = static_cast<float>(k) / static_cast<float>(pieces);
            fine.push_back({Lerp(a.at, b.at, t), Lerp(a.out, b.out, t), Lerp(a.along, b.along, t),
                            Lerp(a.thickness, b.thickness, t)});
        }
    }
    fine.push_back(strip.back());
    for (auto& node : fine) {
        // Thickness is 0 at the very end, 0.75 at half of TIP and full from TIP on.
        float missing = 1 - Clamp01(std::min(node.along, length - node.along) / TIP);
        node.thickness *= 1 - missing * missing;
    }
    strip = std::move(fine);
}

// --- triangles

Ground::Batch& GroundMesh::BatchFor(const Ref<Texture>& texture, std::size_t vertices) {
    constexpr std::size_t MOST = 65000;  // An index cannot count much further.
    // Only the last batch may be extended, which keeps the order of drawing. The caller names all
    // the vertices it will add, so a band is not split between batches.
    bool fits = !m_batches.empty() && m_batches.back().texture.SameAs(texture) &&
                m_batches.back().vertices.size() + vertices < MOST;
    if (!fits) m_batches.push_back({texture, {}, {}});
    return m_batches.back();
}

std::vector<Ground::Batch> GroundMesh::Build() {
    if (m_line.size() < 2) return {};
    if (m_ground.m_fill != PathSectionMode::None) {
        AddFill();
        AddRim();
    }
    if (m_ground.m_edge != PathSectionMode::None) AddEdges();
    return std::move(m_batches);
}

void GroundMesh::AddFill() {
    auto& fill = m_look.fill;
    auto& batch = BatchFor(fill ? fill->texture : nullptr, m_solid.size());
    for (auto& p : m_solid) {
        // The picture repeats by position, not per triangle: at 2 units wide, x = 5 gives u = 2.5.
        // The y is negated because v runs downwards.
        Vec2 uv = fill ? Vec2(p.x / fill->Size().x, -p.y / fill->Size().y) : Vec2();
        batch.vertices.push_back({p, uv, m_look.color.Packed()});
    }
    // These indices count from 0 without an offset, so the filling must be the first thing in its
    // batch.
    for (int i : Outline::Triangles(m_solid)) batch.indices.push_back(static_cast<uint16_t>(i));
}

void GroundMesh::AddRim() {
    auto border = MakeStrip(0, Pieces());
    // The shade gets its own copy, so that thinning it in bends leaves the rim as it is.
    auto shaded = border;
    FitBends(shaded, m_look.shadeWidth, /*onlyInwards=*/true);
    auto shade = m_look.shade.Packed(), rim = m_look.rim.Packed();
    AddBand(shaded, {{0, shade}, {-m_look.shadeWidth, m_look.shade.WithAlpha(0).Packed()}});
    constexpr float SOFT = 0.004f;  // About one pixel.
    auto clear = m_look.rim.WithAlpha(0).Packed();
    float half = m_look.rimWidth / 2;
    AddBand(border, {{half + SOFT, clear}, {half, rim}, {-half, rim}, {-half - SOFT, clear}});
}

// Pieces that face the same way share a strip of their picture.
void GroundMesh::AddEdges() {
    std::size_t count = Pieces(), first = 0;
    // Starts at a change of side, so that a run across the seam stays whole. For sides T T R B L
    // T, first becomes 2 and the last run is pieces 5, 0 and 1.
    if (m_closed)
        while (first < count && SideOf(first) == SideOf((first + count - 1) % count)) ++first;
    if (first == count) first = 0;  // All of them are equal.
    for (std::size_t done = 0; done < count;) {
        std::size_t from = (first + done) % count, length = 1;
        while (done + length < count && SideOf((from + length) % count) == SideOf(from)) ++length;
        AddEdge(SideOf(from), from, length);
        done += length;
    }
}

void GroundMesh::AddEdge(GroundSide side, std::size_t from, std::size_t pieces) {
    auto& picture = m_look.Side(side);
    if (!picture) return;
    auto strip = MakeStrip(from, pieces);
    FitBends(strip, picture->Size().y / 2, /*onlyInwards=*/false);
    float length = strip.back().along, width = picture->Size().x;
    if (m_closed && pieces == m_line.size()) {  // It ends where it begins.
        // Fits a whole number of pictures, at least one: a length of 10 with a width of 3 gives
        // three of 3.33.
        width = length / std::max(1.0f, std::round(length / width));
    } else {
        if (length < picture->Size().x / 2) return;  // The piece would be a tuft on a wall.
        PointEnds(strip);
    }
    auto& cuts = DataOf(from).cutOverrides;
    float start = cuts.empty() ? 0 : static_cast<float>(cuts[0]) / 4;
    float sign = m_ground.m_edge == PathSectionMode::Invert ? -1 : 1;
    std::vector<Line> lines;  // With many of them, the picture does not tear where the strip grows thinner.
    for (int i = 0; i <= 4; ++i) {
        float down = static_cast<float>(i) / 4;
        // The row at the pivot lies on the border: with a pivot of 0.5 and a height of 1, the
        // lines run from 0.5 to -0.5.
        float out = sign * (1 - picture->pivot.y - down) * picture->Size().y;
        lines.push_back({out, Color().Packed(), Lerp(picture->uv.min.y, picture->uv.max.y, down)});
    }
    AddBand(strip, lines, picture->texture, start, 1 / width);
}

void GroundMesh::AddBand(const Strip& strip, const std::vector<Line>& lines, const Ref<Texture>& texture, float u,
                         float uPerUnit) {
    auto& batch = BatchFor(texture, strip.size() * lines.size());
    auto first = batch.vertices.size();
    for (auto& node : strip) {
        for (auto& line : lines) {
            Vec2 at = node.at + node.out * (line.out * node.thickness);
            batch.vertices.push_back({at, {u + node.along * uPerUnit, line.v}, line.color});
        }
    }
    for (std::size_t i = 0; i + 1 < strip.size(); ++i)
        for (std::size_t k = 0; k + 1 < lines.size(); ++k) {
            // Vertices lie node by node, so the same line at the next node is lines.size() further
            // on: with four lines, 9 is followed by 13.
            auto a = first + i * lines.size() + k, b = a + lines.size();
            for (auto corner : {a, a + 1, b, b, a + 1, b + 1}) batch.indices.push_back(static_cast<uint16_t>(corner));
        }
}

}  // namespace game
