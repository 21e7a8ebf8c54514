/*
 * Turns points into meshes on a new child "Polygon". A filled shape goes from curve samples
 * through an outline to triangles; a band goes from samples to pairs of points, left and right of
 * the curve, and then to a zigzag of triangles. Both ways end in Show. Indices have 16 bits, so
 * one mesh can address at most 65536 vertices.
 */
#include "framework/geometry/MeshTool.h"

#include "engine/core/Game.h"
#include "engine/physics/Outline.h"
#include "framework/geometry/BezierCurve.h"

namespace game::geometry {

STATIC_RESET(ForgetTerrainListeners) { MeshTool::onCreateTerrainSafeCounterReached.Clear(); }

MeshTool::MeshObject MeshTool::InitTransformForMesh(const Ref<Entity>& transform) {
    auto polygon = Entity::Make("Polygon", transform);
    // The parent here is the new child that carries the renderer, not the given object.
    return {polygon, polygon->Add<MeshRenderer>()};
}

static Ref<Entity> Show(const MeshTool::MeshObject& object, std::vector<Vertex> vertices,
                        std::vector<uint16_t> indices) {
    auto mesh = New<Mesh>();
    mesh->Set(std::move(vertices), std::move(indices));
    object.mr->SetMesh(mesh);
    return object.parent;
}

// --- filled shapes

MeshTool::Points MeshTool::CreateVerticesFromBezier(const Ref<BezierCurve>& bezierCurve) {
    Points points;
    // Starts at 1 because on a closed curve sample 0 equals the last. A null curve gives no
    // points, and CreateMeshFromBezier then returns null.
    for (int i = 1; bezierCurve && i <= bezierCurve->SampleCount(); ++i)
        points.push_back(bezierCurve->Sample(i, /*loop=*/true));
    return points;
}

Ref<Entity> MeshTool::CreateMeshFromBezier(const Ref<BezierCurve>& bezierCurve, const Ref<Entity>& transform) {
    auto vertices = CreateVerticesFromBezier(bezierCurve);
    return vertices.empty() ? nullptr : CreateMeshFromPolygon(vertices, transform);
}

std::vector<uint16_t> MeshTool::CreateTrianglesFromPolygonVertices(const Points& vertices) {
    if (vertices.size() < 3) return {};
    std::vector<uint16_t> triangles;
    // After the minus a clockwise outline has a positive area. Any other gets no triangles, so
    // filled stays 0 and the comparison below reports it.
    float area = -Outline::Area(vertices), filled = 0;
    if (area > 0) {
        auto corners = Outline::Triangles(vertices);
        for (std::size_t i = 0; i < corners.size(); i += 3) {
            int a = corners[i], b = corners[i + 1], c = corners[i + 2];
            auto at = [&](int corner) { return vertices[static_cast<std::size_t>(corner)]; };
            // Half the cross product is the triangle's area: sides (2, 0) and (0, 3) give 6 / 2 =
            // 3.
            filled += std::abs(Cross(at(b) - at(a), at(c) - at(a))) / 2;
            for (int corner : {a, c, b}) triangles.push_back(static_cast<uint16_t>(corner));  // All turn clockwise.
        }
    }
    // Where an outline crosses itself the triangles lie over each other.
    constexpr float TOLERANCE = 1e-3f;
    // The tolerance is relative: an area of 50 may be off by 0.05. Zero needs its own test, as 0 >
    // 0 is false. Listeners are told, but the triangles are still returned.
    if (std::abs(filled - area) > TOLERANCE * std::abs(area) || area == 0) onCreateTerrainSafeCounterReached();
    return triangles;
}

Ref<Entity> MeshTool::CreateMeshFromPolygon(const Points& vertices, const Ref<Entity>& transform) {
    std::vector<Vertex> all;
    for (auto& p : vertices) all.push_back({p, {p.x, -p.y}});  // The picture repeats with every unit.
    return Show(InitTransformForMesh(transform), std::move(all), CreateTrianglesFromPolygonVertices(vertices));
}

// --- bands

Ref<Entity> MeshTool::CreateMeshStripFromBezier(const Ref<BezierCurve>& bezierCurve, const Ref<Entity>& transform,
                                                float stripWidth, float uvScale) {
    using data::Math;
    Points points;
    // Adds the left point, then the right one. CreateMeshStrip relies on this order: even numbers
    // are left, odd ones right.
    auto add = [&](Vec2 at, Vec2 along) {
        Vec2 out = Math::GetCounterClockwiseNormal(along, Math::AxisSpace::XY).XY() * stripWidth;
        points.insert(points.end(), {at + out, at - out});
    };
    auto& curve = *bezierCurve;
    int count = curve.SampleCount();
    if (count > 0) add(curve.Sample(0), curve.Sample(1) - curve.Sample(0));
    for (int i = 1; i <= count; ++i) {
        // Repeating the first pair closes the band without a gap. A pair computed here would
        // follow the direction of the last piece, while the first pair follows that of the first
        // piece.
        if (i == count && curve.Loop())
            points.insert(points.end(), {points[0], points[1]});
        else
            add(curve.Sample(i), curve.Sample(i + 1) - curve.Sample(i - 1));
    }
    return CreateMeshStrip(points, transform, uvScale);
}

Ref<Entity> MeshTool::CreateMeshStrip(const Points& vertices, const Ref<Entity>& transform, float uvScale) {
    std::vector<Vertex> all;
    std::vector<uint16_t> triangles;
    for (std::size_t k = 0; k < vertices.size(); ++k) {
        bool even = k % 2 == 0;
        all.push_back({vertices[k], {static_cast<float>(k) * uvScale, even ? 0.0f : 1.0f}});
        // The last two points are still needed as vertices, but no triangle starts at them.
        if (k + 2 >= vertices.size()) continue;
        // Each point forms a triangle with the next two. The order alternates to keep them turning
        // clockwise: 0, 2, 1 and then 1, 2, 3.
        for (auto corner : {k, even ? k + 2 : k + 1, even ? k + 1 : k + 2})
            triangles.push_back(static_cast<uint16_t>(corner));
    }
    return Show(InitTransformForMesh(transform), std::move(all), std::move(triangles));
}

}  // namespace game::geometry
