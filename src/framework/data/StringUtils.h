// Texts as players type them and as fonts can show them, and their digests.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "engine/Forward.h"
#include "engine/core/Ref.h"

namespace game::data {

class StringUtils {
public:
    static int CountLines(std::string_view text);
    static std::string MD5(std::string_view text);                // 32 lower-case hexadecimal digits
    static std::string MD5FromFile(const std::string& filePath);  // "" when it cannot be read

    // Keeps what the font, its fallbacks, the system's fonts or the emoji can show, and replaces the rest with the
    // unknown character. Without a font it keeps everything.
    static std::string FilterString(std::string_view input, const Ref<Font>& fontAsset,
                                    std::string_view unknownCharacter = {});
    // For names: one line, without blanks around it and those that nobody sees.
    static std::string ValidateString(std::string_view input);

    // Nothing but one number that fits, with a sign and blanks around it. For int, int64_t and float.
    template <class T> static std::optional<T> ParseNumber(std::string_view text);

    static std::optional<int> ParseInt(std::string_view text) { return ParseNumber<int>(text); }
};

}  // namespace game::data
