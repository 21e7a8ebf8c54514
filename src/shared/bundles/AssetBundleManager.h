// AssetBundleManager: where every feature gets content that is not always in memory, or not even on the device yet.
//   m_bundles->LoadAssetBundle("event-kite", {this, &KiteEvent::OnBundle});     void OnBundle(BundleState state)
//   if (m_bundles->IsAssetBundleReady("event-kite")) Show();
// The newest downloaded file is taken, else the built-in bundle, else the published one is fetched first.
#pragma once
#include "framework/runtime/Initializable.h"
#include "shared/Forward.h"
#include "shared/bundles/BundleRecords.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"

namespace game::bundles {

class SpriteAtlasBundleLoader;

class IAssetHandler {  // It is set up together with the manager.
public:
    virtual ~IAssetHandler() = default;
    virtual void Init(const Ref<AssetBundleManager>& assetBundleManager,
                      const Ref<contracts::IAssetBundleLocalRepository>& assetBundleLocalRepository) = 0;
};

class AssetBundleManager : public ConfigAsset, public runtime::IInitializableWithInitCallback {
public:
    using Callback = Action<BundleState>;
    static inline const std::vector<std::string> SystemBundles{"fonts"};  // They are loaded from the start.
    static std::string GetManifestAssetBundleName();

    void Describe(Fields& f) override;
    void SetDependencies(Ref<contracts::IOsprinServices> osprinServices,
                         Ref<contracts::IAssetBundleLocalRepository> assetBundleLocalRepository);

    // Calls back at each end of a login, and at once when there is nothing to wait for.
    void Init(Action<Ref<runtime::IInitializable>> onComplete) override;

    bool IsInit() const override { return m_isInit; }

    void BeforeReset() override;
    void Reset() override;  // Built-in bundles stay loaded.
    Task<> WaitForInitialization(CancelToken ct = {});

    // Null while it still has to be downloaded, and when it cannot be had. onDone is called once, perhaps before the
    // return; not at all when a reset comes before the answer.
    // forceUpdate: also looks for a newer release, which serves from the next loading on.
    Ref<LoadedAssetBundle> LoadAssetBundle(const std::string& assetBundleName, Callback onDone = {},
                                           bool forceUpdate = false, bool initializeBundle = false);
    bool IsAssetBundleReady(const std::string& assetBundle);
    bool IsBuiltIn(const std::string& name) const;  // It ships with the game.
    void DownloadAssetBundle(const std::string& assetBundleName, Action<bool> onDone, bool initializeBundle);
    void DebugUnloadAllAssetBundles();

    // The first in the bundle's templates.
    template <class T> static Ref<T> LoadSceneObjectWithComponentFromBundle(const Ref<ContentBundle>& bundle) {
        if (!bundle) return nullptr;
        for (auto& object : bundle->LoadAllAssets<Entity>())
            if (auto component = object->template Find<T>()) return component;
        return nullptr;
    }

    const Ref<AssetBundleDownloader>& Downloader() const { return m_downloader; }

    const Ref<SpriteAtlasBundleLoader>& SpriteAtlasLoader() const { return m_spriteAtlasLoader; }

    const Ref<contracts::IOsprinServices>& OsprinServices() const { return m_osprinServices; }

    const Ref<AssetBundleManifest>& Manifest() const { return m_manifest; }

    static constexpr bool HasAssetBundles = true;

private:
    void OnLoginEnded();
    bool LoadManifest();
    Ref<LoadedAssetBundle> LoadAssetBundleWithoutDependencies(const std::string& name, bool initializeBundle);
    Ref<LoadedAssetBundle> LoadDownloaded(const std::string& name);
    Ref<LoadedAssetBundle> LoadBuiltIn(const std::string& name);
    void RemoveBrokenFile(const std::string& path);
    void SetUp(const std::string& name, const Ref<LoadedAssetBundle>& bundle, bool initializeBundle);

    Ref<ContentBundle> m_manifestBundle;
    Ref<AssetBundleManifest> m_manifest;
    Ref<AssetBundleDownloader> m_downloader;
    Ref<SpriteAtlasBundleLoader> m_spriteAtlasLoader;
    Ref<contracts::IOsprinServices> m_osprinServices;
    Ref<contracts::IAssetBundleLocalRepository> m_assetBundleLocalRepository;
    Action<Ref<runtime::IInitializable>> m_onInitDone;
    bool m_isInit = false;
};

}  // namespace game::bundles
