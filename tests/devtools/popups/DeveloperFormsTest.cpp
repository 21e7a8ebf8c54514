/*
 * Fills in the debug event form by taps and typing and checks after each step whether Add can be
 * tapped, which needs a name, a kind picked from the list and, if given, a bundle of the right
 * form.
 */
#include "devtools/popups/DeveloperForms.h"

#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"

namespace game::devtools {
namespace {

TEST_F(Journey, ATestEventNeedsAKindAndANameAndItsBundleIsAnEvents) {
    Begin({.level = 12, .atHome = true});
    GoHome();
    auto form = ui::PopupHost::Show<AddCustomDebugEventPopup>();
    WaitForPopup("AddCustomDebugEventPopup");
    Tap("Panel/Name");
    Type("Test");
    EXPECT_FALSE(CanTap("Panel/Add"));

    Tap("Panel/Type");
    Wait(1);  // The open list must not count as covering the form by mistake.
    TapOver("Ribbon/Title");
    EXPECT_FALSE(CanTap("Rows/NimbraPeak")) << "A tap outside the list closes it.";
    Tap("Panel/Type");
    Tap("Rows/NimbraPeak");
    EXPECT_TRUE(CanTap("Panel/Add"));

    // Add was free before this field was touched, so a bundle is optional. Once filled it must
    // fit: "kite" blocks Add and "event-kite" frees it again.
    Tap("Panel/Bundle");
    Type("kite");
    EXPECT_FALSE(CanTap("Panel/Add"));
    Retype("Panel/Bundle", "event-kite");
    EXPECT_TRUE(CanTap("Panel/Add"));
    EXPECT_EQ(form->EventType, records::EventType::NimbraPeak);
}

}  // namespace
}  // namespace game::devtools
