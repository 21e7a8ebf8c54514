// TerrainPathObject: a piece of ground that a level shapes by a path of points. The engine's Ground beside it draws it
// and makes it solid.
#pragma once
#include "core/level/format/PlacementRecords.h"
#include "core/objects/LevelElement.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class TerrainPathObject : public runtime::SceneBehaviour, public objects::IData<level::TerrainPathData> {
public:
    void SaveTo(level::TerrainPathData& data) const override;

protected:
    void Apply(const level::TerrainPathData& data) override;
};

}  // namespace game::mechanics
