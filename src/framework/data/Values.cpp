/*
 * Reads a std::any as text or as a number by trying the possible stored types in turn. The pointer
 * form of any_cast gives null unless the type matches exactly, so each permitted conversion is
 * spelled out.
 */
#include "framework/data/Values.h"

#include <fmt/format.h>

#include "engine/core/Game.h"

namespace game::data {

std::string AnyValue::Text() const {
    if (!*this) return "null";
    if (auto* text = std::any_cast<std::string>(&m_value)) return *text;
    if (auto* whole = std::any_cast<int64_t>(&m_value)) return std::to_string(*whole);
    if (auto* yes = std::any_cast<bool>(&m_value)) return *yes ? "True" : "False";
    if (auto* number = std::any_cast<float>(&m_value)) return fmt::format("{}", *number);
    if (auto* number = std::any_cast<double>(&m_value)) return fmt::format("{}", *number);
    return m_type->text(m_value);
}

// On a mismatch the target keeps its value, which lets callers chain attempts with ||.
template <class Stored, class T> static bool Take(const std::any& value, T& to) {
    auto* stored = std::any_cast<Stored>(&value);
    if (stored) to = static_cast<T>(*stored);
    return stored;
}

// Floating-point values are refused here, so no fraction is silently lost.
bool AnyValue::ReadNumber(int64_t& to) const { return Take<int64_t>(m_value, to); }

bool AnyValue::ReadNumber(double& to) const {
    return Take<float>(m_value, to) || Take<double>(m_value, to) || Take<int64_t>(m_value, to);
}

// Does not return: it throws, with the value's text and type in the message.
void AnyValue::Wrong(const std::type_info& wanted) const {
    throw Error("a " + TypeName(wanted) + " is expected, not " + Text() + " (" + TypeName(m_value.type()) + ")");
}

}  // namespace game::data
