// The markup of texts: <b> <i> <u> <s> <color=#ff8800> <size=40> <size=120%> <link="id"> <nobr> <br>
// <sprite="art/icons/coin"> (with " tint" after the name: in the colour of the text). </b> and so on end them.
// What is no tag of these is text.
#pragma once
#include <optional>

#include "engine/core/Math.h"

namespace game {

struct TextStyle {
    float size = 1;  // A factor on the label's size.
    std::optional<Color> color;
    std::string sprite;
    int link = -1;
    bool bold = false, italic = false, underlined = false, struck = false, together = false, tinted = false;
    friend bool operator==(const TextStyle&, const TextStyle&) = default;
};

struct MarkedText {
    static constexpr char32_t SPRITE = 0xFFFC;
    std::u32string text;          // The visible text. A sprite counts as one character.
    std::vector<uint16_t> style;  // One style index per character.
    std::vector<TextStyle> styles;
    std::vector<std::string> links;

    const TextStyle& StyleOf(std::size_t i) const { return styles[style[i]]; }

    // The size is the label's own. Absolute sizes in the markup are relative to it.
    static MarkedText Parse(std::string_view text, float size);
    static MarkedText Plain(std::string_view text);
    // Makes a text from outside, such as a player's name, safe inside markup: it holds no tag and no line break.
    static std::string Escape(std::string_view text);
};

}  // namespace game
