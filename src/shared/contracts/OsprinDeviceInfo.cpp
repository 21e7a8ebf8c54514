#include "shared/contracts/OsprinDeviceInfo.h"

#include "engine/core/Game.h"
#include "engine/files/DeviceSettings.h"

namespace game::contracts {

bool OsprinDeviceInfo::IsDemoMode() {
    try {
        return DeviceSettings::GetInt("DemoMode") == 1;
    } catch (const std::exception& e) {
        LogError(std::string("Failed to call isDemoMode(): ") + e.what());
        return false;
    }
}

}  // namespace game::contracts
