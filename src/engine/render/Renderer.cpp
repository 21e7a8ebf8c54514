#include "engine/render/Renderer.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Renderer*> s_renderers;
int s_groups = 0;  // without any, no renderer looks for its own

// Where something stands among others: by its outermost group, then within it.
struct Place {
    int layer, order, tree;
    auto operator<=>(const Place&) const = default;
};
struct Sorted {
    std::array<Place, 4> places;  // more groups within each other than three count as one
    int depth = 0;
    Renderer* renderer;
};
void AddGroups(Entity* e, Sorted& s) {
    if (!e) return;
    AddGroups(e->Parent().Ptr(), s);
    if (s.depth == 3) return;
    auto group = e->Find<SortingGroup>();
    if (group && group->IsActiveAndEnabled())
        s.places[static_cast<std::size_t>(s.depth++)] = {group->SortingLayer(), group->Order(), e->DrawOrder()};
}
}  // namespace

void Renderer::Describe(Fields& f) {
    f("sortingLayer", m_sortingLayer)("order", m_order)("material", m_material)("color", m_color);
}
void Renderer::OnEnabled() { s_renderers.push_back(this); }
void Renderer::OnDisabled() { std::erase(s_renderers, this); }
void Renderer::SetSortingLayer(int layer) { m_sortingLayer.index = layer; }
void Renderer::SetOrder(int order) { m_order = order; }
Ref<Material> Renderer::OwnMaterial() {
    if (!std::exchange(m_ownsMaterial, true)) m_material = m_material ? m_material->Copy() : New<Material>();
    return m_material;
}

void SortingGroup::OnEnabled() { ++s_groups; }
void SortingGroup::OnDisabled() { --s_groups; }
void SortingGroup::SetSortingLayer(int layer) { m_sortingLayer.index = layer; }
void SortingGroup::SetOrder(int order) { m_order = order; }
COMPONENT(SortingGroup);

std::vector<Renderer*> Drawing::SeenBy(const Camera& camera) {
    Area view = camera.View();
    if (float angle = camera.OwnerPtr()->Angle(); angle != 0)
        view = Affine::Of(view.Center(), angle, {1, 1}).Bounds(Area::Around({}, view.Size()));
    std::vector<Sorted> seen;
    for (auto* r : s_renderers) {
        auto* e = r->OwnerPtr();
        if (!(camera.Mask() >> e->Layer() & 1) || !r->Bounds().Overlaps(view)) continue;
        Sorted s;
        s.renderer = r;
        if (s_groups) AddGroups(e, s);
        s.places[static_cast<std::size_t>(s.depth++)] = {r->SortingLayer(), r->Order(), e->DrawOrder()};
        seen.push_back(s);
    }
    std::stable_sort(seen.begin(), seen.end(), [](const Sorted& a, const Sorted& b) {
        return std::lexicographical_compare(a.places.begin(), a.places.begin() + a.depth, b.places.begin(),
                                            b.places.begin() + b.depth);
    });
    std::vector<Renderer*> all;
    for (auto& s : seen) all.push_back(s.renderer);
    return all;
}
void Drawing::Draw(const Camera& camera, Painter& painter) {
    for (auto* r : SeenBy(camera)) Guarded("Draw", [&] { r->Draw(painter); });
}

}  // namespace game
