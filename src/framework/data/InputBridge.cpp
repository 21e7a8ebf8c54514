/*
 * Looks through the current touches for one in a given phase, and turns the key numbers of older
 * settings into the names that Input takes.
 */
#include "framework/data/InputBridge.h"

namespace game::data {

bool InputBridge::Has(Touch::Phase phase) {
    auto& touches = Input::Touches();
    return std::any_of(touches.begin(), touches.end(), [&](auto& touch) { return touch.phase == phase; });
}

std::string InputBridge::ToKey(int legacyKey) {
    switch (legacyKey) {
        case 32: return "Space";
        case 49: return "1";
        case 50: return "2";
        case 51: return "3";
        default: return "";
    }
}

}  // namespace game::data
