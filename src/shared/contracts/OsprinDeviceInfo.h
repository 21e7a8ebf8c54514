// What the platform knows of the device itself.
#pragma once

namespace game::contracts {

class OsprinDeviceInfo {
public:
    // A device that shows the game in a shop. It carries the device setting "DemoMode" and is never asked to update.
    static bool IsDemoMode();
};

}  // namespace game::contracts
