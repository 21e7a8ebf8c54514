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

struct Shelf {  // The free blocks of one size.
    FreeBlock* first = nullptr;
    std::size_t bytes = 0;
};

thread_local bool t_hasEnded = false;  // Values in statics are freed after their thread's shelves are gone.

struct Shelves {
    std::array<Shelf, LARGEST / STEP + 1> bySize;

    ~Shelves() {
        t_hasEnded = true;
        for (auto& shelf : bySize)
            while (shelf.first) ::operator delete(std::exchange(shelf.first, shelf.first->next));
    }
};

thread_local Shelves t_shelves;

std::size_t SizeClass(std::size_t bytes) { return (bytes + STEP - 1) / STEP; }

}  // namespace

void* Take(std::size_t bytes) {
    if (bytes > LARGEST || t_hasEnded) return ::operator new(bytes);
    std::size_t size = SizeClass(bytes);
    auto& shelf = t_shelves.bySize[size];
    if (!shelf.first) return ::operator new(size * STEP);
    shelf.bytes -= size * STEP;
    return std::exchange(shelf.first, shelf.first->next);
}

void Return(void* block, std::size_t bytes) {
    if (!block) return;
    if (bytes > LARGEST || t_hasEnded) return ::operator delete(block);
    std::size_t size = SizeClass(bytes);
    auto& shelf = t_shelves.bySize[size];
    if (shelf.bytes >= KEPT_BYTES) return ::operator delete(block);
    shelf.bytes += size * STEP;
    shelf.first = new (block) FreeBlock{shelf.first};
}

}  // namespace game::SmallBlocks
