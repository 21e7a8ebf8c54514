/*
 * Compares a fixed-capacity double-ended buffer with plain vectors, front item first, after
 * pushes, pops, searches and copies, and provokes the errors of wrong sizes, empty pops and bad
 * indexes.
 */
#include "shared/services/CircularBuffer.h"

#include "Support.h"

namespace game::services {
namespace {

using Items = std::vector<int>;

TEST(CircularBufferTest, KeepsTheLatestItems) {
    CircularBuffer<int> buffer(3);
    for (int i = 1; i <= 4; ++i) buffer.PushBack(i);
    EXPECT_EQ(buffer.ToArray(), (Items{2, 3, 4}));
    // A push at the front of a full buffer drops the back item, here 4.
    buffer.PushFront(0);
    EXPECT_EQ(buffer.ToArray(), (Items{0, 2, 3}));
    EXPECT_EQ(buffer.PopFront(), 0);
    EXPECT_EQ(buffer.PopBack(), 3);
    EXPECT_EQ(buffer[0], 2);
    EXPECT_EQ(buffer.IndexOf(3), -1);
    buffer.PushFront(1);
    buffer.PushBack(3);
    EXPECT_EQ(buffer.IndexOf(3), 2);
    Items all(4);
    // Three items from offset 2 need five places and there are four; from offset 1 they just fit.
    EXPECT_THROW(buffer.CopyTo(all, 2), ArgumentError);
    buffer.CopyTo(all, 1);
    EXPECT_EQ(all, (Items{0, 1, 2, 3}));

    CircularBuffer<int> full(3, {1, 2, 3});
    full.PushBack(4);
    EXPECT_EQ(full.ToArray(), (Items{2, 3, 4}));
}

TEST(CircularBufferTest, RefusesWhatIsNotThere) {
    EXPECT_THROW(CircularBuffer<int>(0), ArgumentError);
    EXPECT_THROW(CircularBuffer<int>(1, {1, 2}), ArgumentError);
    CircularBuffer<int> buffer(2);
    EXPECT_THROW(buffer.PopFront(), Error);
    EXPECT_THROW(buffer.PopBack(), Error);
    EXPECT_THROW(buffer[0], ArgumentError);
    buffer.Add(1);
    // Indexes are checked against the one item held, not against the capacity of 2.
    EXPECT_THROW(buffer[1], ArgumentError);
    EXPECT_THROW(buffer[-1], ArgumentError);
}

}  // namespace
}  // namespace game::services
