#include "framework/ui/localisation/SystemFont.h"

#include "engine/core/Game.h"
#include "engine/text/Font.h"

namespace game::ui {

static std::optional<Ref<Font>> s_font;  // Without a value, nobody has looked for it.

STATIC_RESET(ForgetSystemFont) { s_font.reset(); }

Ref<Font> SystemFont::Shared() {
    if (!s_font) s_font = Font::OfSystem("sans-serif");
    return *s_font;
}

void SystemFont::OnAwake() {
    SceneBehaviour::OnAwake();
    Find<RichText>()->SetFont(Shared());
}

COMPONENT(SystemFont);

void FallbackFontText::Describe(Fields& f) {
    RichText::Describe(f);
    f("m_preferredFont", m_preferredFont)("m_usesSystemFont", m_usesSystemFont);
}

void FallbackFontText::SetText(const std::string& text) {
    constexpr char32_t BEYOND_LATIN = 0x180;
    bool isBeyond = false;
    for (std::size_t at = 0; at < text.size() && !isBeyond;) isBeyond = NextCodePoint(text, at) >= BEYOND_LATIN;
    if (!std::exchange(m_usesSystemFont, isBeyond)) m_preferredFont = Font();
    auto font = isBeyond ? SystemFont::Shared() : m_preferredFont;
    if (font != Font()) SetFont(font);
    RichText::SetText(text);
}

COMPONENT(FallbackFontText);

}  // namespace game::ui
