// The game parameters that the game ships with; no remote configuration replaces them yet.
#include "shared/parameters/GameParametersBase.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class GameParameters : public parameters::GameParametersBase {};

CONFIG_ASSET(GameParameters);

void InstallGameParameters(Container& c) {
    c.TransientFrom<parameters::GameParametersBase>([](Container&) -> Ref<parameters::GameParametersBase> {
        return Assets::Get<GameParameters>("config/GameParameters");
    });
}

STAND_IN(InstallGameParameters);

}  // namespace
}  // namespace game::standins
