// GlyphPages: pictures of letters, drawn when first asked for and kept in textures that grow.
#pragma once
#include "engine/render/Texture.h"

namespace game {

class FontFace;

struct GlyphPicture {
    int page = -1;                            // none: nothing to see
    int x = 0, y = 0, width = 0, height = 0;  // texels, with an empty edge of one all round
    int left = 0, top = 0;                    // of its upper left corner, in texels from the letter's origin
};

class GlyphPages {
public:
    static constexpr int SMALLEST = 512, LARGEST = 2048, MOST = 4;
    static constexpr float STEP = 0.25f;  // sizes and strokes are told apart by a quarter of a pixel

    static float Rounded(float size) { return std::max(1.0f, std::round(size / STEP)) * STEP; }

    // size: pixels of an em. stroke: how far the letter is widened all round; 0 for the letter itself.
    static GlyphPicture Get(const FontFace& face, uint32_t glyph, float size, float stroke);
    static GlyphPicture Block();  // a full patch, for lines under and through letters
    static const Ref<Texture>& Page(int page);
    static int Count();
    // Raised when pictures moved: a page that grows is a new texture, so that what was drawn before keeps the old one.
    static uint32_t Changes();
};

}  // namespace game
