/*
 * Passes the curve, its loop flag and its precision between the level record and the BezierCurve
 * on the same object, and keeps no copy of its own.
 */
#include "core/mechanics/grounds/BezierGround.h"

#include "core/level/root/LevelDataKinds.h"
#include "engine/core/Game.h"
#include "framework/geometry/BezierCurve.h"

namespace game::mechanics {

COMPONENT(BezierGround);
LEVEL_DATA_KIND(BezierGround, level::BezierGroundData, BezierCurveDatas, 7, 7, 8);

void BezierGround::Apply(const level::BezierGroundData& data) {
    auto curve = Find<geometry::BezierCurve>();
    // Without a BezierCurve the record has nowhere to go and is ignored.
    if (!curve) return;
    curve->Curve() = data.BezierCurve;
    curve->SetLoop(data.Loop);
    curve->SetBezierPrecision(data.BezierPrecision);
}

void BezierGround::SaveTo(level::BezierGroundData& data) const {
    auto curve = Find<geometry::BezierCurve>();
    // The record then stays as the caller passed it.
    if (!curve) return;
    data.BezierCurve = curve->Curve();
    data.Loop = curve->Loop();
    data.BezierPrecision = curve->BezierPrecision();
}

}  // namespace game::mechanics
