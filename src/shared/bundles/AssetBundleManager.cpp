/*
 * Opens content bundles by name, together with their dependencies, preferring a downloaded copy to
 * the built-in one. LoadAssetBundle is the main path: it reads the manifest, loads the
 * dependencies, then the bundle itself, and turns to the downloader when nothing could be opened
 * or a newer release may be wanted. Opened bundles are held in the local repository, which the
 * downloader shares, so a second request gets the same object. Init must come before loading, as
 * it readies the downloader and the list of built-in names that loading consults. Reset undoes it,
 * so that Init can run again.
 */
#include "shared/bundles/AssetBundleManager.h"

#include "engine/core/Game.h"
#include "engine/files/Files.h"
#include "shared/bundles/AssetBundleDownloader.h"
#include "shared/bundles/AssetBundlePolicy.h"
#include "shared/bundles/SpriteAtlasBundleLoader.h"
#include "shared/contracts/IOsprinAssets.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/signals/PlatformSignals.h"

namespace game::bundles {

CONFIG_ASSET(AssetBundleManager);

static const std::string BUILT_IN_FOLDER = "bundles/";

std::string AssetBundleManager::GetManifestAssetBundleName() {
    return AssetBundlePolicy::GetPlatformName(AssetBundlePolicy::RunningPlatform());
}

void AssetBundleManager::Describe(Fields& f) {
    f("m_downloader", m_downloader)("SpriteAtlasLoader", m_spriteAtlasLoader);
}

void AssetBundleManager::SetDependencies(Ref<contracts::IOsprinServices> osprinServices,
                                         Ref<contracts::IAssetBundleLocalRepository> assetBundleLocalRepository) {
    m_osprinServices = std::move(osprinServices);
    m_assetBundleLocalRepository = std::move(assetBundleLocalRepository);
}

// --- the life of the service

void AssetBundleManager::Init(Action<Ref<runtime::IInitializable>> onComplete) {
    // The flag is set before anything else, so a repeated call before Reset returns here and its
    // onComplete is not kept.
    if (std::exchange(m_isInit, true)) return;
    for (auto end : {contracts::EventKeyOnOsprinLoginSuccess, contracts::EventKeyOnOsprinLoginFailed})
        Signals::Connect(end, {this, &AssetBundleManager::OnLoginEnded});
    m_onInitDone = std::move(onComplete);
    // The order matters from here on: loading a system bundle asks the downloader for a file, the
    // manifest for dependencies and the repository for the built-in names, so all three come
    // before the loop.
    if (m_downloader) m_downloader->Init(this, m_assetBundleLocalRepository);
    LoadManifest();
    m_assetBundleLocalRepository->LoadIncludedBundles();
    for (auto& name : SystemBundles) LoadAssetBundle(name);
    if (m_spriteAtlasLoader) m_spriteAtlasLoader->Init(this, m_assetBundleLocalRepository);
    // If login is already over, its signal may have gone by before the connection was made, so
    // completion is reported directly.
    if (m_osprinServices->IsLoggedIn() && !m_osprinServices->IsLoginInProgress()) OnLoginEnded();
}

// Runs for a failed login as well as a successful one, so being offline doesn't hold up
// completion. The callback is copied first, because it could lead to Reset, which clears
// m_onInitDone while it is being called. It isn't cleared here, so a later login reports again.
void AssetBundleManager::OnLoginEnded() {
    if (auto done = m_onInitDone) done(this);
}

void AssetBundleManager::BeforeReset() {
    if (m_downloader) m_downloader->BeforeReset();
}

// The manifest is kept, so LoadManifest returns at once after the next Init. Clearing m_isInit is
// what lets Init run again.
void AssetBundleManager::Reset() {
    if (m_downloader) {
        m_assetBundleLocalRepository->UnloadDownloadedBundles(true);
        m_downloader->Reset();
    }
    Assets::UnloadUnused();
    for (auto end : {contracts::EventKeyOnOsprinLoginSuccess, contracts::EventKeyOnOsprinLoginFailed})
        Signals::Disconnect(end, {this, &AssetBundleManager::OnLoginEnded});
    m_isInit = false;
    m_onInitDone = {};
}

// Checks once a frame, and also ends when cancelled, so the caller must look at the token before
// relying on the result. Init sets the flag at its start, so this doesn't wait for login.
Task<> AssetBundleManager::WaitForInitialization(CancelToken ct) {
    while (!m_isInit && !ct.IsCancelled()) co_await NextFrame(ct);
}

// The manifest comes from the built-in bundle, never from a download. A failure isn't remembered,
// so the next call tries again.
bool AssetBundleManager::LoadManifest() {
    if (m_manifest) return true;
    auto name = GetManifestAssetBundleName();
    m_manifestBundle = ContentBundle::OpenBuiltIn(name);
    if (m_manifestBundle) m_manifest = m_manifestBundle->LoadAsset<AssetBundleManifest>("AssetBundleManifest");
    if (!m_manifest) LogError("Failed to load AssetBundle manifest bundle from " + BUILT_IN_FOLDER + name);
    return static_cast<bool>(m_manifest);
}

// --- loading

Ref<LoadedAssetBundle> AssetBundleManager::LoadAssetBundle(const std::string& assetBundleName, Callback onDone,
                                                           bool forceUpdate, bool initializeBundle) {
    auto answer = [&](BundleState state) {
        if (onDone) onDone(state);
    };
    // A bundle that is already open is answered with its present state, even when forceUpdate is
    // set.
    if (auto loaded = m_assetBundleLocalRepository->GetLoadedAssetBundle(assetBundleName)) {
        answer(loaded->State);
        return loaded;
    }
    if (!LoadManifest()) {
        answer(BundleState::Failed);
        return nullptr;
    }
    // A missing dependency is logged but doesn't stop the load. The helper doesn't look up further
    // dependencies, so this list has to name all that are needed.
    for (auto& dependency : m_manifest->GetAllDependencies(assetBundleName))
        if (!LoadAssetBundleWithoutDependencies(dependency, initializeBundle))
            LogError("[AssetBundleManager] Unable to load asset bundle dependency " + dependency +
                     " when loading bundle " + assetBundleName);
    auto bundle = LoadAssetBundleWithoutDependencies(assetBundleName, initializeBundle);
    bool mayBeOutdated = forceUpdate && !m_assetBundleLocalRepository->IsAssetBundleIncluded(assetBundleName);
    // Here the downloader takes over onDone, so the answer may come after this method has
    // returned. For a bundle that is not on the device, the caller gets null now and the state
    // later; with forceUpdate it may get the present copy now.
    if (m_downloader && (!bundle || mayBeOutdated))
        m_downloader->PrepareBundle(assetBundleName, /*initializeBundle=*/true, onDone);
    else
        answer(bundle ? bundle->State : BundleState::Failed);
    return bundle;
}

Ref<LoadedAssetBundle> AssetBundleManager::LoadAssetBundleWithoutDependencies(const std::string& name,
                                                                              bool initializeBundle) {
    if (auto loaded = m_assetBundleLocalRepository->GetLoadedAssetBundle(name)) return loaded;
    if (!m_manifest) return nullptr;
    auto bundle = LoadDownloaded(name);
    if (!bundle) bundle = LoadBuiltIn(name);
    if (!bundle) return nullptr;
    // Recorded before SetUp, so a lookup by name during set-up already finds this bundle.
    m_assetBundleLocalRepository->LoadedAssetBundlesByName().Set(name, bundle);
    SetUp(name, bundle, initializeBundle);
    return bundle;
}

Ref<LoadedAssetBundle> AssetBundleManager::LoadDownloaded(const std::string& name) {
    auto file = m_downloader ? m_downloader->GetDownloadedBundle(name) : nullptr;
    if (!file) return nullptr;
    auto path = file->LocalPath;
    if (auto bundle = ContentBundle::OpenFile(name, path)) return New<LoadedAssetBundle>(bundle, path, false);
    // A file that won't open is deleted and its bundle struck from the saved list, so it isn't
    // tried again at the next load. The null lets the caller fall back to the built-in copy.
    RemoveBrokenFile(path);
    m_assetBundleLocalRepository->HandleBrokenFilePath(name);
    return nullptr;
}

// Ignores case, so "Shared" matches "shared". Dependencies play no part here, unlike in
// IsAssetBundleIncluded.
bool AssetBundleManager::IsBuiltIn(const std::string& name) const {
    auto names = m_assetBundleLocalRepository->IncludedBundles().Items();
    return std::any_of(names.begin(), names.end(), [&](auto& other) { return EqualsIgnoreCase(other, name); });
}

Ref<LoadedAssetBundle> AssetBundleManager::LoadBuiltIn(const std::string& name) {
    if (!IsBuiltIn(name)) return nullptr;
    auto bundle = ContentBundle::OpenBuiltIn(name);
    return bundle ? New<LoadedAssetBundle>(bundle, BUILT_IN_FOLDER + name, true) : nullptr;
}

void AssetBundleManager::RemoveBrokenFile(const std::string& path) {
    if (!Files::Exists(path)) return;
    // For "files/kite" this gives "kite". Without a slash, rfind returns npos, and adding 1 wraps
    // to 0, so the whole path is the name.
    auto name = path.substr(path.rfind('/') + 1);
    // A failed deletion is only logged, so that the load can still go on to the built-in copy.
    try {
        m_osprinServices->OsprinAssets()->RemoveAsset(name, path);
    } catch (...) {
        LogError("[AssetBundleManager]Failed to delete broken asset bundle file: " + name + "\n" +
                 game::Describe(std::current_exception()));
    }
}

// Names with certain beginnings are set up even when nobody asked: "event-kite" wholly,
// "avatar-kite" with its atlases only. With initializeBundle true, "avatar-kite" is set up wholly
// too. Other bundles need no set-up and count as Initialized at once, as do all when there is no
// downloader.
void AssetBundleManager::SetUp(const std::string& name, const Ref<LoadedAssetBundle>& bundle, bool initializeBundle) {
    auto isOneOf = [&](std::initializer_list<const char*> starts) {
        return std::any_of(starts.begin(), starts.end(), [&](auto* start) { return name.starts_with(start); });
    };
    bool whole = initializeBundle || isOneOf({"event", "offer", "gift", "ad-", "font"});
    bool onlyAtlases = !whole && isOneOf({"avatar", "world", "seasonal-coreskin"});
    if (m_downloader && (whole || onlyAtlases))
        m_downloader->InitializeBundle(name, bundle, onlyAtlases);
    else
        bundle->State = BundleState::Initialized;
}

bool AssetBundleManager::IsAssetBundleReady(const std::string& assetBundle) {
    auto loaded = m_assetBundleLocalRepository->GetLoadedAssetBundle(assetBundle);
    return loaded && loaded->State == BundleState::Initialized && loaded->AssetBundle();
}

// An empty name is answered with false before the call returns. Otherwise onDone gets true for
// Ready as well as Initialized, so true doesn't prove that the bundle has been set up;
// IsAssetBundleReady tells that.
void AssetBundleManager::DownloadAssetBundle(const std::string& assetBundleName, Action<bool> onDone,
                                             bool initializeBundle) {
    if (assetBundleName.empty()) {
        LogError("[AssetBundleManager]Asset bundle name is null or empty'");
        onDone(false);
        return;
    }
    m_downloader->PrepareBundle(assetBundleName, initializeBundle,
                                [onDone](BundleState state) { onDone(state != BundleState::Failed); });
}

// Closes built-in bundles as well as downloaded ones and destroys their assets, so objects still
// using those assets lose them.
void AssetBundleManager::DebugUnloadAllAssetBundles() { m_assetBundleLocalRepository->UnloadAllAssetBundles(true); }

}  // namespace game::bundles
