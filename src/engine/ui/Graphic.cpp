/*
 * Keeps the mesh of a UI rectangle and draws it, redoing no more than has gone stale. Draw
 * compares the rectangle's change counter, the move counter and the colour with those of the last
 * draw: a new rectangle or colour rebuilds the mesh, a mere move places the old vertices anew. The
 * mesh stays in the object's own space, and m_placed holds its world copy.
 */
#include "engine/ui/Graphic.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "engine/tween/Tween.h"

namespace game {
namespace {
std::vector<Graphic*> s_all;
}

void GraphicMesh::AddVertex(Vec2 at, Vec2 uv, uint32_t color) {
    Vertex v;
    v.at = at;
    v.uv = uv;
    v.light = color;
    vertices.push_back(v);
}

void GraphicMesh::AddTriangle(std::size_t a, std::size_t b, std::size_t c) {
    for (auto i : {a, b, c}) indices.push_back(static_cast<uint16_t>(i));
}

void Graphic::Describe(Fields& f) {
    Renderer::Describe(f);
    f("touchable", m_touchable)("touchMargin", m_touchMargin);
}

const std::vector<Graphic*>& Graphic::All() { return s_all; }

void Graphic::OnEnabled() {
    Renderer::OnEnabled();
    s_all.push_back(this);
}

void Graphic::OnDisabled() {
    Renderer::OnDisabled();
    std::erase(s_all, this);
    if (m_fading) m_fading->Complete();
}

Area Graphic::Bounds() const { return OwnerPtr()->Rect().World(); }

void Graphic::Rebuild() {
    m_mesh = {};
    BuildMesh(m_mesh);
    // Modifiers run after BuildMesh, one after another on the same mesh, so each sees what those
    // before it did.
    for (auto& modifier : OwnerPtr()->FindAll<IMeshModifier>()) modifier->ModifyMesh(m_mesh);
    m_built = true;
}

void Graphic::Draw(Painter& painter) {
    auto& e = *OwnerPtr();
    uint32_t changes = e.Rect().Changes(), moves = e.Moves();
    Color color = MeshColor();
    bool rebuild = !m_built || changes != m_changes || color != m_builtColor;
    if (rebuild) Rebuild();
    if (rebuild || moves != m_moves) {
        m_placed = m_mesh.vertices;
        for (auto& v : m_placed) v.at = e.World() * v.at;
    }
    // The counters were read before the rebuild, so a change made during it still shows as a
    // difference at the next draw.
    m_changes = changes;
    m_moves = moves;
    m_builtColor = color;
    if (m_mesh.indices.empty()) return;
    painter.Triangles(m_mesh.texture, m_placed, m_mesh.indices, m_material.Get(), &m_overrides);
}

bool Graphic::Contains(Vec2 local) const {
    Area area = OwnerPtr()->Rect().Local();
    // A margin of 10 and a slack of 5 widen the area by 15 on each side. AcceptsTouch is asked
    // about points in that strip too.
    Vec2 margin = m_touchMargin + m_touchSlack;
    return Area(area.min - margin, area.max + margin).Contains(local) && AcceptsTouch(local);
}

void Graphic::FadeShade(Color to, float seconds) {
    // The old fade has to end first, or two tweens would write m_shade.
    if (m_fading) m_fading->Kill();
    m_fading = nullptr;
    if (seconds <= 0 || !IsActiveAndEnabled()) {
        m_shade = to;
        return;
    }
    auto fade =
        ValueTween<Color>::Make(Owner(), [this] { return m_shade; }, [this](Color c) { m_shade = c; }, to, seconds);
    fade->SetUnscaled()->SetEase(Ease::Linear);
    m_fading = fade;
}

COMPONENT(Graphic);

}  // namespace game
