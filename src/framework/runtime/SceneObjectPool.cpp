#include "framework/runtime/SceneObjectPool.h"

#include "engine/core/Game.h"

namespace game::runtime {

void SceneObjectPool::OnAwake() {
    for (auto& config : m_preloadConfigs)  // A template that is listed twice gets both amounts.
        if (config.sceneTemplate) Pool::Prepare(config.sceneTemplate, config.instances);
}

Ref<Entity> SceneObjectPool::New(const Ref<Entity>& sceneTemplate) { return Pool::Take(sceneTemplate); }

Ref<Entity> SceneObjectPool::NewWithPhysicalPositionUpdate(const Ref<Entity>& sceneTemplate, Vec2 position) {
    return Pool::Take(sceneTemplate, position);  // Queries notice every change of place.
}

void SceneObjectPool::Dispose(const Ref<Entity>& instance) { Pool::Return(instance); }

COMPONENT(SceneObjectPool);

}  // namespace game::runtime
