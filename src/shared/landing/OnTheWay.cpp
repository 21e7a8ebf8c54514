/*
 * Treats the lack of an auto-play button in the scenes as being away from home, and asks the
 * coordinator only otherwise.
 */
#include "shared/landing/OnTheWay.h"

#include "engine/scene/Scene.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::landing {

bool IsOnTheWay(Container& services) {
    bool isAtHome = static_cast<bool>(Scenes::Find<contracts::IAutoPlayButton>());
    return !isAtHome || services.Resolve<contracts::ILandingScreenSequenceCoordinator>()->IsSequenceRunning();
}

}  // namespace game::landing
