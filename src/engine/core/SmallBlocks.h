// Memory for small parts that are made and freed by the thousand, such as those of a Json.
// The system's allocator has only a few free blocks of each size at hand, and takes several times as long for the rest.
#pragma once
#include <cstddef>

namespace game::SmallBlocks {

void* Take(std::size_t bytes);
void Return(void* block, std::size_t bytes);  // Any thread may return a block. The size is the one it was taken with.

}  // namespace game::SmallBlocks
