/*
 * Builds children that show a curve and make it solid: the filling, its border and a collider.
 * CreateMesh leads: it finds the curve, removes what an earlier run made and then calls the other
 * steps, which read m_bezierCurve. The public collider methods therefore need a CreateMesh that
 * found a curve before them.
 */
#include "framework/geometry/BezierMesh.h"

#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "framework/geometry/BezierCurve.h"
#include "framework/geometry/MeshTool.h"

namespace game::geometry {

void BezierMesh::Describe(Fields& f) {
    f("mainMaterial", m_mainMaterial)("secondMaterial", m_secondMaterial)("borderWidth", m_borderWidth);
    f("borderUVScale", m_borderUVScale)("borderColliderWidth", m_borderColliderWidth);
    f("colliderLayerName", m_colliderLayerName)("enableCollider", m_enableCollider)("filledCollider", m_filledCollider);
}

void BezierMesh::Dress(const Ref<MeshRenderer>& mesh, const Ref<Material>& material) {
    mesh->SetMaterial(material);
    // Without a material, or without a "picture" in it, the mesh keeps the texture it had.
    if (!material) return;
    auto picture = material->values.textures.find("picture");
    if (picture != material->values.textures.end()) mesh->SetTexture(picture->second);
}

void BezierMesh::SetMainMaterial(const Ref<Material>& material) {
    m_mainMaterial = material;
    // Without a filling the material is just kept, and the next CreateMesh uses it.
    if (!m_polygon) return;
    Dress(m_polygon->Find<MeshRenderer>(), material);
    m_mainMaterialInstance = material;
}

void BezierMesh::CreateMesh() {
    m_bezierCurve = Find<BezierCurve>();
    if (!m_bezierCurve) return;
    DeleteMesh();
    // Checked after DeleteMesh, so a curve that has lost its nodes also loses its old shape.
    if (m_bezierCurve->Curve().Count() < 2) return;
    if (m_mainMaterial) m_polygon = MeshTool::CreateMeshFromBezier(m_bezierCurve, Owner());
    if (m_polygon) {
        Dress(m_polygon->Find<MeshRenderer>(), m_mainMaterial);
        m_mainMaterialInstance = m_mainMaterial;
    }
    // Comes after the filling, since the border becomes a child of m_polygon where there is one.
    if (m_secondMaterial) CreateBorder();
    RefreshCollider();
}

void BezierMesh::CreateBorder() {
    auto border = Entity::Make("Border", m_polygon ? m_polygon : Owner());
    border->SetLocalDepth(-0.05f);
    auto curve = border->Add<BezierCurve>();
    curve->SetBezierPrecision(m_bezierCurve->BezierPrecision());
    curve->SetLoop(m_bezierCurve->Loop());
    // The border works on its own copy, so later changes of the object's curve reach it by another
    // CreateMesh.
    curve->Curve() = m_bezierCurve->Curve();
    auto band = MeshTool::CreateMeshStripFromBezier(curve, border, m_borderWidth, m_borderUVScale);
    Dress(band->Find<MeshRenderer>(), m_secondMaterial);
}

void BezierMesh::DeleteMesh() {
    // A border is a child of the owner itself when there was no filling.
    for (auto& made : {m_polygon, Owner()->FindChild("Colliders"), Owner()->FindChild("Border")})
        if (made) DestroyNow(made);
    // Otherwise a run without a main material would hang its border on the destroyed filling.
    m_polygon = nullptr;
}

// --- the collider

void BezierMesh::RefreshCollider() {
    auto own = Find<PolygonCollider>();  // A collider that was placed by hand wins.
    // Switching the collider off also removes one that was placed by hand.
    if (!m_enableCollider && own) Destroy(own);
    if (!m_enableCollider || own) return;
    if (m_filledCollider)
        CreateFillerCollider();
    else
        CreateColliderStrip();
}

void BezierMesh::MakeCollider(std::vector<Vec2> path) {
    auto colliders = Entity::Make("Colliders", Owner());
    if (!m_colliderLayerName.empty()) colliders->SetLayer(Layers::Find(m_colliderLayerName));
    colliders->Add<PolygonCollider>()->SetPoints(std::move(path));
}

void BezierMesh::CreateFillerCollider() {
    std::vector<Vec2> path;
    // On a loop sample 0 and the last one are the same point, so one of them is enough.
    for (int i = 1; i <= m_bezierCurve->SampleCount(); ++i) path.push_back(m_bezierCurve->Sample(i));
    MakeCollider(std::move(path));
}

void BezierMesh::CreateColliderStrip() {
    using data::Math;
    auto& curve = *m_bezierCurve;
    std::vector<Vec2> path, back;
    for (int i = 0; i <= curve.SampleCount(); ++i) {
        // At the last sample i + 1 is clamped to the end, so the direction comes from the last
        // piece alone.
        Vec2 at = curve.Sample(i), along = curve.Sample(i + 1) - (i > 0 ? curve.Sample(i - 1) : at);
        path.push_back(at);
        back.push_back(at - Math::GetCounterClockwiseNormal(along, Math::AxisSpace::XY).XY() * m_borderColliderWidth);
    }
    // Out along the curve and back along the shifted side: without the reversal the outline would
    // cross itself.
    path.insert(path.end(), back.rbegin(), back.rend());
    MakeCollider(std::move(path));
}

COMPONENT(BezierMesh);

}  // namespace game::geometry
