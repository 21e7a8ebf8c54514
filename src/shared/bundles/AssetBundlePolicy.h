// How content bundles and their published files are named.
#pragma once
#include <string>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/OrderedMap.h"

namespace game::bundles {

class AssetBundlePolicy {
public:
    ENUM_MEMBER(Platform, OSXPlayer, WindowsPlayer, IPhonePlayer, Android, LinuxPlayer, WebPlayer)
    static Platform RunningPlatform();
    static std::string GetPlatformName(Platform platform);  // "", and an error in the log, for one without bundles
    static std::vector<std::string> GetRoomRequiredAssetBundles(const std::string& roomId);
    static std::vector<std::string> GetHatchlingsRequiredAssetBundles(const std::string& roomId);
    static std::string GetRemoteFileName(const std::string& fileName,
                                         const OrderedMap<std::string, std::string>& hashes);
    static int GetRemoteRevisionNumber(const std::string& remoteFileName);  // Throws if there is no number.
};

}  // namespace game::bundles
