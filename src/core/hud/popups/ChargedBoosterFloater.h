// ChargedBoosterFloater: a bird that jumps out of the charged orb, and then flies to its place on the board.
#pragma once
#include "engine/Forward.h"
#include "engine/scene/Entity.h"
#include "foundation/records/enums/BoosterEnums.h"
#include "framework/geometry/Bezier.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::objects {
class BoosterAnimator;
}

namespace game::hud {

class ChargedBoosterFloater : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void OnUpdate() override { UpdateFunction(); }

    void OnDestroyed() override;

    void Setup(records::BlastFlag birdType);
    void Setup(int boosterIconIndex);
    void Appear(Vec2 targetPosition, Action<> callback);
    void FlyToTarget(Vec2 targetPosition, Action<> callback);  // The floater is destroyed on arrival.
    void StartFloater(Vec2 targetPosition, Action<> callback, bool destroyOnTarget);

protected:
    virtual void CalculatePath();
    virtual void UpdateFunction();

private:
    struct Flight {
        Curve movement;           // Progress over time.
        Curve scale;              // Size over progress.
        Curve curveAmount;        // The bend as a part of the distance, over a random number.
        float curveDistance = 1;  // The bend is at the start for 0, halfway for 1 and at the target for 2.
        float speedMultiplier = 1;
    };

    void Arrive();
    void Complete();

    std::vector<Ref<objects::BoosterAnimator>> m_animations;  // The horizontal, the four-way and the circle bird.
    Ref<Entity> m_effectOnReachTarget, m_effectTrail;
    Ref<ParticleSystem> m_appearParticles;
    std::string m_spawnAudioEvent, m_reachTargetAudioEvent;
    Flight m_appear, m_flying;

    const Flight* m_current = &m_appear;
    Action<> m_onComplete;
    Vec2 m_targetPosition;
    geometry::Bezier m_curve;
    double m_startTime = 0;
    bool m_destroyOnTarget = false;
};

}  // namespace game::hud
