/*
 * Passes on the engine's user and cache folders, and derives a documents folder by cutting text
 * from a path.
 */
#include "framework/runtime/DeviceInfo.h"

#include "engine/files/Files.h"

namespace game::runtime {

std::string DeviceInfo::PersistentDataPath() { return Files::UserFolder(); }

std::string DeviceInfo::TemporaryCachePath() { return Files::CacheFolder(); }

std::string DeviceInfo::GetiPhoneDocumentsPath(const std::string& dataPath) {
    // Without "/Data" the path stays whole here.
    auto program = dataPath.substr(0, dataPath.rfind("/Data"));
    return program.substr(0, program.rfind('/')) + "/Documents";
}

}  // namespace game::runtime
