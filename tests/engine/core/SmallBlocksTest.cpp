/*
 * Tests the small block allocator by taking and returning blocks across threads. Each block is
 * filled with a mark, so overlapping memory shows up as a changed byte.
 */
#include "engine/core/SmallBlocks.h"

#include <malloc.h>

#include <thread>

#include "Support.h"

namespace game {

TEST(SmallBlocksTest, BlocksThatAnyThreadHasReturnedNeverOverlap) {
    std::vector<std::span<unsigned char>> taken;
    auto take = [&] {
        // The sizes run 1, 8, 15 and so on up to 1093, and each block is filled with its running
        // number cut to one byte.
        for (std::size_t bytes = 1; bytes < 1100; bytes += 7) {
            taken.emplace_back(static_cast<unsigned char*>(SmallBlocks::Take(bytes)), bytes);
            std::ranges::fill(taken.back(), static_cast<unsigned char>(taken.size()));
        }
    };
    auto returnEveryThird = [&] {
        // Erasing moves the rest down by one, so a step of 2 passes over two blocks: of the
        // original order 0, 3, 6 and so on are returned.
        for (std::size_t i = 0; i < taken.size(); i += 2) {
            SmallBlocks::Return(taken[i].data(), taken[i].size());
            taken.erase(taken.begin() + static_cast<std::ptrdiff_t>(i));
        }
    };

    take();
    for (int round = 0; round < 5; ++round) {
        // The thread is joined before the list is touched again, so the list needs no lock.
        std::thread(returnEveryThird).join();
        returnEveryThird();
        // The surviving blocks are noted before new ones are taken. New ones are added behind
        // them, so the indexes still match.
        std::vector<unsigned char> marks;
        for (auto& block : taken) marks.push_back(block[0]);
        take();
        for (std::size_t i = 0; i < marks.size(); ++i)
            EXPECT_EQ(std::ranges::count(taken[i], marks[i]), std::ssize(taken[i]));
    }
    for (auto& block : taken) SmallBlocks::Return(block.data(), block.size());
}

TEST(SmallBlocksTest, ABlockThatAnEndingThreadHasTakenCanBeUsedAgain) {
    struct Taker {
        void** block;

        ~Taker() { *block = SmallBlocks::Take(17); }
    };

    void* block = nullptr;
    std::thread([&] {
        thread_local Taker taker{&block};  // It is destroyed after the thread's lists, which are first used later.
        SmallBlocks::Return(SmallBlocks::Take(17), 17);
    }).join();
    SmallBlocks::Return(block, 17);
    // Whatever block comes back here, even the one just returned as 17 bytes, must have room for
    // 32.
    block = SmallBlocks::Take(32);
    EXPECT_GE(malloc_usable_size(block), 32u);
    SmallBlocks::Return(block, 32);
}

}  // namespace game
