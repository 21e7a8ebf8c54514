/*
 * Rebuilds a Ground from the path and terrain settings of a level record, and writes its points
 * and settings back on saving.
 */
#include "core/mechanics/grounds/TerrainPathObject.h"

#include "core/level/root/LevelDataKinds.h"
#include "engine/core/Game.h"

namespace game::mechanics {

COMPONENT(TerrainPathObject);
LEVEL_DATA_KIND(TerrainPathObject, level::TerrainPathData, TerrainPathDatas, 8, 8, 9);

void TerrainPathObject::Apply(const level::TerrainPathData& data) {
    auto ground = Find<Ground>();
    // If any of the three is missing, the ground keeps its present shape.
    if (!data.Path || !data.Terrain || !ground) return;
    ground->ClearPath();
    auto& path = *data.Path;
    // The three lists run in parallel, so each needs an entry for every index up to Count.
    for (std::size_t i = 0; i < static_cast<std::size_t>(path.Count()); ++i)
        ground->InsertPoint(i, {{path.PositionList[i], path.PointControlList[i]}, path.PointList[i]});
    ground->SetFill(data.Terrain->FillMode);
    ground->SetEdge(data.Terrain->EdgeMode);
    ground->SetColliderMode(data.Terrain->ColliderMode);
    // The rebuild comes last so that it sees all points and modes.
    ground->Rebuild();
}

void TerrainPathObject::SaveTo(level::TerrainPathData& data) const {
    auto ground = Find<Ground>();
    if (!ground) return;
    // This replaces any path already in the record, so old points do not pile up.
    auto& path = data.Path.emplace();
    for (auto& point : ground->Points()) {
        path.PositionList.push_back(point.at);
        path.PointControlList.push_back(point.control);
        auto& saved = path.PointList.emplace_back(point.data);
        // A scale that is not a number is saved as 1, while the ground's own point stays as it is.
        if (std::isnan(saved.scale)) saved.scale = 1;
    }
    data.Terrain = {ground->Fill(), ground->Edge(), ground->ColliderMode()};
}

}  // namespace game::mechanics
