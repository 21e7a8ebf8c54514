// Range: an ordered pair of bounds, for delays, cooldowns and random variation.
#pragma once
#include <algorithm>

#include "engine/core/Fields.h"

namespace game::audio {

template <class T> struct Range {
    constexpr Range() = default;

    constexpr Range(T lower, T upper) : LowerBound(std::min(lower, upper)), UpperBound(std::max(upper, lower)) {}

    constexpr bool Contains(T value) const { return value >= LowerBound && value <= UpperBound; }

    friend constexpr bool operator==(const Range&, const Range&) = default;

    // Sums and products are taken bound by bound.
    friend constexpr Range operator+(Range a, Range b) {
        return {a.LowerBound + b.LowerBound, a.UpperBound + b.UpperBound};
    }

    friend constexpr Range operator*(Range a, Range b) {
        return {a.LowerBound * b.LowerBound, a.UpperBound * b.UpperBound};
    }

    void Describe(Fields& f) { f("LowerBound", LowerBound)("UpperBound", UpperBound); }

    T LowerBound{}, UpperBound{};
};

}  // namespace game::audio
