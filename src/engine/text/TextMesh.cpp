/*
 * Turns the quads of a laid-out text into textured triangles. Add stores a quad with four
 * vertices, and Build draws each layer from these, from back to front: shadow, outline, then the
 * letters themselves. Vertices that are moved or coloured after Add therefore take effect with the
 * next Build. Draw only hands the finished batches to the painter, in that order.
 */
#include "engine/text/TextMesh.h"

#include "engine/core/Game.h"
#include "engine/text/FontFace.h"

namespace game {
namespace {
uint32_t WithAlphaOf(uint32_t color, uint32_t vertex) {
    // Multiplies the two alphas and keeps the other channels. Alphas of 102 and 128 give 51, and
    // the 127 rounds to the nearest value.
    return (color & 0xFFFFFF) | ((color >> 24) * (vertex >> 24) + 127) / 255 << 24;
}
}  // namespace

void TextMesh::Clear() {
    quads.clear();
    vertices.clear();
}

// The slant moves a corner sideways by its height: with 0.2, a corner 0.7 ems above the baseline
// goes 0.14 ems to the right, and one below it goes left.
void TextMesh::Add(const TextQuad& q, Vec2 origin, float slant) {
    quads.push_back(q);
    for (Vec2 corner : {q.ink.min, Vec2(q.ink.min.x, q.ink.max.y), q.ink.max, Vec2(q.ink.max.x, q.ink.min.y)})
        vertices.push_back({origin + Vec2(corner.x + corner.y * slant, corner.y) * q.em, 0xFFFFFFFF});
}

Area TextMesh::Reach(const TextLook& look) const {
    if (vertices.empty()) return {};
    Area all(vertices[0].at, vertices[0].at);
    for (auto& v : vertices) all = all.With(v.at);
    // The shadow is that of the outlined letter, so its blur adds to the outline's width. Build
    // uses the same sum.
    Vec2 edge(look.outline, look.outline), shade = edge + Vec2(look.shadowWidth, look.shadowWidth);
    Area outlined(all.min - edge, all.max + edge);
    return look.HasShadow() ? outlined.Joined({all.min - shade + look.shadow, all.max + shade + look.shadow})
                            : outlined;
}

void TextMesh::Build(const TextLook& look, const Affine& world, float pixels, int visible) {
    std::vector<Layer> layers;
    if (look.HasShadow()) layers.push_back({look.outline + look.shadowWidth, look.shadow, look.shadowColor, {}});
    if (look.outline > 0) layers.push_back({look.outline, {}, look.outlineColor, {}});
    // The layer without a colour shows the vertices' own colours. It comes last, so it lies on
    // top.
    layers.push_back({0, {}, {}, {}});
    m_visible = visible;
    FindPictures(layers, pixels);
    m_batches.clear();
    for (auto& layer : layers) AddLayer(layer, world, pixels);
}

// All pictures first: asking for one may move the others to a larger page.
void TextMesh::FindPictures(std::vector<Layer>& layers, float pixels) {
    for (int tries = 0; tries < 2; ++tries) {
        // If the count changes during a round, pictures fetched earlier in it may have moved, so a
        // second round fetches all of them again.
        m_pages = GlyphPages::Changes();
        for (auto& layer : layers) {
            layer.pictures.assign(quads.size(), {});
            for (std::size_t i = 0; i < quads.size(); ++i) {
                auto& q = quads[i];
                if (!IsShown(i)) continue;
                if (q.kind == TextQuad::Letter)
                    layer.pictures[i] = GlyphPages::Get(*q.face, q.glyph, q.em * q.face->scale * pixels,
                                                        (layer.width + q.weight) * pixels);
                else if (q.kind == TextQuad::Bar)
                    layer.pictures[i] = GlyphPages::Block();
            }
        }
        if (m_pages == GlyphPages::Changes()) return;
    }
    m_pages = GlyphPages::Changes();
}

void TextMesh::AddLayer(const Layer& layer, const Affine& world, float pixels) {
    // Going page by page gathers the quads of one texture into one batch, instead of starting a
    // new one whenever neighbouring letters lie on different pages.
    for (int page = 0; page < GlyphPages::Count(); ++page) {
        auto& texture = GlyphPages::Page(page);
        Vec2 texel(1 / static_cast<float>(texture->Width()), 1 / static_cast<float>(texture->Height()));
        for (std::size_t i = 0; i < quads.size(); ++i) {
            auto& q = quads[i];
            auto& p = layer.pictures[i];
            if (p.page != page) continue;
            Vec2 size = q.ink.Size() * q.em, corner(static_cast<float>(p.x), static_cast<float>(p.y));
            Vec2 extent(static_cast<float>(p.width), static_cast<float>(p.height));
            Area covered, uv(corner, corner + extent);
            if (q.kind == TextQuad::Letter) {
                // Units of the label per pixel of the picture, which has the rounded size. If 52
                // pixels were rounded to 56, an em of 40 would give 40 / 56, or about 0.71.
                float unit = q.em * q.face->scale / GlyphPages::Rounded(q.em * q.face->scale * pixels);
                Vec2 upper(static_cast<float>(p.left), static_cast<float>(p.top));
                covered = {Vec2(upper.x, upper.y - extent.y) * unit, Vec2(upper.x + extent.x, upper.y) * unit};
            } else {
                Vec2 edge(layer.width, layer.width);
                covered = {q.ink.min * q.em - edge, q.ink.max * q.em + edge};
                // A bar needs one flat colour, so all its corners read the middle of the block,
                // away from its neighbours on the page.
                uv = {corner + extent / 2, corner + extent / 2};
            }
            // What the picture covers, in parts of the quad: so it follows wherever the four vertices go.
            Vec2 from = covered.min - q.ink.min * q.em, to = covered.max - q.ink.min * q.em;
            // Values outside 0 to 1 are normal: a letter 20 wide with a rim of 2 on each side
            // reaches from -0.1 to 1.1.
            Area part({from.x / size.x, from.y / size.y}, {to.x / size.x, to.y / size.y});
            Area scaled({uv.min.x * texel.x, uv.min.y * texel.y}, {uv.max.x * texel.x, uv.max.y * texel.y});
            AddPart(texture, i, part, scaled, layer, world);
        }
    }
    if (layer.color) return;  // Sprites have no outline.
    for (std::size_t i = 0; i < quads.size(); ++i)
        if (quads[i].kind == TextQuad::Picture && IsShown(i))
            AddPart(quads[i].sprite->texture, i, {{0, 0}, {1, 1}}, quads[i].sprite->uv, layer, world);
}

void TextMesh::AddPart(const Ref<Texture>& texture, std::size_t quad, const Area& part, const Area& uv,
                       const Layer& layer, const Affine& world) {
    // Indices have 16 bits. A batch takes four more vertices at up to 65520, so its highest index
    // is 65523.
    if (m_batches.empty() || m_batches.back().texture != texture || m_batches.back().vertices.size() > 0xFFF0)
        m_batches.push_back({texture, {}, {}});
    auto& batch = m_batches.back();
    const TextVertex* v = &vertices[quad * 4];
    // The rest is zero while the quad is a parallelogram. For other shapes it bends the mapping so
    // that x = 1 and y = 1 still meet v[2].
    Vec2 right = v[3].at - v[0].at, up = v[1].at - v[0].at, rest = v[0].at + v[2].at - v[1].at - v[3].at;
    auto add = [&](float x, float y, Vec2 at, uint32_t color) {
        Vec2 place = v[0].at + right * x + up * y + rest * (x * y) + layer.offset;
        batch.vertices.push_back({world * place, at, color, 0, {}});
    };
    uint32_t fixed = layer.color ? layer.color->Packed() : 0;
    // An outline or shadow takes only the alpha of the vertex, so it fades with its letter but
    // keeps its own colour.
    auto color = [&](int i) { return layer.color ? WithAlphaOf(fixed, v[i].color) : v[i].color; };
    auto first = static_cast<uint16_t>(batch.vertices.size());
    // Texture rows run downwards, so the lower corners take the larger v.
    add(part.min.x, part.min.y, {uv.min.x, uv.max.y}, color(0));
    add(part.min.x, part.max.y, uv.min, color(1));
    add(part.max.x, part.max.y, {uv.max.x, uv.min.y}, color(2));
    add(part.max.x, part.min.y, uv.max, color(3));
    for (int i : {0, 1, 2, 2, 3, 0}) batch.indices.push_back(static_cast<uint16_t>(first + i));
}

void TextMesh::Draw(Painter& painter, const Material* material, const MaterialValues* overrides) const {
    for (auto& b : m_batches) painter.Triangles(b.texture, b.vertices, b.indices, material, overrides);
}

}  // namespace game
