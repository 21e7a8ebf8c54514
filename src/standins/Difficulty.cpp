// No level is made easier or harder.
#include "shared/contracts/ILevelServices.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class Difficulty : public Object, public ICoreModifiersManagerForCore, public ILegacyDifficultyManagerForCore {
public:
    void ApplyCoreModifiers() override {}

    Parameters GetLevelSummaryAnalytics() override { return {}; }

    bool AnyModifierAffectedDuringLevel() override { return false; }

    void AddPlayerStateAnalytics(Json&) override {}

    float GetCurrentMultiplier() override { return 0; }  // of the moves, on top of them

    float GetCurrentBonusBoosterWidth() override { return 0; }

    float GetCurrentBonusBombSize() override { return 0; }
};

void InstallDifficulty(Container& c) {
    c.Single<Difficulty, ICoreModifiersManagerForCore, ILegacyDifficultyManagerForCore>();
}

STAND_IN(InstallDifficulty);

}  // namespace
}  // namespace game::standins
