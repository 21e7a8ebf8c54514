// BezierCurve: an object's curve, from which its ground, path or mesh is built.
//   "BezierCurve": { "loop": true, "bezierCurve": { "nodes": [ { "position": [0, 0], "tangent0": [1, 0], ... } ] } }
#pragma once
#include "engine/scene/Component.h"
#include "framework/geometry/Bezier.h"

namespace game::geometry {

class BezierCurve : public Component {
public:
    void Describe(Fields& f) override {
        f("bezierPrecision", m_bezierPrecision)("loop", m_loop)("bezierCurve", m_bezierCurve);
    }

    int BezierPrecision() const { return std::clamp(m_bezierPrecision, 1, 15); }  // In samples for each node.

    void SetBezierPrecision(int precision) { m_bezierPrecision = precision; }

    bool Loop() const { return m_loop; }  // A loop is closed.

    void SetLoop(bool loop) { m_loop = loop; }

    Bezier& Curve() { return m_bezierCurve; }

    Ref<Entity> CachedTf() const { return Owner(); }

    void Init();  // A curve without nodes becomes a rounded square.

    int SampleCount() const { return m_bezierCurve.Count() * BezierPrecision(); }

    Vec2 Sample(int i) const { return Sample(i, m_loop); }  // 0 to SampleCount, from end to end

    Vec2 Sample(int i, bool loop) const;

private:
    int m_bezierPrecision = 10;
    bool m_loop = false;
    Bezier m_bezierCurve;
};

}  // namespace game::geometry
