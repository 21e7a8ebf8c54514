/*
 * Gathers quads and bands of triangles in two buffers shared by the whole file, and passes them to
 * the painter when the texture changes, when 16-bit indices run out, or when End is called. Since
 * the buffers are shared, two batches must not be filled at the same time. Separately, it keeps
 * one bare material for each blend other than normal that was asked for.
 */
#include "engine/particles/TriangleBatch.h"

#include "engine/core/Game.h"

namespace game {

// Kept from frame to frame, so that drawing allocates nothing.
static std::vector<Vertex> s_vertices;
static std::vector<uint16_t> s_indices;

TriangleBatch::TriangleBatch(Painter& painter, const Material* material, const MaterialValues& overrides)
    : m_painter(painter), m_material(material), m_overrides(overrides) {
    s_vertices.clear();  // A painter that failed may have left some.
    s_indices.clear();
}

Vertex* TriangleBatch::Band(const Ref<Texture>& texture, std::size_t pairs) {
    constexpr std::size_t MOST = 65536;  // An index cannot count further.
    if (m_texture.Ptr() != texture.Ptr() || s_vertices.size() + 2 * pairs > MOST) {
        End();
        m_texture = texture;
    }
    auto first = s_vertices.size(), corners = s_indices.size();
    s_vertices.resize(first + 2 * pairs);
    s_indices.resize(corners + 6 * (pairs - 1));
    // Each step between neighbouring pairs gives two triangles: with first = 4 and three pairs the
    // indices are 4 5 6, 6 5 7, then 6 7 8, 8 7 9.
    for (auto *to = &s_indices[corners], *end = to + 6 * (pairs - 1); to != end; first += 2)
        for (std::size_t corner : {0, 1, 2, 2, 1, 3}) *to++ = static_cast<uint16_t>(first + corner);
    // The loop has moved first on, so the start is counted back from the end.
    return &s_vertices[s_vertices.size() - 2 * pairs];
}

Vertex* TriangleBatch::Quad(const Ref<Texture>& texture, const Affine& place, const Area& a, const Area& uv,
                            uint32_t light, uint32_t dark) {
    auto* v = Band(texture, 2);
    v[0] = {place * Vec2(a.min.x, a.max.y), uv.min, light, dark, {0, 1}};
    v[1] = {place * a.max, {uv.max.x, uv.min.y}, light, dark, {1, 1}};
    v[2] = {place * a.min, {uv.min.x, uv.max.y}, light, dark, {0, 0}};
    v[3] = {place * Vec2(a.max.x, a.min.y), uv.max, light, dark, {1, 0}};
    return v;
}

void TriangleBatch::End() {
    if (!s_indices.empty())
        m_painter.Triangles(m_texture, s_vertices, s_indices, m_material, m_overrides.Empty() ? nullptr : &m_overrides);
    s_vertices.clear();
    s_indices.clear();
}

static std::array<Ref<Material>, 3> s_materials;

STATIC_RESET(ForgetPlainMaterials) { s_materials = {}; }

const Material* PlainMaterial(Blend blend) {
    if (blend == Blend::Normal) return nullptr;
    // The array owns the material, so the returned pointer holds until ForgetPlainMaterials clears
    // it.
    auto& material = s_materials.at(static_cast<std::size_t>(blend));
    if (!material) {
        material = New<Material>();
        material->blend = blend;
    }
    return material.Get();
}

}  // namespace game
