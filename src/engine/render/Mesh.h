// A Mesh holds triangles and may be shared. A MeshRenderer draws one at its object's position.
//   auto mesh = New<Mesh>();  mesh->Set(vertices, indices);  renderer->SetMesh(mesh);
#pragma once
#include "engine/render/Renderer.h"

namespace game {

class Mesh : public Object {
public:
    // Takes at most 65536 vertices in the object's own space, and three indices per triangle.
    void Set(std::vector<Vertex> vertices, std::vector<uint16_t> indices);

    const std::vector<Vertex>& Vertices() const { return m_vertices; }

    const std::vector<uint16_t>& Indices() const { return m_indices; }

    const Area& Bounds() const { return m_bounds; }

    int Version() const { return m_version; }  // Every Set increases it.

private:
    std::vector<Vertex> m_vertices;
    std::vector<uint16_t> m_indices;
    Area m_bounds;
    int m_version = 0;
};

class MeshRenderer : public Renderer {
public:
    void Describe(Fields& f) override;  // The only added field is sprite.
    void Draw(Painter& painter) override;
    Area Bounds() const override;

    const Ref<Mesh>& GetMesh() const { return m_mesh; }

    void SetMesh(const Ref<Mesh>& mesh) { m_mesh = mesh; }

    void SetTexture(const Ref<Texture>& texture) { m_texture = texture; }

    // The sprite is used as a repeating texture, from (0, 0) at the upper left to (1, 1).
    void SetSprite(const Ref<Sprite>& sprite);

private:
    Ref<Mesh> m_mesh;
    Ref<Sprite> m_sprite;
    Ref<Texture> m_texture;

    // The vertices in world space are cached while nothing moves.
    std::vector<Vertex> m_placed;
    std::array<uint32_t, 3> m_placedFor{};  // The move count, mesh version and colour that the cache was made for.
};

}  // namespace game
