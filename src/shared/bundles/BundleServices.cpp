/*
 * Registers the bundle services and connects them with the AssetBundleManager, which is an asset
 * and is not built by the container. InstallBundles does the registering; later BundleWiring hands
 * the manager and its downloader the services they need, and gives the repository the manager in
 * return. BundlesForTexts offers single assets out of bundles through that same manager.
 */
#include "shared/bundles/BundleServices.h"

#include "engine/core/Game.h"
#include "framework/runtime/StartUp.h"
#include "framework/ui/localisation/FontData.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/bundles/AssetBundleLocalRepository.h"
#include "shared/bundles/DownloadSafety.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::bundles {

static Ref<AssetBundleManager> FindManager(Container&) {
    return Assets::Get<AssetBundleManager>("config/AssetBundleManager");
}

void BundleWiring::Initialize() {
    auto& c = *m_container;
    auto manager = FindManager(c);
    auto repository = c.Resolve<AssetBundleLocalRepository>();
    auto services = c.Resolve<contracts::IOsprinServices>();
    manager->SetDependencies(services, repository);
    // The manager and the repository refer to each other, so this link can only be made once both
    // exist.
    repository->SetManifestProvider(manager);
    // A manager may have no downloader. Services and repository are required here, while the
    // safety system and the logger are passed on only if they are registered.
    if (auto& downloader = manager->Downloader())
        downloader->SetDependencies(services, repository, c.TryResolve<IAssetBundleDownloaderSafetySystem>(),
                                    c.TryResolve<IAssetBundleDownloadsLogger>());
}

static Ref<AssetBundleDownloaderSafetySystem> MakeSafetySystem(Container& c) {
    auto limits = c.Resolve<parameters::GameParametersBase>()->Data();
    return New<AssetBundleDownloaderSafetySystem>(c.Resolve<IAssetBundleDownloadsLogger>(),
                                                  limits->MaxTotalDownloadAttempts, limits->MaxTotalDownloadSizeMb);
}

class BundlesForTexts : public Object, public ui::IContentBundles {
public:
    Task<Ref<Object>> LoadAsset(std::string bundle, std::string asset) override {
        co_await m_manager->WaitForInitialization();  // When the game starts, texts come before the bundles.
        CompletionSource<BundleState> loaded;
        // The callback may run before LoadAssetBundle returns; the completion source holds the
        // state until the await below asks for it.
        m_manager->LoadAssetBundle(bundle, [loaded](BundleState state) { loaded.TrySetResult(state); });
        co_await loaded.Task();
        // The state from the callback only ends the wait. Readiness is asked anew, and the second
        // call fetches the entry, because the first may have returned null while a download was
        // still needed. A bundle that is not ready gives null.
        auto entry = m_manager->IsAssetBundleReady(bundle) ? m_manager->LoadAssetBundle(bundle) : nullptr;
        co_return entry ? entry->AssetBundle()->LoadAsset<Object>(asset) : nullptr;
    }

private:
    Inject<AssetBundleManager> m_manager;
};

static void InstallBundles(Container& c) {
    c.Single<AssetBundleLocalRepository, contracts::IAssetBundleLocalRepository>();
    c.Single<AssetBundleDownloadsLogger, IAssetBundleDownloadsLogger>();
    c.SingleFrom<AssetBundleDownloaderSafetySystem, IAssetBundleDownloaderSafetySystem>(&MakeSafetySystem);
    c.TransientFrom<AssetBundleManager>(&FindManager);
    // The downloader and the atlas loader belong to the manager, so they are fetched through it
    // and stay the ones that it uses itself.
    c.TransientFrom<AssetBundleDownloader>([](Container& c) { return FindManager(c)->Downloader(); });
    c.TransientFrom<SpriteAtlasBundleLoader>([](Container& c) { return FindManager(c)->SpriteAtlasLoader(); });
    c.Single<BundlesForTexts, ui::IContentBundles>();
    c.Single<BundleWiring>();
}

INSTALLER("App", InstallBundles);
START_UP(4, AssetBundleManager);

}  // namespace game::bundles
