// PlusMovesTotal sums up the moves that the blocks of this level can give. Each block adds its reward when it is
// loaded.
#pragma once

namespace game::level {

struct PlusMovesTotal {
    int TotalPossibleMovesGiven = 0;
};

}  // namespace game::level
