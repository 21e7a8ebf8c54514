/*
 * Turns a sprite or a plain texture into the mesh that Graphic draws. Image narrows its rectangle
 * twice, first to the sprite's proportions and then to the filled part, and lets its SpriteShape
 * draw there into a MeshPainter, which stores the triangles in the mesh. The setters mark the mesh
 * dirty, since it holds copies of texture, shape and colour; a new sprite also marks the layout,
 * because the wanted size comes from it.
 */
#include "engine/ui/Image.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {

// Takes what would be drawn into a mesh.
class MeshPainter : public Painter {
public:
    explicit MeshPainter(GraphicMesh& mesh) : m_mesh(mesh) {}

    void Triangles(const Ref<Texture>& texture, std::span<const Vertex> vertices, std::span<const uint16_t> indices,
                   const Material*, const MaterialValues*) override {
        // Each call replaces what the mesh held, so a drawing has to arrive in one call to be kept
        // whole. The material is left out because Graphic::Draw passes its own.
        m_mesh.texture = texture;
        m_mesh.vertices.assign(vertices.begin(), vertices.end());
        m_mesh.indices.assign(indices.begin(), indices.end());
    }

    float PixelSize() const override { return 1; }

private:
    GraphicMesh& m_mesh;
};
}  // namespace

void Image::Describe(Fields& f) {
    Graphic::Describe(f);
    f("sprite", m_sprite)("keepAspect", m_keepAspect)("borderScale", m_borderScale);
    m_shape.Describe(f);
    MarkDirty();
}

void Image::SetSprite(const Ref<Sprite>& sprite) {
    m_sprite = sprite;
    MarkDirty();
    if (IsActiveAndEnabled()) Layout::Mark(Owner());
}

void Image::SetShape(const SpriteShape& shape) {
    m_shape = shape;
    MarkDirty();
}

void Image::SetFillAmount(float amount) {
    if (std::exchange(m_shape.amount, Clamp01(amount)) != m_shape.amount) MarkDirty();
}

void Image::SetKeepAspect(bool keep) {
    m_keepAspect = keep;
    MarkDirty();
}

Vec2 Image::NativeSize() const { return m_sprite ? m_sprite->pixels : OwnerPtr()->Rect().Size(); }

void Image::SetNativeSize() {
    if (m_sprite) OwnerPtr()->Rect().SetSize(NativeSize());
}

LayoutSize Image::WantedSize(Axis axis) const {
    if (!m_sprite) return {};
    // A sliced or tiled sprite can stretch between its borders, so these are its least size as
    // well as its preferred one: borders of 12 and 8 at scale 1 ask for a width of 20. In other
    // modes the least size is 0.
    bool stretches = m_shape.mode == SpriteMode::Sliced || m_shape.mode == SpriteMode::Tiled;
    Vec2 borders = (m_sprite->border.min + m_sprite->border.max) * m_borderScale;
    Vec2 size = stretches ? borders : m_sprite->pixels;
    float wanted = axis == Axis::X ? size.x : size.y;
    return {stretches ? wanted : 0, wanted, 0};
}

Area Image::DrawingArea() const {
    auto& rect = OwnerPtr()->Rect();
    Area area = rect.Local();
    Vec2 size = area.Size(), native = NativeSize();
    // Comparing this way round also turns away NaN, and a size of zero never reaches the division
    // below.
    if (!m_keepAspect || !(native.x > 0) || !(native.y > 0)) return area;
    Vec2 drawn = native * std::min(size.x / native.x, size.y / native.y);
    // The pivot shares out the space left over. A 50 by 50 sprite in a 200 by 100 area is scaled
    // by 2 to 100 by 100, and a pivot of 0.5 leaves 50 on either side.
    Vec2 min = area.min + (size - drawn) * rect.Pivot();
    return {min, min + drawn};
}

// A sliced image that is partly filled gets shorter, so that a bar keeps its round end.
Area Image::FilledPart(Area area) const {
    if (m_shape.mode != SpriteMode::Sliced || !m_sprite || m_shape.amount >= 1) return area;
    if (!(m_shape.amount > 0)) return {};
    Vec2 ends = (m_sprite->border.min + m_sprite->border.max) * m_borderScale, size = area.Size();
    // The borders are the shortest length: with a width of 100, an amount of 0.1 and borders of 30
    // in all, the bar is 30 wide, not 10. The inner min keeps the lower limit from passing the
    // upper one when the rectangle is narrower than its borders.
    float width = Clamp(size.x * m_shape.amount, std::min(ends.x, size.x), size.x);
    float height = Clamp(size.y * m_shape.amount, std::min(ends.y, size.y), size.y);
    switch (m_shape.from) {
        case FillFrom::Right: area.min.x = area.max.x - width; break;
        case FillFrom::Bottom: area.max.y = area.min.y + height; break;
        case FillFrom::Top: area.min.y = area.max.y - height; break;
        default: area.max.x = area.min.x + width;
    }
    return area;
}

void Image::BuildMesh(GraphicMesh& mesh) {
    MeshPainter painter(mesh);
    m_shape.Draw(painter, m_sprite, {}, FilledPart(DrawingArea()), m_borderScale, {.light = MeshColor()});
}

COMPONENT(Image);

void RawImage::BuildMesh(GraphicMesh& mesh) {
    MeshPainter painter(mesh);
    painter.Quad(m_texture, {}, OwnerPtr()->Rect().Local(), m_uv, MeshColor());
}

void RawImage::SetTexture(const Ref<Texture>& texture) {
    m_texture = texture;
    MarkDirty();
}

void RawImage::SetUv(const Area& uv) {
    m_uv = uv;
    MarkDirty();
}

COMPONENT(RawImage);

}  // namespace game
