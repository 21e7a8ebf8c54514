/*
 * Draws one sprite over the whole page without distorting it. BuildMesh enlarges the sprite until
 * it covers the page and removes the overhang through the texture coordinates, so no vertex lies
 * outside the page. Describe binds the focus, which decides how a cut in height is shared between
 * top and bottom.
 */
#include "events/ui/story/StoryPicture.h"

#include "engine/core/Game.h"

namespace game::events {

void StoryPicture::Describe(Fields& f) {
    Image::Describe(f);
    f("focus", m_focus);
}

void StoryPicture::BuildMesh(GraphicMesh& mesh) {
    auto& sprite = GetSprite();
    Area page = OwnerPtr()->Rect().Local();
    Vec2 size = page.Size();
    // Written as !(x > 0), the test also turns away a NaN size, which x <= 0 would let through.
    if (!sprite || !(size.x > 0) || !(size.y > 0)) return;
    // The larger ratio is the one that covers the page. A 100x400 sprite on a 100x200 page gives
    // max(1, 0.5) = 1, so full is 100x400 and cut.y is half of the sprite's uv height.
    Vec2 full = sprite->pixels * std::max(size.x / sprite->pixels.x, size.y / sprite->pixels.y);
    Vec2 cut = Vec2(1 - size.x / full.x, 1 - size.y / full.y) * sprite->uv.Size();
    // The v coordinate runs down the picture while y runs up the page, so from.y is the upper edge
    // and page.min takes to.y. With a cut.y of 0.5 and a focus of 0.3, the top loses 0.35 and the
    // bottom 0.15.
    Vec2 from = sprite->uv.min + cut * Vec2(0.5f, 1 - m_focus), to = sprite->uv.max - cut * Vec2(0.5f, m_focus);
    auto color = MeshColor().Packed();
    mesh.texture = sprite->texture;
    mesh.AddVertex(page.min, {from.x, to.y}, color);
    mesh.AddVertex({page.min.x, page.max.y}, from, color);
    mesh.AddVertex(page.max, {to.x, from.y}, color);
    mesh.AddVertex({page.max.x, page.min.y}, to, color);
    mesh.AddTriangle(0, 1, 2);
    mesh.AddTriangle(0, 2, 3);
}

COMPONENT(StoryPicture);

}  // namespace game::events
