// FontFace: the parsed file behind a Font. It tells glyphs and their measures, and keeps their outlines.
#pragma once
#include <string>

#include "engine/core/Math.h"

struct hb_font_t;
struct hb_face_t;
struct FT_FaceRec_;

namespace game {

class FontFace {
public:
    FontFace(std::string data, int index);  // throws when the data is no font
    ~FontFace();
    FontFace(const FontFace&) = delete;

    uint32_t Glyph(char32_t c) const;  // 0 when it has none
    Area Ink(uint32_t glyph) const;    // what it covers, in ems from its origin; empty for a space

    hb_font_t* Measures() const { return m_measures; }

    FT_FaceRec_* Outlines() const { return m_outlines; }

    float Unit() const { return m_unit; }  // ems of one unit of the measures

    float CapHeight() const { return m_capHeight; }  // ems

    uint32_t Id() const { return m_id; }  // unique for the run

    // Where fonts of different makers stand in one line: drawn larger, or with bolder lines. In ems.
    float scale = 1, weight = 0;

private:
    std::string m_data;
    hb_face_t* m_file = nullptr;
    hb_font_t* m_measures = nullptr;
    FT_FaceRec_* m_outlines = nullptr;
    float m_unit = 0, m_capHeight = 0;
    uint32_t m_id;
};

}  // namespace game
