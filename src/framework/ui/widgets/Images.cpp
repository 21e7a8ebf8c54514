/*
 * Builds, masks and animates images beyond what the plain image does. MeshImage lays out a grid of
 * vertices and lets AddGridTriangles join them. InvertedMaskImage flips a mask for as long as it
 * is enabled. SpriteUVHandler and ImageAnimation work on the image beside them and touch it only
 * when the sprite, its texture or the frame has changed.
 */
#include "framework/ui/widgets/Images.h"

#include "engine/core/Game.h"
#include "engine/render/Mask.h"
#include "engine/render/Sprite.h"
#include "framework/ui/widgets/LooksDice.h"

namespace game::ui {

// The mesh must hold (columns + 1) * (rows + 1) vertices, starting at index 0. With 2 columns, the
// first cell of the second row has low = 3 and high = 6, which gives the triangles 3, 6, 4 and 4,
// 6, 7.
void AddGridTriangles(GraphicMesh& mesh, int columns, int rows) {
    auto perRow = static_cast<std::size_t>(columns + 1);
    for (std::size_t row = 0; std::cmp_less(row, rows); ++row)
        for (std::size_t column = 0; column + 1 < perRow; ++column) {
            std::size_t low = row * perRow + column, high = low + perRow;
            mesh.AddTriangle(low, high, low + 1);
            mesh.AddTriangle(low + 1, high, high + 1);
        }
}

void MeshImage::Describe(Fields& f) {
    Image::Describe(f);
    f("m_meshDimension", m_meshDimension);
}

void MeshImage::BuildMesh(GraphicMesh& mesh) {
    // 255 cells a side make 256 * 256 = 65536 vertices, so the last index is 65535 and just fits.
    constexpr int MOST_CELLS = 255;  // Indices have 16 bits.
    auto& sprite = GetSprite();
    if (!sprite || Shape().mode == SpriteMode::Tiled || Shape().mode == SpriteMode::Filled)
        return Image::BuildMesh(mesh);
    Area area = DrawingArea();
    Vec2 size = area.Size();
    // Written this way, the test also turns away sizes that are not a number, and no division by
    // zero can follow.
    if (!(size.x > 0 && size.y > 0)) return;

    // An area of 200 by 100 with 50 cells gets 0.25 cells per unit, so 50 columns and 25 rows.
    // Cells stay nearly square.
    double cellsPerUnit = Clamp(m_meshDimension, 1, MOST_CELLS) / static_cast<double>(std::max(size.x, size.y));
    int columns = std::max(1, RoundHalfEven(size.x * cellsPerUnit)),
        rows = std::max(1, RoundHalfEven(size.y * cellsPerUnit));
    mesh.texture = sprite->texture;
    for (int row = 0; row <= rows; ++row)
        for (int column = 0; column <= columns; ++column) {
            Vec2 spot(static_cast<float>(column) / static_cast<float>(columns),
                      static_cast<float>(row) / static_cast<float>(rows));
            // The rows run upwards while the texture coordinates run downwards, so y is turned
            // round.
            Vec2 uv = sprite->uv.min + Vec2(spot.x, 1 - spot.y) * sprite->uv.Size();
            mesh.AddVertex(area.min + spot * size, uv, MeshColor().Packed());
            mesh.vertices.back().spot = spot;
        }
    AddGridTriangles(mesh, columns, rows);
}

COMPONENT(MeshImage);

void InvertedMaskImage::OnEnabled() {
    Image::OnEnabled();
    auto parent = OwnerPtr()->Parent();
    // The search starts at the parent, so a mask on this object itself is passed over.
    m_invertedMask = parent ? parent->FindInParents<Mask>() : nullptr;
    if (m_invertedMask) m_invertedMask->SetInverted(true);
}

void InvertedMaskImage::OnDisabled() {
    Image::OnDisabled();
    // This uses the mask found on enabling, so the right one is restored even if the object has
    // moved to another parent.
    if (m_invertedMask) m_invertedMask->SetInverted(false);
}

COMPONENT(InvertedMaskImage);
COMPONENT(EmptyGraphic);

void SpriteUVHandler::OnAwake() {
    m_polyImage = Find<Image>();
    // The image gets a material of its own, since the values written later fit its sprite alone.
    m_instanceMaterial = m_polyImage->OwnMaterial();
}

void SpriteUVHandler::OnLateFrame() {
    auto& sprite = m_polyImage->GetSprite();
    // The texture is compared too, because the same sprite can come to lie in another one.
    if (!sprite || (sprite == m_appliedSprite && sprite->texture == m_appliedTexture)) return;
    m_appliedSprite = sprite;
    m_appliedTexture = sprite->texture;
    Area uv = sprite->uv;
    m_instanceMaterial->values.vectors["_SpriteUVa"] = {uv.min.x, uv.min.y, uv.Size().x, uv.Size().y};
}

COMPONENT(SpriteUVHandler);

void ImageAnimation::Describe(Fields& f) {
    f("m_sprites", m_sprites)("m_setNativeSize", m_setNativeSize)("m_randomizeStartTime", m_randomizeStartTime);
    f("speed", speed);
}

void ImageAnimation::OnAwake() {
    if (m_randomizeStartTime) m_time = LooksDice().Unit();
    m_image = Find<Image>();
    // An empty list throws here, before updates are registered, so OnUpdate can rely on at least
    // one sprite.
    m_image->SetSprite(m_sprites.at(m_currentFrame));
    RegisterUpdate();
}

void ImageAnimation::OnUpdate() {
    m_time = std::fmod(m_time + Time::Delta() * std::max(0.0f, speed), 1.0f);
    // At phase 0.6, 4 sprites give 2.4 and so frame 2. The minimum guards against a product
    // rounded up to the size of the list.
    auto frame =
        std::min(static_cast<std::size_t>(m_time * static_cast<float>(m_sprites.size())), m_sprites.size() - 1);
    if (std::exchange(m_currentFrame, frame) == frame) return;
    m_image->SetSprite(m_sprites[frame]);
    if (m_setNativeSize) m_image->SetNativeSize();
}

COMPONENT(ImageAnimation);

}  // namespace game::ui
