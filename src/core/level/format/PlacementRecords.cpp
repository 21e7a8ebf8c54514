/*
 * Gives the point count of a terrain path, so that an index below it fits all three lists.
 */
#include "core/level/format/PlacementRecords.h"

#include "engine/core/Game.h"

namespace game::level {

int TerrainPathPoints::Count() const {
    bool parallel = PositionList.size() == PointControlList.size() && PositionList.size() == PointList.size();
    return parallel ? static_cast<int>(PositionList.size()) : 0;
}

}  // namespace game::level
