/*
 * Keeps one program-wide set of types: constructing an UnbuiltView adds its type, and Contains
 * looks a type up.
 */
#include "framework/ui/popups/UnbuiltView.h"

#include <typeindex>
#include "engine/core/Game.h"

namespace game::ui {

static std::set<std::type_index>& All() {
    // Created on first use, so marks made during static initialization find it ready.
    static std::set<std::type_index> s_all;
    return s_all;
}

UnbuiltView::UnbuiltView(contracts::ViewType type) { All().insert(type.type); }

bool UnbuiltView::Contains(contracts::ViewType type) { return All().contains(type.type); }

}  // namespace game::ui
