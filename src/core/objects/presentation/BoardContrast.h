// BoardContrast says whether the bubbles of this level are drawn for colour-blind players. It reads the player's choice
// once, when the level's scene opens, so that the bubbles of one level all look alike.
#pragma once
#include "engine/core/Container.h"
#include "shared/Forward.h"

namespace game::objects {

class BoardContrast {
public:
    BoardContrast();

    bool IsHigh() const { return m_isHigh; }

private:
    Inject<contracts::IAccessibilityManager> m_accessibility;
    bool m_isHigh;
};

}  // namespace game::objects
