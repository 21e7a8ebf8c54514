/*
 * Counts, digests, filters and parses text. The filters walk UTF-8 input by code point and build a
 * new string, so characters of several bytes are kept or dropped whole.
 */
#include "framework/data/StringUtils.h"

#include <unicode/uchar.h>

#include <charconv>

#include "engine/core/Game.h"
#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"
#include "engine/files/Files.h"
#include "engine/text/Emoji.h"
#include "engine/text/SystemFonts.h"

namespace game::data {

// An empty text counts as one line, and a newline at the end starts another.
int StringUtils::CountLines(std::string_view text) {
    return static_cast<int>(std::count(text.begin(), text.end(), '\n')) + 1;
}

std::string StringUtils::MD5(std::string_view text) { return ToHex(Crypto::Md5(text)); }

std::string StringUtils::MD5FromFile(const std::string& filePath) {
    auto file = Files::Read(filePath);
    return file ? MD5(file.text) : "";
}

static bool IsShown(char32_t c, const Font& font) {
    std::size_t length = 0;
    // Asks about this one character alone, as if it were a whole text.
    bool hasPicture = static_cast<bool>(Emoji::Find({&c, 1}, 0, length));
    return hasPicture || (c <= 0xFFFF && (font.Has(c) || SystemFonts::With(c)));  // Beyond it only emoji are shown.
}

std::string StringUtils::FilterString(std::string_view input, const Ref<Font>& fontAsset,
                                      std::string_view unknownCharacter) {
    constexpr std::u32string_view JOINERS = U"\uFE0E\uFE0F\u200D";  // They join several pictures into one.
    if (!fontAsset) return std::string(input);
    std::string result;
    for (std::size_t at = 0; at < input.size();) {
        char32_t c = NextCodePoint(input, at);
        // Dropped without a replacement, so a joined emoji falls apart into its separate pictures.
        if (JOINERS.find(c) != JOINERS.npos) continue;
        if (IsShown(c, *fontAsset))
            AppendUtf8(result, c);
        else
            result += unknownCharacter;
    }
    return result;
}

std::string StringUtils::ValidateString(std::string_view input) {
    constexpr char32_t ZERO_WIDTH_SPACE = U'\u200B';
    std::string result;
    std::size_t end = 0;  // The place after the last character that is no blank.
    for (std::size_t at = 0; at < input.size();) {
        char32_t c = NextCodePoint(input, at);
        // Unicode does not class this as white space, so it would otherwise count as a visible
        // character and protect the blanks around it.
        if (c == ZERO_WIDTH_SPACE) continue;
        bool isBlank = u_isUWhiteSpace(static_cast<UChar32>(c));
        if (isBlank && result.empty()) continue;
        AppendUtf8(result, c == '\n' ? U' ' : c);
        if (!isBlank) end = result.size();
    }
    // Blanks are appended at first, as a later character may make them inner ones. This cuts off
    // those after the last visible character, so "Al B  " becomes "Al B".
    result.resize(end);
    return result;
}

template <class T> std::optional<T> StringUtils::ParseNumber(std::string_view text) {
    text = Trim(text);
    // std::from_chars accepts a minus but no plus. In "+-5" the plus stays, so that the text is
    // refused.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value = 0;
    auto end = text.data() + text.size();
    auto r = std::from_chars(text.data(), end, value);
    // The error code catches empty text and overflow, such as 3000000000 for an int, and the end
    // pointer catches leftovers as in "12a".
    if (r.ec != std::errc() || r.ptr != end) return {};
    return value;
}

// The template's body is visible only in this source, so a further number type needs its own line
// here.
template std::optional<int> StringUtils::ParseNumber(std::string_view);
template std::optional<int64_t> StringUtils::ParseNumber(std::string_view);
template std::optional<float> StringUtils::ParseNumber(std::string_view);

}  // namespace game::data
