// What game code asks of lists: elements that may be missing, random picks, shuffles, a stack, a window that scrolls.
//   auto& reward = ListExt::GetRandomElementWithWeights(rewards, weights);   ListExt::Shuffle(bubbles);
// Picks draw from the game's one random source unless another is given.
#pragma once
#include "engine/core/Random.h"

namespace game::data {

class ListExt {
public:
    // An empty value, such as null, for a place that the list does not have.
    template <class T> static T At(const std::vector<T>& list, int index) {
        return index >= 0 && index < static_cast<int>(list.size()) ? list[static_cast<std::size_t>(index)] : T();
    }

    template <class List> static auto& GetRandomElement(List& list) {
        if (std::empty(list)) throw ArgumentError("an empty list has no random element");
        return list[Draw(Random::Shared(), static_cast<int>(std::size(list)))];
    }

    // What has no weight above 0 is never picked, unless nothing has.
    template <class List> static auto& GetRandomElementWithWeights(List& list, const std::vector<int>& weights) {
        std::size_t at = PickByWeight(weights);
        return at < std::size(list) ? list[at] : GetRandomElement(list);
    }

    // The first count elements; below 0: all.
    template <class List> static void Shuffle(List& list, int count = -1) { Shuffle(list, Random::Shared(), count); }

    template <class List> static void Shuffle(List& list, Random& random, int count = -1) {
        auto n = count < 0 ? std::size(list) : static_cast<std::size_t>(count);
        if (n > std::size(list)) throw ArgumentError("more elements were to be shuffled than there are");
        for (; n > 1; --n) std::swap(list[Draw(random, static_cast<int>(n))], list[n - 1]);
    }

    template <class T> static std::vector<T> Shuffled(std::vector<T> list) {  // It has its own random source.
        Random random = NewRandom();
        Shuffle(list, random);
        return list;
    }

    template <class T> static void Push(std::vector<T>& stack, T obj) { stack.push_back(std::move(obj)); }

    template <class T> static T Pop(std::vector<T>& stack) {
        if (stack.empty()) throw Error("You are trying to Pop from empty stack!");
        T last = std::move(stack.back());
        stack.pop_back();
        return last;
    }

    template <class T> static T& Peek(std::vector<T>& stack) {
        if (stack.empty()) throw Error("You are trying to Peek from empty stack!");
        return stack.back();
    }

    // windowSize elements around the active one, going on at the other end; all as they are when fewer than
    // visibleWindowSize exist.
    template <class T>
    static std::vector<T> GetInfiniteWindow(const std::vector<T>& source, int activeIndex, int windowSize,
                                            int visibleWindowSize) {
        int count = static_cast<int>(source.size());
        if (count == 0 || count < visibleWindowSize) return source;
        std::vector<T> window;
        for (int i = activeIndex - windowSize / 2; window.size() < static_cast<std::size_t>(windowSize); ++i)
            window.push_back(source[static_cast<std::size_t>((i % count + count) % count)]);
        return window;
    }

private:
    static std::size_t Draw(Random& random, int count) { return static_cast<std::size_t>(random.Range(0, count)); }

    static constexpr auto NOTHING = static_cast<std::size_t>(-1);
    static std::size_t PickByWeight(const std::vector<int>& weights);  // NOTHING when none has a weight
    static Random NewRandom();
};

class ArrayExt {
public:
    // Returns a new list.
    template <class T> static std::vector<T> RemoveAt(std::vector<T> source, std::size_t index) {
        if (index >= source.size()) throw ArgumentError("there is no element to remove at this index");
        source.erase(source.begin() + static_cast<std::ptrdiff_t>(index));
        return source;
    }
};

}  // namespace game::data
