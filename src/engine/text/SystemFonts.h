// The fonts that are installed on the device. They draw the letters that the game's own, cut-down fonts lack.
#pragma once
#include "engine/text/Font.h"

namespace game {

class SystemFonts {
public:
    // Returns null if no installed font has the character.
    static Ref<Font> With(char32_t c);
};

}  // namespace game
