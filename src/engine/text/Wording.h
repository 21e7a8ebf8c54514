// What the writing systems of the world ask: where a line may end, and which way its words run.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace game {

// For each character whether a new line may begin with it. Thai, Japanese and Chinese are cut by words or syllables.
std::vector<char> LineStarts(std::u32string_view text, const std::string& language);

// For each character the depth of its direction, odd for right to left. Empty when all runs from left to right.
std::vector<uint8_t> Directions(std::u32string_view text);
// The places of a line's characters from left to right.
std::vector<int> VisualOrder(const std::vector<uint8_t>& directions, int first, int end);

}  // namespace game
