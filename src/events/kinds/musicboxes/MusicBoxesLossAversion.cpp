// The warning that a lost first try costs the tokens of a level.
#include "core/hud/lossaversion/LossAversionStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/musicboxes/GusksBalletEvent.h"
#include "events/ui/MultiplierLosingLossAversion.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/parameters/EventSpawnDefinitions.h"

namespace game::events::musicboxes {
namespace {

using records::LossAversionState;

class LossAversionStateGusksBallet : public hud::LossAversionStateBase {
public:
    LossAversionStateGusksBallet()
        : LossAversionStateBase(LossAversionState::GusksBallet, "events/musicboxes/LossPanel") {}

    bool CanBeShown() override {
        auto ballet = m_eventManager->GetCurrentEvent<GusksBalletEvent>();
        return ballet && !ballet->AllEventRewardsClaimed() && IsFirstTryAttempt() &&
               m_eventManager->IsConfigurationParticipating(CONFIGURATION);
    }

private:
    Inject<EventManager> m_eventManager;
};

class MusicBoxesLossAversion : public WinLoseTokensLossAversionBaseInfo, public contracts::ILossAversionPanel {
public:
    void Setup(const Flow&) override {
        auto ballet = m_eventManager->GetEndedOrCurrentEvent<GusksBalletEvent>().As<GusksBalletEvent>();
        auto config = m_eventManager->GetConfiguration(ballet);
        if (!config || !config->SpawnDefinitions || config->SpawnDefinitions->Spawnables().empty()) return;
        ShowLossOf(config->SpawnDefinitions->Spawnables().front().CappedTotalCount, ballet,
                   "EVENTS/MUSICBOXES/EventLossAversion");
    }

    std::string ShownEventConfiguration() const override { return CONFIGURATION; }

private:
    Inject<EventManager> m_eventManager;
};

void InstallMusicBoxesLossAversion(Container& c) {
    hud::BindLossAversionState<LossAversionStateGusksBallet>(c, LossAversionState::GusksBallet);
}

COMPONENT(MusicBoxesLossAversion);
INSTALLER("App", InstallMusicBoxesLossAversion, 1009);

}  // namespace
}  // namespace game::events::musicboxes
