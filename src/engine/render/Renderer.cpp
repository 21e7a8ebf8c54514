/*
 * Lists renderers in Drawing, and sorting and fade groups in Surroundings, for as long as they are
 * enabled. ArtPixel and FadeGroup::At then ask Surroundings what applies at an object.
 */
#include "engine/render/Renderer.h"

#include "engine/core/Game.h"
#include "engine/render/Drawing.h"
#include "engine/render/Surroundings.h"
#include "engine/scene/Entity.h"

namespace game {

void Renderer::Describe(Fields& f) {
    f("sortingLayer", m_sortingLayer)("order", m_order)("material", m_material)("color", m_color);
}

void Renderer::OnEnabled() { Drawing::Add(*this); }

void Renderer::OnDisabled() { Drawing::Remove(*this); }

void Renderer::SetSortingLayer(int layer) { m_sortingLayer.index = layer; }

void Renderer::SetOrder(int order) { m_order = order; }

Ref<Material> Renderer::OwnMaterial() {
    // The exchange sets the flag and tests its old value, so only the first call copies; other
    // users of the shared material don't see later changes. Without a material it starts with a
    // new one.
    if (!std::exchange(m_ownsMaterial, true)) m_material = m_material ? m_material->Copy() : New<Material>();
    return m_material;
}

// In world units a pixel is 1 / 320, so 8 of them measure 0.025.
float Renderer::ArtPixel() const { return Surroundings::Of(*OwnerPtr()).MeasuresInPixels() ? 1 : 1 / PIXELS_PER_UNIT; }

void SortingGroup::OnEnabled() { Surroundings::Add(*this); }

void SortingGroup::OnDisabled() { Surroundings::Remove(*this); }

void SortingGroup::SetSortingLayer(int layer) { m_sortingLayer.index = layer; }

void SortingGroup::SetOrder(int order) { m_order = order; }

COMPONENT(SortingGroup);

void FadeGroup::OnEnabled() { Surroundings::Add(*this); }

void FadeGroup::OnDisabled() { Surroundings::Remove(*this); }

float FadeGroup::At(const Entity& entity) { return Surroundings::Of(entity).Alpha(); }

COMPONENT(FadeGroup);

}  // namespace game
