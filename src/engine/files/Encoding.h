// Bytes as text: UTF-8, hexadecimal and Base64.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

// What a text file holds: without the mark that some editors put first, and with U+FFFD for what is no letter.
std::string TextOf(std::string_view bytes);

std::string ToHex(std::string_view bytes);       // lower case
std::string ToUpperHex(std::string_view bytes);  // as some peers compare it

enum class Padding { Yes, No };
std::string ToBase64(std::string_view bytes, Padding padding = Padding::Yes);
std::string ToBase64Url(std::string_view bytes, Padding padding = Padding::No);  // - and _ for + and /
std::optional<std::string> FromBase64(std::string_view text);                    // either alphabet, padded or not

}  // namespace game
