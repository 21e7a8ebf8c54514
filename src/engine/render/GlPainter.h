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

    void ToWindow(int width, int height);
    void ToTexture(const Ref<Texture>& texture);
    void Clear(Color color);
    void SetView(const Affine& toClip, float pixelSize);  // from the world to -1..1, y upwards
    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material* material, const MaterialValues* overrides) override;
    float PixelSize() const override { return m_pixelSize; }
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
    void Target(GLuint framebuffer, int width, int height, float up);

    State m_state;
    const MaterialValues* m_overrides = nullptr;
    std::vector<Vertex> m_vertices;
    std::vector<uint16_t> m_indices;
    GLuint m_vertexBuffer = 0, m_indexBuffer = 0, m_framebuffer = 0;
    Affine m_toClip;
    float m_pixelSize = 1, m_up = 1;  // m_up: -1 where the first row is the top one
    int m_draws = 0;
};

}  // namespace game
