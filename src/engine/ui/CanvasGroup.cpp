#include "engine/ui/CanvasGroup.h"

#include "engine/core/Game.h"
#include "engine/ui/Control.h"

namespace game {
namespace {
template <class F> bool AllAllow(const Entity& entity, F&& allows) {
    for (auto* e = &entity; e; e = e->Parent().Ptr())
        if (auto group = e->Find<CanvasGroup>(); group && group->IsEnabled() && !allows(*group)) return false;
    return true;
}
}  // namespace

void CanvasGroup::Describe(Fields& f) {
    FadeGroup::Describe(f);
    f("interactable", m_interactable)("blocksTouches", m_blocksTouches);
}

void CanvasGroup::SetInteractable(bool interactable) {
    if (std::exchange(m_interactable, interactable) == interactable) return;
    for (auto& control : OwnerPtr()->FindAllInChildren<Control>()) control->RefreshState();
}

bool CanvasGroup::AllowsControls(const Entity& entity) {
    return AllAllow(entity, [](const CanvasGroup& g) { return g.m_interactable; });
}

bool CanvasGroup::AllowsTouches(const Entity& entity) {
    return AllAllow(entity, [](const CanvasGroup& g) { return g.m_blocksTouches; });
}

COMPONENT(CanvasGroup);

}  // namespace game
