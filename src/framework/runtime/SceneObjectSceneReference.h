// Names an object of the loaded scenes by its path, for data that cannot hold the object itself.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Fields.h"

namespace game::runtime {

class SceneObjectSceneReference {
public:
    std::string SceneObjectPathInScene;  // "Root/Panel/Title"

    void Describe(Fields& f) { f("SceneObjectPathInScene", "m_sceneObjectPathInScene", SceneObjectPathInScene); }

    Ref<Entity> SceneObject() const;  // Searches for an active object at that path until there is one.
    void SetSceneObject(const Ref<Entity>& object);

private:
    mutable Ref<Entity> m_found;
};

}  // namespace game::runtime
