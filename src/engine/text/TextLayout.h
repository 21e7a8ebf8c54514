// From marked text to lines, in two steps, so that a new width or size leaves the first as it is. All in ems.
#pragma once
#include "engine/text/Font.h"
#include "engine/text/FontFace.h"
#include "engine/text/Markup.h"

namespace game {

class Sprite;

constexpr float BOLD = 0.03f;  // ems by which bold letters are wider all round

struct ShapedGlyph {
    int face = -1;  // in the text's faces; -1: a sprite
    uint32_t id = 0;
    Vec2 offset;  // of its origin, from the place the letters before it lead to
    float advance = 0;
    Area ink;  // from its origin
};

struct ShapedCharacter {
    int firstGlyph = 0, glyphs = 0;
    float advance = 0;  // times the size of its style
    bool mayStart = false, blank = false;
    Ref<Sprite> sprite;
};

struct TextLine {
    int first = 0, end = 0;  // characters, with the blanks that end the line
    float width = 0;         // without them
    float size = 1;          // of its largest character
};

struct TextLines {
    std::vector<TextLine> all;
    bool cutWord = false;  // a word was too long for the width
    float width = 0;       // of the widest line
    float height = 0;      // in lines of the plain size
};

class ShapedText {
public:
    ShapedText() = default;
    ShapedText(MarkedText source, const Font& font, const std::string& language, float spacing);

    TextLines Wrap(float width) const;  // 0: only where the text itself begins a new line
    // The text up to a character, with what ends a cut one.
    MarkedText CutAt(int end) const;

    const MarkedText& Source() const { return m_source; }

    const std::vector<ShapedCharacter>& Characters() const { return m_characters; }

    const std::vector<ShapedGlyph>& Glyphs() const { return m_glyphs; }

    const FontFace& Face(int i) const { return *m_faces[static_cast<std::size_t>(i)]; }

    const std::vector<uint8_t>& Directions() const { return m_directions; }

    float CapHeight() const { return m_capHeight; }

private:
    struct Run;
    void FindBreaks(const std::string& language);
    template <class F> std::vector<char> FindSprites(F&& hasLetter);  // which characters they stand for
    void AddSprite(std::size_t i, const Ref<Sprite>& sprite);
    std::vector<int> ChooseFaces(const Font& font, const std::string& language);
    void ShapeRuns(const std::vector<int>& faces, const std::string& language, float spacing);
    void Shape(const Run& run, const std::string& language, float spacing);

    float SizeOf(std::size_t i) const { return m_source.StyleOf(i).size; }

    MarkedText m_source;
    std::vector<ShapedCharacter> m_characters;
    std::vector<ShapedGlyph> m_glyphs;
    std::vector<Ref<FontFace>> m_faces;
    std::vector<uint8_t> m_directions;
    float m_capHeight = 0.7f;
};

}  // namespace game
