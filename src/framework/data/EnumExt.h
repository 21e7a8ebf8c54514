// Walks over anything that a range-based for takes.
#pragma once
#include <iterator>
#include <ranges>

namespace game::data {

class EnumExt {
public:
    template <class Range, class F> static void ForEach(Range&& enumeration, F&& action) {
        for (auto&& element : enumeration) action(element);
    }

    template <class Range, class F> static void ForEachIndex(Range&& enumeration, F&& action) {  // (index, element)
        int index = 0;
        for (auto&& element : enumeration) action(index++, element);
    }

    template <class Range, class F>
    static int FindIndex(const Range& enumeration, F&& predicate, int defaultValue = -1) {
        int index = 0;
        for (auto& element : enumeration) {
            if (predicate(element)) return index;
            ++index;
        }
        return defaultValue;
    }

    // Filters while it is walked over. Of destroyed objects nothing is left, either.
    template <std::ranges::viewable_range Range> static auto SkipNull(Range&& source) {
        return std::forward<Range>(source) | std::views::filter([](auto& element) {
                   if constexpr (requires { element == nullptr; })
                       return !(element == nullptr);
                   else
                       return true;
               });
    }
};

}  // namespace game::data
