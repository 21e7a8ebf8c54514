#include "events/cheats/CheatEventStrategy.h"
#include "events/cheats/CheatOperationProcessor.h"
#include "events/hub/EventManager.h"
#include "events/kinds/riverrush/ReverOzuzEvent.h"
#include "shared/contracts/IEventServices.h"
#include "shared/progression/RiverRushRounds.h"

namespace game::events::riverrush {
namespace {

class AddReverOzuzEventStrategyCheats : public AddCheatEventStrategyBase<ReverOzuzEvent> {
public:
    using AddCheatEventStrategyBase::AddCheatEventStrategyBase;

protected:
    void Adjust(Event& evt) override { evt.end = evt.start + 8 * HOUR; }
};

class ReverOzuzCheatOperationProcessor : public Object, public ICheatOperationProcessor {
public:
    bool CanProcess(const Event& evt) override { return bool(m_manager->FindEvent(evt.Id())); }

    Ref<Event> ProcessOperation(const Ref<Event>& evt, const std::string& operationId, const Json& payload) override {
        auto copy = CopyOf<ReverOzuzEvent>(evt);
        if (operationId == ReverOzuzEventManager::REWARD_OPERATION) TakeGift(*copy, payload);
        return copy;
    }

private:
    void TakeGift(ReverOzuzEvent& river, const Json& payload) {
        auto gift = static_cast<std::size_t>(payload["rewardIndex"].AsInt());
        if (!river.IsAtTop() || gift >= river.Round().rewards.size()) return;
        m_inventory->AddRewardBundle({.id = river.GiftBundleId(),
                                      .source = "ReverOzuz",
                                      .sourceData = EventManager::CreateEventSourceData(river),
                                      .items = river.Round().rewards[gift]});
        river.score = 0;
        river.effectiveRound =
            progression::RiverAfter(++river.round, static_cast<int>(river.rounds.size()),
                                    [&](int i) { return river.rounds[static_cast<std::size_t>(i)].loopbackPoint; });
        river.optedIn = false;
    }

    Inject<ReverOzuzEventManager> m_manager;
    Inject<contracts::IEventInventory> m_inventory;
};

void InstallProcessor(Container& c) { c.Single<ReverOzuzCheatOperationProcessor, ICheatOperationProcessor>(); }

INSTALLER("App", InstallProcessor);
CHEAT_EVENT(AddReverOzuzEventStrategyCheats, Source::ReverOzuz);

}  // namespace
}  // namespace game::events::riverrush
