// BoosterSpawner creates one booster bird at its place: at the start, when the camera arrives, or for a tutorial.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/Highlighting.h"
#include "core/objects/LevelElement.h"
#include "framework/runtime/SceneBehaviour.h"
#include "framework/signals/Disposables.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class BoosterSpawner : public runtime::SceneBehaviour,
                       public objects::IData<level::BoosterSpawnerData>,
                       public objects::ILevelReferencer,
                       public objects::ITutorialSpawner {
public:
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override;

    void OnDisabled() override { m_subscriptions.Clear(); }

    // Creates the bird if it waits for no trigger and was not created yet.
    void Init();
    // Creates a bird every time it is called.
    void SpawnBooster();

    void SpawnForTutorial() override { SpawnBooster(); }

protected:
    void Apply(const level::BoosterSpawnerData&) override {}

private:
    void OnBeforeStartLevel() { StartRoutine(InitNextFrame()); }

    Routine InitNextFrame();
    void OnCameraWaypointReached();

    bool m_spawned = false;
    signals::CompositeDisposable m_subscriptions;
};

}  // namespace game::mechanics
