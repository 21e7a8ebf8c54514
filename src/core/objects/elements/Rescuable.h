// Rescuable is a piece that the player must bring into a rescue area, such as an egg or a duck.
#pragma once
#include <vector>

#include "core/objects/GoalElement.h"
#include "core/objects/LevelElement.h"
#include "core/objects/Spawnable.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "core/rules/safeguard/Counting.h"
#include "engine/Forward.h"
#include "engine/core/Delegate.h"
#include "engine/core/Fields.h"
#include "engine/scene/Entity.h"

namespace game::level {
class TevikLevel;
}

namespace game::rules {
class SpawnableSpawner;
}

namespace game::objects {

// A rescue ends in CleanUp, which takes the piece off the board. Being out of view does not remove
// it, so a piece that drops out of sight is still there to be rescued.
class Rescuable : public Spawnable,
                  public ICleanable,
                  public IPortalAccessible,
                  public ILevelGoal,
                  public rules::IMechanicCounterProvider {
public:
    void Describe(Fields& f) override;
    void OnStart() override;

    // Overrides must keep this call: without the spawner, CleanUp would hand a spawned piece
    // straight to the pool and the spawner would not be told.
    void Init(const Ref<rules::SpawnableSpawner>& spawner) override { m_spawner = spawner; }

    Ref<Rescuable> AsRescuable() override { return this; }

    // Takes it off the board. Returns whether it counts as rescued.
    bool OnRescueAreaReached();

    void CleanUp() override;

    bool HasManualCleanUpRoutine() override { return false; }

    bool DestroyWhenOutOfView() override { return false; }

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;

    bool CanEnterPortal() override { return true; }

    void OnExitPortal() override {}

    Ref<Entity> GetOverrideCollectableTemplate() override { return nullptr; }

    OverrideCountResult OnOverrideCount(const CountOverrideData& data, int& totalFound) override;
    rules::CountResult OnCount(const rules::ObjectScope& scope) override;

    Actions<> onRescued;  // It is called once and then emptied.

private:
    Ref<ParticleSystem> m_particle;
    // OnStart makes all colliders within these parts ignore the water. Parts that are not listed
    // are left as they are.
    std::vector<Ref<Entity>> m_disableWaterCollision;
    // It is null until Init sets it, and CleanUp then uses the pool.
    Ref<rules::SpawnableSpawner> m_spawner;
};

// Both Init and the loading of the level start the animations, so a duck gets them with or without
// a spawner.
class RescuableDuck : public Rescuable, public ILevelLoadedListener {
public:
    struct Animations {
        // Seven variations go with the idle. Their names skip from 6 to 8, so the number in a name
        // is not always its place in the list.
        SkeletalAnimator::Animation idle{"Idle",
                                         true,
                                         1,
                                         {{"Idleactivity1", false, 0.5f},
                                          {"Idleactivity2", false, 0.5f},
                                          {"Idleactivity3", false, 0.5f},
                                          {"Idleactivity4", false, 0.5f},
                                          {"Idleactivity5", false, 0.5f},
                                          {"Idleactivity6", false, 0.5f},
                                          {"Idleactivity8", false, 0.5f}}};
        SkeletalAnimator::Animation spawn{"Spawn"};

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void Init(const Ref<rules::SpawnableSpawner>& spawner) override;

    void OnLevelLoaded(const Ref<level::TevikLevel>&) override { StartRoutine(UpdateVisuals()); }

private:
    // It may run twice for one duck, once from each start. Each run clears the stack first, so the
    // idle does not pile up.
    Routine UpdateVisuals();

    Ref<SkeletalAnimator> m_animator;
    Animations m_animations;
};

}  // namespace game::objects
