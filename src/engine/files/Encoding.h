// Bytes as text: hexadecimal and Base64.
#pragma once
#include <optional>
#include <string>
#include <string_view>

namespace game {

std::string ToHex(std::string_view bytes);       // lower case
std::string ToUpperHex(std::string_view bytes);  // as some peers compare it

enum class Padding { Yes, No };
std::string ToBase64(std::string_view bytes, Padding padding = Padding::Yes);
std::string ToBase64Url(std::string_view bytes, Padding padding = Padding::No);  // - and _ for + and /
std::optional<std::string> FromBase64(std::string_view text);                    // either alphabet, padded or not

}  // namespace game
