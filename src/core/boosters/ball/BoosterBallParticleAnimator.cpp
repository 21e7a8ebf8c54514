/*
 * Sends particle effects out from an origin in straight lines and ends each where something blocks
 * the blast. The two public methods choose the directions, a ray cast sets how far each line goes,
 * and one shared routine moves them all. The lines take the same time, so a shortened one moves
 * more slowly.
 */
#include "core/boosters/ball/BoosterBallParticleAnimator.h"

#include "core/boosters/effects/ParticleManager.h"
#include "core/objects/LevelElement.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Physics.h"

namespace game::boosters {

static constexpr Vec2 LEFT{-1, 0}, RIGHT{1, 0}, UP{0, 1}, DOWN{0, -1};

Routine BoosterBallParticleAnimator::AnimateRuskLineParticles(Ref<ParticleManager> manager,
                                                              Ref<ParticleSystem> particles, Vec2 origin,
                                                              float maxDistance, bool isVertical) {
    // This method is no coroutine itself: the particles are created at the call, and the returned
    // routine does the moving.
    return MoveParticlesOverTime(
        origin, InitializeParticlesInDirections(manager, particles, origin, maxDistance,
                                                isVertical ? std::vector{UP, DOWN} : std::vector{LEFT, RIGHT}));
}

Routine BoosterBallParticleAnimator::AnimateQuilloLineParticles(Ref<ParticleManager> manager,
                                                                Ref<ParticleSystem> particles, Vec2 origin,
                                                                float maxDistance) {
    return MoveParticlesOverTime(
        origin, InitializeParticlesInDirections(manager, particles, origin, maxDistance, {LEFT, RIGHT, UP, DOWN}));
}

std::vector<BoosterBallParticleAnimator::ParticleDirection>
BoosterBallParticleAnimator::InitializeParticlesInDirections(const Ref<ParticleManager>& manager,
                                                             const Ref<ParticleSystem>& particles, Vec2 origin,
                                                             float maxDistance, const std::vector<Vec2>& directions) {
    std::vector<ParticleDirection> started;
    // Without a manager or particles the list stays empty, and the mover then has nothing to move.
    if (!manager || !particles) return started;
    for (Vec2 direction : directions) {
        auto instance = manager->InstantiateParticles(particles, origin, /*pooled=*/false);
        if (!instance) continue;
        instance->Owner()->SetAngle(direction.Angle());
        started.push_back({instance, direction, DetermineMaxDistance(origin, direction, maxDistance)});
    }
    return started;
}

float BoosterBallParticleAnimator::DetermineMaxDistance(Vec2 origin, Vec2 direction, float maxDistance) {
    auto hit = Physics::Ray(origin, direction, maxDistance, {Layers::Mask({"Ground", "Chain"})});
    // One hit decides. If what it meets does not show a blocked blast, the line runs its full
    // length.
    return hit && hit.collider->Find<objects::IShowsBlockedBlast>() ? Distance(origin, hit.point) : maxDistance;
}

Routine BoosterBallParticleAnimator::MoveParticlesOverTime(Vec2 origin, std::vector<ParticleDirection> directions) {
    for (float time = 0; time < ParticleMoveDuration;) {
        co_await Frames(1);  // In the first frame they are at their start, so that their trails reach back to it.
        time += Time::UnscaledDelta();
        // Clamping lets the last step land exactly on the end: a time of 0.23 gives 1 and not
        // 1.15.
        float progress = Clamp01(time / ParticleMoveDuration);
        // An instance may be gone after a wait, so it is tested in every frame. At 0.05 seconds a
        // line of 8 units has come 2 units far.
        for (auto& [particles, direction, distance] : directions)
            if (particles) particles->Owner()->SetPosition(origin + direction * (progress * distance));
    }
    for (auto& line : directions)
        if (line.Particle && line.Particle->IsPlaying()) {
            // Stop ends the emission, and Clear also removes the particles that are still in the
            // air.
            line.Particle->Stop();
            line.Particle->Clear();
        }
}

}  // namespace game::boosters
