// BezierGround: a piece of ground that a level shapes by a curve. The BezierCurve beside it holds the curve, the
// BezierMesh draws it and makes it solid.
#pragma once
#include "core/level/format/PlacementRecords.h"
#include "core/objects/LevelElement.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game::mechanics {

class BezierGround : public runtime::SceneBehaviour, public objects::IData<level::BezierGroundData> {
public:
    void SaveTo(level::BezierGroundData& data) const override;

protected:
    void Apply(const level::BezierGroundData& data) override;
};

}  // namespace game::mechanics
