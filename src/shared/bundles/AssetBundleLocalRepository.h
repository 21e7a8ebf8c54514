// AssetBundleLocalRepository: the content bundles that are loaded, built in, or downloaded to this device.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"
#include "shared/bundles/BundleRecords.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"

namespace game::bundles {

class IncludedAssetBundles : public ConfigAsset {  // The names of the bundles that ship with the game.
public:
    void Describe(Fields& f) override { f("included", included); }

    std::vector<std::string> included;
};

class AssetBundleLocalRepository : public Object, public contracts::IAssetBundleLocalRepository, public IDisposable {
public:
    void Dispose() override { UnloadAllAssetBundles(false); }

    void SetManifestProvider(const Ref<AssetBundleManager>& provider) { m_manifestProvider = provider; }

    bool IsAssetBundleIncluded(const std::string& assetBundleName) override;
    void UnloadAllAssetBundles(bool forceUnload) override;
    void UnloadDownloadedBundles(bool forceUnload) override;
    void UnloadAssetBundle(const std::string& bundleName, bool forceUnload) override;
    // All are closed at once, so that they can be opened anew; their contents go one bundle a frame.
    Task<> UnloadAssetBundleAsync(std::vector<std::string> unloadBundleList, bool forceUnload);

    void HandleBrokenFilePath(const std::string& assetBundleName) override;
    void DeleteDownloadedFiles() override;
    void DeleteDownloadedFilesThatStartWith(const std::string& startsWithFilter) override;
    void DeleteDownloadedBundle(const std::string& assetBundleName);  // It stays listed if its file remains.
    void Save() override;
    void LoadIncludedBundles() override;
    void LoadDownloadedBundlesData() override;
    void UpdateDownloadedBundleList(const std::string& fileName, const std::string& localPath) override;

    LoadedBundles& LoadedAssetBundlesByName() override { return m_loadedAssetBundlesByName; }

    const OrderedSet<std::string>& IncludedBundles() override { return m_includedBundles; }

    DownloadedList* DownloadedBundles() override { return m_downloadedBundles ? &*m_downloadedBundles : nullptr; }

    void ForgetDownloadedBundles() override { m_downloadedBundles.reset(); }

    Ref<LoadedAssetBundle> GetLoadedAssetBundle(const std::string& assetBundle) override {
        return m_loadedAssetBundlesByName.Get(assetBundle);
    }

private:
    Ref<ContentBundle> TakeOut(const std::string& bundleName);  // Closes the bundle. Returns null if it is not loaded.
    void SortByDate();

    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Ref<AssetBundleManager> m_manifestProvider;
    LoadedBundles m_loadedAssetBundlesByName;
    OrderedSet<std::string> m_includedBundles;
    std::optional<DownloadedList> m_downloadedBundles;
};

}  // namespace game::bundles
