// Opens the popups to which no tap leads on a desktop: those of a phone's services, and those that no feature uses yet.
#pragma once
#include <string>

namespace game::driver {

// The name is that of a template in ui/popups. The popup gets sample data, of which some have several sets, and an
// answer to it only closes it.
void OpenRarePopup(const std::string& name, int preview = 0);

// Makes the device ask the player like a phone, until the game ends: for Terms and the age, for personalised Adverts,
// or for Tracking. With a NewsFeed, it shows other games after a level.
void AskOnPhone(const std::string& question);

}  // namespace game::driver
