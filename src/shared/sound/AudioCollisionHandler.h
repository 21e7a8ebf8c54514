// AudioCollisionHandler: plays the collisions that are on screen, hard enough and not too soon after the last one.
#pragma once
#include <map>

#include "engine/core/Container.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::sound {

class AudioGameplayObjectData;
class AudioGameplaySystem;

class AudioCollisionHandler : public Object, public contracts::IAudioCollisionHandler {
public:
    void ProcessCollision(const Ref<Component>& component, const Contact& collision) override;

    Vec2 ViewportPad{0, -0.02f};

private:
    void HandleAudio(const Ref<Entity>& object, const Ref<AudioGameplayObjectData>& data, float delta);

    Inject<AudioGameplaySystem> m_gameplaySystem;
    // The game time until which each kind of object stays silent.
    std::map<const AudioGameplayObjectData*, double> m_collisionCooldownLookup;
};

}  // namespace game::sound
