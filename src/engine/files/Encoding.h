// Bytes as text: UTF-8, hexadecimal and Base64.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

// Returns the text of a file without its byte order mark. Invalid bytes become U+FFFD.
std::string TextOf(std::string_view bytes);

std::string ToHex(std::string_view bytes);       // Uses lower case.
std::string ToUpperHex(std::string_view bytes);  // Some peers compare upper case.

enum class Padding { Yes, No };
std::string ToBase64(std::string_view bytes, Padding padding = Padding::Yes);
std::string ToBase64Url(std::string_view bytes, Padding padding = Padding::No);  // Writes - and _ in place of + and /.
std::optional<std::string> FromBase64(std::string_view text);  // Accepts either alphabet, padded or not.

}  // namespace game
