// Localizer: letters and emoji that the game's own fonts lack.
#include "engine/core/Game.h"
#include "engine/text/Emoji.h"
#include "framework/data/StringSanitizer.h"
#include "framework/ui/localisation/Localizer.h"

namespace game::ui {

static constexpr const char *EMOJI_BUNDLE = "emoji-data", *EMOJI_FILE = "EmojiData_google";

void FontData::Describe(Fields& f) {
    f("fontReferenceAssetBundleName", fontReferenceAssetBundleName)("fontReferenceName", fontReferenceName);
}

void EmojiSheet::Describe(Fields& f) { f("sprites", sprites); }

CONFIG_ASSET(EmojiSheet);

Task<> Localizer::LoadFont(Ref<LoadedLocalization> localization) {
    auto& fonts = *localization->fontData;
    if (m_bundles) {
        auto asset = co_await m_bundles->LoadAsset(fonts.fontReferenceAssetBundleName, fonts.fontReferenceName);
        fonts.fontReference = asset.As<Font>();
        if (fonts.fontReference) ProcessMissingCharacters(*localization);
    }
    m_onLocalizationChanged();
}

Task<> Localizer::LoadEmoji() {
    auto sheet = (co_await m_bundles->LoadAsset(EMOJI_BUNDLE, EMOJI_FILE)).As<EmojiSheet>();
    if (!sheet) co_return;
    for (auto& [codes, sprite] : sheet->sprites)
        Emoji::Add(codes, [name = sprite] { return Assets::TryGet<Sprite>(name); });
}

// --- which letters are missing, and who has them

std::u32string Localizer::GetMissingChars(std::string_view text) const {
    std::u32string missing;
    if (m_usedFontAssets.empty()) return missing;
    auto letters = data::StringSanitizer::Sanitize(text);
    for (std::size_t at = 0; at < letters.size();) {
        char32_t c = NextCodePoint(letters, at);
        bool isBlank = c <= ' ' || c == 0xA0 || c == 0x3000 || data::StringSanitizer::IsVariationSelector(c);
        if (!isBlank && missing.find(c) == missing.npos && !m_usedFontAssets[0]->Has(c)) missing += c;
    }
    return missing;
}

bool Localizer::EnsureFontAtlas(std::string_view text) {
    ResolveActiveLocalization();
    return m_currentLanguage && EnsureFontAtlas(text, *m_currentLanguage);
}

bool Localizer::ProcessMissingCharacters(const LoadedLocalization& localization) {
    return EnsureFontAtlas(localization.localization.AllStrings(), localization);
}

bool Localizer::EnsureFontAtlas(std::string_view text, const LoadedLocalization& localization) {
    try {
        return GenerateAtlas(GetMissingChars(text), localization);
    } catch (const std::exception& e) {
        LogError("[Localizer] Failed to generate atlas for " + localization.localeId + ", with error: " + e.what());
        return false;
    }
}

// Letters are drawn from their font when a text first needs them: all it takes is a font that has them, further down in
// the chain of each of the game's fonts.
bool Localizer::GenerateAtlas(std::u32string_view characters, const LoadedLocalization& localization) {
    if (characters.empty()) return false;
    if (!m_defaultFont) m_defaultFont = Font::OfSystem("sans-serif");
    std::vector<Ref<Font>> sources;
    if (localization.CheckMissingCharacters()) sources.push_back(localization.fontData->fontReference);
    if (m_defaultFont) sources.push_back(m_defaultFont);
    for (auto& font : sources) AttachSupportFont(font);
    return std::ranges::all_of(characters, [&](char32_t c) {
        return std::ranges::any_of(sources, [&](auto& font) { return font->Has(c, Font::Search::Alone); });
    });
}

void Localizer::AttachSupportFont(const Ref<Font>& font) {
    if (std::ranges::count(m_supportFonts, font)) return;
    m_supportFonts.push_back(font);
    for (auto& used : m_usedFontAssets) used->AddFallback(font);
}

void Localizer::DetachSupportFonts() {
    for (auto& font : std::exchange(m_supportFonts, {}))
        for (auto& used : m_usedFontAssets) used->RemoveFallback(font);
}

}  // namespace game::ui
