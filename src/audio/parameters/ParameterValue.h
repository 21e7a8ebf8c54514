// The values that a parameter can hold, and the text form in which they are stored.
#pragma once
#include <optional>
#include <variant>

#include "audio/parameters/ParameterKind.h"
#include "audio/parameters/Range.h"
#include "engine/core/Curve.h"

namespace game {
class Bus;
}

namespace game::audio {

// What happens to a post when an instance limit is reached. Default asks the node's DefaultLimitMode.
ENUM(LimitMode, Default, DiscardOldest, DiscardNewest)

// Fire-and-forget playback is cheaper, but it cannot be delayed, stopped or changed, and it never completes a branch.
ENUM(ControlType, Default, FireAndForget, RawFireAndForget)

ENUM(AudioRolloffMode, Logarithmic, Linear, Custom)
ENUM(AudioSourceCurveType, CustomRolloff, SpatialBlend, ReverbZoneMix, Spread)

// The curves below run over the distance to the listener, where 1 is MaxDistance.
struct AudioRolloff {
    AudioRolloffMode Mode = AudioRolloffMode::Linear;
    Curve CustomCurve;

    void Describe(Fields& f) { f.Number("AudioRolloffMode", Mode)("CustomCurve", CustomCurve); }

    friend bool operator==(const AudioRolloff&, const AudioRolloff&) = default;
};

struct AudioSourceCurve {
    bool Disabled = false;
    Curve CustomCurve;

    void Describe(Fields& f) { f("Disabled", Disabled)("CustomCurve", CustomCurve); }

    friend bool operator==(const AudioSourceCurve&, const AudioSourceCurve&) = default;
};

using AudioMixerGroup = Ref<Bus>;

// The index of the alternative serves as the tag of the value type.
using ParameterValue = std::variant<float, Range<float>, bool, int, std::string, AudioRolloff, AudioSourceCurve,
                                    AudioMixerGroup, LimitMode, ControlType>;

std::optional<ParameterKind> KindOf(AudioSourceCurveType curveType);

std::string SerializeValue(const ParameterValue& value);
// Reads text as the type that the value already holds. Unusable text throws and leaves the value as it was.
void DeserializeValue(ParameterValue& value, std::string_view text);
std::string DisplayString(const ParameterValue& value);

std::optional<int> ParseInteger(std::string_view text);  // It accepts a sign and surrounding white space.

// Bundles are downloaded, so their numbers are checked. Each of these throws an error for an unusable value.
void RequireFinite(float value);
void RequireFinite(const Curve& curve);
void RequireMember(const EnumInfo& enumeration, int64_t value);

template <class E> void RequireMember(E value) { RequireMember(EnumOf(value), Bits(value)); }

}  // namespace game::audio
