/*
 * Turns marked text into glyphs and their advances, then into lines. The constructor finds where
 * lines may start, lets sprites take their characters, gives the others a font face, and has
 * HarfBuzz shape each stretch that shares face, direction, script, boldness and size. The steps
 * fill m_characters, which has one entry per character of the source. Wrap only reads these
 * advances and can run again for another width, while CutAt returns marked text that has to be
 * shaped anew.
 */
#include "engine/text/TextLayout.h"

#include <hb.h>

#include "engine/core/Game.h"
#include "engine/text/Emoji.h"
#include "engine/text/SystemFonts.h"
#include "engine/text/Wording.h"

namespace game {
namespace {

constexpr float SPRITE_HEIGHT = 1.15f;  // A sprite in a text has this height, however wide it is.
constexpr float SPRITE_GAP = 0.06f;     // The gap is on both sides.
constexpr char32_t ELLIPSIS = 0x2026;

hb_script_t ScriptOf(char32_t c) { return hb_unicode_script(hb_unicode_funcs_get_default(), c); }

// Spaces, digits and most punctuation are common and accents are inherited, so they can join a run
// of another script.
bool IsOwnScript(hb_script_t s) { return s != HB_SCRIPT_COMMON && s != HB_SCRIPT_INHERITED && s != HB_SCRIPT_UNKNOWN; }

// Accents, joiners and the like stay with the letter before them, whatever its font.
bool Follows(char32_t c) {
    if (c < 0x300) return false;
    // Zero-width spaces, joiners and direction marks are format characters, so the test for marks
    // below would miss them.
    if ((c >= 0x200B && c <= 0x200F) || (c >= 0x2060 && c <= 0x2064) || (c >= 0xFE00 && c <= 0xFE0F)) return true;
    auto kind = hb_unicode_general_category(hb_unicode_funcs_get_default(), c);
    return kind == HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK || kind == HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK ||
           kind == HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK;
}

bool IsBlank(char32_t c) { return c == ' ' || c == '\n' || c == 0xA0 || c == 0x3000 || c == 0x200B || c == 0x2060; }

std::set<char32_t> s_missing;  // Each missing character is logged once.

STATIC_RESET(ForgetMissing) { s_missing.clear(); }

void TellMissing(char32_t c) {
    if (!s_missing.insert(c).second) return;
    char code[16];
    std::snprintf(code, sizeof code, "U+%04X", static_cast<unsigned>(c));
    std::string letter;
    AppendUtf8(letter, c);
    LogWarning("no font has " + std::string(code) + " (" + letter + ")");
}
}  // namespace

struct ShapedText::Run {  // These characters are shaped together.
    std::size_t first, end;
    // Negative where no font draws the character, as for sprites and line ends.
    int face;
    hb_script_t script;
    bool leftwards, bold;
};

ShapedText::ShapedText(MarkedText source, const Font& font, const std::string& language, float spacing)
    : m_source(std::move(source)) {
    m_characters.resize(m_source.text.size());
    m_directions = game::Directions(m_source.text);
    FindBreaks(language);
    // ChooseFaces runs first, as it is an argument. It fills m_faces and adds the glyphs of
    // sprites, which therefore precede all shaped ones in m_glyphs.
    ShapeRuns(ChooseFaces(font, language), language, spacing);
}

void ShapedText::FindBreaks(const std::string& language) {
    auto starts = LineStarts(m_source.text, language);
    for (std::size_t i = 0; i < m_characters.size(); ++i) {
        // Both neighbours must be marked, so a line may still start at the first character of such
        // a stretch.
        bool together = i && m_source.StyleOf(i).together && m_source.StyleOf(i - 1).together;
        m_characters[i].mayStart = starts[i] && !together;
        m_characters[i].blank = IsBlank(m_source.text[i]);
    }
}

template <class F> std::vector<char> ShapedText::FindSprites(F&& hasLetter) {
    std::vector<char> taken(m_characters.size());
    for (std::size_t i = 0; i < taken.size(); ++i) {
        if (taken[i]) continue;
        std::size_t length = 1;
        auto& name = m_source.StyleOf(i).sprite;
        auto sprite = name.empty() ? Emoji::Find(m_source.text, i, length) : Assets::TryGet<Sprite>(name);
        // A single character that a font can draw stays a letter. A longer sequence becomes the
        // sprite even if the fonts have its parts.
        if (sprite && name.empty() && length == 1 && hasLetter(m_source.text[i])) sprite = nullptr;
        if (!sprite && !name.empty()) LogWarning("a text names a sprite that does not exist: " + name);
        if (sprite) AddSprite(i, sprite);
        // All characters of an emoji are taken, though only the first carries the sprite. The
        // placeholder is taken even without a sprite, or the fonts would be searched for it.
        if (sprite || m_source.text[i] == MarkedText::SPRITE)
            std::fill_n(taken.begin() + static_cast<std::ptrdiff_t>(i), length, 1);
    }
    return taken;
}

void ShapedText::AddSprite(std::size_t i, const Ref<Sprite>& sprite) {
    // A sprite of 200 by 100 pixels becomes 2.3 by 1.15 ems, and its advance with both gaps is
    // 2.42. The lower limit of 1 avoids a division by zero.
    Vec2 size = sprite->pixels * (SPRITE_HEIGHT / std::max(1.0f, sprite->pixels.y));
    ShapedGlyph glyph;
    glyph.advance = size.x + 2 * SPRITE_GAP;
    glyph.ink = Area::Around({glyph.advance / 2, m_capHeight / 2}, size);
    auto& character = m_characters[i];
    character.sprite = sprite;
    character.firstGlyph = static_cast<int>(m_glyphs.size());
    character.glyphs = 1;
    // The glyph's advance is in ems of its own style, but the character's includes the style's
    // size, so that Wrap can add up mixed sizes.
    character.advance = glyph.advance * SizeOf(i);
    m_glyphs.push_back(glyph);
}

std::vector<int> ShapedText::ChooseFaces(const Font& font, const std::string& language) {
    auto chain = font.Chain(language);
    m_faces.resize(chain.size());
    auto has = [&](std::size_t i, char32_t c) {
        if (!m_faces[i]) m_faces[i] = chain[i]->Face();  // A file that no character needs is never read.
        return m_faces[i] && m_faces[i]->Glyph(c) != 0;
    };
    // This comes before FindSprites because AddSprite centres sprites on half this height. Without
    // an H in the first font the default stays.
    if (has(0, 'H')) m_capHeight = m_faces[0]->CapHeight() * m_faces[0]->scale;
    auto taken = FindSprites([&](char32_t c) {
        for (std::size_t i = 0; i < chain.size(); ++i)
            if (has(i, c)) return true;
        return false;
    });
    std::vector<int> chosen(taken.size(), -1);
    std::size_t last = 0;
    for (std::size_t i = 0; i < chosen.size(); ++i) {
        char32_t c = m_source.text[i];
        if (c == '\n' || taken[i]) continue;
        // A space keeps the face of the text before it if that face has one, so words in a
        // fallback font are not split into separate runs.
        if (!(Follows(c) && i) && !(c == ' ' && has(last, c))) {
            std::size_t face = 0;
            while (face < chain.size() && !has(face, c)) ++face;
            // The found font joins both lists at index face, so the tests below count it as found,
            // and later characters find it in the chain.
            if (auto ofSystem = face == chain.size() ? SystemFonts::With(c) : nullptr) {
                chain.push_back(ofSystem);
                m_faces.push_back(ofSystem->Face());
            }
            last = face < chain.size() ? face : 0;  // The first one shows its sign for a missing letter.
            if (face == chain.size()) TellMissing(c);
        }
        if (m_faces[last]) chosen[i] = static_cast<int>(last);
    }
    return chosen;
}

void ShapedText::ShapeRuns(const std::vector<int>& faces, const std::string& language, float spacing) {
    // The face of -1 makes the first character start a new run, and Shape skips this empty one.
    Run run{0, 0, -1, HB_SCRIPT_COMMON, false, false};
    for (std::size_t i = 0; i < faces.size(); ++i) {
        auto& style = m_source.StyleOf(i);
        // Odd levels run from right to left. Without any levels, all text runs from left to right.
        bool leftwards = !m_directions.empty() && m_directions[i] & 1;
        auto script = ScriptOf(m_source.text[i]);
        bool sameScript = !IsOwnScript(script) || !IsOwnScript(run.script) || script == run.script;
        bool goesOn = faces[i] >= 0 && faces[i] == run.face && leftwards == run.leftwards && sameScript &&
                      style.bold == run.bold && style.size == SizeOf(run.first);
        if (!goesOn) {
            Shape(run, language, spacing);
            run = {i, i, faces[i], script, leftwards, style.bold};
        }
        // A run that begins with a bracket takes the script of its first letter. Otherwise it
        // would accept letters of several scripts.
        if (IsOwnScript(script)) run.script = script;
        run.end = i + 1;
    }
    Shape(run, language, spacing);
}

void ShapedText::Shape(const Run& run, const std::string& language, float spacing) {
    if (run.face < 0) return;  // It is a sprite or the end of a line.
    // All calls share this buffer, so only one thread may shape at a time.
    static hb_buffer_t* buffer = hb_buffer_create();
    auto& face = Face(run.face);
    hb_buffer_clear_contents(buffer);
    // This level does not merge accents into their letter's cluster, so they stay characters of
    // their own.
    hb_buffer_set_cluster_level(buffer, HB_BUFFER_CLUSTER_LEVEL_MONOTONE_CHARACTERS);
    // HarfBuzz gets the whole text as context, so that joining scripts see the letters beyond the
    // run. Clusters thus are indices into the whole text, as m_characters needs.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(m_source.text.data()),
                        static_cast<int>(m_source.text.size()), static_cast<unsigned>(run.first),
                        static_cast<int>(run.end - run.first));
    hb_buffer_set_direction(buffer, run.leftwards ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, run.script);
    hb_buffer_set_language(buffer, hb_language_from_string(language.c_str(), -1));
    // One glyph for "fi" could not be coloured, counted or moved letter by letter.
    static const hb_feature_t FEATURES[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, static_cast<unsigned>(-1)},
                                            {HB_TAG('c', 'l', 'i', 'g'), 0, 0, static_cast<unsigned>(-1)}};
    hb_shape(face.Measures(), buffer, FEATURES, 2);

    unsigned count = 0;
    auto* infos = hb_buffer_get_glyph_infos(buffer, &count);
    auto* places = hb_buffer_get_glyph_positions(buffer, &count);
    // Bold adds 0.03 ems on each side, so 0.06 to the advance. Half of the sum shifts the glyph to
    // the right, which centres it in its wider space.
    float unit = face.Unit() * face.scale, wider = 2 * (face.weight + (run.bold ? BOLD : 0));
    for (unsigned g = 0; g < count; ++g) {
        auto& character = m_characters[infos[g].cluster];
        // Clusters come in order, so a character's glyphs are adjacent and the first index and a
        // count suffice. A character merged into another's glyph keeps a count of 0.
        if (!character.glyphs++) character.firstGlyph = static_cast<int>(m_glyphs.size());
        ShapedGlyph glyph;
        glyph.face = run.face;
        glyph.id = infos[g].codepoint;
        glyph.offset = Vec2(static_cast<float>(places[g].x_offset), static_cast<float>(places[g].y_offset)) * unit;
        glyph.offset.x += wider / 2;
        glyph.advance = static_cast<float>(places[g].x_advance) * unit;
        // Marks without an advance stay at 0, or they would push the next letter away.
        if (glyph.advance > 0) glyph.advance += wider + spacing;
        Area ink = face.Ink(glyph.id);
        glyph.ink = {ink.min * face.scale, ink.max * face.scale};
        character.advance += glyph.advance * SizeOf(run.first);
        m_glyphs.push_back(glyph);
    }
}

