#include "events/cheats/CheatEventStrategy.h"
#include "events/cheats/CheatOperationProcessor.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flockrush/FlockRushEvent.h"
#include "shared/contracts/IEventServices.h"
#include "shared/contracts/IRewardManager.h"

namespace game::events::flockrush {
namespace {

class AddFlockRushEventStrategyCheats : public AddCheatEventStrategyBase<FlockRushEvent> {
public:
    using AddCheatEventStrategyBase::AddCheatEventStrategyBase;

protected:
    void Prepare(Event& evt, const Arguments&) override {
        dynamic_cast<FlockRushEvent&>(evt).rewards = {
            {{"Currency", "HardCoin", 1000}}, {{"Currency", "HardCoin", 500}}, {{"Currency", "HardCoin", 100}}};
    }
};

// Starts the competition of a player who joins.
class FlockRushCheatOperationProcessor : public Object, public ICheatOperationProcessor {
public:
    bool CanProcess(const Event& evt) override { return bool(m_manager->FindEvent(evt.Id())); }

    Ref<Event> ProcessOperation(const Ref<Event>& evt, const std::string& operationId, const Json&) override {
        auto copy = CopyOf<FlockRushEvent>(evt);
        if (operationId != FlockRushEventManager::JOIN_OPERATION || copy->competitionEndTime > 0) return copy;
        copy->competitionEndTime = m_time->GetTimeMs() + copy->competitionDurationMinutes * MINUTE;
        m_rewards->CreateItemBundle(records::InventoryItemBundleSourceType::FlockRush, evt->Id() + "_flock_lives",
                                    EventManager::CreateEventSourceData(*evt), "",
                                    {{"Progress", "UnlimitedLives", copy->unlimitedLivesDurationMinutes}});
        return copy;
    }

private:
    Inject<FlockRushEventManager> m_manager;
    Inject<contracts::ITrustedTimeProvider> m_time;
    Inject<contracts::IRewardManager> m_rewards;
};

void InstallFlockRushCheats(Container& c) { c.Single<FlockRushCheatOperationProcessor, ICheatOperationProcessor>(); }

INSTALLER("App", InstallFlockRushCheats);
CHEAT_EVENT(AddFlockRushEventStrategyCheats, Source::FlockRush);

}  // namespace
}  // namespace game::events::flockrush
