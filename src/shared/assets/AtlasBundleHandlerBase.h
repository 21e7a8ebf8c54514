// AtlasBundleHandlerBase downloads one content bundle and serves its sprites and assets by name.
//   class MechanicAtlasHandler : public AtlasBundleHandlerBase { std::string AssetBundleName() override { ... } };
//   handler->PrepareBundles(/*forceUpdate=*/false);   ...   handler->GetSprite("rock", "Mechanics")
#pragma once
#include <set>

#include "shared/Forward.h"
#include "shared/bundles/BundleRecords.h"

namespace game::bundles {
class SpriteAtlasBundleLoader;
}  // namespace game::bundles

namespace game::assets {

class AtlasBundleHandlerBase : public Object, public IInitialize, public virtual IDisposable {
public:
    AtlasBundleHandlerBase();

    virtual std::string AssetBundleName() = 0;

    void Initialize() override {}

    void Dispose() override;

    // Starts the download, unless one is running. A failed download is retried three times.
    void PrepareBundles(bool forceUpdate);
    // Forgets the bundle, so that the next PrepareBundles loads it again.
    void ResetLoadedBundle();

    // These four log an error and return null when the bundle is not loaded, or when it lacks the asset.
    Ref<bundles::LoadedAssetBundle> AssetBundle() const;
    Ref<Sprite> GetSprite(const std::string& spriteName, const std::string& atlasName);
    Ref<Sprite> GetSprite(const std::string& spriteName);

    template <class T> Ref<T> GetAsset(const std::string& assetName) {
        auto bundle = BundleToLoadFrom(assetName);
        auto asset = bundle ? bundle->template LoadAsset<T>(assetName) : nullptr;
        if (bundle && !asset) ReportMissingAsset(assetName);
        return asset;
    }

    void FindAllBundleAtlases();
    // Atlases that other code registered with the atlas loader are then unloaded with this handler.
    void MarkAtlasesLoaded(const std::vector<std::string>& atlasNames);
    void UnloadAssets();

protected:
    virtual void OnBundleReady() {}

    Ref<bundles::ContentBundle> LoadedContent() const;  // Null until the bundle is loaded, and after it was dropped.

    const std::set<std::string>& BundleSpriteAtlases() const { return m_bundleSpriteAtlases; }

    Inject<bundles::SpriteAtlasBundleLoader> m_spriteAtlasBundleLoader;
    Inject<bundles::AssetBundleManager> m_assetBundleManager;

private:
    static constexpr int MAX_RETRY_COUNT = 3;

    void OnBundleLoadComplete(bundles::BundleState state);
    void OnBeforeGameStart();
    Ref<bundles::ContentBundle> BundleToLoadFrom(const std::string& assetName) const;
    void ReportMissingAsset(const std::string& assetName);

    bool m_isPrepareBundlesStarted = false, m_forceUpdate = false;
    int m_retryCount = 0;
    Token m_gameStartSubscription;
    Ref<bundles::LoadedAssetBundle> m_loadedAssetBundle;
    std::set<std::string> m_loadedAtlases, m_bundleSpriteAtlases;
};

}  // namespace game::assets
