// A Painter receives the triangles of renderers, in world units of the camera that draws.
#pragma once
#include <span>

#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace game {

// A pixel's colour runs from dark (where the picture is black) to light (where it is white); so one grey picture gives
// any skin. Both are 0xAABBGGRR, not premultiplied; only the alpha of light counts.
struct Vertex {
    Vec2 at;
    Vec2 uv;
    uint32_t light = 0xFFFFFFFF, dark = 0;
    Vec2 spot{};  // The position in the whole picture, from (0, 0) at the lower left to (1, 1). Some materials use it.
};

class Painter {
public:
    virtual ~Painter() = default;
    // Draws in the order of the calls. Without a texture the colour fills the triangles; without a material it is
    // plain.
    virtual void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                           std::span<const uint16_t> indices, const Material* material = nullptr,
                           const MaterialValues* overrides = nullptr) = 0;
    virtual float PixelSize() const = 0;  // Returns the size of one screen pixel in world units.

    void SetFade(float fade) { m_fade = fade; }  // Triangles multiplies every alpha by this.

    void Quad(const Ref<Texture>& texture, const Affine& place, const Area& area, const Area& uv, Color light = {},
              Color dark = {0, 0, 0, 1}, const Material* material = nullptr, const MaterialValues* overrides = nullptr);

protected:
    float m_fade = 1;
};

// NullPainter draws nothing and needs no device. Renderers still do all their work.
class NullPainter : public Painter {
public:
    void Triangles(const Ref<Texture>&, std::span<const Vertex>, std::span<const uint16_t> indices, const Material*,
                   const MaterialValues*) override {
        triangles += indices.size() / 3;
    }

    float PixelSize() const override { return 1 / PIXELS_PER_UNIT; }

    std::size_t triangles = 0;
};

}  // namespace game
