// SceneLoadingManager loads a scene in the background, holds it before activation, and later switches to it.
#pragma once
#include <map>

#include "engine/scene/Scene.h"

namespace game::startup {

class SceneLoadingManager : public Object, public IDisposable {
public:
    // All four end with false when they fail or are cancelled.
    Task<bool> PreloadSceneAsync(std::string name, LoadMode mode, CancelToken ct = {});
    Task<bool> ActivatePreloadedSceneAsync(std::string name, CancelToken ct = {});
    Task<bool> WaitForPreloadAsync(std::string name, CancelToken ct = {});
    Task<bool> WaitAndActivatePreloadedSceneAsync(std::string name, CancelToken ct = {});

    void CancelPreload(const std::string& name);  // Drops the scene if it has not been activated.

    float GetLoadProgress(const std::string& name) const;  // It is 0 for a scene that is not being preloaded.

    bool IsScenePreloading(const std::string& name) const { return m_preloadedScenes.contains(name); }

    void Dispose() override { m_preloadedScenes.clear(); }

private:
    void Forget(const std::string& name, const Ref<SceneLoad>& load);

    std::map<std::string, Ref<SceneLoad>> m_preloadedScenes;
};

}  // namespace game::startup
