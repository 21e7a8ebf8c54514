// The texts of the game by their keys, from content/texts.
//   Localizer::Localize("QVMR_POPUPS/newAvatar");   Localizer::Localize("GENERIC/hours", {{"hours", "3"}});
#pragma once
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace game::ui {

class Localizer {
public:
    using Arguments = std::initializer_list<std::pair<std::string_view, std::string>>;
    // Each "{name}" becomes the argument of that name. An unknown key reads as the empty text.
    static std::string Localize(std::string_view key, Arguments arguments = {});
};

}  // namespace game::ui
