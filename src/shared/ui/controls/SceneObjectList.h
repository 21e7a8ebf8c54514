// A group of objects that a view configures in its template.
#pragma once
#include "engine/scene/Entity.h"

namespace game::ui {

struct SceneObjectList {
    std::vector<Ref<Entity>> Objects;

    void Describe(Fields& f) { f("Objects", Objects); }
};

}  // namespace game::ui
