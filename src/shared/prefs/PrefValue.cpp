#include "shared/prefs/PrefValue.h"

#include "engine/core/Game.h"
#include "framework/data/StringUtils.h"

namespace game::prefs {

using data::StringUtils;

template <class T> static std::optional<T> Round(double number) {
    constexpr double END = -2.0 * static_cast<double>(std::numeric_limits<T>::min() / 2);  // The first one too large.
    number = std::nearbyint(number);
    if (!(number >= -END && number < END)) return {};
    return static_cast<T>(number);
}

std::optional<std::string> PrefValue::AsText() const {
    auto* json = std::get_if<Json>(&m_value);
    if (!json || json->GetKind() != Json::Text) return {};
    return std::string(json->AsText());
}

template <class T> std::optional<T> PrefValue::AsWhole() const {
    if (auto* number = std::get_if<int>(&m_value)) return *number;
    if (auto* number = std::get_if<float>(&m_value)) return Round<T>(*number);
    auto& json = std::get<Json>(m_value);
    switch (json.GetKind()) {
        case Json::Null: return T(0);
        case Json::Bool: return json.AsBool() ? T(1) : T(0);
        case Json::Int:
            if (json.AsInt() != static_cast<T>(json.AsInt())) return {};
            return static_cast<T>(json.AsInt());
        case Json::Number: return Round<T>(json.AsNumber());
        case Json::Text: return StringUtils::ParseNumber<T>(json.AsText());
        default: return {};
    }
}

template std::optional<int> PrefValue::AsWhole() const;
template std::optional<int64_t> PrefValue::AsWhole() const;

std::optional<float> PrefValue::AsFloat() const {
    if (auto* number = std::get_if<int>(&m_value)) return static_cast<float>(*number);
    if (auto* number = std::get_if<float>(&m_value)) return *number;
    auto& json = std::get<Json>(m_value);
    if (json.GetKind() == Json::Number) return static_cast<float>(json.AsNumber());
    if (json.GetKind() == Json::Text) return StringUtils::ParseNumber<float>(json.AsText());
    return {};
}

Json PrefValue::AsJson() const {
    if (auto* number = std::get_if<int>(&m_value)) return *number;
    if (auto* number = std::get_if<float>(&m_value)) return WriteJson(*number);
    return std::get<Json>(m_value);
}

bool operator==(const PrefValue& a, const PrefValue& b) {
    if (a.m_value.index() != b.m_value.index()) return false;
    auto *x = std::get_if<Json>(&a.m_value), *y = std::get_if<Json>(&b.m_value);
    return x ? x->GetKind() == y->GetKind() && *x == *y : a.m_value == b.m_value;
}

}  // namespace game::prefs
