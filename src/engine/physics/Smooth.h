// Smooth: draws an object that moves in physics steps where it would be between the last two of them, so that it glides
// at any frame rate. Bodies do this by themselves; a camera that follows them in OnPhysicsStep needs the component.
// Whoever reads the object's place finds that of the last step. What is moved between the steps is drawn as it stands.
#pragma once
#include "engine/scene/Component.h"

namespace game {

class Smooth : public Component {
public:
    void OnEnabled() override;
    void OnDisabled() override;

    static void Add(Entity& object);
    static void Remove(Entity& object);
    static void Record();  // after each physics step
};

}  // namespace game
