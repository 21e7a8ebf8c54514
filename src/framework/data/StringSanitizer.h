// Leaves of a text only what a font must have letters for: no markup, arguments, emoji or spaces.
//   StringSanitizer::Sanitize("<b>Hi {name}</b> \U0001F388")      "Hi"
#pragma once
#include <string>
#include <string_view>

namespace game::data {

class StringSanitizer {
public:
    static std::string Sanitize(std::string_view str);

    // Says whether the character before it is drawn as a letter or as a picture.
    static bool IsVariationSelector(char32_t character) { return character >= 0xFE00 && character <= 0xFE0F; }
};

}  // namespace game::data
