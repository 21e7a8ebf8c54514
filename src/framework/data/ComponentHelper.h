// Additions to scene objects.
#pragma once
#include "engine/scene/Entity.h"

namespace game::data {

class ComponentHelper {
public:
    template <class T> static Ref<T> EnsureComponent(const Ref<Entity>& object) { return object->FindOrAdd<T>(); }
};

}  // namespace game::data
