#include "framework/runtime/SceneObjectSceneReference.h"

#include "engine/core/Game.h"
#include "engine/scene/Scene.h"

namespace game::runtime {

Ref<Entity> SceneObjectSceneReference::SceneObject() const {
    if (!m_found && !SceneObjectPathInScene.empty()) m_found = Scenes::FindPath(SceneObjectPathInScene);
    return m_found;
}

void SceneObjectSceneReference::SetSceneObject(const Ref<Entity>& object) {
    SceneObjectPathInScene = object ? object->Path() : "";
    if (!object) m_found = nullptr;
}

}  // namespace game::runtime
