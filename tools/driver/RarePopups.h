// Opens the popups to which no tap leads on a desktop: those of a phone's services, and those that no feature uses yet.
#pragma once
#include <string>

namespace game::driver {

// The name is that of a template in ui/popups. The popup gets sample data, of which some have several sets, and an
// answer to it only closes it.
void OpenRarePopup(const std::string& name, int preview = 0);

}  // namespace game::driver
