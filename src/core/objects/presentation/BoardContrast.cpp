/*
 * Registers one BoardContrast for the level's container, created at its start.
 */
#include "core/objects/presentation/BoardContrast.h"

#include "engine/core/Game.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::objects {

// Without an accessibility manager the contrast is not high.
BoardContrast::BoardContrast() : m_isHigh(m_accessibility && m_accessibility->ColorBlindnessEnabled()) {}

static void InstallBoardContrast(Container& c) { c.Single<BoardContrast>().AtStart(); }

INSTALLER("CoreLevel", InstallBoardContrast);

}  // namespace game::objects
