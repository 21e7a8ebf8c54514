/*
 * Gives an empty curve a default shape and turns sample numbers into points: with 4 nodes and
 * precision 10, sample 20 lies at 20 / 40 = 0.5.
 */
#include "framework/geometry/BezierCurve.h"

#include "engine/core/Game.h"

namespace game::geometry {

void BezierCurve::Init() {
    if (m_bezierCurve.Count() > 0) return;
    m_bezierCurve.AddNode({1, 1}, {0.5f, -0.5f});
    m_bezierCurve.AddNode({1, -1}, {-0.5f, -0.5f});
    m_bezierCurve.AddNode({-1, -1}, {-0.5f, 0.5f});
    m_bezierCurve.AddNode({-1, 1}, {0.5f, 0.5f});
    for (auto& node : m_bezierCurve.Nodes) node.TangentType0 = node.TangentType1 = BezierNode::TangentType::Mirrored;
    m_loop = true;
}

Vec2 BezierCurve::Sample(int i, bool loop) const {
    // GetPoint clamps, so a number beyond SampleCount gives the end point.
    return m_bezierCurve.GetPoint(static_cast<float>(i) / static_cast<float>(SampleCount()), loop).XY();
}

COMPONENT(BezierCurve);

}  // namespace game::geometry
