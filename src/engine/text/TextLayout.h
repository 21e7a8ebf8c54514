// TextLayout turns marked text into lines in two steps, so that a new width or size repeats only the second. Lengths
// are in ems.
#pragma once
#include "engine/Forward.h"
#include "engine/text/Font.h"
#include "engine/text/FontFace.h"
#include "engine/text/Markup.h"

namespace game {

constexpr float BOLD = 0.03f;  // Bold letters are wider by this many ems on all sides.

struct ShapedGlyph {
    int face = -1;  // An index into the text's faces, or -1 for a sprite.
    uint32_t id = 0;
    Vec2 offset;  // The offset of its origin from the pen position.
    float advance = 0;
    Area ink;  // Relative to its origin.
};

struct ShapedCharacter {
    int firstGlyph = 0, glyphs = 0;
    float advance = 0;  // It is multiplied by the size of its style.
    bool mayStart = false, blank = false;
    Ref<Sprite> sprite;
};

struct TextLine {
    int first = 0, end = 0;  // The range of characters, including trailing blanks.
    float width = 0;         // It excludes trailing blanks.
    float size = 1;          // The size of its largest character.
};

struct TextLines {
    std::vector<TextLine> all;
    bool cutWord = false;  // True if a word was too long for the width.
    float width = 0;       // The width of the widest line.
    float height = 0;      // In lines of the plain size.
};

class ShapedText {
public:
    ShapedText() = default;
    ShapedText(MarkedText source, const Font& font, const std::string& language, float spacing);

    TextLines Wrap(float width) const;  // A width of 0 breaks only at the text's own line ends.
    // Returns the text up to a character, followed by an ellipsis.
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
    template <class F> std::vector<char> FindSprites(F&& hasLetter);  // Marks the characters that sprites replace.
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
