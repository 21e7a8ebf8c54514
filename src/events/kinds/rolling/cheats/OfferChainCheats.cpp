#include "events/cheats/CheatEventStrategy.h"
#include "events/cheats/CheatOperationProcessor.h"
#include "events/kinds/rolling/OfferChain.h"

namespace game::events::rolling {
namespace {

// The managers count the gifts that are taken by themselves, so only scores and states are left.
class RollingOfferCheatOperationProcessor : public Object, public ICheatOperationProcessor {
public:
    bool CanProcess(const Event& evt) override { return dynamic_cast<const OfferChainEvent*>(&evt); }

    Ref<Event> ProcessScore(const Ref<Event>& evt, int score) override {
        auto copy = CopyOf(evt);
        copy->score += score;
        return copy;
    }

    std::pair<Ref<Event>, std::string> ProcessOperation(const Ref<Event>& evt, const std::string& operationId,
                                                        const Json& payload) override {
        auto copy = CopyOf(evt);
        if (operationId == EventKindManager::SET_EVENT_STATE_OPERATION_ID)
            copy->SetState(payload);
        else if (operationId != CLAIM_FREE_OFFER)
            throw Error("Operation " + operationId + " not supported for event RollingOfferEvent");
        return {copy, ""};
    }
};

void InstallOfferChainCheats(Container& c) {
    c.Single<RollingOfferCheatOperationProcessor, ICheatOperationProcessor>();
}

INSTALLER("App", InstallOfferChainCheats);
CHEAT_EVENT(AddCheatEventStrategyBase<RollingOfferEvent>, Source::RollingOfferEvent);
CHEAT_EVENT(AddCheatEventStrategyBase<QuestOfferEvent>, Source::QuestOfferEvent);

}  // namespace
}  // namespace game::events::rolling
