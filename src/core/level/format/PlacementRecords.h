// What the level document says of placed objects: where they are, and the paths that grounds and platforms follow.
#pragma once
#include "engine/core/Fields.h"
#include "engine/core/Math.h"
#include "engine/physics/Ground.h"
#include "framework/geometry/Bezier.h"

namespace game::level {

struct LevelObjectData {
    int TemplateIndex = 0;  // Documents before version 1 use it.
    std::string TemplateGuid;
    int InstanceId = 0;  // It is unique within the level.
    int Layer = 0;
    Vec3 Position;  // It is relative to its layer.
    Vec2 Scale;     // For a sprite with a size, it is that size.
    float Rotation = 0;

    void Describe(Fields& f) {
        f("templateIndex", TemplateIndex)("templateGuid", TemplateGuid)("instanceId", InstanceId)("layer", Layer);
        f("position", Position)("scale", Scale)("rotation", Rotation);
    }

    void Init(const std::string& templateGuid, int instanceId) {
        TemplateGuid = templateGuid;
        InstanceId = instanceId;
    }

    void AddYPositionOffset(float offset) { Position.y += offset; }
};

using geometry::Bezier;
using geometry::BezierNode;

struct BezierCurveData {  // A plain curve. No list of the document holds one.
    int InstanceId = 0;
    level::Bezier BezierCurve;
    bool Loop = false;
    int BezierPrecision = 0;  // The pieces between two nodes. Its users keep it within 1 and 15.

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("bezierCurve", BezierCurve)("loop", Loop)("bezierPrecision", BezierPrecision);
    }
};

struct BezierGroundData : BezierCurveData {};

struct DynamicPlatformData {
    struct Waypoint {
        Vec3 Position;
        Vec2 Scale;
        float Rotation = 0;

        void Describe(Fields& f) { f("position", Position)("scale", Scale)("rotation", Rotation); }
    };

    int InstanceId = 0;
    bool Loop = false;              // After the last waypoint comes the first.
    bool ShortestRotation = false;  // It turns the shorter way round.
    int AdvanceTrigger = 0;
    float AdvanceDuration = 0;  // In seconds.
    std::vector<Waypoint> Waypoints;

    void Describe(Fields& f) {
        f("instanceId", InstanceId)("loop", Loop)("shortestRotation", ShortestRotation);
        f("advanceTrigger", AdvanceTrigger)("advanceDuration", AdvanceDuration)("waypoints", Waypoints);
    }
};

struct TerrainPathPoints {  // Each of the three lists has one element for each point.
    std::vector<Vec2> PositionList;
    std::vector<PathPointControl> PointControlList;
    std::vector<PathPointData> PointList;
    int Count() const;  // 0 unless the three are of one length

    void Describe(Fields& f) {
        f("positionList", PositionList)("pointControlList", PointControlList)("pointList", PointList);
    }
};

struct TerrainPathModes {
    PathSectionMode FillMode = PathSectionMode::Normal, EdgeMode = PathSectionMode::Normal;
    PathColliderMode ColliderMode = PathColliderMode::None;

    void Describe(Fields& f) { f("fillMode", FillMode)("edgeMode", EdgeMode)("colliderMode", ColliderMode); }
};

struct TerrainPathData {
    using PathData = TerrainPathPoints;
    using TerrainData = TerrainPathModes;
    int InstanceId = 0;
    std::optional<PathData> Path;
    std::optional<TerrainData> Terrain;

    void Describe(Fields& f) { f("instanceId", InstanceId)("pathData", Path)("terrainData", Terrain); }
};

}  // namespace game::level
