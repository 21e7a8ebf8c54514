#include "shared/contracts/Values.h"

#include <fmt/format.h>

#include "engine/core/Game.h"

namespace game::contracts {

std::string AnyValue::Text() const {
    if (!*this) return "null";
    if (auto* text = std::any_cast<std::string>(&m_value)) return *text;
    if (auto* whole = std::any_cast<int64_t>(&m_value)) return std::to_string(*whole);
    if (auto* yes = std::any_cast<bool>(&m_value)) return *yes ? "True" : "False";
    if (auto* number = std::any_cast<float>(&m_value)) return fmt::format("{}", *number);
    if (auto* number = std::any_cast<double>(&m_value)) return fmt::format("{}", *number);
    return m_type->text(m_value);
}
double AnyValue::Number() const {
    if (auto* number = std::any_cast<float>(&m_value)) return *number;
    if (auto* number = std::any_cast<double>(&m_value)) return *number;
    if (auto* whole = std::any_cast<int64_t>(&m_value)) return static_cast<double>(*whole);
    Wrong(typeid(double));
}
int64_t AnyValue::Whole() const {
    if (auto* whole = std::any_cast<int64_t>(&m_value)) return *whole;
    Wrong(typeid(int64_t));
}
void AnyValue::Wrong(const std::type_info& wanted) const {
    throw Error("a " + TypeName(wanted) + " is expected, not " + Text() + " (" + TypeName(m_value.type()) + ")");
}

}  // namespace game::contracts
