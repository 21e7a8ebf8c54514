/*
 * Loads story bundles on request and keeps their configurations and pictures until they are
 * unloaded. PrepareBundleAsync comes first: it answers from the known configurations, joins a
 * running load or starts one, and a successful load is announced through m_onReady.
 * LoadSubSpriteAsync then takes pictures out of the loaded bundle and remembers them. The maps are
 * all keyed by bundle name, and m_downloadTasks holds an entry just while a load is running.
 */
#include "events/ui/story/StoryBeatAssetBundleHandler.h"

#include "engine/core/Game.h"
#include "engine/render/PageFiles.h"
#include "engine/render/Sprite.h"
#include "shared/bundles/AssetBundleManager.h"
#include "shared/contracts/IAssetBundleLocalRepository.h"
#include "shared/skins/StoryBeatConfiguration.h"

namespace game::events {

using bundles::BundleState;
using Configuration = StoryBeatAssetBundleHandler::Configuration;

// This ends the wait for the bundle manager's initialization. The wait for a bundle's answer does
// not use this token.
void StoryBeatAssetBundleHandler::Dispose() { m_disposed.Cancel(); }

Configuration StoryBeatAssetBundleHandler::GetConfiguration(const std::string& bundleName) {
    auto found = m_configurations.find(bundleName);
    return found == m_configurations.end() ? nullptr : found->second;
}

bool StoryBeatAssetBundleHandler::IsConfigurationLoaded(const std::string& bundleName) {
    return static_cast<bool>(GetConfiguration(bundleName));
}

bool StoryBeatAssetBundleHandler::IsBundleAvailableLocally(const std::string& bundleName) {
    if (bundleName.empty()) return false;
    if (m_assetBundleLocalRepository->IsAssetBundleIncluded(bundleName)) return true;
    auto* downloaded = m_assetBundleLocalRepository->DownloadedBundles();
    return downloaded &&
           std::ranges::any_of(*downloaded, [&](auto& file) { return file->IsOf(bundleName) && file->IsUsable(); });
}

// --- Loading

Task<Configuration> StoryBeatAssetBundleHandler::PrepareBundleAsync(std::string bundleName, CancelToken ct) {
    if (bundleName.empty()) co_return nullptr;
    if (auto known = GetConfiguration(bundleName)) co_return known;
    Task<Configuration> task;
    if (auto running = m_downloadTasks.find(bundleName); running != m_downloadTasks.end()) {
        // Joining the running task keeps two screens from loading the same bundle twice.
        task = running->second;
    } else {
        task = ExecutePrepareBundleAsync(bundleName);
        // The load may finish before it returns here, and it has then already erased its entry.
        // Storing the finished task would leave an entry that nothing removes, so UnloadBundles
        // would skip this bundle from then on.
        if (!task.IsDone()) m_downloadTasks[bundleName] = task;
    }
    // The caller's token ends this wait alone. The shared load goes on for the others who wait for
    // it.
    co_await WaitUntil([task] { return task.IsDone(); }, std::move(ct));
    co_return task.Status() == TaskStatus::Succeeded ? task.Result() : nullptr;
}

Task<Configuration> StoryBeatAssetBundleHandler::ExecutePrepareBundleAsync(std::string bundleName) {
    Configuration configuration;
    try {
        co_await m_assetBundleManager->WaitForInitialization(m_disposed.Token());
        // Disposal may have come during the wait, and then no load must be started.
        m_disposed.Token().ThrowIfCancelled();
        CompletionSource<BundleState> loaded;
        m_assetBundleManager->LoadAssetBundle(
            bundleName, [loaded](BundleState state) { loaded.TrySetResult(state); }, /*forceUpdate=*/false,
            /*initializeBundle=*/true);
        // The local source is given up, so that the callback alone holds one. If the manager drops
        // the callback, the wait ends instead of hanging.
        auto answer = std::exchange(loaded, {}).Task();  // Without an answer the task ends as cancelled.
        auto state = co_await answer;
        if (state == BundleState::Failed)
            LogError("The story bundle " + bundleName + " could not be loaded.");
        else
            configuration = LoadConfiguration(bundleName);
    } catch (const CancelledError&) {
        // A new login drops all downloads. The screens that need the story ask again.
    } catch (...) { LogException("StoryBeatAssetBundleHandler", std::current_exception()); }
    // The entry goes before the listeners are called. A listener that unloads this bundle would
    // otherwise find it still loading, and UnloadBundles would skip it. Errors are caught above,
    // so a failed load is erased too and can be tried again.
    m_downloadTasks.erase(bundleName);
    if (configuration) m_onReady(bundleName, configuration);
    co_return configuration;
}

// Only a configuration that was found is remembered. After a failure the next PrepareBundleAsync
// therefore starts a new load.
Configuration StoryBeatAssetBundleHandler::LoadConfiguration(const std::string& bundleName) {
    auto loaded = m_assetBundleManager->LoadAssetBundle(bundleName);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    auto configuration = bundle ? bundle->LoadAsset<skins::StoryBeatConfiguration>("StoryBeatsConfiguration") : nullptr;
    if (configuration)
        m_configurations[bundleName] = configuration;
    else
        LogError("The story bundle " + bundleName + " has no StoryBeatsConfiguration.");
    return configuration;
}

// A picture of ours is one sprite, so a further sprite of it has a name that begins with the picture's.
Task<Ref<Sprite>> StoryBeatAssetBundleHandler::LoadSubSpriteAsync(std::string bundleName, std::string assetName,
                                                                  std::string subSpriteName, CancelToken) {
    // For the asset "Dawn", the sub-sprite "Dawn" gives the name "Dawn", and "StoryBeat_Preview"
    // gives "Dawn_StoryBeat_Preview".
    std::string name = subSpriteName == assetName ? assetName : assetName + "_" + subSpriteName;
    // This is a reference into the map, so the assignment below also stores the picture. Do not
    // add a co_await between the two, because UnloadBundles could erase the entry meanwhile. A
    // picture that was not found leaves a null entry, which is tried again at the next request.
    auto& known = m_sprites[bundleName][name];
    if (known) co_return known;
    auto loaded = m_assetBundleLocalRepository->GetLoadedAssetBundle(bundleName);
    auto bundle = loaded ? loaded->AssetBundle() : nullptr;
    if (bundle) {
        // The pictures are large. While the first one is shown, other threads read the rest.
        PageFiles::ReadAheadFor("bundles/" + bundleName + "/" + name);
        known = bundle->LoadAsset<Sprite>(name);
    }
    if (!known)
        LogError(bundle
                     ? "The story bundle " + bundleName + " has no picture " + name + "."
                     : "The picture " + name + " was requested before its story bundle " + bundleName + " was loaded.");
    co_return known;
}

void StoryBeatAssetBundleHandler::UnloadBundles(const std::vector<std::string>& bundleNames) {
    for (auto& name : bundleNames) {
        // A bundle that is still loading is left alone, because others wait for its configuration.
        // It is not unloaded later by itself.
        if (name.empty() || m_downloadTasks.contains(name)) continue;
        // Both caches are emptied along with the bundle, so that a later request loads again and
        // does not get objects of an unloaded bundle.
        m_configurations.erase(name);
        m_sprites.erase(name);
        m_assetBundleLocalRepository->UnloadAssetBundle(name, /*forceUnload=*/true);
    }
}

static void InstallStoryBeatBundles(Container& c) {
    c.Single<StoryBeatAssetBundleHandler, contracts::IStoryBeatAssetBundleHandler>();
}

INSTALLER("App", InstallStoryBeatBundles);

}  // namespace game::events
