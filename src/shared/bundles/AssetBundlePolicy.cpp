/*
 * Turns platforms, rooms and published files into the names used for content bundles, and reads a
 * revision number back out of a file name. The methods share no state and need no order of calls.
 */
#include "shared/bundles/AssetBundlePolicy.h"

#include <charconv>

#include "engine/core/Game.h"

namespace game::bundles {

AssetBundlePolicy::Platform AssetBundlePolicy::RunningPlatform() {
#if defined(__ANDROID__)
    return Platform::Android;
#elif defined(__APPLE__)
    return Platform::OSXPlayer;
#elif defined(_WIN32)
    return Platform::WindowsPlayer;
#else
    return Platform::LinuxPlayer;
#endif
}

std::string AssetBundlePolicy::GetPlatformName(Platform platform) {
    switch (platform) {
        case Platform::OSXPlayer: return "OSX";
        case Platform::WindowsPlayer: return "Windows";
        case Platform::IPhonePlayer: return "iOS";
        case Platform::Android: return "Android";
        case Platform::LinuxPlayer: return "Linux";
        default: break;
    }
    LogError("AssetBundlePolicy.GetPlatformName: unsupported platform " + ToString(platform));
    return "";
}

std::vector<std::string> AssetBundlePolicy::GetRoomRequiredAssetBundles(const std::string& roomId) {
    return {roomId, roomId + "_res", roomId + "_hatchlings", roomId + "_prefabs"};
}

std::vector<std::string> AssetBundlePolicy::GetHatchlingsRequiredAssetBundles(const std::string& roomId) {
    return {roomId + "_hatchlings"};
}

std::string AssetBundlePolicy::GetRemoteFileName(const std::string& fileName,
                                                 const OrderedMap<std::string, std::string>& hashes) {
    // A file without an entry in the hashes keeps its plain name: "fonts" with the hash "ab12"
    // becomes "fonts_ab12", without one it stays "fonts".
    auto* hash = hashes.Find(fileName);
    return hash ? fileName + '_' + *hash : fileName;
}

int AssetBundlePolicy::GetRemoteRevisionNumber(const std::string& remoteFileName) {
    // Without a slash, rfind gives npos, and npos + 1 wraps to 0, so the whole text is kept.
    auto name = remoteFileName.substr(remoteFileName.rfind('/') + 1);
    name = name.substr(0, name.rfind('.'));
    int number = 0;
    auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), number);
    // The whole name has to be one int: "rev/12.json" gives 12, while "12b.json" stops before the
    // b and throws, as do an empty name and a number too large for int.
    if (error != std::errc() || end != name.data() + name.size())
        throw ArgumentError("\"" + remoteFileName + "\" is not named after a revision");
    return number;
}

}  // namespace game::bundles
