// What the game asks of the device that it was built for. More is told by Machine.
#pragma once
#include <string>

#include "engine/core/Enum.h"

namespace game::runtime {

class DeviceInfo {
public:
    ENUM_MEMBER(DeviceFamily, Ios, Android, Pc, Osx, BlackBerry)
    static constexpr bool UsesTouchInput = true;  // A mouse counts as one finger.
    static constexpr DeviceFamily ActiveDeviceFamily = DeviceFamily::Pc;
    static constexpr bool IsDesktop = true;
    static std::string PersistentDataPath();
    static std::string TemporaryCachePath();
    // On phones that keep documents beside the program: from ".../Game.app/Data" to ".../Documents".
    static std::string GetiPhoneDocumentsPath(const std::string& dataPath);
};

}  // namespace game::runtime
