// Two ways to block input: inside a rectangle, or for the whole UI.
#pragma once
#include "engine/ui/Graphic.h"

namespace game {
class Raycaster;
}

namespace game::ui {

// Draws nothing and swallows every touch inside its rectangle.
class TouchBlocker : public Graphic {};

class InteractionBlocker {
public:
    // Blocking switches off every active raycaster. Unblocking gives each one the state it had before the first block.
    void BlockInteractions(bool block);

private:
    std::vector<std::pair<Ref<Raycaster>, bool>> m_raycastersStates;
};

}  // namespace game::ui
