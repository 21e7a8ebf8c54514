// No flock rush runs.
#include "shared/contracts/IFlockRush.h"

#include "standins/StandIn.h"

namespace game::standins {
namespace {

class FlockRush : public Object, public contracts::IFlockRushEventManager {
public:
    bool HasJoined(const Ref<contracts::IEvent>&) override { return false; }
};

void InstallFlockRush(Container& c) { c.Single<FlockRush, contracts::IFlockRushEventManager>(); }

STAND_IN(InstallFlockRush);

}  // namespace
}  // namespace game::standins
