// Curve: a value over time, by keys with tangents. Outside its ends it keeps the last value.
//   In content files: [[0, 0], [1, 1]] is a straight line; a key may add its tangents: [time, value, in, out].
#pragma once
#include "engine/core/Math.h"

namespace game {

class Curve {
public:
    struct Key {
        // The tangents are the slopes before and after the key, per second.
        float time = 0, value = 0, in = 0, out = 0;
        friend bool operator==(const Key&, const Key&) = default;
    };

    Curve() = default;
    explicit Curve(std::vector<Key> keys);
    static Curve Linear(float fromTime, float fromValue, float toTime, float toValue);
    // The curve is flat at both ends.
    static Curve Smooth(float fromTime, float fromValue, float toTime, float toValue);

    float Evaluate(float time) const;  // Returns 0 if there are no keys.

    float Length() const { return m_keys.empty() ? 0 : m_keys.back().time; }

    const std::vector<Key>& Keys() const { return m_keys; }

    bool Empty() const { return m_keys.empty(); }

    friend bool operator==(const Curve&, const Curve&) = default;

private:
    std::vector<Key> m_keys;
};

namespace detail {
extern const FieldType curveType;
}

template <> struct FieldTypeOf<Curve> {
    static constexpr const FieldType& value = detail::curveType;
};

}  // namespace game
