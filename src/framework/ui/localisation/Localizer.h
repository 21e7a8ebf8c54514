// The texts of the game by their keys, from content/texts.
//   Localizer::Localize("QVMR_POPUPS/newAvatar");   Localizer::Localize("GENERIC/hours", {{"hours", 3}});
#pragma once
#include "shared/contracts/Values.h"

namespace game::ui {

class Localizer {
public:
    using Arguments = contracts::Values;
    // Each "{name}" becomes the argument of that name. An unknown key reads as the empty text.
    static std::string Localize(std::string_view key, const Arguments& arguments = {});
};

}  // namespace game::ui
