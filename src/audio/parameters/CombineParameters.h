// The rules by which a node's parameter combines with those of its ancestors, and with its modifiers.
#pragma once
#include "audio/parameters/AudioParameter.h"

namespace game::audio {

struct ModifiersFunctions {
    using Function = float (*)(float baseValue, float modifierValue);

    static float Add(float baseValue, float modifierValue) { return baseValue + modifierValue; }

    static float Multiply(float baseValue, float modifierValue) { return baseValue * modifierValue; }

    static float Override(float, float modifierValue) { return modifierValue; }

    static Function For(CombineFunction function);  // Returns null for a rule that modifiers cannot follow.
};

struct CombineParameters {
    // Folds one node's parameter into the value gathered so far. Returns true when the walk stops at this node.
    template <class T> static bool Combine(CombineFunction function, T& value, const AudioParameter& parameter) {
        bool enabled = parameter.IsEnabled();
        if (function == CombineFunction::DoNotCombine) {
            value = std::get<T>(enabled ? parameter.Value() : parameter.Defaults().DefaultValue);
            return true;
        }
        if (!enabled) return false;
        const T& own = std::get<T>(parameter.Value());
        if constexpr (std::is_same_v<T, float> || std::is_same_v<T, Range<float>>) {
            if (function == CombineFunction::Add || function == CombineFunction::Multiply) {
                value = function == CombineFunction::Add ? own + value : own * value;
                return false;
            }
        }
        value = own;
        return function == CombineFunction::ChildOverrides;
    }
};

}  // namespace game::audio
