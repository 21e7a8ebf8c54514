#include "events/cheats/CheatEventStrategy.h"

namespace game::events::wager {
namespace {

class AddWagerEventStrategy : public AddCollectionEventStrategyBase {
public:
    using AddCollectionEventStrategyBase::AddCollectionEventStrategyBase;

protected:
    void Prepare(Event& evt, const Arguments& args) override {
        AddCollectionEventStrategyBase::Prepare(evt, args);
        auto& wager = dynamic_cast<LevelCollectionEvent&>(evt);
        wager.leaderboard = Leaderboard{{{.name = "Player1", .score = 100}, LocalPlayer()}};
        wager.position = 2;
    }
};

CHEAT_EVENT(AddWagerEventStrategy, Source::WagerEvent, records::EventType::Wager);
CHEAT_EVENT(AddWagerEventStrategy, Source::WagerEvent, records::EventType::Wager, "NimbraCastle");

}  // namespace
}  // namespace game::events::wager
