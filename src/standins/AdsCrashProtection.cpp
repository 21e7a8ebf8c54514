// A test advert cannot crash the game, so no attempt needs protection from one.
#include "shared/contracts/IAdsCrashProtection.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class AdsCrashProtection : public Object, public contracts::IAdsCrashProtectionAvailabilityHandler {
public:
    bool IsProtectionEnabled() override { return false; }

    bool IsProtectionAvailable(int64_t, const records::LevelAttemptData*) override { return false; }
};

void InstallAdsCrashProtection(Container& c) {
    c.Single<AdsCrashProtection, contracts::IAdsCrashProtectionAvailabilityHandler>();
}

STAND_IN(InstallAdsCrashProtection);

}  // namespace
}  // namespace game::standins
