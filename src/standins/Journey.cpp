// There is no journey yet. The game opens in a level, the first levels follow each other directly, and later ones lead
// to the start screen.
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/sound/sessions/AmbienceRadioSession.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

class Journey : public Object, public contracts::IJourneyManagerForCore, public IInitialize {
public:
    void Initialize() override { Signals::Connect<contracts::LoadMetaSceneEvent>(this, &Journey::AnnounceWorld); }

    bool IsOnboardingDone() override {
        constexpr int LAST_ONBOARDING_LEVEL = 3;
        int level = m_progress->CurrentLevelNumber();
        bool hasPlayed = m_coreManager->LastLoadedLevelNumber() > 0;
        return level > m_coreManager->TotalLevelCount() || (hasPlayed && level > LAST_ONBOARDING_LEVEL);
    }

    Ref<contracts::ICoreLevelSkin> GetCoreSkin() override {
        AnnounceWorld();
        return nullptr;
    }

    std::string GetCurrentWorldId() override { return ""; }

private:
    void AnnounceWorld() { Assets::Get<sound::WorldRadioPacket>("sounds/radio/worlds/Intro")->Send(); }

    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::ICoreProgress> m_progress;
};

void InstallJourney(Container& c) { c.Single<Journey, contracts::IJourneyManagerForCore>(); }

STAND_IN(InstallJourney);

}  // namespace
}  // namespace game::standins
