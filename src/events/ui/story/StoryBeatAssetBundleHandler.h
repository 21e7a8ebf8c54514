// StoryBeatAssetBundleHandler loads the bundles with the stories of the passes, also of those that ended long ago.
#pragma once
#include "shared/Forward.h"
#include "shared/contracts/INimbraPass.h"

namespace game::events {

class StoryBeatAssetBundleHandler : public Object, public contracts::IStoryBeatAssetBundleHandler, public IDisposable {
public:
    void Dispose() override;
    Configuration GetConfiguration(const std::string& bundleName) override;
    bool IsConfigurationLoaded(const std::string& bundleName) override;
    bool IsBundleAvailableLocally(const std::string& bundleName) override;
    Task<Configuration> PrepareBundleAsync(std::string bundleName, CancelToken ct = {}) override;
    Task<Ref<Sprite>> LoadSubSpriteAsync(std::string bundleName, std::string assetName, std::string subSpriteName,
                                         CancelToken ct = {}) override;
    void UnloadBundles(const std::vector<std::string>& bundleNames) override;

    Actions<const std::string&, const Configuration&>& OnStoryBeatConfigurationReady() override { return m_onReady; }

private:
    Task<Configuration> ExecutePrepareBundleAsync(std::string bundleName);
    Configuration LoadConfiguration(const std::string& bundleName);

    Inject<bundles::AssetBundleManager> m_assetBundleManager;
    Inject<contracts::IAssetBundleLocalRepository> m_assetBundleLocalRepository;
    std::map<std::string, Configuration> m_configurations;
    std::map<std::string, Task<Configuration>> m_downloadTasks;           // All who ask for a bundle share one task.
    std::map<std::string, std::map<std::string, Ref<Sprite>>> m_sprites;  // These keep the pictures loaded.
    CancelSource m_disposed;
    Actions<const std::string&, const Configuration&> m_onReady;
};

}  // namespace game::events
