#include "engine/core/SmallBlocks.h"

#include <array>
#include <new>
#include <utility>

namespace game::SmallBlocks {
namespace {

#if __has_feature(address_sanitizer)
constexpr std::size_t LARGEST = 0;  // The sanitizer must see each block.
#else
constexpr std::size_t LARGEST = 1024;
#endif
constexpr std::size_t STEP = 16, KEPT_BYTES = 1 << 16;  // Of each size.

struct FreeBlock {
    FreeBlock* next;
};

struct FreeList {  // The free blocks of one size.
    FreeBlock* first = nullptr;
    std::size_t bytes = 0;
};

thread_local bool t_hasEnded = false;  // Values in statics are freed after their thread's lists are gone.

struct FreeLists {
    std::array<FreeList, LARGEST / STEP + 1> bySize;

    ~FreeLists() {
        t_hasEnded = true;
        for (auto& list : bySize)
            while (list.first) ::operator delete(std::exchange(list.first, list.first->next));
    }
};

thread_local FreeLists t_lists;

std::size_t SizeClass(std::size_t bytes) { return (bytes + STEP - 1) / STEP; }

}  // namespace

void* Take(std::size_t bytes) {
    if (bytes > LARGEST) return ::operator new(bytes);
    std::size_t size = SizeClass(bytes);
    if (t_hasEnded) return ::operator new(size * STEP);  // Another thread may keep the block and use its full size.
    auto& list = t_lists.bySize[size];
    if (!list.first) return ::operator new(size * STEP);
    list.bytes -= size * STEP;
    return std::exchange(list.first, list.first->next);
}

void Return(void* block, std::size_t bytes) {
    if (!block) return;
    if (bytes > LARGEST || t_hasEnded) return ::operator delete(block);
    std::size_t size = SizeClass(bytes);
    auto& list = t_lists.bySize[size];
    if (list.bytes >= KEPT_BYTES) return ::operator delete(block);
    list.bytes += size * STEP;
    list.first = new (block) FreeBlock{list.first};
}

}  // namespace game::SmallBlocks
