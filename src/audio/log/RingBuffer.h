// RingBuffer: a list of fixed capacity that overwrites its oldest entry when it is full. Position 0 is the oldest.
#pragma once
#include <algorithm>
#include <span>
#include <stdexcept>
#include <vector>

namespace game::audio {

// The start index leaves 0 only while the buffer is full. Until then, positions and slots are the
// same, and the methods that shift entries rely on this.
template <class T> class RingBuffer {
public:
    // At least 1, because the capacity is used as a divisor.
    explicit RingBuffer(std::size_t capacity) : m_capacity(std::max<std::size_t>(capacity, 1)) {}

    std::size_t Count() const { return m_buffer.size(); }

    std::size_t Capacity() const { return m_capacity; }

    const T& operator[](std::size_t index) const {
        RequireBelow(index, Count());
        // With capacity 4 and start 1, position 3 is slot (3 + 1) % 4 = 0, the newest entry.
        return m_buffer[(index + m_startIndex) % m_capacity];
    }

    void Add(T item) {
        m_buffer.reserve(m_capacity);  // Growing by doubling would overshoot the capacity, and copy all in one frame.
        if (Count() < m_capacity) return m_buffer.push_back(std::move(item));
        // The oldest slot is reused and its successor becomes the oldest. Adding D to a full A, B,
        // C overwrites A, moves the start to 1 and reads as B, C, D.
        m_buffer[m_startIndex] = std::move(item);
        m_startIndex = (m_startIndex + 1) % m_capacity;
    }

    // Returns the position of the oldest match, not its slot.
    int IndexOf(const T& item) const {
        for (std::size_t i = 0; i < Count(); ++i)
            if ((*this)[i] == item) return static_cast<int>(i);
        return -1;
    }

    bool Contains(const T& item) const { return IndexOf(item) >= 0; }

    bool Remove(const T& item) {
        int index = IndexOf(item);
        if (index >= 0) RemoveAt(static_cast<std::size_t>(index));
        return index >= 0;
    }

    void RemoveAt(std::size_t index) {
        RequireBelow(index, Count());
        // Erasing by position works only when position 0 is in slot 0.
        Unwrap();
        m_buffer.erase(At(index));
    }

    // A full buffer drops its oldest entry first, and the index then counts in the shortened buffer.
    void Insert(std::size_t index, T item) {
        // An index equal to the count appends, unless the buffer is full. With capacity 3 and
        // three entries, 2 is the highest index and makes the item the newest.
        RequireBelow(index, std::min(Count() + 1, m_capacity));
        if (Count() == m_capacity) RemoveAt(0);
        m_buffer.insert(At(index), std::move(item));
    }

    void Clear() {
        m_buffer.clear();
        m_startIndex = 0;
    }

    void CopyTo(std::span<T> array, std::size_t arrayIndex) const {
        // Checked before copying, so a failure writes nothing. Three entries fit an array of 5
        // from index 2 at most.
        RequireBelow(arrayIndex + Count(), array.size() + 1);
        for (auto& item : *this) array[arrayIndex++] = item;
    }

    void ChangeCapacity(std::size_t newCapacity) {  // The newest entries are kept.
        Unwrap();
        m_capacity = std::max<std::size_t>(newCapacity, 1);
        // After unwrapping, the oldest entries are in front. Going from 5 entries to capacity 3
        // erases the first 2.
        if (Count() > m_capacity) m_buffer.erase(At(0), At(Count() - m_capacity));
    }

    struct Iterator {
        const RingBuffer* ring;
        std::size_t index = 0;

        const T& operator*() const { return (*ring)[index]; }

        void operator++() { ++index; }

        bool operator==(std::default_sentinel_t) const { return index >= ring->Count(); }
    };

    Iterator begin() const { return {this}; }

    std::default_sentinel_t end() const { return {}; }

private:
    static void RequireBelow(std::size_t index, std::size_t limit) {
        if (index >= limit) throw std::out_of_range("The index is outside the ring buffer.");
    }

    auto At(std::size_t index) { return m_buffer.begin() + static_cast<std::ptrdiff_t>(index); }

    // Rotates the oldest entry into slot 0 without changing the order that readers see.
    void Unwrap() {
        std::rotate(m_buffer.begin(), At(m_startIndex), m_buffer.end());
        m_startIndex = 0;
    }

    std::vector<T> m_buffer;
    std::size_t m_startIndex = 0, m_capacity;
};

}  // namespace game::audio
