// Keys<T>: a value that changes at given times, for puppets and clips.
//   "turn": [ [ 0, 0 ], [ 0.2, 30, "OutBack" ], [ 0.5, 0 ] ]     each key: time, value, how the value arrives at it
// Without an easing it arrives softly (InOutSine); "None" jumps. Texts, whole numbers and flags always jump.
// A place has two numbers; a scale has two or one for both axes.
#pragma once
#include "engine/core/Math.h"
#include "engine/tween/Ease.h"

namespace game {

struct Stretch : Vec2 {
    constexpr Stretch() : Vec2(1, 1) {}

    constexpr Stretch(Vec2 v) : Vec2(v) {}
};

template <class T> struct Keys {
    static constexpr bool JUMPS = std::is_same_v<T, std::string> || std::is_integral_v<T>;

    struct Key {
        float time = 0;
        T value{};
        Ease ease = Ease::InOutSine;
    };

    std::vector<Key> all;  // Sorted by time.

    bool Empty() const { return all.empty(); }

    float Length() const { return all.empty() ? 0 : all.back().time; }

    const Key& Before(float time) const {  // Returns the last key at or before the time, or else the first.
        auto next = std::upper_bound(all.begin(), all.end(), time, [](float t, const Key& k) { return t < k.time; });
        return next == all.begin() ? *next : next[-1];
    }

    T At(float time) const {
        auto& from = Before(time);
        if constexpr (!JUMPS) {
            auto* to = &from + 1;
            if (time > from.time && to != all.data() + all.size() && to->ease != Ease::None)
                return Lerp<T>(from.value, to->value, Evaluate(to->ease, (time - from.time) / (to->time - from.time)));
        }
        return from.value;
    }
};

namespace detail {
// These return how many entries of the key its value takes.
template <class T> std::size_t ReadKeyValue(Fields& f, const Json& key, T& value) {
    FieldTypeOf<T>::value.read(f, key[1], &value);
    return 1;
}

std::size_t ReadKeyValue(Fields& f, const Json& key, Vec2& value);
std::size_t ReadKeyValue(Fields& f, const Json& key, Stretch& value);
void ReadKeyEase(Fields& f, const Json& key, std::size_t at, Ease& ease);

template <class T> void WriteKeyValue(Json& key, const T& value) { key.Add(WriteJson(value)); }

void WriteKeyValue(Json& key, const Vec2& value);

inline void WriteKeyValue(Json& key, const Stretch& value) { WriteKeyValue(key, static_cast<const Vec2&>(value)); }

template <class T>
constexpr FieldType keysType = {[](Fields& f, const Json& j, void* p) {
                                    if (j && j.GetKind() != Json::Array) f.Fail("a list of keys [time, value]", j);
                                    auto& all = static_cast<Keys<T>*>(p)->all;
                                    all.clear();
                                    for (auto& item : j.Items()) {
                                        Fields::Step step(f, {{}, all.size()});
                                        if (item.Size() < 2) f.Fail("a key [time, value]", item);
                                        auto& key = all.emplace_back();
                                        FieldTypeOf<float>::value.read(f, item[0], &key.time);
                                        ReadKeyEase(f, item, 1 + ReadKeyValue(f, item, key.value), key.ease);
                                    }
                                    std::stable_sort(all.begin(), all.end(),
                                                     [](auto& a, auto& b) { return a.time < b.time; });
                                },
                                [](Fields&, Json& j, const void* p) {
                                    j.MakeArray();
                                    for (auto& key : static_cast<const Keys<T>*>(p)->all) {
                                        auto& item = j.Add(Json().MakeArray());
                                        item.Add(WriteJson(key.time));
                                        WriteKeyValue(item, key.value);
                                        if (!Keys<T>::JUMPS) item.Add(ToString(key.ease));
                                    }
                                },
                                &Assign<Keys<T>>};
}  // namespace detail

template <class T> struct FieldTypeOf<Keys<T>> {
    static constexpr const FieldType& value = detail::keysType<T>;
};

}  // namespace game
