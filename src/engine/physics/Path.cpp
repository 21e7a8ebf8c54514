/*
 * Turns points with handles or rounded corners into samples so close together that straight lines
 * between them can stand for the curve. SamplePath hands the points to a Sampler, whose Run goes
 * from point to point: AddPoint puts down the point or the arc around it, then AddCurve adds the
 * way to the next one. Both append to one list, and each stretch starts at its last sample, so
 * their order matters.
 */
#include "engine/physics/Path.h"

#include "engine/core/Game.h"

namespace game {
namespace {

struct Handles {
    Vec2 previous, next;
};

// A curve from a to d, cut in halves until it is as good as straight.
void AddCurve(Vec2 a, Vec2 b, Vec2 c, Vec2 d, float from, float to, int depth, std::vector<PathSample>& samples) {
    constexpr float TOLERANCE = 0.0015f;  // Half a pixel.
    auto off = [&](Vec2 p) { return Cross(d - a, p - a); };
    // The cross product is the distance from the line a-d times its length, hence TOLERANCE *
    // length below instead of a division.
    float bend = std::max(std::abs(off(b)), std::abs(off(c))), length = Distance(a, d);
    // The dot products refuse handles that point backwards: such a curve may lie on the line and
    // still run past an end.
    bool straight = Dot(b - a, d - a) >= 0 && Dot(c - d, a - d) >= 0 && bend <= TOLERANCE * length;
    if (depth == 0 || straight) {
        // Only the end is added, as the caller has already put down a.
        samples.push_back({d, to});
        return;
    }
    // Repeated midpoints cut the cubic into two that meet in the middle with the same direction.
    Vec2 ab = (a + b) / 2, bc = (b + c) / 2, cd = (c + d) / 2, abc = (ab + bc) / 2, bcd = (bc + cd) / 2;
    Vec2 middle = (abc + bcd) / 2;
    AddCurve(a, ab, abc, middle, from, (from + to) / 2, depth - 1, samples);
    AddCurve(middle, bcd, cd, d, (from + to) / 2, to, depth - 1, samples);
}

class Sampler {
public:
    // Fewer than three points make an open path, even if closed is asked for. The points are only
    // referred to and must outlive the Sampler.
    Sampler(const std::vector<PathPoint>& points, bool closed)
        : m_points(points), m_closed(closed && points.size() > 2) {}

    std::vector<PathSample> Run() {
        std::vector<PathSample> samples;
        std::size_t count = m_points.size();
        for (std::size_t i = 0; i < count; ++i) {
            bool last = i + 1 == count;
            AddPoint(i, samples);
            if (last && !m_closed) break;
            std::size_t next = last ? 0 : i + 1;
            Vec2 end = m_points[next].at;
            if (Rounding(next) > 0) end = Corner(next).first;  // The rounding begins there.
            auto from = samples.back();
            AddCurve(from.at, from.at + HandlesOf(i).next, end + HandlesOf(next).previous, end, from.point,
                     static_cast<float>(i + 1), MOST_HALVINGS, samples);
            if (!last) samples.pop_back();  // The next point adds it again.
        }
        // The last stretch ended where the first sample already is.
        if (m_closed) samples.pop_back();
        return samples;
    }

private:
    // At most 2^6 = 64 samples for one curve.
    static constexpr int MOST_HALVINGS = 6;

    const PathPoint& At(std::size_t i) const { return m_points[i % m_points.size()]; }

    bool IsEnd(std::size_t i) const { return !m_closed && (i == 0 || i + 1 == m_points.size()); }

    // Adding size - 1 keeps the unsigned index from falling below 0 at the first point.
    Vec2 ToPrevious(std::size_t i) const { return At(i + m_points.size() - 1).at - m_points[i].at; }

    Vec2 ToNext(std::size_t i) const { return At(i + 1).at - m_points[i].at; }

    Handles HandlesOf(std::size_t i) const {
        auto& control = m_points[i].control;
        switch (control.type) {
            case PathPointType::Free: return {control.controlPrev, control.controlNext};
            case PathPointType::Locked: return {-control.controlNext, control.controlNext};
            case PathPointType::Sharp:
            case PathPointType::CircleCorner: return {};
            case PathPointType::Auto:
            case PathPointType::AutoSymmetrical: break;
        }
        if (IsEnd(i)) return {};
        constexpr float REACH = 1 / 3.0f;
        // With neighbours at (-3, 0) and (0, 6) from the point, along is (0.71, 0.71) and the
        // handles are 1 and 2 long; AutoSymmetrical makes both 1.
        Vec2 previous = ToPrevious(i), next = ToNext(i),
             along = (next.Normalized() - previous.Normalized()).Normalized();
        float before = previous.Length(), after = next.Length();
        if (control.type == PathPointType::AutoSymmetrical) before = after = std::min(before, after);
        return {-along * (before * REACH), along * (after * REACH)};
    }

    // How far from the point its rounding begins; 0 for none.
    float Rounding(std::size_t i) const {
        auto& control = m_points[i].control;
        if (control.type != PathPointType::CircleCorner || control.radius <= 0 || IsEnd(i)) return 0;
        Vec2 previous = ToPrevious(i), next = ToNext(i);
        float angle = std::abs(std::remainder(previous.Angle() - next.Angle(), 360.0f));
        float far = control.radius / std::max(1e-3f, std::tan(Radians(angle / 2)));
        // Two roundings on one side take at most 0.9 of it, so they cannot overlap.
        return std::min({far, previous.Length() * 0.45f, next.Length() * 0.45f});
    }

    std::pair<Vec2, Vec2> Corner(std::size_t i) const {  // Returns both ends of its rounding.
        float far = Rounding(i);
        Vec2 at = m_points[i].at;
        return {at + ToPrevious(i).Normalized() * far, at + ToNext(i).Normalized() * far};
    }

    void AddPoint(std::size_t i, std::vector<PathSample>& samples) const {
        auto point = static_cast<float>(i);
        if (Rounding(i) <= 0) {
            samples.push_back({m_points[i].at, point});
            return;
        }
        auto [from, to] = Corner(i);
        Vec2 at = m_points[i].at;
        float turn = Radians(180 - std::abs(std::remainder(ToPrevious(i).Angle() - ToNext(i).Angle(), 360.0f)));
        // For a turn of 90 degrees reach is 0.55 of the way to the corner.
        float reach = turn > 1e-3f ? 4 / 3.0f * std::tan(turn / 4) / std::tan(turn / 2) : 0.0f;  // This makes an arc.
        samples.push_back({from, point});
        // The whole arc carries the point's own number.
        AddCurve(from, Lerp(from, at, reach), Lerp(to, at, reach), to, point, point, MOST_HALVINGS, samples);
    }

    const std::vector<PathPoint>& m_points;
    bool m_closed;
};
}  // namespace

std::vector<PathSample> SamplePath(const std::vector<PathPoint>& points, bool closed) {
    return points.empty() ? std::vector<PathSample>() : Sampler(points, closed).Run();
}

}  // namespace game
