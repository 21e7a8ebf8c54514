// What the platform knows of the device itself.
#pragma once

namespace game::contracts {

class OsprinDeviceInfo {
public:
    // True on a demonstration device in a shop. It has the device setting "DemoMode" and is never asked to update.
    static bool IsDemoMode();
};

}  // namespace game::contracts
