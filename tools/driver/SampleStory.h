// Gives the game an orb's story before any pass has brought one.
#pragma once
#include <string>

namespace game::driver {

// Puts a bundle with three pictures on the device. Its name is that of an orb's story in the orb room's configuration.
void PublishSampleStory(const std::string& bundleName);

}  // namespace game::driver
