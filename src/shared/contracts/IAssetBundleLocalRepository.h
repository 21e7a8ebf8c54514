// Tracks the content bundles on this device: which ship with the game, which were downloaded and which are loaded.
#pragma once
#include <string>
#include <vector>

#include "engine/core/OrderedMap.h"
#include "engine/core/Ref.h"
#include "shared/Forward.h"

namespace game::bundles {
struct DownloadedBundle;
}  // namespace game::bundles

namespace game::contracts {

class IAssetBundleLocalRepository {
public:
    using LoadedBundles = OrderedMap<std::string, Ref<bundles::LoadedAssetBundle>>;
    using DownloadedList = std::vector<Ref<bundles::DownloadedBundle>>;

    virtual ~IAssetBundleLocalRepository() = default;
    // True only if its dependencies are included too.
    virtual bool IsAssetBundleIncluded(const std::string& assetBundleName) = 0;
    // forceUnload also destroys what was already taken from the bundles.
    virtual void UnloadAllAssetBundles(bool forceUnload) = 0;
    virtual void UnloadDownloadedBundles(bool forceUnload) = 0;
    virtual void UnloadAssetBundle(const std::string& bundleName, bool forceUnload) = 0;
    virtual void HandleBrokenFilePath(const std::string& assetBundleName) = 0;  // Forgets the bundle's files.
    virtual void DeleteDownloadedFiles() = 0;
    virtual void DeleteDownloadedFilesThatStartWith(const std::string& startsWithFilter) = 0;
    virtual void Save() = 0;
    virtual void LoadIncludedBundles() = 0;
    virtual void LoadDownloadedBundlesData() = 0;
    virtual LoadedBundles& LoadedAssetBundlesByName() = 0;  // Callers may add entries.
    virtual const OrderedSet<std::string>& IncludedBundles() = 0;
    virtual DownloadedList* DownloadedBundles() = 0;  // Returns null until their data was loaded.
    virtual void ForgetDownloadedBundles() = 0;       // They stay unknown until their data is loaded again.
    virtual void UpdateDownloadedBundleList(const std::string& fileName, const std::string& localPath) = 0;
    virtual Ref<bundles::LoadedAssetBundle> GetLoadedAssetBundle(const std::string& assetBundle) = 0;
};

}  // namespace game::contracts
