/*
 * Records where an object has been and draws a tapering band along it. Each frame, after the
 * objects have moved, StepTrails lets each enabled trail age its points, drop the old ones and
 * follow the object. Draw then cuts the end to the exact time, smooths the line into s_band and
 * hands it to DrawRibbon. Both buffers are shared by all trails, so each Draw must refill them.
 */
#include "engine/particles/TrailRenderer.h"

#include "engine/core/Game.h"
#include "engine/particles/Ribbon.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"

namespace game {

static std::vector<TrailRenderer*> s_trails;
static std::vector<Vec2> s_line;  // These two keep their memory from frame to frame.
static std::vector<RibbonPoint> s_band;

void TrailSettings::Describe(Fields& f) {
    f("time", time)("width", width)("leastDistance", leastDistance)("widthOverLength", widthOverLength);
    f("colorOverLength", colorOverLength)("sprite", sprite)("blend", blend)("growing", growing)("unscaled", unscaled);
}

void TrailRenderer::Describe(Fields& f) {
    Renderer::Describe(f);
    m_settings.Describe(f);
}

void TrailRenderer::OnEnabled() {
    Renderer::OnEnabled();
    s_trails.push_back(this);
    // Points from before would otherwise be joined to the object's new place by a straight band.
    Clear();
}

void TrailRenderer::OnDisabled() {
    Renderer::OnDisabled();
    std::erase(s_trails, this);
}

void StepTrails() {
    for (auto* trail : s_trails) trail->Step(trail->m_settings.unscaled ? Time::UnscaledDelta() : Time::Delta());
}

FRAME_STEP(Phase::LateUpdate, StepTrails);  // By then, all objects have moved.

float TrailRenderer::Width() const {
    return m_settings.width * ArtPixel() * PIXELS_PER_UNIT * OwnerPtr()->World().MeanScale();
}

void TrailRenderer::Step(float seconds) {
    auto& all = m_points;
    for (auto& p : all) p.age += seconds;
    while (all.size() > 1 && all[1].age > m_settings.time) all.erase(all.begin());  // The end is past the first.
    if (m_settings.growing) {
        Vec2 now = OwnerPtr()->Position();
        // The last point follows the object at age 0. Another is added only when the object is at
        // least leastDistance from the point before the last, and the former last point then stays
        // where it was.
        if (all.size() < 2 || Distance(all[all.size() - 2].at, now) >= m_settings.leastDistance) all.push_back({now});
        all.back() = {now};
    } else if (!all.empty() && all.back().age > m_settings.time) {
        // The loop above keeps one point, so the last is removed here once it is too old.
        all.clear();
    }
    m_bounds = {{INFINITY, INFINITY}, {-INFINITY, -INFINITY}};
    for (auto& p : all) m_bounds = m_bounds.With(p.at);
    Vec2 margin = Vec2(1, 1) * Width();
    m_bounds = {m_bounds.min - margin, m_bounds.max + margin};
}

void TrailRenderer::Draw(Painter& painter) {
    auto& s = m_settings;
    if (m_points.size() < 2) return;
    std::vector<Vec2>& line = s_line;
    line.clear();
    for (auto& p : m_points) line.push_back(p.at);
    auto &last = m_points[0], &before = m_points[1];
    // Moves the end to where the age equals the time, so that the trail shortens smoothly instead
    // of point by point. With time 0.5 and ages 0.52 and 0.48, the end lies half way between the
    // two.
    if (last.age > s.time) line[0] = Lerp(before.at, last.at, (s.time - before.age) / (last.age - before.age));
    std::reverse(line.begin(), line.end());

    // A smooth curve through the points: frames are few where it flies fast.
    constexpr int PARTS = 4;
    s_band.clear();
    float length = 0;
    for (std::size_t i = 0; i + 1 < line.size(); ++i) {
        Vec2 a = line[i ? i - 1 : 0], b = line[i], c = line[i + 1], d = line[std::min(i + 2, line.size() - 1)];
        // Each later piece skips part 0, which is the end of the piece before. 3 points give 5 + 4
        // = 9 band points.
        for (int part = i ? 1 : 0; part <= PARTS; ++part) {
            float t = static_cast<float>(part) / PARTS;
            Vec2 at = 0.5f *
                      (2 * b + t * (c - a) + t * t * (2 * a - 5 * b + 4 * c - d) + t * t * t * (3 * b - a - 3 * c + d));
            if (!s_band.empty()) length += Distance(s_band.back().at, at);
            // The width holds the distance from the object for now, because the share of the whole
            // length is known only after the loop.
            s_band.push_back({at, length});
        }
    }
    float width = Width();
    for (auto& point : s_band) {
        float along = length > 0 ? point.width / length : 0;  // It still holds the distance.
        point.width = width * (s.widthOverLength.Empty() ? 1 - along : s.widthOverLength.Evaluate(along));
        point.color = (m_color * s.colorOverLength.Evaluate(along)).Packed();
    }
    auto sprite = s.sprite ? s.sprite : SoftDot();
    Area uv = sprite->uv;
    // The dot's middle column serves the whole length, so the band is soft across but does not
    // fade along it by the picture.
    if (!s.sprite) uv.min.x = uv.max.x = uv.Center().x;
    TriangleBatch batch(painter, m_material ? m_material.Get() : PlainMaterial(s.blend), m_overrides);
    DrawRibbon(batch, sprite->texture, uv, s_band);
    batch.End();
}

COMPONENT(TrailRenderer);

}  // namespace game
