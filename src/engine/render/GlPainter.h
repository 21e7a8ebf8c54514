// GlPainter: draws with OpenGL ES 3. There is one for the whole run, whatever windows come and go.
// Colours are premultiplied, so normal and additive pictures share a draw; a new one begins with another texture,
// shader, material with values, or a multiplying material.
#pragma once
#include "engine/render/GlShader.h"
#include "engine/render/Painter.h"

namespace game {

class GlPainter final : public Painter {
public:
    static GlPainter& Get();  // a context must be current, the same one each time

    void ToWindow();
    void ToTexture(const Ref<Texture>& texture);
    void Clear(Color color);

    struct View {
        Affine toClip;               // from the world to -1..1, y upwards
        int width, height;           // pixels; a texture may have more than it shows
        float pixelSize;             // in the world
        View Part(Area& box) const;  // of -1..1; the box is widened to whole pixels
    };

    void SetView(const View& view);  // after the target

    struct Clip {
        Area box{{-1, -1}, {1, 1}};            // the part of the view that is drawn to
        Ref<Texture> cover;                    // whose alpha fades all that is drawn; none: nothing fades
        Affine toCover;                        // from the world
        Area Within(const Area& other) const;  // what lies in both boxes

        bool IsEmpty() const { return box.min.x >= box.max.x || box.min.y >= box.max.y; }
    };

    void SetClip(const Clip& clip);
    void SetErasing(bool erasing);  // takes away where it would draw
    // For as long as the reference lives; at least as large, and with anything in it.
    Ref<Texture> Spare(int width, int height);
    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material* material, const MaterialValues* overrides) override;

    float PixelSize() const override { return m_view.pixelSize; }

    void Flush();
    void ReadBack(Texture& texture);  // brings what was drawn into it to its pixels

    int Draws() const { return m_draws; }  // since the start

private:
    struct State {
        GLuint texture = 0;
        GlShader* shader = nullptr;
        const Material* material = nullptr;  // only where the shader has values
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
    float m_up = 1;  // -1 where the first row is the top one
    bool m_erasing = false;
    int m_draws = 0;

    struct Pooled {
        Ref<Texture> texture;
        int used;  // m_draws at that time
    };

    std::vector<Pooled> m_spare;
};

}  // namespace game
