#include "engine/render/Renderer.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/scene/Entity.h"

namespace game {

static std::vector<FadeGroup*> s_fades;

void Renderer::Describe(Fields& f) {
    f("sortingLayer", m_sortingLayer)("order", m_order)("material", m_material)("color", m_color);
}
void Renderer::OnEnabled() { Drawing::Add(*this); }
void Renderer::OnDisabled() { Drawing::Remove(*this); }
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

void SortingGroup::OnEnabled() { Drawing::CountGroups(1); }
void SortingGroup::OnDisabled() { Drawing::CountGroups(-1); }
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

}  // namespace game
