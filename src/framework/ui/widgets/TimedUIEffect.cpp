#include "framework/ui/widgets/TimedUIEffect.h"

#include "engine/core/Game.h"
#include "engine/scene/Entity.h"
#include "framework/ui/widgets/PointerPlace.h"

namespace game::ui {

void TimedUIEffectContainer::Describe(Fields& f) { f("m_container", m_container); }

Ref<TimedUIEffect> TimedUIEffectContainer::Show(const Ref<TimedUIEffect>& original, const Ref<Container>& services) {
    m_container->SetActive(true);
    auto effect = Instantiate(original, m_container, services);
    if (effect->OwnerPtr()->HasRect()) PlaceAtPointer(effect->Owner(), effect->OwnerPtr()->Rect().Size() * 0.5f);
    Destroy(effect->Owner(), original->Lifespan());
    std::erase_if(m_floatingUIElements, [](auto& old) { return !old; });
    m_floatingUIElements.push_back(effect);
    return effect;
}

void TimedUIEffectContainer::ClearAllFloatingUI() {
    for (auto& effect : std::exchange(m_floatingUIElements, {}))
        if (effect) Destroy(effect->Owner());
}

COMPONENT(TimedUIEffect);
COMPONENT(TimedUIEffectContainer);

}  // namespace game::ui
