/*
 * Prepares a festival for testing, with a leaderboard of bots and the local player in last place.
 */
#include "events/cheats/CheatEventStrategy.h"
#include "events/kinds/kite/KiteFestivalEvent.h"

namespace game::events::kite {
namespace {

class AddKiteFestivalEventStrategy : public AddCheatEventStrategyBase<KiteFestivalEvent> {
public:
    using AddCheatEventStrategyBase::AddCheatEventStrategyBase;

protected:
    // The player begins behind nine rivals, and overtakes one after another.
    void Prepare(Event& evt, const Arguments&) override {
        constexpr int RIVALS = 9, STEP = 500;
        auto& festival = dynamic_cast<KiteFestivalEvent&>(evt);
        auto& players = festival.leaderboard->players;
        players.clear();
        // Scores fall from 4500 for the first bot to 500 for the ninth, so the list is already in
        // ranking order.
        for (int i = 1; i <= RIVALS; ++i)
            players.push_back({.name = "Kite Bot " + std::to_string(i), .score = STEP * (RIVALS + 1 - i), .bot = true});
        players.push_back(LocalPlayer());
        // The local player was added last, which makes the one-based position 10 and must agree
        // with the list.
        festival.position = RIVALS + 1;
    }
};

CHEAT_EVENT(AddKiteFestivalEventStrategy, Source::KiteEvent);

}  // namespace
}  // namespace game::events::kite
