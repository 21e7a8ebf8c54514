/*
 * Registers a cheat that shortens an expert mode event to three levels and turns manual claiming
 * off before it starts.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/expert/ExpertModeEvent.h"

namespace game::events::expert {
namespace {

class AddExpertModeEventStrategyCheats : public AddCheatEventStrategyBase<ExpertModeEvent> {
public:
    AddExpertModeEventStrategyCheats() : AddCheatEventStrategyBase(Source::ExpertMode) {}

protected:
    void Prepare(Event& evt, const Arguments&) override {
        auto& challenge = dynamic_cast<ExpertModeEvent&>(evt);
        challenge.levelsToPlay = {1, 2, 3};  // Easy ones, because a developer wants to see what follows.
        challenge.manualClaiming = false;
        // The last reward now costs the full score, so it comes with the last point. The list must
        // hold at least one reward.
        challenge.rewards->back().price = challenge.GetMaxScore();
    }
};

CHEAT_EVENT(AddExpertModeEventStrategyCheats);

}  // namespace
}  // namespace game::events::expert
