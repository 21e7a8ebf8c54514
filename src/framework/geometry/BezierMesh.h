// BezierMesh: fills its object's closed curve, draws a border along it and makes it solid.
//   "BezierCurve": { ... },  "BezierMesh": { "mainMaterial": "materials/Soil", "borderWidth": 0.1 }
// A material brings its picture as the texture named "picture".
#pragma once
#include "engine/Forward.h"
#include "engine/core/Math.h"
#include "framework/runtime/SceneBehaviour.h"

namespace game {
class MeshRenderer;
class PolygonCollider;
}  // namespace game

namespace game::geometry {

class BezierCurve;

class BezierMesh : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;

    void OnAwake() override { m_mainMaterialInstance = nullptr; }

    void OnStart() override { CreateMesh(); }

    void CreateMesh();  // It is called again after changes of the curve.
    void DeleteMesh();
    void CreateFillerCollider();
    void CreateColliderStrip();  // Makes a band along the curve, on its right.

    const Ref<Material>& MainMaterialInstance() const { return m_mainMaterialInstance; }

    void SetMainMaterial(const Ref<Material>& material);
    static void Dress(const Ref<MeshRenderer>& mesh, const Ref<Material>& material);  // It gets the material's picture.

private:
    void CreateBorder();
    void RefreshCollider();
    void MakeCollider(std::vector<Vec2> path);

    Ref<Material> m_mainMaterial, m_secondMaterial;  // They fill the shape and its border. Either may be missing.
    float m_borderWidth = 0;                         // The distance from the curve to either side.
    float m_borderUVScale = 0.1f, m_borderColliderWidth = 0.05f;
    std::string m_colliderLayerName;
    bool m_enableCollider = true, m_filledCollider = false;

    Ref<BezierCurve> m_bezierCurve;
    Ref<Entity> m_polygon;  // The filling, with the border below it.
    Ref<Material> m_mainMaterialInstance;
};

}  // namespace game::geometry
