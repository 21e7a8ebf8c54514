// Font: letters for texts, with other fonts to fall back on for what its own file lacks.
//   content/fonts/Main.json:  { "asset": "Font", "file": "fonts/Main.otf", "fallbacks": [ "fonts/Korean" ] }
//   Font::SetLanguage("ko");                       fonts made for the language now come first in every chain
//   Assets::Get<Font>("fonts/Main")->Has(U'한')
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Assets.h"

namespace game {

class Font : public ConfigAsset {
public:
    void Describe(Fields& f) override;

    // Returns the game's usual font, "fonts/Main".
    static Ref<Font> Main();
    // Makes a font from the bytes of a downloaded file. The index chooses within a collection.
    static Ref<Font> FromData(const std::string& data, int index = 0);
    static Ref<Font> FromFile(const std::string& path, int index = 0);  // Throws if the file is no font.
    // Returns the device's font for a family such as "sans-serif", or null.
    static Ref<Font> OfSystem(const std::string& family);

    // The language of texts that name none: "ja", "zh-Hant". It decides which fallbacks come first and how lines break.
    static const std::string& Language();
    static void SetLanguage(std::string language);

    const std::vector<Ref<Font>>& Fallbacks() const { return m_fallbacks; }

    void AddFallback(const Ref<Font>& font);  // Appends it to the fallbacks. Visible texts are updated.
    void RemoveFallback(const Ref<Font>& font);

    // Returns this font and all its fallbacks, depth first. Fonts made for the language come before all others.
    std::vector<Ref<Font>> Chain(const std::string& language = Language()) const;
    enum class Search { Alone, WithFallbacks };
    bool Has(char32_t c, Search search = Search::WithFallbacks) const;
    const Ref<FontFace>& Face() const;  // The file is read on first use. Returns null if it is missing or broken.

    static uint32_t Changes();  // It increases when texts have to be laid out again.
    static void NoteChange();

private:
    static Ref<Font> FromFace(Ref<FontFace> face);

    std::string m_file;
    std::vector<Ref<Font>> m_fallbacks;
    std::vector<std::string> m_languages;
    Json m_made;  // Only tools/fonts, which makes the file, reads this.
    float m_scale = 1, m_weight = 0;
    int m_index = 0;
    mutable Ref<FontFace> m_face;
    mutable bool m_read = false;
};

}  // namespace game
