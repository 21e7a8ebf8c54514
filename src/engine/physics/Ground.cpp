/*
 * Keeps a terrain path with its settings and turns it into a collider and batches of triangles.
 * Rebuild checks the points, then makes a temporary GroundMesh that BuildCollider and BuildPicture
 * both read. The batches stay in the object's own space, so moving the object needs no new mesh:
 * Draw and Bounds apply the world transform when called. A change to the path or the modes needs a
 * Rebuild, while SetLook redoes the picture and leaves the collider alone.
 */
#include "engine/physics/Ground.h"

#include "engine/core/Game.h"
#include "engine/physics/Collider.h"
#include "engine/physics/GroundMesh.h"
#include "engine/scene/Entity.h"

namespace game {

void GroundPoint::Describe(Fields& f) {
    f("at", at)("type", control.type)("radius", control.radius)("next", control.controlNext)("previous",
                                                                                             control.controlPrev);
    f("side", data.directionOverride)("cuts", data.cutOverrides)("scale", data.scale);
}

void GroundMaterial::Describe(Fields& f) {
    f("fill", fill)("color", color)("top", top)("left", left)("right", right)("bottom", bottom);
    f("rim", rim)("rimWidth", rimWidth)("shade", shade)("shadeWidth", shadeWidth);
}

// GroundMesh::SideOf never yields ByAngle, so for the mesh the default case means Top.
const Ref<Sprite>& GroundMaterial::Side(GroundSide side) const {
    switch (side) {
        case GroundSide::Left: return left;
        case GroundSide::Right: return right;
        case GroundSide::Bottom: return bottom;
        default: return top;
    }
}

CONFIG_ASSET(GroundMaterial);

void Ground::Describe(Fields& f) {
    Renderer::Describe(f);
    f("look", m_look)("points", m_points)("closed", m_closed)("depth", m_depth)("fill", m_fill)("edge", m_edge)(
        "collider", m_collider);
}

void Ground::OnAwake() { Rebuild(); }

void Ground::InsertPoint(std::size_t index, GroundPoint point) {
    // An index past the end appends: 10 with three points becomes 3.
    m_points.insert(m_points.begin() + static_cast<std::ptrdiff_t>(std::min(index, m_points.size())), std::move(point));
}

void Ground::SetLook(const Ref<GroundMaterial>& look) {
    m_look = look;
    GroundMesh mesh(*this);
    BuildPicture(mesh);
}

void Ground::Rebuild() {
    // A bad point throws before anything is built, so the last picture and collider stay in place.
    for (auto& point : m_points)
        if (!point.at.IsFinite()) throw ArgumentError(OwnerPtr()->Path() + ": a ground has a point that is no number");
    GroundMesh mesh(*this);
    BuildCollider(mesh);
    BuildPicture(mesh);
}

void Ground::BuildPicture(GroundMesh& mesh) {
    m_batches = mesh.Build();
    std::optional<Area> all;
    for (auto& batch : m_batches)
        for (auto& v : batch.vertices) all = all ? all->With(v.at) : Area(v.at, v.at);
    m_bounds = all.value_or(Area());
}

void Ground::BuildCollider(const GroundMesh& mesh) {
    bool there = mesh.Solid().size() > 2;
    bool isEdge = there && m_collider == PathColliderMode::Edge2D;
    bool isArea = there && !isEdge && m_collider != PathColliderMode::None;
    // An existing collider is looked up first, so repeated rebuilds reuse it. One that the mode no
    // longer wants is disabled below, not removed.
    auto polygon = Find<PolygonCollider>();
    auto edge = Find<EdgeCollider>();
    if (isArea && !polygon) polygon = OwnerPtr()->Add<PolygonCollider>();
    if (isEdge && !edge) edge = OwnerPtr()->Add<EdgeCollider>();
    if (isArea) polygon->SetPoints(mesh.Solid());
    if (isArea && m_collider == PathColliderMode::Mesh3D) polygon->SetTrigger(true);
    if (isEdge) edge->SetPoints(mesh.Border(), m_closed);
    if (polygon) polygon->SetEnabled(isArea);
    if (edge) edge->SetEnabled(isEdge);
}

static uint32_t Tinted(uint32_t packed, const Color& tint) {
    uint32_t result = 0;
    const float parts[] = {tint.r, tint.g, tint.b, tint.a};
    // Each byte is a channel, r in the lowest. The 0.5 rounds to the nearest: 255 with a tint of
    // 0.5 gives 127.5 + 0.5, so 128.
    for (int i = 0; i < 4; ++i)
        result |= static_cast<uint32_t>(static_cast<float>(packed >> 8 * i & 255) * Clamp01(parts[i]) + 0.5f) << 8 * i;
    return result;
}

void Ground::Draw(Painter& painter) {
    const Affine& place = OwnerPtr()->World();
    bool tinted = m_color != Color();
    for (auto& batch : m_batches) {
        // Works on a copy, since the batch must stay in the object's own space for the next call.
        m_placed = batch.vertices;
        for (auto& v : m_placed) {
            v.at = place * v.at;
            if (tinted) v.light = Tinted(v.light, m_color);
        }
        painter.Triangles(batch.texture, m_placed, batch.indices, m_material.Get(), &m_overrides);
    }
}

Area Ground::Bounds() const { return OwnerPtr()->World().Bounds(m_bounds); }

COMPONENT(Ground);

}  // namespace game
