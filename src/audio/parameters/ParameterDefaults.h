// ParameterDefaults: what is fixed for each parameter kind, such as its value type, default, limits and combine rule.
#pragma once
#include <limits>

#include "audio/parameters/ParameterValue.h"

namespace game::audio {

ENUM(CombineFunction, ChildOverrides, ParentOverrides, DoNotCombine, Add, Multiply)

struct DefaultValues {
    ParameterKind Kind{};
    ParameterValue DefaultValue;   // The value of a new parameter, and the result when no node enables the kind.
    ParameterValue IdentityValue;  // The value from which a combination starts.
    CombineFunction Combine = CombineFunction::ChildOverrides;
    const char* DisplayName = "";
    const char* Description = "";

    // These three apply to float and range kinds. The common range and the step are hints for tools.
    Range<float> AbsoluteRange, CommonRange;
    float SnapSize = 0;

    std::optional<AudioSourceCurveType> CurveType;
    bool EnabledByDefault = false;

    std::size_t GetValueType() const { return DefaultValue.index(); }

    float Clamp(float value) const { return game::Clamp(value, AbsoluteRange.LowerBound, AbsoluteRange.UpperBound); }

    Range<float> Clamp(Range<float> value) const { return {Clamp(value.LowerBound), Clamp(value.UpperBound)}; }

    // Throws for a kind that is no float, or whose combine rule modifiers cannot follow.
    float (*ModifierFunction() const)(float baseValue, float modifierValue);
};

class ParameterDefaults {
public:
    static const std::vector<DefaultValues>& DefaultsLookup();  // The index is the number of the kind.

    static const DefaultValues& GetDefaultsFor(ParameterKind kind);  // Throws for a number that names no kind.

    template <TypedParameter P> static const DefaultValues& GetDefaultsFor(P parameter) {
        return GetDefaultsFor(KindOf(parameter));
    }

    template <TypedParameter P> static const ValueOf<P>& DefaultValue(P parameter) {
        return std::get<ValueOf<P>>(GetDefaultsFor(parameter).DefaultValue);
    }
};

}  // namespace game::audio
