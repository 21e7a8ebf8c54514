#include "events/cheats/CheatEventStrategy.h"
#include "events/cheats/CheatOperationProcessor.h"
#include "events/kinds/piggybank/PiggyBankEvent.h"

namespace game::events::piggybank {
namespace {

class PiggyBankCheatOperationProcessor : public Object, public ICheatOperationProcessor {
public:
    bool CanProcess(const Event& evt) override {
        return dynamic_cast<const PiggyBankEvent*>(&evt) && m_eventManager->TryGetEvent(evt.Id());
    }

    Ref<Event> ProcessScore(const Ref<Event>& evt, int score) override {
        auto copy = CopyOf<PiggyBankEvent>(evt);
        copy->progress.balance = std::min(copy->progress.balance + score, copy->piggyCapacity);
        return copy;
    }

    std::pair<Ref<Event>, std::string> ProcessOperation(const Ref<Event>& evt, const std::string& operationId,
                                                        const Json& payload) override {
        if (operationId != EventKindManager::SET_EVENT_STATE_OPERATION_ID)
            throw Error("Operation " + operationId + " not supported for event PiggyBankEvent");
        auto copy = CopyOf<PiggyBankEvent>(evt);
        copy->SetState(payload);
        return {copy, ""};
    }

private:
    Inject<PiggyBankEventManager> m_eventManager;
};

void InstallPiggyBankCheats(Container& c) { c.Single<PiggyBankCheatOperationProcessor, ICheatOperationProcessor>(); }

INSTALLER("App", InstallPiggyBankCheats);
CHEAT_EVENT(AddCheatEventStrategyBase<PiggyBankEvent>, Source::PiggyBankEvent);

}  // namespace
}  // namespace game::events::piggybank
