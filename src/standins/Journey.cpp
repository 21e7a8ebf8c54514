// The journey has not begun: while there are levels, a won one leads straight to the next.
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ISkins.h"
#include "shared/sound/sessions/AmbienceRadioSession.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class Journey : public Object, public contracts::IJourneyManagerForCore {
public:
    bool IsOnboardingDone() override {
        return m_coreManager && m_progress && m_progress->CurrentLevelNumber() > m_coreManager->TotalLevelCount();
    }

    Ref<contracts::ICoreLevelSkin> GetCoreSkin() override {
        Assets::Get<sound::WorldRadioPacket>("sounds/radio/worlds/Intro")->Send();
        return nullptr;
    }

    std::string GetCurrentWorldId() override { return ""; }

private:
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ICoreProgress> m_progress;
};

void InstallJourney(Container& c) { c.Single<Journey, contracts::IJourneyManagerForCore>(); }

STAND_IN(InstallJourney);

}  // namespace
}  // namespace game::standins
