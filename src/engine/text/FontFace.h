// A FontFace is the parsed file behind a Font. It provides glyphs, their metrics and their outlines.
#pragma once
#include <cstdint>

#include "engine/core/Math.h"

struct hb_blob_t;
struct hb_font_t;
struct hb_face_t;
struct FT_FaceRec_;

namespace game {

class FontFace {
public:
    FontFace(hb_blob_t* data, int index);  // Takes the data over. Throws if they are no font.
    ~FontFace();
    FontFace(const FontFace&) = delete;

    uint32_t Glyph(char32_t c) const;  // Returns 0 if the font lacks the character.
    Area Ink(uint32_t glyph) const;    // Returns its bounds in ems from its origin. They are empty for a space.

    hb_font_t* Measures() const { return m_measures; }

    FT_FaceRec_* Outlines() const { return m_outlines; }

    float Unit() const { return m_unit; }  // The size of one font unit in ems.

    float CapHeight() const { return m_capHeight; }  // In ems.

    uint32_t Id() const { return m_id; }  // It is unique for the run.

    // These enlarge or embolden a font to match others in the same line. The weight is in ems.
    float scale = 1, weight = 0;

private:
    hb_blob_t* m_data;  // The outlines read from it.
    hb_face_t* m_file = nullptr;
    hb_font_t* m_measures = nullptr;
    FT_FaceRec_* m_outlines = nullptr;
    float m_unit = 0, m_capHeight = 0;
    uint32_t m_id;
};

}  // namespace game
