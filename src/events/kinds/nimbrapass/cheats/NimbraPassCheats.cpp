#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"

namespace game::events {
namespace {

class AddNimbraPassEventStrategy : public AddCheatEventStrategyBase<NimbraPassEvent> {
public:
    using AddCheatEventStrategyBase::AddCheatEventStrategyBase;

protected:
    void Prepare(Event& evt, const Arguments&) override {
        auto& pass = dynamic_cast<NimbraPassEvent&>(evt);
        pass.orb = "Star";
        // Without a group, the last tier leads to no challenge.
        if (pass.eoc) pass.eoc->leaderboard = Leaderboard{{LocalPlayer()}};
    }
};

CHEAT_EVENT(AddNimbraPassEventStrategy, Source::NimbraPassEvent, "NimbraPass", "event-nimbrapass-star");

}  // namespace
}  // namespace game::events
