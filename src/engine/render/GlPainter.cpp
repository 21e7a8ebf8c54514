/*
 * Collects triangles in memory and hands them to OpenGL in as few draws as it can. Triangles adds
 * to the waiting vertices and indices while the state stays the same, and Flush sends them.
 * Waiting triangles belong to the old target, view, clip and erasing mode, so the methods that
 * change one of these flush first. Choose the target, then the view, then the clip: SetView uses
 * the m_up that the target has set, and puts the clip back to the whole view.
 */
#include "engine/render/GlPainter.h"

#include "engine/core/Game.h"
#include "engine/render/GlTextures.h"

namespace game {

GlPainter& GlPainter::Get() {
    static auto& s_painter = *new GlPainter;  // It never ends, since textures may outlive main.
    return s_painter;
}

// Both buffers stay bound from here on, and Flush fills whatever is bound. Code that binds a
// buffer of its own must therefore bind these again.
GlPainter::GlPainter() {
    glGenBuffers(1, &m_vertexBuffer);
    glGenBuffers(1, &m_indexBuffer);
    glGenFramebuffers(1, &m_framebuffer);
    glBindBuffer(GL_ARRAY_BUFFER, m_vertexBuffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, m_indexBuffer);

    // The order is that of the locations 0 to 4 in the vertex shader. GL_TRUE below turns colour
    // bytes into 0 to 1 and has no effect on floats.
    struct {
        GLint count;
        GLenum type;
        std::size_t offset;
    } fields[] = {{2, GL_FLOAT, offsetof(Vertex, at)},
                  {2, GL_FLOAT, offsetof(Vertex, uv)},
                  {4, GL_UNSIGNED_BYTE, offsetof(Vertex, light)},
                  {4, GL_UNSIGNED_BYTE, offsetof(Vertex, dark)},
                  {2, GL_FLOAT, offsetof(Vertex, spot)}};

    for (GLuint i = 0; i < std::size(fields); ++i) {
        glEnableVertexAttribArray(i);
        glVertexAttribPointer(i, fields[i].count, fields[i].type, GL_TRUE, sizeof(Vertex),
                              reinterpret_cast<const void*>(fields[i].offset));
    }
    glEnable(GL_BLEND);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

// In a view 100 pixels wide, a box from -0.5 to 0.113 covers the pixels 25 to 55.65. It is widened
// to 25 to 56, so the box becomes -0.5 to 0.12 and the part is 31 pixels wide. The caller's box is
// changed too, so that it matches the part exactly.
GlPainter::View GlPainter::View::Part(Area& box) const {
    Vec2 half(static_cast<float>(width) / 2, static_cast<float>(height) / 2), pixel(1 / half.x, 1 / half.y);
    Vec2 first = (box.min + Vec2(1, 1)) * half, last = (box.max + Vec2(1, 1)) * half;
    first = {std::floor(first.x), std::floor(first.y)};
    last = {std::ceil(last.x), std::ceil(last.y)};
    box = {first * pixel - Vec2(1, 1), last * pixel - Vec2(1, 1)};
    Vec2 size = last - first;
    // The inverse moves the widened box onto -1..1, so that it fills the view of the part.
    return {Affine::Of(box.Center(), 0, size * pixel * 0.5f).Inverse() * toClip, static_cast<int>(size.x),
            static_cast<int>(size.y), pixelSize};
}

// The upper corner is never below the lower one, so boxes that do not meet give a box without
// size, which IsEmpty recognises. For 0 to 0.5 and 0.7 to 1 the result is 0.7 to 0.7.
Area GlPainter::Clip::Within(const Area& o) const {
    Vec2 min(std::max(box.min.x, o.min.x), std::max(box.min.y, o.min.y));
    return {min, {std::max(min.x, std::min(box.max.x, o.max.x)), std::max(min.y, std::min(box.max.y, o.max.y))}};
}

void GlPainter::ToWindow() {
    Flush();
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    m_up = 1;
}

void GlPainter::ToTexture(const Ref<Texture>& texture) {
    Flush();
    GLuint handle = GlTextures::Get(texture);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, handle, 0);
    // Row 0 is the bottom one for OpenGL but the top one in a texture, so y is turned over while
    // drawing to textures. This way ReadBack gets the top row first.
    m_up = -1;
}

void GlPainter::Clear(Color c) {
    Flush();
    // The scissor box would limit glClear as well. SetBox sets it again before the next draw.
    glDisable(GL_SCISSOR_TEST);
    glClearColor(c.r * c.a, c.g * c.a, c.b * c.a, c.a);
    glClear(GL_COLOR_BUFFER_BIT);
}

void GlPainter::SetView(const View& view) {
    Flush();
    glViewport(0, 0, view.width, view.height);
    m_view = view;
    // The turn is part of the matrix from here on, so a target chosen later does not change it
    // until the next SetView.
    m_view.toClip = Affine{1, 0, 0, m_up, {}} * view.toClip;
    m_clip = {};
}

void GlPainter::SetClip(const Clip& clip) {
    if (clip.box == m_clip.box && clip.cover == m_clip.cover) return;
    Flush();
    m_clip = clip;
}

void GlPainter::SetErasing(bool erasing) {
    Flush();
    m_erasing = erasing;
}

void GlPainter::SetBox() const {
    static const Area ALL = Clip().box;
    if (m_clip.box == ALL) {
        glDisable(GL_SCISSOR_TEST);
        return;
    }
    // Both edges are rounded in the same way, so boxes that share an edge meet without a gap or an
    // overlap. In 100 pixels, -0.5 gives pixel 25.
    auto pixel = [](float at, int size) {
        return static_cast<GLint>(std::lround((at + 1) / 2 * static_cast<float>(size)));
    };
    Area box = m_clip.box;
    // The clip box has y upwards, but the drawing is turned over. A box from 0.2 to 1 becomes -1
    // to -0.2, which are the first rows of the texture.
    if (m_up < 0) box = {{box.min.x, -box.max.y}, {box.max.x, -box.min.y}};
    GLint x = pixel(box.min.x, m_view.width), y = pixel(box.min.y, m_view.height);
    glEnable(GL_SCISSOR_TEST);
    glScissor(x, y, std::max(0, pixel(box.max.x, m_view.width) - x), std::max(0, pixel(box.max.y, m_view.height) - y));
}

// One reference means that only the pool holds the texture, so nobody is borrowing it. Sizes are
// rounded up to steps of 64 so that similar requests share a texture: 100 gives 128, and 64 stays
// 64.
Ref<Texture> GlPainter::Spare(int width, int height) {
    constexpr int STEP = 64, KEPT = 1000;  // Both count draws.
    auto rounded = [](int size) { return (size + STEP - 1) / STEP * STEP; };
    std::erase_if(m_spare, [&](auto& s) { return s.texture.GetCell()->refs == 1 && m_draws - s.used > KEPT; });
    for (auto& s : m_spare)
        if (s.texture.GetCell()->refs == 1 && s.texture->Width() == rounded(width) &&
            s.texture->Height() == rounded(height)) {
            s.used = m_draws;
            return s.texture;
        }
    m_spare.push_back({Texture::ForDrawing(rounded(width), rounded(height)), m_draws});
    return m_spare.back().texture;
}

void GlPainter::ReadBack(Texture& texture) {
    // This flushes, and it leaves the texture as the target. The caller must choose a target and a
    // view again before drawing on.
    ToTexture(&texture);
    std::vector<uint8_t> pixels(static_cast<std::size_t>(texture.Width()) * static_cast<std::size_t>(texture.Height()) *
                                4);
    glReadPixels(0, 0, texture.Width(), texture.Height(), GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    texture.Write(0, 0, texture.Width(), texture.Height(), pixels.data());
    // The device already has these pixels, so the mark is taken off again to save an upload.
    texture.TakeDirty();
}

static uint32_t Faded(uint32_t color, float fade) {
    auto alpha = static_cast<uint32_t>(static_cast<float>(color >> 24) * fade + 0.5f);
    return (color & 0xFFFFFF) | alpha << 24;
}

void GlPainter::Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices,
                          std::span<const uint16_t> indices, const Material* material,
                          const MaterialValues* overrides) {
    constexpr std::size_t MOST = 65536;  // An index cannot count further.
    if (vertices.size() > MOST) throw ArgumentError("more than 65536 vertices were drawn at once");
    static const std::string PLAIN = "plain";
    if (texture && texture->IsDirty()) Flush();  // The waiting triangles need its old pixels.
    State state;
    state.shader = &GlShader::Get(material ? material->shader : PLAIN, m_clip.cover != nullptr);
    state.texture = GlTextures::Get(texture);
    state.material = state.shader->HasValues() ? material : nullptr;
    state.multiply = material && material->blend == Blend::Multiply;
    // Overrides are not part of the state and belong to the caller. Such triangles are drawn alone
    // and before returning, with one flush ahead of them and one after.
    bool own = state.material && overrides && !overrides->Empty();
    if (own || state != m_state || m_vertices.size() + vertices.size() > MOST) Flush();
    m_state = state;

    auto first = static_cast<uint16_t>(m_vertices.size());
    // This replaces the top byte of the dark colour, whatever the caller put there. It alone tells
    // additive triangles from normal ones, so both fit into one draw.
    uint32_t covers = material && material->blend == Blend::Add ? 0xFF000000 : 0;
    for (auto v : vertices) {
        v.dark = (v.dark & 0xFFFFFF) | covers;
        if (m_fade < 1) v.light = Faded(v.light, m_fade);
        m_vertices.push_back(v);
    }
    // Indices count from the first vertex of this call. With 4 vertices waiting, index 0 becomes
    // 4.
    for (auto i : indices) m_indices.push_back(static_cast<uint16_t>(first + i));
    if (!own) return;
    m_overrides = overrides;
    Flush();
    m_overrides = nullptr;
}

void GlPainter::Flush() {
    if (m_indices.empty()) return;
    auto& shader = *m_state.shader;
    SetBox();
    shader.Use(m_view.toClip);
    if (m_clip.cover) {
        shader.SetMask(m_clip.toCover);
        GlTextures::Bind(GlShader::MASK_UNIT, m_clip.cover);
    }
    if (m_state.material)
        shader.Apply({&Material::Globals(), &m_state.material->values, m_overrides}, &GlTextures::Bind);
    glBindTexture(GL_TEXTURE_2D, m_state.texture);
    // With GL_ZERO nothing is added and the source's alpha only takes away: an alpha of 0.25
    // leaves three quarters of the pixel. Erasing goes before multiplying.
    glBlendFunc(m_erasing ? GL_ZERO : m_state.multiply ? GL_DST_COLOR : GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    auto fill = [](GLenum buffer, auto& data) {
        glBufferData(buffer, static_cast<GLsizeiptr>(data.size() * sizeof data[0]), data.data(), GL_STREAM_DRAW);
    };
    fill(GL_ARRAY_BUFFER, m_vertices);
    fill(GL_ELEMENT_ARRAY_BUFFER, m_indices);
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(m_indices.size()), GL_UNSIGNED_SHORT, nullptr);
    m_vertices.clear();
    m_indices.clear();
    // The count is also the clock by which Spare lets go of unused textures.
    ++m_draws;
}

}  // namespace game
