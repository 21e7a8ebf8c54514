// Smooth draws an object between its last two physics steps, so that it glides at any frame rate. Bodies do this by
// themselves; a camera that follows them in OnPhysicsStep needs the component. Reading the object's position still
// gives that of the last step. An object moved between steps is drawn where it was put.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class Smooth : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    static void Add(Entity& object);
    static void Remove(Entity& object);
    static void Record();  // Call it after each physics step.
};

}  // namespace game
