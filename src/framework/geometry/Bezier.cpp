/*
 * Evaluates and edits a chain of cubic segments whose tangents are stored as offsets from their
 * node. GetPoint turns one parameter into a segment and a place within it, and
 * GetPointBetweenNodes computes the point there. Arc lengths are sums over GetPoint, and the
 * search for a length halves its range over those sums. Access by index goes through Item, which
 * checks the range.
 */
#include "framework/geometry/Bezier.h"

#include "engine/core/Game.h"

namespace game::geometry {

void BezierNode::Describe(Fields& f) {
    f("position", Position)("tangent0", Tangent0)("tangent1", Tangent1);
    f("tangetType0", TangentType0)("tangetType1", TangentType1);  // Stored levels spell it like this.
}

void BezierNode::SetForwardTangent(Vec3 tangent) {
    Tangent0 = tangent;
    // The type of the side being set decides; that of the other side is not looked at.
    if (TangentType0 == TangentType::Mirrored) Tangent1 = tangent * -1;
}

void BezierNode::SetBackwardTangent(Vec3 tangent) {
    Tangent1 = tangent;
    if (TangentType1 == TangentType::Mirrored) Tangent0 = tangent * -1;
}

void BezierNode::Set(Vec3 position, Vec3 tangent0, Vec3 tangent1) {
    Position = position;
    Tangent0 = tangent0;
    Tangent1 = tangent1;
}

void BezierNode::SetTangentType(int index, TangentType type) {
    if (index == 0) TangentType0 = type;
    if (index == 1) TangentType1 = type;
}

BezierNode* Bezier::Item(int index) {
    return index >= 0 && index < Count() ? &Nodes[static_cast<std::size_t>(index)] : nullptr;
}

BezierNode& Bezier::AddNode(Vec3 pos, Vec3 dir0, Vec3 dir1) { return Nodes.emplace_back(BezierNode{pos, dir0, dir1}); }

static BezierNode& Existing(Bezier& bezier, int index) {
    if (auto* node = bezier.Item(index)) return *node;
    throw ArgumentError("a curve has no node " + std::to_string(index));
}

void Bezier::RemoveNode(int index) {
    // Called for its check alone: erasing outside the vector would be undefined.
    Existing(*this, index);
    Nodes.erase(Nodes.begin() + index);
}

void Bezier::SwapNodes(int node1, int node2) { std::swap(Existing(*this, node1), Existing(*this, node2)); }

// Goes upwards by swaps of neighbours, also for a lower target: of 4 nodes, 2 to 1 swaps 2-3, 3-0
// and 0-1. A bad index changes nothing here, whereas SwapNodes throws.
void Bezier::SetNodeIndex(int from, int to) {
    if (!Item(from) || !Item(to)) return;
    while (from != to) {
        int next = (from + 1) % Count();
        SwapNodes(from, next);
        from = next;
    }
}

void Bezier::ConfineToAxisSpace(data::Math::AxisSpace space) {
    using Space = data::Math::AxisSpace;
    auto flat = [&](Vec3 v) {
        return Vec3(space == Space::YZ ? 0 : v.x, space == Space::XZ ? 0 : v.y, space == Space::XY ? 0 : v.z);
    };
    for (auto& node : Nodes) {
        node.Position = flat(node.Position);
        // For a node mirrored on both sides the backward tangent wins, as the next call reads the
        // forward one that this call has just written.
        node.SetBackwardTangent(flat(node.Tangent1));
        node.SetForwardTangent(flat(node.Tangent0));
    }
}

Vec3 Bezier::GetPoint(float ct, bool loop, Vec3 root) const {
    if (Count() < 2) return {};
    int segments = loop ? Count() : Count() - 1;
    // Open with 5 nodes there are 4 segments: ct 0.6 gives 2.4, which is segment 2 at t 0.4.
    float along = Clamp01(ct) * static_cast<float>(segments);
    int i = std::min(static_cast<int>(along), segments - 1);  // The end belongs to the last segment.
    return GetPointBetweenNodes(i, (i + 1) % Count(), along - static_cast<float>(i), root);
}

Vec3 Bezier::GetPointBetweenNodes(int node1index, int node2index, float t, Vec3 root) const {
    auto* from = Item(node1index);
    auto* to = Item(node2index);
    if (!from || !to) throw ArgumentError("a curve was followed between nodes that it does not have");
    t = Clamp01(t);
    float s = 1 - t;
    // The two inner control points, as absolute positions. At t 0.5 the four weights are 1/8, 3/8,
    // 3/8 and 1/8.
    Vec3 leaving = from->Position + from->Tangent0, arriving = to->Position + to->Tangent1;
    return root + from->Position * (s * s * s) + leaving * (3 * s * s * t) + arriving * (3 * s * t * t) +
           to->Position * (t * t * t);
}

// A cubic segment stays within the hull of its four control points, so the area holds the whole
// curve, though it may be larger than needed.
Area Bezier::GetBounds(Vec3 center) const {
    Area bounds(center.XY(), center.XY());
    for (auto& node : Nodes)
        for (auto& p : {node.Position, node.Position + node.Tangent0, node.Position + node.Tangent1})
            bounds = bounds.With(p.XY());
    return bounds;
}

float Bezier::GetArcLength(float start, float end, int numIntervals) const {
    float length = 0, step = (end - start) / static_cast<float>(numIntervals);
    Vec3 last = GetPoint(start, /*loop=*/false);
    for (int i = 1; i <= numIntervals; ++i) {
        Vec3 next = GetPoint(start + static_cast<float>(i) * step, /*loop=*/false), piece = next - last;
        length += std::hypot(piece.x, piece.y, piece.z);
        last = next;
    }
    return length;
}

// The length grows with the parameter, so halving works: if 0.5 is too short, 0.75 is next. For a
// length beyond the end the result nears 1. Each try measures from 0 again, over 101 points.
float Bezier::FindParameterByArcLength(float s, float tolerance) const {
    constexpr int INTERVALS = 100, MOST_HALVINGS = 64;  // A length beyond the end is never reached.
    if (std::abs(s) <= tolerance) return 0;
    float low = 0, high = 1, middle = 0.5f;
    for (int i = 0; i < MOST_HALVINGS; ++i) {
        middle = (low + high) / 2;
        float length = GetArcLength(0, middle, INTERVALS);
        if (std::abs(length - s) <= tolerance) break;
        (s > length ? low : high) = middle;
    }
    return middle;
}

}  // namespace game::geometry
