/*
 * Maps a combine rule to the function that applies a modifier to a base value; DoNotCombine, for
 * one, has none.
 */
#include "audio/parameters/CombineParameters.h"

namespace game::audio {

ModifiersFunctions::Function ModifiersFunctions::For(CombineFunction function) {
    switch (function) {
        case CombineFunction::Add: return &Add;
        case CombineFunction::Multiply: return &Multiply;
        case CombineFunction::ChildOverrides: return &Override;
        default: return nullptr;
    }
}

}  // namespace game::audio
