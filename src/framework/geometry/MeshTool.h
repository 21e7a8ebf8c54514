// MeshTool: pictures from outlines and curves: filled shapes, and bands of one width. Each becomes a child "Polygon" of
// the given object.
//   auto ground = MeshTool::CreateMeshFromBezier(curve, Owner());   ground->Find<MeshRenderer>()->SetMaterial(soil);
#pragma once
#include "engine/render/Mesh.h"
#include "engine/scene/Entity.h"

namespace game::geometry {

class BezierCurve;

class MeshTool {
public:
    using Points = std::vector<Vec2>;

    struct MeshObject {
        Ref<Entity> parent;
        Ref<MeshRenderer> mr;
    };

    // An outline could not be filled as it should: it runs counter-clockwise or crosses itself.
    static inline Actions<> onCreateTerrainSafeCounterReached;

    static MeshObject InitTransformForMesh(const Ref<Entity>& transform);

    static Ref<Entity> CreateMeshFromBezier(const Ref<BezierCurve>& bezierCurve, const Ref<Entity>& transform);
    static Points CreateVerticesFromBezier(const Ref<BezierCurve>& bezierCurve);  // The result is always closed.
    static Ref<Entity> CreateMeshFromPolygon(const Points& vertices, const Ref<Entity>& transform);
    // Three indices a triangle, of an outline that runs clockwise.
    static std::vector<uint16_t> CreateTrianglesFromPolygonVertices(const Points& vertices);

    // stripWidth: from the curve to either side. uvScale: how much of the picture lies between two samples, along it.
    static Ref<Entity> CreateMeshStripFromBezier(const Ref<BezierCurve>& bezierCurve, const Ref<Entity>& transform,
                                                 float stripWidth, float uvScale);
    static Ref<Entity> CreateMeshStrip(const Points& vertices, const Ref<Entity>& transform, float uvScale);
};

}  // namespace game::geometry
