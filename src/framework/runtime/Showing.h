// Switches the optional parts of a template on and off. A part that the template lacks is skipped.
#pragma once
#include "engine/scene/Entity.h"

namespace game::runtime {

inline void Show(const Ref<Entity>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}

template <class T> void Show(const Ref<T>& component, bool isShown) {
    if (component) component->Owner()->SetActive(isShown);
}

}  // namespace game::runtime
