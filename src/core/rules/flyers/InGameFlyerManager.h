// InGameFlyerManager: lets something fly through the level on a bent path, after a target that may move.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Curve.h"
#include "engine/scene/InThisLife.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::boosters {
class ParticleManager;
}

namespace game::level {
class TevikLevel;
}

namespace game::rules {

struct FlyerSettings {
    Ref<Entity> target;         // The flight ends with it.
    Func<Vec2> targetPosition;  // The manager sets it.
    Vec2 startPosition;
    Curve flightPath;        // The progress along the path over the share of time, from 0 to 1.
    Ref<Entity> flyerTrans;  // It is null until the flyer exists.
    Ref<ParticleSystem> endParticle;
    float duration = 1;  // In seconds.
    float startScale = 1;
    bool randomiseDirection = false;  // The path bends to either side.
    bool allowFlip = true;            // The flyer is mirrored if it flies to the right.
    bool preventRotation = false;
    Action<Ref<Entity>, Ref<Entity>> onEnd;  // It gets the flyer and the target. Either may be null by then.
};

class InGameFlyerManager : public runtime::SceneBehaviour {
public:
    using StartCallback = Action<Ref<Entity>, Ref<Entity>>;  // It gets the new flyer and the target.
    void Describe(Fields& f) override;

    // The start callback is not called when the target is gone or inactive a frame later: there is no flight then.
    void SpawnFlyer(const Ref<Entity>& sceneTemplate, const FlyerSettings& flyer, StartCallback startCallback = {});
    void SpawnFlyer(const Ref<ParticleSystem>& particles, const FlyerSettings& flyer, StartCallback startCallback = {});
    // To a fixed place.
    void SpawnFlyer(const Ref<Entity>& sceneTemplate, Vec2 targetPosition, const FlyerSettings& flyer,
                    StartCallback startCallback = {});
    void SpawnFlyer(const Ref<ParticleSystem>& particles, Vec2 targetPosition, const FlyerSettings& flyer,
                    StartCallback startCallback = {});
    void DisposeAfterDelay(const Ref<Entity>& target, float delay);  // It returns to its pool.

private:
    void Launch(const Ref<Entity>& sceneTemplate, const Ref<ParticleSystem>& particles, const FlyerSettings& flyer,
                Func<Vec2> targetPosition, StartCallback startCallback);
    Routine FlyStartRoutine(Ref<Entity> sceneTemplate, Ref<ParticleSystem> particles, Ref<FlyerSettings> flyer,
                            StartCallback startCallback);
    Routine FlyingRoutine(Ref<FlyerSettings> flyer, InThisLife target);
    Ref<Entity> MakeFlyer(const Ref<Entity>& sceneTemplate, const Ref<ParticleSystem>& particles, Vec2 position);
    Vec2 Root() const;
    Routine DisposeRoutine(InThisLife target, float delay);

    Ref<level::TevikLevel> m_tevikLevel;
    Ref<boosters::ParticleManager> m_particleManager;
    Ref<Entity> m_particleRoot;
};

}  // namespace game::rules
