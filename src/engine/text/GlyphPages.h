// GlyphPages: pictures of letters, drawn when first asked for and kept in textures that grow.
#pragma once
#include "engine/Forward.h"
#include "engine/render/Texture.h"

namespace game {

struct GlyphPicture {
    int page = -1;                            // It is -1 for a glyph with nothing to draw.
    int x = 0, y = 0, width = 0, height = 0;  // In texels, including an empty border of one.
    int left = 0, top = 0;                    // Its upper left corner, in texels from the letter's origin.
};

class GlyphPages {
public:
    static constexpr int SMALLEST = 512, LARGEST = 2048, MOST = 4;
    static constexpr float STEP = 0.25f;  // Sizes and strokes are rounded to a quarter of a pixel.

    static float Rounded(float size) { return std::max(1.0f, std::round(size / STEP)) * STEP; }

    // The size is in pixels per em. The stroke widens the letter on all sides; 0 gives the letter itself.
    static GlyphPicture Get(const FontFace& face, uint32_t glyph, float size, float stroke);
    static GlyphPicture Block();  // Returns a solid patch for underlines and strikethroughs.
    static const Ref<Texture>& Page(int page);
    static int Count();
    // It increases when pictures have moved. A page that grows becomes a new texture, so earlier drawing keeps the old
    // one.
    static uint32_t Changes();
};

}  // namespace game
