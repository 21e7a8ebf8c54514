// There is no journey yet. The game opens in a level, the first levels follow each other directly, and later ones lead
// to the start screen. Each pack of levels takes the next skin of a cycle.
#include <array>

#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/ISkins.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/skins/CoreLevelSkin.h"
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
        static constexpr std::array LANDS{"Meadow", "Canyon", "Autumn", "Winter", "Blossom", "Dusk"};
        AnnounceWorld();
        int pack = std::max(1, m_coreManager->GetLevelPackNumber(m_progress->CurrentLevelNumber()));
        auto land = LANDS[static_cast<std::size_t>(pack - 1) % LANDS.size()];
        return Assets::Get<skins::CoreLevelSkin>(std::string("core/skins/") + land);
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
