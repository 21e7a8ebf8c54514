// MatchableSpawner creates one bubble at its place whenever a tutorial asks for it.
#pragma once
#include "core/level/format/ElementRecords.h"
#include "core/objects/Highlighting.h"
#include "core/objects/LevelElement.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::level {
class TevikLevel;
}

namespace game::mechanics {

class MatchableSpawner : public runtime::SceneBehaviour,
                         public objects::IData<level::MatchableSpawnerData>,
                         public objects::ILevelReferencer,
                         public objects::ITutorialSpawner {
public:
    void LevelDataLoaded(const Ref<level::TevikLevel>& level) override { SetLevel(level); }

    void SpawnMatchable();

    void SpawnForTutorial() override { SpawnMatchable(); }

protected:
    void Apply(const level::MatchableSpawnerData&) override {}
};

}  // namespace game::mechanics
