/*
 * Drives the cheat menu through the running game and checks the number parser behind its input
 * fields. Each journey starts with cheats on at the home screen, then acts either through taps or
 * through the progression cheat service, and syncs with the server to see whether the result
 * holds. The last test needs no game and calls the parser directly.
 */
#include "devtools/cheats/menu/BaseCheatTab.h"
#include "devtools/cheats/menu/CheatPopups.h"
#include "devtools/cheats/menu/TimeScaleCheats.h"
#include "framework/ui/popups/PopupHost.h"
#include "journeys/Journey.h"
#include "shared/contracts/IPlayerProfile.h"
#include "shared/ui/popups/DeveloperPopups.h"

namespace game::devtools {
namespace {

class CheatMenu : public Journey {
protected:
    void BeginWithCheats(int level) {
        Settings().cheats = true;
        Settings().mixesSound = false;
        Begin({.level = level, .atHome = true});
        GoHome();
    }

    void OpenTab(const std::string& name) {
        Tap("Cheats");
        WaitForPopup("CheatPopup");
        // The wanted tab may lie outside the visible part of the bar, so the bar is dragged left
        // until the tab can be tapped. Eight drags are the limit, which keeps a missing tab from
        // looping forever.
        for (int i = 0; i < 8 && !CanTap(name + "Tab"); ++i) Drag("TabBar", {-150, 0});
        Tap(name + "Tab");
    }
};

TEST_F(CheatMenu, ItOpensAboveAPopupAndRemembersItsTab) {
    BeginWithCheats(12);
    ui::PopupHost::Show<ui::DebugPopup>("Title", "Message");
    WaitForPopup("DebugPopup");
    Tap("Cheats");
    WaitForPopup("CheatPopup");
    PressBack();
    Wait(1);
    EXPECT_TRUE(IsOpen("CheatPopup"));
    Tap("GeneralTab");
    Tap("CheatPopup/Close");
    Wait(1);
    Tap("Cheats");
    WaitForPopup("CheatPopup");
    EXPECT_TRUE(CanTap("Flush queue") || Shows("Flush queue"));
}

TEST_F(CheatMenu, WhatItGivesSurvivesTheServersNextAnswer) {
    BeginWithCheats(12);
    auto progression = Service<contracts::IPlayerProgressionCheats>();
    progression->SetCurrentLevelIndex(60);
    progression->SetPlayerLevel(9);
    Sync();
    Restart();
    GoHome();
    EXPECT_EQ(NextLevel(), 60);
    Sync();
    // The service is fetched anew after the restart instead of being used through the earlier
    // reference.
    progression = Service<contracts::IPlayerProgressionCheats>();
    progression->DecreaseCurrentLevelIndex();
    Sync();
    EXPECT_EQ(NextLevel(), 59);
}

TEST_F(CheatMenu, ANewPlayerBeginsAtLevelOne) {
    BeginWithCheats(12);
    EnterLevel();
    WinLevel();
    GoHome();
    Sync();
    // The old player has won a level and synced, so level 1 and a different tag can only come from
    // a new player.
    auto tag = PlayerTag();
    OpenTab("General");
    Tap("New player/Control");
    WaitForLevel(1);
    EXPECT_NE(PlayerTag(), tag);
    Audit();
}

TEST(CheatNumbers, TypedTextBecomesANumberWithinItsBounds) {
    // A second sign or point is dropped, not refused: "-a-3" gives -3 and "1.2.3" gives 1.23.
    // Without decimals the point goes too, so "1.5" becomes 15. A value past a bound also rewrites
    // the text, as "250" becomes "100".
    const struct {
        const char* typed;
        bool decimals;
        float value;
        const char* text;
    } CASES[] = {{"1.5", true, 1.5f, "1.5"}, {"1.5", false, 15, "15"},  {"-a-3", true, -3, "-3"},
                 {"abc", true, 0, ""},       {"250", true, 100, "100"}, {"1.2.3", true, 1.23f, "1.23"}};

    for (auto& [typed, decimals, value, text] : CASES) {
        auto number = SanitizedNumber::Of(typed, -10, 100, decimals);
        EXPECT_FLOAT_EQ(number.value, value) << typed;
        EXPECT_EQ(number.text, text) << typed;
    }
    EXPECT_EQ(SanitizedNumber::Of("", 5, 9, true).text, "5");
}

}  // namespace
}  // namespace game::devtools
