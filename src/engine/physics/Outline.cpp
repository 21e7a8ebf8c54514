/*
 * Measures outlines and splits them into triangles or convex parts. EarCutter removes one corner
 * after another and yields counter-clockwise indices into the caller's points. PartJoiner starts
 * from those triangles and merges neighbours across common sides as long as the part stays convex
 * and small enough. Both hold only a span, so the points must outlive them.
 */
#include "engine/physics/Outline.h"

#include "engine/core/Game.h"

namespace game {
namespace {

constexpr float NEAR = 1e-4f;

bool AreOne(Vec2 a, Vec2 b) { return (a - b).LengthSquared() <= NEAR * NEAR; }

float Turn(Vec2 a, Vec2 b, Vec2 c) { return Cross(b - a, c - b); }  // It is positive for a left turn.

bool InTriangle(Vec2 a, Vec2 b, Vec2 c, Vec2 p) {
    return Cross(b - a, p - a) >= 0 && Cross(c - b, p - b) >= 0 && Cross(a - c, p - c) >= 0;
}

// Cuts off corners until nothing is left, always with the shortest cut: that gives the best shaped triangles.
class EarCutter {
public:
    // Repeated neighbours are dropped, also across the seam, as they would give corners without a
    // direction. Clockwise outlines are reversed so that a left turn means a convex corner. From
    // here on m_costs runs parallel to m_left.
    explicit EarCutter(std::span<const Vec2> points) : m_points(points) {
        for (int i = 0; i < static_cast<int>(points.size()); ++i)
            if (m_left.empty() || !AreOne(At(i), At(m_left.back()))) m_left.push_back(i);
        while (m_left.size() > 1 && AreOne(At(m_left.front()), At(m_left.back()))) m_left.pop_back();
        if (Outline::Area(points) < 0) std::reverse(m_left.begin(), m_left.end());
        for (std::size_t i = 0; i < m_left.size(); ++i) m_costs.push_back(Cost(i));
    }

    std::vector<int> Run() {
        std::vector<int> triangles;
        while (m_left.size() >= 3) {
            auto best = std::min_element(m_costs.begin(), m_costs.end()) - m_costs.begin();
            auto i = static_cast<std::size_t>(best);
            if (m_costs[i] >= 0 && m_costs[i] < HOLLOW)
                triangles.insert(triangles.end(), {m_left[Before(i)], m_left[i], m_left[After(i)]});
            m_left.erase(m_left.begin() + best);
            m_costs.erase(m_costs.begin() + best);
            // After the erase, i is the corner that followed the cut one. It wraps when the last
            // was cut: index 4 of five becomes 0. This corner and the one before it have new
            // neighbours, so their costs are taken again.
            i %= m_left.size();
            m_costs[i] = Cost(i);
            m_costs[Before(i)] = Cost(Before(i));
        }
        return triangles;
    }

private:
    // Flat corners go first and hollow ones last, both without a triangle. One that others lie in is only cut when
    // there is no free one: the outline crosses itself.
    static constexpr float FLAT = -1, TAKEN = 1e9f, HOLLOW = 1e18f;

    float Cost(std::size_t i) const {
        Vec2 a = At(m_left[Before(i)]), b = At(m_left[i]), c = At(m_left[After(i)]);
        float turn = Turn(a, b, c), length = Distance(a, c);
        if (std::abs(turn) <= NEAR * NEAR) return FLAT;
        if (turn < 0) return HOLLOW;
        // Points that coincide with a corner of the triangle do not block it. An outline with a
        // bridge to a hole visits the bridge's ends twice, and each would otherwise block the cuts
        // at its twin.
        for (int k : m_left) {
            Vec2 p = At(k);
            if (!AreOne(p, a) && !AreOne(p, b) && !AreOne(p, c) && InTriangle(a, b, c, p)) return TAKEN + length;
        }
        return length;
    }

    Vec2 At(int i) const { return m_points[static_cast<std::size_t>(i)]; }

    std::size_t Before(std::size_t i) const { return (i + m_left.size() - 1) % m_left.size(); }

    std::size_t After(std::size_t i) const { return (i + 1) % m_left.size(); }

    std::span<const Vec2> m_points;
    std::vector<int> m_left;
    std::vector<float> m_costs;
};

// Joins triangles across their common sides, the longest first, while the result stays convex.
class PartJoiner {
public:
    PartJoiner(std::span<const Vec2> points, std::size_t most) : m_points(points), m_most(most) {
        auto triangles = Outline::Triangles(points);
        for (std::size_t i = 0; i < triangles.size(); i += 3)
            m_parts.push_back({triangles[i], triangles[i + 1], triangles[i + 2]});
    }

