// The rivers of the river rush follow one another. After the last one, the marked one and those behind it come again.
#pragma once
#include <algorithm>

namespace game::progression {

// Returns the index of the river that a player meets who has crossed so many. Without a mark, the last one repeats.
template <class IsMarked> int RiverAfter(int crossed, int count, IsMarked isMarked) {
    if (crossed < count) return crossed;
    int first = 0;
    while (first < count - 1 && !isMarked(first)) ++first;
    return first + (crossed - count) % std::max(count - first, 1);
}

}  // namespace game::progression
