/*
 * Makes an outline by drawing the renderers of its object and children once more, through a
 * painter that shifts and recolours their triangles. Draw wraps the real painter in a Spreader and
 * passes that to the renderers which ForEach finds; each batch of triangles they send is repeated
 * in 8 or 16 directions. Bounds joins the areas of the same renderers and widens them by the same
 * width.
 */
#include "engine/render/OutlineRenderer.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {

// Draws each triangle several times, moved in all directions, in one colour: together they stick out by the width.
class Spreader : public Painter {
public:
    Spreader(Painter& to, float width, Color color) : m_to(to), m_color(color.Packed()) {
        // The copies are 45 or 22.5 degrees apart. The wider the edge, the further apart
        // neighbouring copies lie, so wide ones take the finer steps.
        int count = width > 3 * to.PixelSize() ? 16 : 8;
        for (int i = 0; i < count; ++i)
            m_moves.push_back(Vec2(width, 0).Turned(360.0f * static_cast<float>(i) / static_cast<float>(count)));
    }

    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material* material, const MaterialValues*) override {
        if (material && material->blend != Blend::Normal) return;  // Light and shade have no edge.
        m_vertices.assign(vertices.begin(), vertices.end());
        // With light and dark alike, the greys of the picture no longer matter and only its alpha
        // shapes the copy.
        for (auto& v : m_vertices) v.light = v.dark = (m_color & 0xFFFFFF) | Alpha(v.light) << 24;
        for (auto move : m_moves) {
            // Positions start from the given vertices each time, so the moves don't add up.
            for (std::size_t i = 0; i < vertices.size(); ++i) m_vertices[i].at = vertices[i].at + move;
            m_to.Triangles(texture, m_vertices, indices);
        }
    }

    float PixelSize() const override { return m_to.PixelSize(); }

private:
    // Multiplies two alphas of 0 to 255: 128 and 128 give 64.
    uint32_t Alpha(uint32_t light) const { return (light >> 24) * (m_color >> 24) / 255; }

    Painter& m_to;
    uint32_t m_color;
    std::vector<Vec2> m_moves;
    std::vector<Vertex> m_vertices;
};
}  // namespace

template <class F> void OutlineRenderer::ForEach(F&& use) const {
    // Outlines are left out, since one that reached itself would call its own Draw without end.
    for (auto& r : OwnerPtr()->FindAllInChildren<Renderer>())
        if (r->IsActiveAndEnabled() && !r.As<OutlineRenderer>()) use(*r);
}

void OutlineRenderer::Describe(Fields& f) {
    Renderer::Describe(f);
    f("width", m_width);
}

float OutlineRenderer::InWorld() const { return m_width * ArtPixel() * OwnerPtr()->World().MeanScale(); }

Area OutlineRenderer::Bounds() const {
    std::optional<Area> all;
    ForEach([&](Renderer& r) { all = all ? all->Joined(r.Bounds()) : r.Bounds(); });
    if (!all) return {};
    float width = InWorld();
    return {all->min - Vec2(width, width), all->max + Vec2(width, width)};
}

void OutlineRenderer::Draw(Painter& painter) {
    Spreader spreader(painter, InWorld(), m_color);
    ForEach([&](Renderer& r) { r.Draw(spreader); });
}

COMPONENT(OutlineRenderer);

}  // namespace game
