/*
 * Reduces a text in two passes. The first cuts out tags and arguments, and the second walks the
 * remaining code points, looking one ahead to drop some of them in pairs.
 */
#include "framework/data/StringSanitizer.h"

#include <unicode/uchar.h>

#include "engine/core/Text.h"

namespace game::data {

// The length of a "<tag>" or "{argument}" with something in it that begins here, else 0.
static std::size_t ArgumentAt(std::string_view text, std::size_t at) {
    // For "{name}!" this gives 6. Empty brackets and ones that are never closed give 0 and are
    // kept as text here.
    char close = text[at] == '<' ? '>' : text[at] == '{' ? '}' : 0;
    auto end = close ? text.find(close, at + 1) : text.npos;
    return end == text.npos || end == at + 1 ? 0 : end + 1 - at;
}

static std::string WithoutArguments(std::string_view text) {
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        if (auto length = ArgumentAt(text, at))
            at += length;
        else
            result += text[at++];
    }
    return result;
}

static bool IsSymbol(char32_t c) { return u_charType(static_cast<UChar32>(c)) == U_OTHER_SYMBOL; }

static bool IsUnseen(char32_t c) {  // Controls, joiners and unknown ones are. Beyond U+FFFF, all count as pictures.
    return c > 0xFFFF || U_GET_GC_MASK(static_cast<UChar32>(c)) & U_GC_C_MASK;
}

std::string StringSanitizer::Sanitize(std::string_view str) {
    auto text = WithoutArguments(str);
    std::string result;
    for (std::size_t at = 0; at < text.size();) {
        char32_t c = NextCodePoint(text, at);
        // Reading ahead moves only this position, so the next character is still examined unless a
        // branch below skips it too.
        std::size_t behind = at;
        char32_t next = at < text.size() ? NextCodePoint(text, behind) : U' ';
        if (IsUnseen(c) || c == ' ') continue;
        if (IsSymbol(c)) {
            // A variation selector is no control character and would otherwise reach the result by
            // itself.
            if (IsVariationSelector(next)) at = behind;
        } else if (c == '{' && IsUnseen(next)) {
            // A brace left open before an emoji or control goes with it, while one before a letter
            // stays.
            at = behind;
        } else {
            AppendUtf8(result, c);
        }
    }
    return result;
}

}  // namespace game::data
