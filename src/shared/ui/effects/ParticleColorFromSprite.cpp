#include "shared/ui/effects/ParticleColorFromSprite.h"

#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/ui/Image.h"

namespace game::ui {

// The search is depth first, unlike Entity::FindDeep.
static Ref<Entity> FindHighlight(const Entity& parent) {
    for (auto& child : parent.Children()) {
        if (child->Name() == "TutorialHighlight") return child;
        if (auto found = FindHighlight(*child)) return found;
    }
    return nullptr;
}

void ParticleColorFromSprite::Describe(Fields& f) { f("m_polyImage", m_polyImage)("m_fallbackColor", m_fallbackColor); }

void ParticleColorFromSprite::ApplyColorFromSprite() {
    auto highlight = m_polyImage ? FindHighlight(*m_polyImage->Owner()) : nullptr;
    auto sprite = highlight ? highlight->Find<SpriteRenderer>() : nullptr;
    auto particles = Find<ParticleSystem>();
    auto& colors = particles->Settings().colors;
    colors = {(sprite ? sprite->Tint() : m_fallbackColor).WithAlpha(colors.empty() ? 1 : colors.front().a)};
    particles->Clear();
    particles->Play();
}

COMPONENT(ParticleColorFromSprite);

}  // namespace game::ui
