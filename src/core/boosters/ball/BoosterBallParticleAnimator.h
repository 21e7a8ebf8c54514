// What runs out from a booster bird along its blast lines, up to the first bird-proof thing.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "engine/core/Routine.h"

namespace game::boosters {

class ParticleManager;

class BoosterBallParticleAnimator : public Object {
public:
    // It holds for a line of any length, so the speed follows from the distance: 8 units take as
    // long as 4.
    static constexpr float ParticleMoveDuration = 0.2f;  // In seconds.

    struct ParticleDirection {
        Ref<ParticleSystem> Particle;
        Vec2 Direction;
        float MaxDistance = 0;
    };

    // Starts two effects, up and down if isVertical is set, otherwise left and right. maxDistance
    // is an upper bound, since a blocker shortens its own line and not the opposite one.
    Routine AnimateRuskLineParticles(Ref<ParticleManager> manager, Ref<ParticleSystem> particles, Vec2 origin,
                                     float maxDistance, bool isVertical);
    Routine AnimateQuilloLineParticles(Ref<ParticleManager> manager, Ref<ParticleSystem> particles, Vec2 origin,
                                       float maxDistance);

private:
    std::vector<ParticleDirection> InitializeParticlesInDirections(const Ref<ParticleManager>& manager,
                                                                   const Ref<ParticleSystem>& particles, Vec2 origin,
                                                                   float maxDistance,
                                                                   const std::vector<Vec2>& directions);
    static float DetermineMaxDistance(Vec2 origin, Vec2 direction, float maxDistance);
    // The list is taken by value because the routine still uses it after the call that passed it
    // has returned.
    Routine MoveParticlesOverTime(Vec2 origin, std::vector<ParticleDirection> directions);
};

}  // namespace game::boosters
