// Writes values as the texts that analytics events carry, whatever the player's language is.
#pragma once
#include <concepts>
#include <string>

#include "framework/data/DateTime.h"

namespace game::analytics {

template <std::same_as<bool> T> std::string Text(T flag) { return flag ? "1" : "0"; }

template <std::integral T>
    requires(!std::same_as<T, bool>)
std::string Text(T number) {
    return std::to_string(number);
}

std::string Text(float number);                 // The shortest text that reads back as the same number.
std::string Text(double number, int decimals);  // Rounded to exactly that many decimals.
std::string Text(data::DateTime time);          // For example, "2027-01-15T08:00:00".

}  // namespace game::analytics
