// TextMesh: the pictures of a label, four vertices each, and the triangles made of them for one place and size.
#pragma once
#include "engine/Forward.h"
#include "engine/render/Painter.h"
#include "engine/text/GlyphPages.h"
#include "engine/text/RichText.h"

namespace game {

struct TextQuad {
    enum Kind : uint8_t { Letter, Picture, Bar } kind = Letter;  // A Bar is an underline or a strikethrough.

    bool tinted = true;
    int character = 0;
    const FontFace* face = nullptr;
    uint32_t glyph = 0;
    float em = 1;      // In units of the label.
    float weight = 0;  // The widening of its strokes, in units of the label.
    Area ink;          // In ems from the letter's origin.
    Ref<Sprite> sprite;
};

struct TextLook {  // All lengths are in units of the label.
    float outline = 0, shadowWidth = 0;
    Vec2 shadow;
    Color outlineColor, shadowColor;

    bool HasShadow() const { return shadowColor.a > 0 && (shadow != Vec2() || shadowWidth > 0); }
};

class TextMesh {
public:
    std::vector<TextQuad> quads;
    std::vector<TextVertex> vertices;

    void Clear();
    void Add(const TextQuad& quad, Vec2 origin, float slant);  // Places its four vertices.
    Area Reach(const TextLook& look) const;

    // The argument pixels is per unit of the label. Only the first visible characters are built, or all for -1.
    void Build(const TextLook& look, const Affine& world, float pixels, int visible);
    void Draw(Painter& painter, const Material* material, const MaterialValues* overrides) const;

    uint32_t Pages() const { return m_pages; }  // The value of GlyphPages::Changes() when it was built.

private:
    struct Batch {
        Ref<Texture> texture;
        std::vector<Vertex> vertices;
        std::vector<uint16_t> indices;
    };

    struct Layer {  // One pass over all letters: the shadow, the outline or the letters themselves.
        float width;
        Vec2 offset;
        std::optional<Color> color;  // Without one, the vertex colours are used.
        std::vector<GlyphPicture> pictures;
    };

    bool IsShown(std::size_t quad) const { return m_visible < 0 || quads[quad].character < m_visible; }

    void FindPictures(std::vector<Layer>& layers, float pixels);
    void AddLayer(const Layer& layer, const Affine& world, float pixels);
    void AddPart(const Ref<Texture>& texture, std::size_t quad, const Area& part, const Area& uv, const Layer& layer,
                 const Affine& world);

    std::vector<Batch> m_batches;
    uint32_t m_pages = 0;
    int m_visible = -1;
};

}  // namespace game
