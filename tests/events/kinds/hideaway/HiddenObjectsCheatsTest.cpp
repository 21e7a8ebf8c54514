#include "events/cheats/CheatJourney.h"

namespace game::events {
namespace {

class HideawayCheats : public CheatEvents {};

TEST_F(HideawayCheats, ADeveloperAddsHammersInTheTreasuresPopup) {
    BeginWithCheats(40);
    auto id = Start(Source::HatchlingHideaway)->Id();
    GoHome();
    Tap("HatchlingHideaway_EventBadge/Badge");
    Tap("JoinPopup/Go");
    Tap("Infogram/Continue");
    Tap("Controls/Show");
    Tap("Controls/Add100");
    WaitForText("110");
    Tap("HideawayPopup/Close");
    GoHome();
    EXPECT_EQ(Find(id)->Score(), 110);
}

}  // namespace
}  // namespace game::events