TextLines ShapedText::Wrap(float width) const {
    TextLines lines;
    int count = static_cast<int>(m_characters.size());
    auto at = [&](int i) -> auto& { return m_characters[static_cast<std::size_t>(i)]; };
    auto finish = [&](TextLine line, int end) {
        line.end = end;
        line.width = 0;
        line.size = 0;
        float sum = 0;
        for (int i = line.first; i < end; ++i) {
            sum += at(i).advance;
            // Only a visible character updates the width: with advances of 0.5, 0.5 and 0.3 for
            // "ab ", it is 1.
            if (!at(i).blank) line.width = sum;
            line.size = std::max(line.size, SizeOf(static_cast<std::size_t>(i)));
        }
        // This is an empty text or the empty line after a final line end, which takes the height
        // of the line before.
        if (end == line.first) line.size = lines.all.empty() ? 1 : lines.all.back().size;
        lines.width = std::max(lines.width, line.width);
        lines.height += line.size;
        lines.all.push_back(line);
    };
    TextLine line;
    int mayEnd = 0;  // The latest place, so far, at which the line may end.
    float sum = 0;
    for (int i = 0; i < count; ++i) {
        if (i > line.first && at(i).mayStart) mayEnd = i;
        sum += at(i).advance;
        // The small tolerance absorbs rounding. Blanks may hang over the edge, marks without an
        // advance are not cut from their letter, and a line keeps at least one character, so the
        // loop ends.
        bool full = width > 0 && sum > width * 1.0001f && !at(i).blank && i > line.first && at(i).advance > 0;
        if (full) {
            bool cut = mayEnd <= line.first;
            lines.cutWord |= cut;
            finish(line, cut ? i : mayEnd);
            line.first = cut ? i : mayEnd;
            // Counting restarts at the new line. With advances of 1 and a width of 3, "ab cd"
            // overflows at d or earlier at c, ends its first line at 3 and goes on from c.
            i = line.first - 1;
            sum = 0;
        } else if (m_source.text[static_cast<std::size_t>(i)] == '\n') {
            finish(line, i + 1);
            line.first = i + 1;
            sum = 0;
        }
    }
    // An empty text still gives one line. That test also keeps back() from being called on an
    // empty text.
    if (line.first < count || !count || m_source.text.back() == '\n') finish(line, count);
    return lines;
}

// Blanks before the cut are dropped, so the ellipsis follows a visible character directly. The end
// must not exceed the number of characters.
MarkedText ShapedText::CutAt(int end) const {
    while (end > 0 && m_characters[static_cast<std::size_t>(end - 1)].blank) --end;
    MarkedText cut = m_source;
    auto size = static_cast<std::size_t>(end);
    cut.text.resize(size);
    cut.style.resize(size);
    // The ellipsis looks like the last character that is kept, but without its sprite name, or
    // FindSprites would replace the ellipsis too.
    auto style = size ? cut.styles[cut.style.back()] : TextStyle();
    style.sprite.clear();
    cut.styles.push_back(style);
    cut.text += ELLIPSIS;
    cut.style.push_back(static_cast<uint16_t>(cut.styles.size() - 1));
    return cut;
}

}  // namespace game
