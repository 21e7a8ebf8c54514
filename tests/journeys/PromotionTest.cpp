// A promotion: passed levels bring a prize and a code, which stays until the event's end.
#include "engine/app/Machine.h"
#include "journeys/Journey.h"

namespace game {
namespace {

TEST_F(Journey, APromotionPaysOnceAndKeepsItsCodeUntilTheEnd) {
    Settings().events = "promotion";
    Settings().mixesSound = false;
    Begin({.level = 39, .atHome = true});
    Command({"schedule", "promotion", R"({"record":{"levelsToPass":1,"rewards":[
        {"price":1,"items":[{"type":"PowerUp","id":"Hammer","amount":1},{"type":"Avatar","id":"1018","amount":1}]}]}})"});
    Command({"event", "promotion", "150"});
    Restart();
    Meet("PromotionPopup");
    Tap("Info/Go");
    Tap("PromotionPopup/Close");
    EnterLevel();
    WinLevel();
    GoHome();
    int hammers = ItemCount("Hammer");
    Tap("Promotion_EventBadge/Badge");
    WaitForPopup("PromotionPopup");
    Kill();
    GoHome();
    Tap("Promotion_EventBadge/Badge");
    WaitForPopup("UnlockPopup");
    Tap("UnlockPopup/Confirm");
    WaitForText("BUBBLES-10");
    Tap("PromotionPopup/CodeBox");
    Wait(0.5);
    EXPECT_EQ(Machine::Clipboard(), "BUBBLES-10");
    GoHome();
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    LetHoursPass(160);
    Restart();
    GoHome();
    Restart();
    GoHome();
    EXPECT_FALSE(CanTap("Promotion_EventBadge/Badge"));
    EXPECT_EQ(ItemCount("Hammer"), hammers + 1);
    Audit();
}

}  // namespace
}  // namespace game
