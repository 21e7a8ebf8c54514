// A lost level costs nothing but itself.
#include "foundation/records/Display.h"
#include "shared/contracts/ILossAversion.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class LossAversionChecker : public Object, public contracts::ILossAversionChecker {
public:
    bool CheckForLossAversion(Stats, const Names&) override { return false; }

    bool CheckForWagerLossAversion(Stats) override { return false; }

    std::optional<int> CheckForReverOzuzLossAversion(Stats) override { return {}; }

    std::optional<int> CheckForMilestoneLossAversion(Stats) override { return {}; }

    std::optional<int> CheckForHatchlingHideawayLossAversion(Stats) override { return {}; }

    std::optional<int> CheckForFlowerCoopLossAversion(Stats) override { return {}; }

    std::optional<int> CheckForNimbraPassLossAversion(Stats) override { return {}; }

    std::optional<int> CheckForExpertModeLossAversion() override { return {}; }

    bool CheckForPhotoshotLossAversion() override { return false; }

    std::vector<Collectible> GetLossAversionCollectibles(Stats) override { return {}; }

    std::vector<records::EventProgressLossAversion> GetProgressLossAversion(Stats, const Names&) override { return {}; }

    std::vector<records::EventRewardLossAversion> GetRewardLossAversion(Stats) override { return {}; }

    std::vector<records::EventProgressLossAversion> GetFirstAttemptLossAversion(Stats) override { return {}; }
};

void InstallLossAversion(Container& c) { c.Single<LossAversionChecker, contracts::ILossAversionChecker>(); }

STAND_IN(InstallLossAversion);

}  // namespace
}  // namespace game::standins
