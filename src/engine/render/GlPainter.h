// GlPainter: draws with OpenGL ES 3. There is one for the whole run, whatever windows come and go.
// Colours are premultiplied, so normal and additive pictures share a draw; a new one begins with another texture,
// shader, material with values, or a multiplying material.
#pragma once
#include "engine/render/GlShader.h"
#include "engine/render/Painter.h"

namespace game {

class GlPainter final : public Painter {
public:
    static GlPainter& Get();  // The same context must be current at every call.

    void ToWindow();
    void ToTexture(const Ref<Texture>& texture);
    void Clear(Color color);

    struct View {
        Affine toClip;               // Maps the world to -1..1, with y upwards.
        int width, height;           // In pixels. The target texture may be larger.
        float pixelSize;             // In world units.
        View Part(Area& box) const;  // The box is in -1..1, and is widened to whole pixels.
    };

    void SetView(const View& view);  // Call it after choosing the target.

    struct Clip {
        Area box{{-1, -1}, {1, 1}};            // Only this part of the view is drawn to.
        Ref<Texture> cover;                    // Its alpha fades everything that is drawn. It may be null.
        Affine toCover;                        // Maps the world to the cover.
        Area Within(const Area& other) const;  // Returns the intersection of both boxes.

        bool IsEmpty() const { return box.min.x >= box.max.x || box.min.y >= box.max.y; }
    };

    void SetClip(const Clip& clip);
    void SetErasing(bool erasing);  // While erasing, the painter removes pixels where it would draw.
    // Lends a texture of at least this size for as long as the reference lives. Its content is undefined.
    Ref<Texture> Spare(int width, int height);
    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material* material, const MaterialValues* overrides) override;

    float PixelSize() const override { return m_view.pixelSize; }

    void Flush();
    void ReadBack(Texture& texture);  // Copies what was drawn into the texture to its pixels in memory.

    int Draws() const { return m_draws; }  // Counts the draw calls since the start.

private:
    struct State {
        GLuint texture = 0;
        GlShader* shader = nullptr;
        const Material* material = nullptr;  // It is set only if the shader has values.
        bool multiply = false;
        bool operator==(const State&) const = default;
    };

    GlPainter();
    void SetBox() const;

    State m_state;
    const MaterialValues* m_overrides = nullptr;
    std::vector<Vertex> m_vertices;
    std::vector<uint16_t> m_indices;
    GLuint m_vertexBuffer = 0, m_indexBuffer = 0, m_framebuffer = 0;
    View m_view{};
    Clip m_clip;
    float m_up = 1;  // It is -1 when the first row is the top one.
    bool m_erasing = false;
    int m_draws = 0;

    struct Pooled {
        Ref<Texture> texture;
        int used;  // The value of m_draws at its last use.
    };

    std::vector<Pooled> m_spare;
};

}  // namespace game
