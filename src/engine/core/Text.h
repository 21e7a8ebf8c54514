// Small helpers for texts, independent of the locale.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace game {

std::string_view Trim(std::string_view s);
std::vector<std::string_view> Split(std::string_view s, char separator);  // Keeps empty parts, so "" gives one part.
bool EqualsIgnoreCase(std::string_view a, std::string_view b);            // Only ASCII letters are folded.
std::string ToLower(std::string_view s);

// Decodes UTF-8. A broken byte reads as U+FFFD.
char32_t NextCodePoint(std::string_view s, std::size_t& at);
void AppendUtf8(std::string& to, char32_t c);

}  // namespace game
