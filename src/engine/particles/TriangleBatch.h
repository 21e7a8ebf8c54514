// Collects triangles of one renderer and hands them to the painter in as few calls as their textures allow.
#pragma once
#include "engine/render/Painter.h"

namespace game {

class TriangleBatch {
public:
    TriangleBatch(Painter& painter, const Material* material, const MaterialValues& overrides);

    // Returns the vertices: upper left, upper right, lower left, lower right. They are valid until the next call.
    Vertex* Quad(const Ref<Texture>& texture, const Affine& place, const Area& area, const Area& uv, uint32_t light,
                 uint32_t dark = 0);
    // Returns room for a band of vertex pairs, one vertex on each side. Fill it before the next call.
    Vertex* Band(const Ref<Texture>& texture, std::size_t pairs);
    void End();  // Call it after the last triangle.

private:
    Painter& m_painter;
    const Material* m_material;
    const MaterialValues& m_overrides;
    Ref<Texture> m_texture;
};

const Material* PlainMaterial(Blend blend);  // Returns null for normal blending, which needs no material.

}  // namespace game
