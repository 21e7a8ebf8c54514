/*
 * Checks and stores triangles, and draws them where an object stands. Mesh::Set replaces the data
 * and raises the version. MeshRenderer::Draw compares that version, the object's move count and
 * the tint with those of its last placing, and transforms the vertices again if one of them
 * differs.
 */
#include "engine/render/Mesh.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {

void Mesh::Set(std::vector<Vertex> vertices, std::vector<uint16_t> indices) {
    // All checks come before the first change, so a Set that throws leaves the old triangles in
    // place. An index has 16 bits and reaches no vertex beyond 65535.
    if (vertices.size() > 65536) throw ArgumentError("a mesh has at most 65536 vertices");
    if (indices.size() % 3) throw ArgumentError("a mesh has three indices for each triangle");
    for (auto i : indices)
        if (i >= vertices.size()) throw ArgumentError("an index of a mesh leads to no vertex");
    m_vertices = std::move(vertices);
    m_indices = std::move(indices);
    m_bounds = m_vertices.empty() ? Area() : Area(m_vertices[0].at, m_vertices[0].at);
    for (auto& v : m_vertices) m_bounds = m_bounds.With(v.at);
    ++m_version;
}

void MeshRenderer::Describe(Fields& f) {
    Renderer::Describe(f);
    f("sprite", m_sprite);
}

void MeshRenderer::SetSprite(const Ref<Sprite>& sprite) {
    m_sprite = sprite;
    // Dropping the texture makes the next Draw cut one from the new sprite. A texture given by
    // SetTexture goes too.
    m_texture = nullptr;
}

Area MeshRenderer::Bounds() const { return m_mesh ? OwnerPtr()->World().Bounds(m_mesh->Bounds()) : Area(); }

static uint32_t Tinted(uint32_t color, Color tint) {
    // Red is in the lowest byte and alpha in the highest. The parts run from 0 to 255 until the
    // factor below scales them: 255 under a tint of 0.5 becomes 0.5.
    Color c{static_cast<float>(color & 255), static_cast<float>(color >> 8 & 255),
            static_cast<float>(color >> 16 & 255), static_cast<float>(color >> 24)};
    return (c * tint * (1 / 255.0f)).Packed();
}

void MeshRenderer::Draw(Painter& painter) {
    if (!m_mesh || m_mesh->Indices().empty()) return;
    if (!m_texture && m_sprite) m_texture = m_sprite->Cut();
    auto& e = *OwnerPtr();
    std::array<uint32_t, 3> now{e.Moves(), static_cast<uint32_t>(m_mesh->Version()), m_color.Packed()};
    if (m_placed.size() != m_mesh->Vertices().size() || now != m_placedFor) {
        m_placedFor = now;
        m_placed = m_mesh->Vertices();
        for (auto& v : m_placed) {
            v.at = e.World() * v.at;
            if (m_color != Color()) v.light = Tinted(v.light, m_color);
        }
    }
    painter.Triangles(m_texture, m_placed, m_mesh->Indices(), m_material.Get(), &m_overrides);
}

COMPONENT(MeshRenderer);

}  // namespace game
