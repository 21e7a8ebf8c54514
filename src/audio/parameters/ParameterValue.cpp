/*
 * Converts parameter values to stored text and back, and to text for people. The text carries no
 * type, so the alternative that the variant already holds selects the format, and a caller must
 * put a value of the right type there before reading. The readers build and check a whole value
 * before it is assigned, which is why a throw leaves the old one in place. Numbers pass through
 * ParseNumber, and the Require functions refuse what is not finite or not a member.
 */
#include "audio/parameters/ParameterValue.h"

#include <fmt/format.h>

#include <charconv>

#include "engine/sound/Mixer.h"

namespace game::audio {
namespace {

// Joins lambdas into one overload set for std::visit. An exact match wins over a generic lambda,
// so DisplayString can end with a catch-all, and an alternative that no lambda accepts fails to
// compile.
template <class... F> struct Overloaded : F... {
    using F::operator()...;
};

// The whole text must be one number of type T: "12" gives 12 as an int, while "12abc", "1.5" and
// empty text give no value.
template <class T> std::optional<T> ParseNumber(std::string_view text) {
    text = Trim(text);
    // std::from_chars takes no leading plus, so one is dropped. "+-5" keeps its plus and is
    // refused, or it would be read as -5.
    if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
    T value{};
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
    if (error != std::errc() || end != text.data() + text.size()) return std::nullopt;
    return value;
}

// Reading a double first turns a number that is too large for a float into infinity, which is then refused.
std::optional<float> ParseFiniteFloat(std::string_view text) {
    auto number = ParseNumber<double>(text);
    // Text that is no number is left for the caller to judge, but "1e39" or "Infinity" throws
    // below, so the fallbacks in ReadRange cannot hide it.
    if (!number) return std::nullopt;
    RequireFinite(static_cast<float>(*number));
    return static_cast<float>(*number);
}

template <class T> T Required(std::optional<T> number, std::string_view text) {
    if (!number) throw Error(fmt::format("\"{}\" is not a valid number.", text));
    return *number;
}

std::string FloatText(float value) {
    if (std::isnan(value)) return "NaN";
    if (std::isinf(value)) return value > 0 ? "Infinity" : "-Infinity";
    // Negative zero also compares equal to 0 and loses its sign. Seven significant digits turn
    // 0.1f into "0.1".
    return value == 0 ? "0" : fmt::format("{:.7G}", value);
}

// "1,234.5" gives 1234.5. An error quotes the text as it came, commas included.
float ReadFloat(std::string_view text) {
    std::string digits(text);
    std::erase(digits, ',');  // Commas separate groups of digits.
    return Required(ParseFiniteFloat(digits), text);
}

// A lenient reader: "0.5|2" gives 0.5 to 2, "3" gives 3 to 3, and "x|2" gives 0 to 2. An
// unreadable upper bound repeats the lower one, and the constructor of Range puts "5|2" in order.
Range<float> ReadRange(std::string_view text) {
    auto pieces = Split(text, '|');
    float lower = ParseFiniteFloat(pieces[0]).value_or(0);
    return {lower, pieces.size() == 2 ? ParseFiniteFloat(pieces[1]).value_or(lower) : lower};
}

// Text that is no integer counts as 0, which is Default in both LimitMode and ControlType. An
// integer without a member, such as 3, throws.
template <class E> E ReadEnumeration(std::string_view text) {
    auto value = static_cast<E>(ParseInteger(text).value_or(0));
    RequireMember(value);
    return value;
}

template <class T> T ReadCurveRecord(std::string_view text) {
    auto record = FromJson<T>(text);
    RequireFinite(record.CustomCurve);
    if constexpr (std::is_same_v<T, AudioRolloff>) RequireMember(record.Mode);
    return record;
}

}  // namespace

// The names do not line up: ReverbZoneMix maps to CustomReverbZoneMix, because the kind called
// ReverbZoneMix holds a plain float.
std::optional<ParameterKind> KindOf(AudioSourceCurveType curveType) {
    switch (curveType) {
        case AudioSourceCurveType::CustomRolloff: return ParameterKind::RolloffMode;
        case AudioSourceCurveType::SpatialBlend: return ParameterKind::CustomSpatialBlend;
        case AudioSourceCurveType::ReverbZoneMix: return ParameterKind::CustomReverbZoneMix;
        case AudioSourceCurveType::Spread: return ParameterKind::CustomSpread;
    }
    return std::nullopt;
}

std::string SerializeValue(const ParameterValue& value) {
    return std::visit(Overloaded{
                          [](float v) { return FloatText(v); },
                          [](Range<float> v) { return FloatText(v.LowerBound) + "|" + FloatText(v.UpperBound); },
                          [](bool v) { return std::string(v ? "1" : "0"); },
                          [](int v) { return std::to_string(v); },
                          [](const std::string& v) { return v; },
                          [](const AudioRolloff& v) { return ToJson(v); },
                          [](const AudioSourceCurve& v) { return ToJson(v); },
                          [](const AudioMixerGroup&) { return std::string(); },
                          [](LimitMode v) { return std::to_string(Bits(v)); },
                          [](ControlType v) { return std::to_string(Bits(v)); },
                      },
                      value);
}

// For a bool, only "1" is true, so "true" reads as false.
void DeserializeValue(ParameterValue& value, std::string_view text) {
    std::visit(Overloaded{
                   [&](float& v) { v = ReadFloat(text); },
                   [&](Range<float>& v) { v = ReadRange(text); },
                   [&](bool& v) { v = text == "1"; },
                   [&](int& v) { v = Required(ParseInteger(text), text); },
                   [&](std::string& v) { v = text; },
                   [&](AudioRolloff& v) { v = ReadCurveRecord<AudioRolloff>(text); },
                   [&](AudioSourceCurve& v) { v = ReadCurveRecord<AudioSourceCurve>(text); },
                   [](AudioMixerGroup&) {},  // The node stores its mixer group in a field of its own.
                   [&](LimitMode& v) { v = ReadEnumeration<LimitMode>(text); },
                   [&](ControlType& v) { v = ReadEnumeration<ControlType>(text); },
               },
               value);
}

std::string DisplayString(const ParameterValue& value) {
    return std::visit(Overloaded{
                          [](Range<float> v) { return FloatText(v.LowerBound) + " ... " + FloatText(v.UpperBound); },
                          [](bool v) { return std::string(v ? "True" : "False"); },
                          [](const AudioRolloff& v) { return ToString(v.Mode); },
                          [](const AudioSourceCurve& v) { return std::string(v.Disabled ? "Disabled" : "Curve"); },
                          [](const AudioMixerGroup& v) { return v ? v->Name() : std::string("None"); },
                          [](LimitMode v) { return ToString(v); },
                          [](ControlType v) { return ToString(v); },
                          [&](const auto&) { return SerializeValue(value); },
                      },
                      value);
}

std::optional<int> ParseInteger(std::string_view text) { return ParseNumber<int>(text); }

void RequireFinite(float value) {
    if (!std::isfinite(value)) throw Error(FloatText(value) + " is not a finite number.");
}

// Tangents are checked as well as times and values. An empty curve passes.
void RequireFinite(const Curve& curve) {
    for (auto& key : curve.Keys())
        for (float number : {key.time, key.value, key.in, key.out}) RequireFinite(number);
}

void RequireMember(const EnumInfo& enumeration, int64_t value) {
    if (!enumeration.Find(value)) throw Error(fmt::format("{} is not a known {}.", value, enumeration.type));
}

}  // namespace game::audio
