#include "events/ui/story/StoryPicture.h"

#include "engine/core/Game.h"

namespace game::events {
namespace {

// Adds the part of the picture that lies inside the page, at the given scale and around the middle.
void AddPicture(GraphicMesh& mesh, const Sprite& sprite, const Area& page, float scale, Color color) {
    Vec2 size = page.Size(), full = sprite.pixels * scale;
    Vec2 shown(std::min(size.x, full.x), std::min(size.y, full.y)), min = (page.min + page.max - shown) / 2;
    Vec2 hidden((full.x - shown.x) / full.x / 2, (full.y - shown.y) / full.y / 2), cut = hidden * sprite.uv.Size();
    Area uv{sprite.uv.min + cut, sprite.uv.max - cut};
    auto packed = color.Packed();
    auto first = mesh.vertices.size();
    mesh.AddVertex(min, {uv.min.x, uv.max.y}, packed);
    mesh.AddVertex(min + Vec2(0, shown.y), uv.min, packed);
    mesh.AddVertex(min + shown, {uv.max.x, uv.min.y}, packed);
    mesh.AddVertex(min + Vec2(shown.x, 0), uv.max, packed);
    mesh.AddTriangle(first, first + 1, first + 2);
    mesh.AddTriangle(first, first + 2, first + 3);
}

}  // namespace

void StoryPicture::BuildMesh(GraphicMesh& mesh) {
    constexpr float SIDE_BRIGHTNESS = 0.4f;
    auto& sprite = GetSprite();
    Area page = OwnerPtr()->Rect().Local();
    Vec2 size = page.Size();
    if (!sprite || !(size.x > 0) || !(size.y > 0)) return;
    mesh.texture = sprite->texture;
    float scale = size.y / sprite->pixels.y;
    if (float toFillWidth = size.x / sprite->pixels.x; toFillWidth > scale) {
        Color color = MeshColor();
        AddPicture(mesh, *sprite, page, toFillWidth, (color * SIDE_BRIGHTNESS).WithAlpha(color.a));
    }
    AddPicture(mesh, *sprite, page, scale, MeshColor());
}

COMPONENT(StoryPicture);

}  // namespace game::events
