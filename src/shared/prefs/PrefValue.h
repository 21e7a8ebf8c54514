// One value of a player's preferences: as it was set, or as the file had it, which knows only one kind of whole numbers
// and one of others.
#pragma once
#include <optional>
#include <variant>

#include "engine/core/Json.h"

namespace game::prefs {

class PrefValue {
public:
    PrefValue() = default;

    PrefValue(Json value) : m_value(std::move(value)) {}

    PrefValue(int value) : m_value(value) {}

    PrefValue(float value) : m_value(value) {}

    // Nothing when the value does not convert or does not fit.
    std::optional<std::string> AsText() const;
    template <class T> std::optional<T> AsWhole() const;  // T is int or int64_t. Halves become even.
    std::optional<float> AsFloat() const;                 // Has no value for a whole number from the file.
    Json AsJson() const;
    friend bool operator==(const PrefValue& a, const PrefValue& b);  // The types must be equal, too.

private:
    std::variant<Json, int, float> m_value;
};

}  // namespace game::prefs
