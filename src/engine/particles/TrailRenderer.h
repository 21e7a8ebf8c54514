// TrailRenderer: a band of light behind a moving object.
//   "TrailRenderer": { "time": 0.4, "width": 0.3, "colorOverLength": [ "#fff6c0", "#ffb03000" ], "blend": "Add" }
#pragma once
#include "engine/particles/ParticleSettings.h"
#include "engine/render/Renderer.h"

namespace game {

struct TrailSettings {
    float time = 0.5f;            // Its length in seconds.
    float width = 0.2f;           // In world units, also in the UI.
    float leastDistance = 0.03f;  // The least distance between two of its points.
    Curve widthOverLength;  // A factor from the object (0) to the end (1). Without one, the trail narrows to a point.
    ColorCurve colorOverLength;
    Ref<Sprite> sprite;  // Its right edge is at the object. Without one, the trail is a soft light.
    Blend blend = Blend::Normal;
    bool growing = true;  // When false, no points are added and the trail fades out.
    bool unscaled = false;
    void Describe(Fields& f);
};

class TrailRenderer : public Renderer {
public:
    TrailRenderer() { m_behind = true; }

    void Describe(Fields& f) override;
    void OnEnabled() override;  // Starts a new trail.
    void OnDisabled() override;
    void Draw(Painter& painter) override;

    Area Bounds() const override { return m_bounds; }

    TrailSettings& Settings() { return m_settings; }

    void Clear() { m_points.clear(); }  // Starts a new trail. Call it when the object jumps.

private:
    friend void StepTrails();

    struct Point {
        Vec2 at;
        float age = 0;
    };

    void Step(float seconds);
    float Width() const;  // In world units.

    TrailSettings m_settings;
    std::vector<Point> m_points;  // The oldest point is first and the object's own position last.
    Area m_bounds;
};

}  // namespace game
