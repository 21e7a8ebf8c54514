#include "engine/text/SystemFonts.h"

#include <fontconfig/fontconfig.h>

#include "engine/core/Game.h"

namespace game {
namespace {

template <class T, void (*destroy)(T*)> using Owned = std::unique_ptr<T, std::integral_constant<void (*)(T*), destroy>>;

// The installed fonts, those that look most like the game's first. The list is made when a letter is first missing.
class Catalogue {
public:
    explicit Catalogue(std::string wantedLanguage) : language(std::move(wantedLanguage)) {
        Owned<FcPattern, &FcPatternDestroy> wanted(FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif:bold")));
        if (!m_config || !wanted) return;
        FcPatternAddString(wanted.get(), FC_LANG, reinterpret_cast<const FcChar8*>(language.c_str()));
        FcConfigSubstitute(m_config.get(), wanted.get(), FcMatchPattern);
        FcDefaultSubstitute(wanted.get());
        FcResult result;
        m_sorted.reset(FcFontSort(m_config.get(), wanted.get(), /*trim=*/FcTrue, nullptr, &result));
    }

    Ref<Font> With(char32_t c) {
        for (int i = 0; m_sorted && i < m_sorted->nfont; ++i) {
            if (!Draws(m_sorted->fonts[i], c)) continue;
            auto [loaded, isNew] = m_loaded.try_emplace(i);
            if (isNew) loaded->second = Load(m_sorted->fonts[i]);
            if (loaded->second && loaded->second->Has(c, Font::Search::Alone)) return loaded->second;
        }
        return nullptr;
    }

    const std::string language;

private:
    // Letters are drawn from their outlines, which a font of coloured pictures does not have.
    static bool Draws(const FcPattern* font, char32_t c) {
        FcCharSet* characters = nullptr;
        FcBool hasOutlines = FcFalse, isColoured = FcFalse;
        FcPatternGetBool(font, FC_OUTLINE, 0, &hasOutlines);
        FcPatternGetBool(font, FC_COLOR, 0, &isColoured);
        return hasOutlines && !isColoured && FcPatternGetCharSet(font, FC_CHARSET, 0, &characters) == FcResultMatch &&
               FcCharSetHasChar(characters, c);
    }

    static Ref<Font> Load(const FcPattern* font) {
        FcChar8* path = nullptr;
        int index = 0;
        if (FcPatternGetString(font, FC_FILE, 0, &path) != FcResultMatch) return nullptr;
        FcPatternGetInteger(font, FC_INDEX, 0, &index);
        try {
            return Font::FromFile(reinterpret_cast<const char*>(path), index & 0xFFFF);
        } catch (const Error&) { return nullptr; }  // The next font may have the letter too.
    }

    Owned<FcConfig, &FcConfigDestroy> m_config{FcInitLoadConfigAndFonts()};
    Owned<FcFontSet, &FcFontSetDestroy> m_sorted;
    std::map<int, Ref<Font>> m_loaded;  // The key is the index in the sorted list.
};

std::optional<Catalogue> s_catalogue;

STATIC_RESET(ForgetSystemFonts) { s_catalogue.reset(); }

}  // namespace

Ref<Font> SystemFonts::With(char32_t c) {
    if (c < 0xA0) return nullptr;  // Only control characters can be missing there.
    // The language chooses among the forms of Chinese characters.
    if (!s_catalogue || s_catalogue->language != Font::Language()) s_catalogue.emplace(Font::Language());
    return s_catalogue->With(c);
}

}  // namespace game
