// Maps and sets that keep the order of insertion, as stored files, peers and "first one wins" rules rely on.
#pragma once
#include <initializer_list>
#include <unordered_map>
#include <vector>

#include "engine/core/Log.h"

namespace game {

// Keeps the entries in a vector in the order they were added, and beside it a hash index from each
// key to its position there. Both must always hold the same keys, and each index value must match
// the entry's place. Lookups go through the index, additions end in Put, and Remove closes the gap
// and renumbers. Pointers, references and iterators point into the vector, so an addition or
// removal can invalidate them.
template <class K, class V> class OrderedMap {
public:
    using key_type = K;
    using mapped_type = V;
    using Entry = std::pair<K, V>;  // The key must not be changed.

    OrderedMap() = default;

    // Goes through Add, so a key listed twice throws.
    OrderedMap(std::initializer_list<Entry> entries) {
        for (auto& [key, value] : entries) Add(key, value);
    }

    V& Add(const K& key, V value) {  // Throws if the key exists.
        if (Contains(key)) throw ArgumentError("a key was added twice");
        return Put(key, std::move(value));
    }

    // The first value wins: for an existing key the new one is dropped and false is returned.
    bool TryAdd(const K& key, V value) {
        if (Contains(key)) return false;
        Put(key, std::move(value));
        return true;
    }

    // Overwriting keeps the key's original place in the order; only a new key goes to the end.
    V& Set(const K& key, V value) {
        if (V* old = Find(key)) return *old = std::move(value);
        return Put(key, std::move(value));
    }

    // A missing key is inserted with a default value. Use Find or Get to look without changing the
    // map.
    V& operator[](const K& key) {
        if (V* old = Find(key)) return *old;
        return Put(key, V());
    }

    V* Find(const K& key) {
        auto it = m_index.find(key);
        return it == m_index.end() ? nullptr : &m_entries[it->second].second;
    }

    const V* Find(const K& key) const { return const_cast<OrderedMap*>(this)->Find(key); }

    V& At(const K& key) {  // Throws if the key is missing.
        if (V* v = Find(key)) return *v;
        throw ArgumentError("a key was not found");
    }

    const V& At(const K& key) const { return const_cast<OrderedMap*>(this)->At(key); }

    V Get(const K& key, V otherwise = V()) const {
        const V* v = Find(key);
        return v ? *v : otherwise;
    }

    bool Contains(const K& key) const { return m_index.count(key) > 0; }

    bool Remove(const K& key) {
        auto it = m_index.find(key);
        if (it == m_index.end()) return false;
        // The position is copied first, as erasing the index entry invalidates the iterator.
        std::size_t at = it->second;
        m_index.erase(it);
        m_entries.erase(m_entries.begin() + static_cast<std::ptrdiff_t>(at));
        // Entries behind the gap have moved down by one. With A, B, C at 0, 1, 2, removing B turns
        // C's 2 into 1 and leaves A at 0. This visits the whole index, so removal takes linear
        // time.
        for (auto& [k, i] : m_index)
            if (i > at) --i;
        return true;
    }

    void Clear() {
        m_entries.clear();
        m_index.clear();
    }

    void clear() { Clear(); }  // This spelling lets generic code treat it as a standard map.

    std::size_t Size() const { return m_entries.size(); }

    bool Empty() const { return m_entries.empty(); }

    auto begin() { return m_entries.begin(); }

    auto end() { return m_entries.end(); }

    auto begin() const { return m_entries.begin(); }

    auto end() const { return m_entries.end(); }

private:
    // The key must be absent: emplace would keep the old position while a second entry was still
    // appended.
    V& Put(const K& key, V value) {
        // The size before the append is the position of the new entry, so this comes first.
        m_index.emplace(key, m_entries.size());
        m_entries.emplace_back(key, std::move(value));
        return m_entries.back().second;
    }

    std::vector<Entry> m_entries;
    std::unordered_map<K, std::size_t> m_index;
};

template <class K> class OrderedSet {
public:
    bool Add(const K& key) { return m_map.TryAdd(key, true); }

    bool Remove(const K& key) { return m_map.Remove(key); }

    bool Contains(const K& key) const { return m_map.Contains(key); }

    void Clear() { m_map.Clear(); }

    std::size_t Size() const { return m_map.Size(); }

    bool Empty() const { return m_map.Empty(); }

    // Returns a copy, so the set may be changed while the caller walks the result.
    std::vector<K> Items() const {
        std::vector<K> items;
        for (auto& [key, there] : m_map) items.push_back(key);
        return items;
    }

private:
    OrderedMap<K, bool> m_map;
};

}  // namespace game
