// What the photoshoot learns of levels: the streak of levels won at the first try, and the warning that a loss ends it.
#include "audio/Core.h"
#include "core/hud/lossaversion/LossAversionStates.h"
#include "events/hub/EventConfiguration.h"
#include "events/hub/EventManager.h"
#include "events/kinds/photoshoot/Photoshoot.h"
#include "events/ui/MultiplierLosingLossAversion.h"
#include "foundation/records/GameModes.h"
#include "framework/runtime/StartUp.h"
#include "shared/bases/CoreEventBase.h"
#include "shared/contracts/IAnalyticsSources.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/ICoreManager.h"
#include "shared/contracts/ILossAversionPanel.h"
#include "shared/contracts/IPlayerStatistics.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/parameters/EventSpawnDefinitions.h"

namespace game::events::photoshoot {
namespace {

using contracts::LevelCompleted;
using contracts::LevelFailed;
using records::LossAversionState;

const parameters::EventSpawnDefinitions::SpawnableDefinition* SpawnOf(EventManager& hub, const Ref<Event>& shoot) {
    auto config = hub.GetConfiguration(shoot);
    bool spawns = config && config->SpawnDefinitions && !config->SpawnDefinitions->Spawnables().empty();
    return spawns ? &config->SpawnDefinitions->Spawnables().front() : nullptr;
}

class PhotoshootCoreEvent : public bases::CoreEventBase,
                            public contracts::IPhotoshootCoreEvent,
                            public contracts::IPhotoshootAnalytics {
public:
    void Init() override {
        if (IsInit()) return;
        CoreEventBase::Init();
        m_connections = {Signals::Connect<LevelFailed>(this, &PhotoshootCoreEvent::OnLevelFailed),
                         Signals::Connect<LevelCompleted>(this, &PhotoshootCoreEvent::OnLevelCompleted)};
    }

    void Reset() override {
        CoreEventBase::Reset();
        for (auto& connection : std::exchange(m_connections, {})) connection.Dispose();
    }

    bool LossAversionCanBeShown() override {
        auto shoot = m_hub->GetCurrentEvent<PhotoshootEvent>();
        return shoot && shoot->GetPhotoshootEventState()->ConsecutiveLevelsComplete > 0;
    }

    // A level that was left after a few moves costs nothing.
    void OnLevelFailed(LevelFailed& level) override {
        auto shoot = level.MovesSpend ? m_hub->GetCurrentEvent<PhotoshootEvent>() : nullptr;
        if (shoot) m_manager->SetLevelFailed(shoot->Id()).Forget();
    }

    Ref<PhotoshootEventState> GetPhotoshootEventState(const std::string& eventId) override {
        auto shoot = m_manager->FindEvent(eventId);
        return shoot ? m_manager->GetEventState(*shoot) : nullptr;
    }

    void SendEventActionAnalytics(const std::string& eventId, const std::string& actionName) override {
        if (auto shoot = m_manager->FindEvent(eventId))
            m_hub->SendEventReport("event_action", *shoot, {{"action", actionName}});
    }

    std::optional<Photoshoot> GetPhotoshoot() override {
        auto shoot = m_hub->GetEndedOrCurrentEvent<PhotoshootEvent>().As<PhotoshootEvent>();
        if (!shoot) return {};
        auto* spawn = SpawnOf(*m_hub, shoot);
        return Photoshoot{.TokenMultiplier = shoot->GetTokenMultiplier(/*levelCompleted=*/false),
                          .SpawnGuid = spawn ? spawn->SpawnGuid : "",
                          .CappedTotalCount = spawn ? spawn->CappedTotalCount : 0};
    }

private:
    void OnLevelCompleted(LevelCompleted& level) {
        if (!records::GameModeRulesTable::For(level.Mode).AffectsOtherEvents) return;
        auto shoot = m_hub->GetCurrentEvent<PhotoshootEvent>();
        if (shoot && m_statistics->IsFirstTryAttempt(m_coreManager->CurrentLevelNumber(), /*zeroBased=*/false))
            m_manager->SetLevelComplete(shoot->Id()).Forget();
    }

    std::vector<Token> m_connections;
    Inject<PhotoshootEventManager> m_manager;
    Inject<EventManager> m_hub;
    Inject<contracts::ICoreManager> m_coreManager;
    Inject<contracts::IPlayerStatistics> m_statistics;
};

// --- the warning

class LossAversionStatePhotoshoot : public hud::LossAversionStateBase {
public:
    LossAversionStatePhotoshoot()
        : LossAversionStateBase(LossAversionState::Photoshoot, "events/photoshoot/LossPanel") {}

    bool CanBeShown() override {
        return m_hub->IsConfigurationParticipating(CONFIGURATION) &&
               m_lossAversionChecker->CheckForPhotoshotLossAversion();
    }

private:
    Inject<EventManager> m_hub;
};

class PhotoshootLossAversion : public MultiplierLosingLossAversion, public contracts::ILossAversionPanel {
public:
    void Setup(const Flow&) override {
        auto shoot = m_hub->GetEndedOrCurrentEvent<PhotoshootEvent>().As<PhotoshootEvent>();
        auto* spawn = shoot ? SpawnOf(*m_hub, shoot) : nullptr;
        if (!spawn || shoot->IsAllItemsBought()) return;
        int amount = shoot->GetTokenMultiplier(/*levelCompleted=*/false) * spawn->CappedTotalCount;
        Show(shoot, amount, "EVENTS/PHOTOSHOOT/LossAversion",
             shoot->GetPhotoshootEventState()->ConsecutiveLevelsComplete, shoot->streakMultipliers);
    }

    std::string ShownEventConfiguration() const override { return CONFIGURATION; }

private:
    Inject<EventManager> m_hub;
};

void InstallPhotoshootCore(Container& c) {
    c.Single<PhotoshootCoreEvent, contracts::IPhotoshootCoreEvent, contracts::IPhotoshootAnalytics>();
    hud::BindLossAversionState<LossAversionStatePhotoshoot>(c, LossAversionState::Photoshoot);
}

COMPONENT(PhotoshootLossAversion);
INSTALLER("App", InstallPhotoshootCore);
START_UP(46, contracts::IPhotoshootCoreEvent);

}  // namespace
}  // namespace game::events::photoshoot
