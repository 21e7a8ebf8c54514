// The journey has not begun: a won level leads straight to the next.
#include "shared/contracts/ISkins.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class Journey : public Object, public contracts::IJourneyManagerForCore {
public:
    bool IsOnboardingDone() override { return false; }
    Ref<contracts::ICoreLevelSkin> GetCoreSkin() override { return nullptr; }
    std::string GetCurrentWorldId() override { return ""; }
};

void InstallJourney(Container& c) { c.Single<Journey, contracts::IJourneyManagerForCore>(); }
STAND_IN(InstallJourney);

}  // namespace
}  // namespace game::standins
