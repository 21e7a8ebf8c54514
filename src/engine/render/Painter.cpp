#include "engine/render/Painter.h"

#include "engine/core/Game.h"

namespace game {

void Painter::Quad(const Ref<Texture>& texture, const Affine& place, const Area& a, const Area& uv, Color light,
                   Color dark, const Material* material, const MaterialValues* overrides) {
    static constexpr uint16_t INDICES[] = {0, 1, 2, 2, 1, 3};
    uint32_t l = light.Packed(), d = dark.Packed();
    Vertex v[] = {{place * Vec2(a.min.x, a.max.y), uv.min, l, d, {0, 1}},
                  {place * a.max, {uv.max.x, uv.min.y}, l, d, {1, 1}},
                  {place * a.min, {uv.min.x, uv.max.y}, l, d, {0, 0}},
                  {place * Vec2(a.max.x, a.min.y), uv.max, l, d, {1, 0}}};
    Triangles(texture, v, INDICES, material, overrides);
}

void Material::Describe(Fields& f) {
    f("shader", shader)("blend", blend)("floats", values.floats)("vectors", values.vectors)("colors", values.colors);
}
Ref<Material> Material::Copy() const {
    auto copy = New<Material>();
    copy->shader = shader;
    copy->blend = blend;
    copy->values = values;
    return copy;
}
CONFIG_ASSET(Material);

Ref<Sprite> Sprite::Of(const Ref<Texture>& texture, std::string name) {
    auto sprite = New<Sprite>();
    sprite->name = std::move(name);
    sprite->texture = texture;
    sprite->uv = {{0, 0}, {1, 1}};
    sprite->pixels = {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    return sprite;
}

}  // namespace game
