#include "engine/render/Renderer.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/scene/Entity.h"

namespace game {
namespace {
std::vector<Renderer*> s_renderers;
int s_groups = 0;  // without any, no renderer looks for its own
std::vector<FadeGroup*> s_fades;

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
    auto group = e->Find<SortingGroup>();
    if (!group || !group->IsActiveAndEnabled() || group->GetRank() == SortingGroup::Rank::Ignored) return;
    if (group->GetRank() == SortingGroup::Rank::Outermost) s.depth = 0;
    if (s.depth == 3) return;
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
float Renderer::ArtPixel() const {
    for (auto group = OwnerPtr()->FindInParents<SortingGroup>(); group;) {
        if (group->MeasuresInPixels()) return 1;
        auto above = group->Owner()->Parent();
        group = above ? above->FindInParents<SortingGroup>() : nullptr;
    }
    return 1 / PIXELS_PER_UNIT;
}

void SortingGroup::OnEnabled() { ++s_groups; }
void SortingGroup::OnDisabled() { --s_groups; }
void SortingGroup::SetSortingLayer(int layer) { m_sortingLayer.index = layer; }
void SortingGroup::SetOrder(int order) { m_order = order; }
COMPONENT(SortingGroup);

void FadeGroup::OnEnabled() { s_fades.push_back(this); }
void FadeGroup::OnDisabled() { std::erase(s_fades, this); }
float FadeGroup::At(const Entity& entity) {
    float alpha = 1;
    for (auto* group : s_fades)
        if (group->m_alpha != 1 && entity.IsChildOf(group->OwnerPtr())) alpha *= Clamp01(group->m_alpha);
    return alpha;
}
COMPONENT(FadeGroup);

void Drawing::Sort(std::vector<Renderer*>& some) {
    std::vector<Sorted> all;
    for (auto* r : some) {
        Sorted s;
        s.renderer = r;
        if (s_groups) AddGroups(r->OwnerPtr(), s);
        s.places[static_cast<std::size_t>(s.depth++)] = {r->SortingLayer(), r->Order(), r->OwnerPtr()->DrawOrder()};
        all.push_back(s);
    }
    std::stable_sort(all.begin(), all.end(), [](const Sorted& a, const Sorted& b) {
        return std::lexicographical_compare(a.places.begin(), a.places.begin() + a.depth, b.places.begin(),
                                            b.places.begin() + b.depth);
    });
    for (std::size_t i = 0; i < all.size(); ++i) some[i] = all[i].renderer;
}
std::vector<Renderer*> Drawing::SeenBy(const Camera& camera) {
    Area view = camera.View();
    if (float angle = camera.OwnerPtr()->Angle(); angle != 0)
        view = Affine::Of(view.Center(), angle, {1, 1}).Bounds(Area::Around({}, view.Size()));
    std::vector<Renderer*> seen;
    for (auto* r : s_renderers)
        if (camera.Mask() >> r->OwnerPtr()->Layer() & 1 && r->Bounds().Overlaps(view)) seen.push_back(r);
    Sort(seen);
    return seen;
}
void Drawing::Draw(const Camera& camera, Painter& painter) {
    for (auto* r : SeenBy(camera)) {
        float fade = FadeGroup::At(*r->OwnerPtr());
        if (fade <= 0) continue;
        painter.SetFade(fade);
        Guarded("Draw", [&] { r->Draw(painter); });
    }
    painter.SetFade(1);
}

}  // namespace game
