// Font: letters for texts, with other fonts to fall back on for what its own file lacks.
//   content/fonts/Main.json:  { "asset": "Font", "file": "fonts/Main.otf", "fallbacks": [ "fonts/Korean" ] }
//   Font::SetLanguage("ko");                       fonts made for the language now come first in every chain
//   Assets::Get<Font>("fonts/Main")->Has(U'한')
#pragma once
#include "engine/scene/Assets.h"

namespace game {

class FontFace;

class Font : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    // The game's usual font, "fonts/Main".
    static Ref<Font> Main();
    // From the bytes of a file that arrived while the game runs; index: for a collection.
    static Ref<Font> FromData(std::string data, int index = 0);
    // The device's own font for a family such as "sans-serif"; null when it has none.
    static Ref<Font> OfSystem(const std::string& family);

    // The language of texts that name none: "ja", "zh-Hant". It decides which fallbacks come first and how lines break.
    static const std::string& Language();
    static void SetLanguage(std::string language);

    const std::vector<Ref<Font>>& Fallbacks() const { return m_fallbacks; }

    void AddFallback(const Ref<Font>& font);  // last; texts on the screen change with it
    void RemoveFallback(const Ref<Font>& font);

    // This font, its fallbacks and theirs, depth first; those made for the language before all others.
    std::vector<Ref<Font>> Chain(const std::string& language = Language()) const;
    enum class Search { Alone, WithFallbacks };
    bool Has(char32_t c, Search search = Search::WithFallbacks) const;
    const Ref<FontFace>& Face() const;  // read on first use; null when the file is missing or broken

    static uint32_t Changes();  // raised when texts have to be laid out anew
    static void NoteChange();

private:
    std::string m_file;
    std::vector<Ref<Font>> m_fallbacks;
    std::vector<std::string> m_languages;
    Json m_made;  // for the tool that makes the file: tools/fonts
    float m_scale = 1, m_weight = 0;
    int m_index = 0;
    mutable Ref<FontFace> m_face;
    mutable bool m_read = false;
};

}  // namespace game
