#include "app/startup/SceneLoadingManager.h"

#include "engine/core/Game.h"
#include "engine/scene/Content.h"

namespace game::startup {
namespace {

constexpr float HELD = 0.9f;  // The progress of a scene that is loaded and waits for its activation.

bool HasFailed(const SceneLoad& load) { return load.IsDone() && load.Done().Status() != TaskStatus::Succeeded; }

// The engine has logged why a load failed, so a failure only ends the wait.
Task<bool> WaitForProgress(Ref<SceneLoad> load, float progress, CancelToken ct) {
    co_await Settled(WaitUntil([load, progress] { return load->Progress() >= progress; }, ct));
    co_return !ct.IsCancelled() && !HasFailed(*load);
}

}  // namespace

Task<bool> SceneLoadingManager::PreloadSceneAsync(std::string name, LoadMode mode, CancelToken ct) {
    if (IsScenePreloading(name)) co_return true;
    if (Content::Find("scenes/" + name + ".json").empty()) {
        LogError("SceneLoadingManager: Failed to start loading scene '" + name + "'");
        co_return false;
    }
    auto load = m_preloadedScenes[name] = Scenes::Load(name, mode, Held::Yes);
    if (co_await WaitForProgress(load, HELD, ct)) co_return true;
    load->Cancel();
    Forget(name, load);
    co_return false;
}

Task<bool> SceneLoadingManager::ActivatePreloadedSceneAsync(std::string name, CancelToken ct) {
    if (!IsScenePreloading(name)) {
        LogError("SceneLoadingManager: Scene '" + name + "' was not preloaded. Cannot activate.");
        co_return false;
    }
    auto load = m_preloadedScenes[name];
    load->Release();
    bool activated = co_await WaitForProgress(load, 1, ct);
    if (!ct.IsCancelled()) Forget(name, load);
    co_return activated;
}

Task<bool> SceneLoadingManager::WaitForPreloadAsync(std::string name, CancelToken ct) {
    if (IsScenePreloading(name)) return WaitForProgress(m_preloadedScenes[name], HELD, ct);
    LogError("SceneLoadingManager: Scene '" + name + "' is not being preloaded");
    return FromResult(false);
}

Task<bool> SceneLoadingManager::WaitAndActivatePreloadedSceneAsync(std::string name, CancelToken ct) {
    if (!IsScenePreloading(name) || !co_await WaitForPreloadAsync(name, ct) || !IsScenePreloading(name))
        co_return false;
    // What the scene's objects make while they awake must belong to that scene and get its services.
    m_preloadedScenes[name]->MakeActive();
    if (!co_await ActivatePreloadedSceneAsync(name, ct)) co_return false;
    co_await Settled(NextFrame(ct));
    co_return !ct.IsCancelled();
}

void SceneLoadingManager::CancelPreload(const std::string& name) {
    if (auto entry = m_preloadedScenes.extract(name)) entry.mapped()->Cancel();
}

float SceneLoadingManager::GetLoadProgress(const std::string& name) const {
    auto entry = m_preloadedScenes.find(name);
    return entry == m_preloadedScenes.end() ? 0 : entry->second->Progress();
}

// The name may belong to a newer load by now.
void SceneLoadingManager::Forget(const std::string& name, const Ref<SceneLoad>& load) {
    if (IsScenePreloading(name) && m_preloadedScenes[name] == load) m_preloadedScenes.erase(name);
}

static void InstallSceneLoading(Container& c) { c.Single<SceneLoadingManager>(); }

INSTALLER("App", InstallSceneLoading);

}  // namespace game::startup