    std::vector<Outline::Points> Run() {
        std::map<std::pair<int, int>, std::size_t> sides;
        // Sides are stored with their direction. As all triangles run counter-clockwise, two
        // neighbours hold their common side in opposite directions: (0, 1, 2) has 2 to 0, and (0,
        // 2, 3) has 0 to 2.
        for (std::size_t part = 0; part < m_parts.size(); ++part)
            for (std::size_t i = 0; i < 3; ++i) sides[{m_parts[part][i], m_parts[part][(i + 1) % 3]}] = part;
        std::vector<Common> common;
        for (auto& [side, part] : sides)
            if (auto twin = sides.find({side.second, side.first}); side.first < side.second && twin != sides.end())
                common.push_back({side.first, side.second, part, twin->second});
        // Equal lengths keep the order of the map, so the same outline gives the same parts.
        std::stable_sort(common.begin(), common.end(), [&](auto& a, auto& b) { return Length(a) > Length(b); });
        for (std::size_t i = 0; i < m_parts.size(); ++i) m_joined.push_back(i);
        for (auto& c : common) Join(c);
        std::vector<Outline::Points> all;
        for (auto& part : m_parts) {
            if (part.empty()) continue;
            auto& points = all.emplace_back();
            for (int i : part) points.push_back(At(i));
        }
        return all;
    }

private:
    struct Common {  // A side with the triangles to its left and right.
        int from, to;
        std::size_t left, right;
    };

    float Length(const Common& c) const { return Distance(At(c.from), At(c.to)); }

    // Follows the chain of merges, since a part may have joined one that was itself joined to
    // another later.
    std::size_t Find(std::size_t part) const {  // Returns the part that it has joined.
        while (m_joined[part] != part) part = m_joined[part];
        return part;
    }

    void Join(const Common& c) {
        std::size_t left = Find(c.left), right = Find(c.right);
        // The two ends of the side are in both parts, hence the 2: two triangles make four
        // corners. Parts already merged by way of other sides are skipped.
        if (left == right || m_parts[left].size() + m_parts[right].size() - 2 > m_most) return;
        // Round the left part from the side's end to its start, then on round the right one.
        auto a = m_parts[left], b = m_parts[right];
        // For the side 0 to 2 with (0, 2, 3) on the left and (0, 1, 2) on the right, a becomes (2,
        // 3, 0), b stays, and adding its middle gives (2, 3, 0, 1).
        std::rotate(a.begin(), std::find(a.begin(), a.end(), c.to), a.end());
        std::rotate(b.begin(), std::find(b.begin(), b.end(), c.from), b.end());
        a.insert(a.end(), b.begin() + 1, b.end() - 1);
        // A right turn gives up the merge. Only the copies have changed by then, so both parts
        // remain as they were.
        for (std::size_t i = 0, n = a.size(); i < n; ++i)
            if (Turn(At(a[i]), At(a[(i + 1) % n]), At(a[(i + 2) % n])) < 0) return;
        m_parts[left] = std::move(a);
        // The emptied part keeps its place, because m_joined and the common sides refer to parts
        // by index. Run skips it.
        m_parts[right].clear();
        m_joined[right] = left;
    }

    Vec2 At(int i) const { return m_points[static_cast<std::size_t>(i)]; }

    std::span<const Vec2> m_points;
    std::size_t m_most;
    std::vector<std::vector<int>> m_parts;
    std::vector<std::size_t> m_joined;
};
}  // namespace

float Outline::Area(std::span<const Vec2> points) {
    float area = 0;
    // Adds up triangles fanned out from the first point. Measuring from there keeps the products
    // small for outlines far from the origin. No points give 0.
    for (std::size_t i = 0; i < points.size(); ++i)
        area += Cross(points[i] - points[0], points[(i + 1) % points.size()] - points[0]);
    return area / 2;
}

bool Outline::Contains(std::span<const Vec2> points, Vec2 p) {
    bool inside = false;
    for (std::size_t i = 0; i < points.size(); ++i) {  // This counts the crossings of a ray to the right.
        Vec2 a = points[i], b = points[(i + 1) % points.size()];
        // Comparing with > at both ends counts a corner on the ray's height for just one of two
        // sides passing through it, and skips level sides, which would divide by zero.
        if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x)) inside = !inside;
    }
    return inside;
}

Vec2 Outline::Closest(std::span<const Vec2> points, Vec2 p, bool closed) {
    // Without points, p itself is returned.
    Vec2 best = points.empty() ? p : points[0];
    // When closed is true, it adds one more round for the side from the last point back to the
    // first.
    for (std::size_t i = 1; i < points.size() + closed; ++i) {
        Vec2 a = points[i - 1], side = points[i % points.size()] - a;
        float length = side.LengthSquared();
        // Projects p onto the side and clamps to its ends. A side without length uses its start,
        // which avoids a division by zero.
        Vec2 at = a + side * (length > 0 ? Clamp01(Dot(p - a, side) / length) : 0);
        if ((at - p).LengthSquared() < (best - p).LengthSquared()) best = at;
    }
    return best;
}

std::vector<int> Outline::Triangles(std::span<const Vec2> points) { return EarCutter(points).Run(); }

std::vector<Outline::Points> Outline::ConvexParts(std::span<const Vec2> points, std::size_t mostCorners) {
    return PartJoiner(points, mostCorners).Run();
}

}  // namespace game
