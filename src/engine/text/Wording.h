// The rules of languages: where a line may break, in which direction text runs, and which form of a word follows a
// number.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace game {

// Returns for each character whether a line may begin with it. Thai, Japanese and Chinese break by words or syllables.
std::vector<char> LineStarts(std::u32string_view text, const std::string& language);

// Returns each character's direction level, which is odd for right to left. It is empty if all text runs left to right.
std::vector<uint8_t> Directions(std::u32string_view text);
// Returns the indices of a line's characters from left to right.
std::vector<int> VisualOrder(const std::vector<uint8_t>& directions, int first, int end);

// Chooses among a word's forms, as they follow 1, a few and many: {"ход", "хода", "ходов"} in Russian, {"move",
// "moves"} in English.
std::string_view PluralForm(std::string_view number, const std::vector<std::string_view>& forms,
                            const std::string& language);

}  // namespace game
