// TrailRenderer: a band of light behind a moving object.
//   "TrailRenderer": { "time": 0.4, "width": 0.3, "colorOverLength": [ "#fff6c0", "#ffb03000" ], "blend": "Add" }
#pragma once
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Renderer.h"

namespace game {

struct TrailSettings {
    float time = 0.5f;            // seconds it reaches back
    float width = 0.2f;           // world units, in the UI too
    float leastDistance = 0.03f;  // between two of its points
    Curve widthOverLength;        // a factor, from the object (0) to the end (1); without one it narrows to a point
    ColorCurve colorOverLength;
    Ref<Sprite> sprite;  // lies along it, its right edge at the object; none: soft light
    Blend blend = Blend::Normal;
    bool growing = true;  // false: no new points, it runs out
    bool unscaled = false;
    void Describe(Fields& f);
};

class TrailRenderer : public Renderer {
public:
    TrailRenderer() { m_behind = true; }

    void Describe(Fields& f) override;
    void OnEnabled() override;  // it begins anew
    void OnDisabled() override;
    void Draw(Painter& painter) override;

    Area Bounds() const override { return m_bounds; }

    TrailSettings& Settings() { return m_settings; }

    void Clear() { m_points.clear(); }  // begins anew where the object then is: for one that jumps

private:
    friend void StepTrails();

    struct Point {
        Vec2 at;
        float age = 0;
    };

    void Step(float seconds);
    float Width() const;  // in the world

    TrailSettings m_settings;
    std::vector<Point> m_points;  // the oldest first, the object's own place last
    Area m_bounds;
};

}  // namespace game
