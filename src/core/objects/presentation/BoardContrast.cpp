#include "core/objects/presentation/BoardContrast.h"

#include "engine/core/Game.h"
#include "shared/contracts/IPlatformServices.h"

namespace game::objects {

static Ref<BoardContrast> ReadPlayersChoice(Container& c) {
    return New<BoardContrast>(c.Resolve<contracts::IAccessibilityManager>()->ColorBlindnessEnabled());
}

static void InstallBoardContrast(Container& c) { c.SingleFrom<BoardContrast>(&ReadPlayersChoice).AtStart(); }

INSTALLER("CoreLevel", InstallBoardContrast);

}  // namespace game::objects
