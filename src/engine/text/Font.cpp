#include "engine/text/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb-ot.h>
#include FT_FREETYPE_H

#include "engine/core/Game.h"
#include "engine/scene/Content.h"
#include "engine/text/FontFace.h"
#include "engine/text/Language.h"

namespace game {
namespace {
std::string s_language = "en";
uint32_t s_changes = 1, s_faces = 0;

STATIC_RESET(ForgetLanguage) {
    s_language = "en";
    ++s_changes;
}

FT_Library Library() {
    static FT_Library library = [] {
        FT_Library l = nullptr;
        if (FT_Init_FreeType(&l)) throw Error("the font library does not start");
        return l;
    }();
    return library;
}
}  // namespace

FontFace::FontFace(hb_blob_t* data, int index) : m_data(data), m_id(++s_faces) {
    unsigned size = 0;
    auto* bytes = hb_blob_get_data(data, &size);
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(bytes), size, index, &m_outlines)) {
        hb_blob_destroy(data);
        throw Error("the data is no font");
    }
    m_file = hb_face_create(data, static_cast<unsigned>(index));
    m_measures = hb_font_create(m_file);
    m_unit = 1 / static_cast<float>(hb_face_get_upem(m_file));
    hb_position_t height = 0;
    hb_ot_metrics_get_position_with_fallback(m_measures, HB_OT_METRICS_TAG_CAP_HEIGHT, &height);
    m_capHeight = static_cast<float>(height) * m_unit;
}

FontFace::~FontFace() {
    FT_Done_Face(m_outlines);
    hb_font_destroy(m_measures);
    hb_face_destroy(m_file);
    hb_blob_destroy(m_data);
}

uint32_t FontFace::Glyph(char32_t c) const {
    hb_codepoint_t glyph = 0;
    return hb_font_get_nominal_glyph(m_measures, c, &glyph) ? glyph : 0;
}

Area FontFace::Ink(uint32_t glyph) const {
    hb_glyph_extents_t e{};
    hb_font_get_glyph_extents(m_measures, glyph, &e);
    Vec2 corner(static_cast<float>(e.x_bearing), static_cast<float>(e.y_bearing));
    Vec2 size(static_cast<float>(e.width), static_cast<float>(-e.height));
    return {Vec2(corner.x, corner.y - size.y) * m_unit, Vec2(corner.x + size.x, corner.y) * m_unit};
}

void Font::Describe(Fields& f) {
    f("file", m_file)("index", m_index)("fallbacks", m_fallbacks)("languages", m_languages);
    f("scale", m_scale)("weight", m_weight)("made", m_made);
}

CONFIG_ASSET(Font);

Ref<Font> Font::Main() { return Assets::Get<Font>("fonts/Main"); }

Ref<Font> Font::FromFace(Ref<FontFace> face) {
    auto font = New<Font>();
    font->m_face = std::move(face);
    font->m_read = true;
    return font;
}

Ref<Font> Font::FromData(const std::string& data, int index) {
    auto size = static_cast<unsigned>(data.size());
    return FromFace(
        New<FontFace>(hb_blob_create(data.data(), size, HB_MEMORY_MODE_DUPLICATE, nullptr, nullptr), index));
}

// The system maps the file into memory, so that only the needed parts are read. Some fonts have 20 MB.
static Ref<FontFace> Open(const std::string& path, int index) {
    auto* data = hb_blob_create_from_file_or_fail(path.c_str());
    if (!data) throw Error(path + " cannot be read");
    return New<FontFace>(data, index);
}

Ref<Font> Font::FromFile(const std::string& path, int index) { return FromFace(Open(path, index)); }

Ref<Font> Font::OfSystem(const std::string& family) {
    auto* config = FcInitLoadConfigAndFonts();
    auto* wanted = FcNameParse(reinterpret_cast<const FcChar8*>(family.c_str()));
    FcConfigSubstitute(config, wanted, FcMatchPattern);
    FcDefaultSubstitute(wanted);
    FcResult result;
    auto* match = FcFontMatch(config, wanted, &result);
    FcPatternDestroy(wanted);
    FcChar8* path = nullptr;
    int index = 0;
    std::string file;
    if (match && FcPatternGetString(match, FC_FILE, 0, &path) == FcResultMatch) {
        FcPatternGetInteger(match, FC_INDEX, 0, &index);
        file = reinterpret_cast<const char*>(path);
    }
    if (match) FcPatternDestroy(match);
    FcConfigDestroy(config);  // The list of all installed fonts is large, and is seldom needed twice.
    return file.empty() ? nullptr : FromFile(file, index & 0xFFFF);
}

const std::string& Font::Language() { return s_language; }

void Font::SetLanguage(std::string language) {
    if (s_language == language) return;
    s_language = std::move(language);
    ++s_changes;
}

uint32_t Font::Changes() { return s_changes; }

void Font::NoteChange() { ++s_changes; }

void Font::AddFallback(const Ref<Font>& font) {
    if (!font || std::find(m_fallbacks.begin(), m_fallbacks.end(), font) != m_fallbacks.end()) return;
    m_fallbacks.push_back(font);
    ++s_changes;
}

void Font::RemoveFallback(const Ref<Font>& font) {
    if (std::erase(m_fallbacks, font)) ++s_changes;
}

std::vector<Ref<Font>> Font::Chain(const std::string& language) const {
    std::vector<Ref<Font>> all;
    auto add = [&](auto& self, const Font& font) -> void {
        for (auto& other : all)
            if (other.Ptr() == &font) return;  // It is a circle, or named twice.
        all.push_back(const_cast<Font*>(&font));
        for (auto& fallback : font.m_fallbacks)
            if (fallback) self(self, *fallback);
    };
    add(add, *this);
    auto fit = [&](const Ref<Font>& font) {
        std::size_t best = 0;
        for (auto& l : font->m_languages) best = std::max(best, LanguageFit(l, language));
        return best;
    };
    std::stable_sort(all.begin(), all.end(), [&](auto& a, auto& b) { return fit(a) > fit(b); });
    return all;
}

bool Font::Has(char32_t c, Search search) const {
    if (search == Search::Alone) return Face() && Face()->Glyph(c);
    for (auto& font : Chain())
        if (font->Has(c, Search::Alone)) return true;
    return false;
}

const Ref<FontFace>& Font::Face() const {
    if (std::exchange(m_read, true)) return m_face;
    auto path = Content::Find(m_file);
    if (path.empty()) {
        LogError(Path() + ": there is no font file " + m_file);
        return m_face;
    }
    Guarded(m_file.c_str(), [&] { m_face = Open(path, m_index); });
    if (m_face) {
        m_face->scale = m_scale;
        m_face->weight = m_weight;
    }
    return m_face;
}

}  // namespace game
