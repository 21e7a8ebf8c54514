/*
 * Turns rectangles into triangles, and prepares the materials and textures they are drawn with.
 * Quad places four corners and passes them to the painter's own Triangles. When a material is
 * enabled, its named sprites become textures through Sprite::Cut, which copies their pixels out of
 * the page once and keeps the result.
 */
#include "engine/render/Painter.h"

#include "engine/core/Game.h"

namespace game {

void Painter::Quad(const Ref<Texture>& texture, const Affine& place, const Area& a, const Area& uv, Color light,
                   Color dark, const Material* material, const MaterialValues* overrides) {
    static constexpr uint16_t INDICES[] = {0, 1, 2, 2, 1, 3};
    uint32_t l = light.Packed(), d = dark.Packed();
    // The corners are upper left, upper right, lower left and lower right. World y grows upwards
    // but picture y downwards, so the upper left corner takes uv.min.
    Vertex v[] = {{place * Vec2(a.min.x, a.max.y), uv.min, l, d, {0, 1}},
                  {place * a.max, {uv.max.x, uv.min.y}, l, d, {1, 1}},
                  {place * a.min, {uv.min.x, uv.max.y}, l, d, {0, 0}},
                  {place * Vec2(a.max.x, a.min.y), uv.max, l, d, {1, 0}}};
    Triangles(texture, v, INDICES, material, overrides);
}

void Material::Describe(Fields& f) {
    f("shader", shader)("blend", blend)("floats", values.floats)("vectors", values.vectors)("colors", values.colors);
    f("textures", m_sprites);
}

void Material::OnEnabled() {
    for (auto& [name, sprite] : m_sprites)
        if (sprite) values.textures[name] = sprite->Cut();
}

Ref<Material> Material::Copy() const {
    auto copy = New<Material>();
    copy->shader = shader;
    copy->blend = blend;
    // The textures already cut travel within the values, so the copy works without the sprites.
    copy->values = values;
    return copy;
}

static MaterialValues s_globals;

void Material::SetGlobal(const std::string& name, float value) { s_globals.floats[name] = value; }

const MaterialValues& Material::Globals() { return s_globals; }

STATIC_RESET(ForgetGlobals) { s_globals = {}; }

CONFIG_ASSET(Material);

Ref<Sprite> Sprite::Of(const Ref<Texture>& texture, std::string name) {
    auto sprite = New<Sprite>();
    sprite->name = std::move(name);
    sprite->texture = texture;
    sprite->uv = {{0, 0}, {1, 1}};
    sprite->pixels = {static_cast<float>(texture->Width()), static_cast<float>(texture->Height())};
    return sprite;
}

Ref<Texture> Sprite::Cut() const {
    if (m_cut || !texture) return m_cut;
    Vec2 page(static_cast<float>(texture->Width()), static_cast<float>(texture->Height()));
    Vec2 first = uv.min * page, last = uv.max * page;
    // Both edges are rounded, and the size is their difference: edges at 10.4 and 20.6 give x 10
    // and width 11. Sprites that share an edge thus neither overlap nor leave a gap.
    int x = RoundHalfEven(first.x), y = RoundHalfEven(first.y), width = RoundHalfEven(last.x) - x,
        height = RoundHalfEven(last.y) - y;
    m_cut = New<Texture>(width, height);
    m_cut->repeats = m_cut->shrinks = true;
    auto at = [&](int row) {
        return (static_cast<std::size_t>(y + row) * static_cast<std::size_t>(texture->Width()) +
                static_cast<std::size_t>(x)) *
               4;
    };
    // Rows are copied singly because those of the page are longer than the sprite's.
    for (int row = 0; row < height; ++row) m_cut->Write(0, row, width, 1, &texture->Pixels()[at(row)]);
    return m_cut;
}

}  // namespace game
