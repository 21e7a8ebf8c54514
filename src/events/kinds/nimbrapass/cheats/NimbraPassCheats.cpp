#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"

namespace game::events {
namespace {

class AddNimbraPassEventStrategy : public AddCheatEventStrategyBase<NimbraPassEvent> {
public:
    using AddCheatEventStrategyBase::AddCheatEventStrategyBase;

protected:
    void Prepare(Event& evt, const Arguments&) override {  // Without a group, the last tier leads to no challenge.
        auto& challenge = dynamic_cast<NimbraPassEvent&>(evt).eoc;
        if (challenge) challenge->leaderboard = Leaderboard{{LocalPlayer()}};
    }
};

CHEAT_EVENT(AddNimbraPassEventStrategy, Source::NimbraPassEvent, "NimbraPass", "event-nimbrapass-star");

}  // namespace
}  // namespace game::events
