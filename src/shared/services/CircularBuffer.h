// CircularBuffer: the latest items of a stream, in room for a fixed number of them. When it is full, a push at one end
// drops the item at the other.
//   CircularBuffer<float> times(60);   times.PushBack(t);   for (float t : times) ...      // times[0] is the front
#pragma once
#include <iterator>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Log.h"

namespace game::services {

// Keeps the items in a ring of slots whose number is fixed at construction. The front is at
// m_start, the next m_count - 1 items follow it, and Slot wraps positions past the last slot round
// to the first. Pushes and pops change only these two numbers and one slot, so no other item
// moves. Unused slots hold a T as well, so T needs a default constructor.
template <class T> class CircularBuffer {
public:
    explicit CircularBuffer(int capacity, std::vector<T> items = {}) : m_count(static_cast<int>(items.size())) {
        if (capacity < 1) throw ArgumentError("Circular buffer must have a capacity greater than 0.");
        if (m_count > capacity) throw ArgumentError("Too many items to fit circular buffer");
        // The count was taken in the initializer list, before this move empties the argument. The
        // given items fill the slots from 0, front first.
        m_slots = std::move(items);
        m_slots.resize(static_cast<std::size_t>(capacity));
    }

    int Capacity() const { return static_cast<int>(m_slots.size()); }

    int Count() const { return m_count; }

    bool IsFull() const { return m_count == Capacity(); }

    bool IsEmpty() const { return m_count == 0; }

    T& operator[](int index) { return m_slots[CheckedSlot(index)]; }

    const T& operator[](int index) const { return m_slots[CheckedSlot(index)]; }

    // In a full buffer Slot(m_count) wraps round to the front item, which is overwritten. With 3
    // slots and m_start 0, the item goes to slot 0 and m_start becomes 1.
    void PushBack(T item) {
        m_slots[Slot(m_count)] = std::move(item);
        if (IsFull())
            m_start = Slot(1);
        else
            ++m_count;
    }

    void PushFront(T item) {
        // Going forward by the capacity less one is a step back that never turns negative: with 3
        // slots, 0 becomes 2. In a full buffer that slot holds the back item.
        m_start = Slot(Capacity() - 1);
        m_slots[m_start] = std::move(item);
        if (!IsFull()) ++m_count;
    }

    T PopFront() {
        if (IsEmpty()) throw Error("Cannot PopFront. Buffer is empty.");
        // Leaves a default T in the slot, so the buffer does not hold on to what the item owned.
        T item = std::exchange(m_slots[m_start], T());
        m_start = Slot(1);
        --m_count;
        return item;
    }

    T PopBack() {
        if (IsEmpty()) throw Error("Cannot PopBack. Buffer is empty.");
        // The count is lowered first, which makes it the index of the last item.
        return std::exchange(m_slots[Slot(--m_count)], T());
    }

    void Add(T item) { PushBack(std::move(item)); }

    // Only the positions are reset. The old items stay in their slots until pushes overwrite them.
    void Clear() {
        m_start = 0;
        m_count = 0;
    }

    int IndexOf(const T& item) const {  // -1: it is not there
        for (int i = 0; i < m_count; ++i)
            if ((*this)[i] == item) return i;
        return -1;
    }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    void CopyTo(std::span<T> array, std::size_t arrayIndex = 0) const {
        // Subtracting avoids a sum that could overflow, and the first test keeps the subtraction
        // from wrapping. With 5 places, index 3 and 3 items, 2 is less than 3, so it throws before
        // anything is copied.
        if (arrayIndex > array.size() || array.size() - arrayIndex < static_cast<std::size_t>(m_count))
            throw ArgumentError("Array does not contain enough space for items");
        for (auto& item : *this) array[arrayIndex++] = item;
    }

    std::vector<T> ToArray() const {
        std::vector<T> items;
        for (auto& item : *this) items.push_back(item);
        return items;
    }

    class Iterator {  // It goes from front to back and ends at the buffer's current end.
    public:
        explicit Iterator(const CircularBuffer& buffer) : m_buffer(buffer) {}

        const T& operator*() const { return m_buffer[m_index]; }

        void operator++() { ++m_index; }

        // The count is read anew at each comparison, so items pushed or popped during a loop shift
        // what it visits.
        bool operator==(std::default_sentinel_t) const { return m_index >= m_buffer.Count(); }

    private:
        // The buffer must outlive the iterator.
        const CircularBuffer& m_buffer;
        int m_index = 0;
    };

    Iterator begin() const { return Iterator(*this); }

    std::default_sentinel_t end() const { return {}; }

private:
    // The index must not be negative. The capacity is at least 1, so the division is defined.
    std::size_t Slot(int index) const { return (m_start + static_cast<std::size_t>(index)) % m_slots.size(); }

    std::size_t CheckedSlot(int index) const {
        auto cannot = [&] { return "Cannot access index " + std::to_string(index) + ". Buffer "; };
        if (IsEmpty()) throw ArgumentError(cannot() + "is empty");
        if (index < 0 || index >= m_count) throw ArgumentError(cannot() + "size is " + std::to_string(m_count));
        return Slot(index);
    }

    std::vector<T> m_slots;
    std::size_t m_start = 0;  // The slot of the front item.
    int m_count = 0;
};

}  // namespace game::services
