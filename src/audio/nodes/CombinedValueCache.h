// CombinedValueCache: the values that one node has already combined from its chain, because a post asks for some forty.
// The tree rarely changes while it plays, so any change to it simply invalidates every cache.
#pragma once
#include <array>

#include "audio/parameters/ParameterValue.h"

namespace game::audio {

class CombinedValueCache {
public:
    using Value = std::variant<float, Range<float>, bool, int, LimitMode, ControlType, AudioMixerGroup>;

    template <class T>
    static constexpr bool HOLDS = std::is_trivially_copyable_v<T> || std::is_same_v<T, AudioMixerGroup>;

    static void InvalidateAll() { ++s_revision; }

    template <class T> [[gnu::always_inline]] const T* Find(ParameterKind kind) const {
        auto index = static_cast<std::size_t>(kind);
        if (index >= m_entries.size() || m_entries[index].revision != s_revision) return nullptr;
        return std::get_if<T>(&m_entries[index].value);
    }

    void Store(ParameterKind kind, Value value) { m_entries.at(static_cast<std::size_t>(kind)) = {s_revision, value}; }

private:
    struct Entry {
        uint64_t revision = 0;
        Value value;
    };

    static inline uint64_t s_revision = 1;
    std::array<Entry, PARAMETER_KIND_COUNT> m_entries;
};

}  // namespace game::audio
