// Marks a popup or banner that the game already asks for but that nobody has built yet.
// A missing template of any other type is an error.
#pragma once
#include "shared/contracts/ViewType.h"

namespace game::ui {

class UnbuiltView {
public:
    explicit UnbuiltView(contracts::ViewType type);
    static bool Contains(contracts::ViewType type);
};

}  // namespace game::ui
