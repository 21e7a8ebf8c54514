#include "engine/ui/Button.h"
#include "framework/ui/WidgetFixture.h"
#include "framework/ui/popups/PopupHost.h"
#include "shared/ui/tooltips/InfoTooltipButton.h"
#include "shared/ui/tooltips/SpeechBubbleSystem.h"
#include "shared/ui/tooltips/TextInfoToolTip.h"
#include "shared/ui/tooltips/ToolTipKinds.h"

namespace game::ui {

namespace {

using ToolTipKindsTest = WidgetTest;

TEST_F(ToolTipKindsTest, ATextTooltipShrinksToItsTextWithinItsLimits) {
    auto tip = PopupHost::ShowToolTip<TextInfoToolTip>("test");
    auto sizeFor = [&](const std::string& text) {
        tip->SetText(text, /*animated=*/true);
        tip->ShrinkToText();
        RunSeconds(0.4);
        return tip->Owner()->Rect().Size();
    };
    Vec2 shortest = sizeFor("Hi"), middle = sizeFor("Unlocks at level 8"),
         longest = sizeFor("Win levels in a row to start each of them with birds on the board.");
    EXPECT_EQ(shortest.x, 250);
    EXPECT_GT(middle.x, 300);
    EXPECT_EQ(middle.y, shortest.y);
    EXPECT_LE(longest.x, 600);
    EXPECT_GT(longest.y, shortest.y + 80);
    EXPECT_EQ(tip->Owner()->LocalScale(), Vec2(1, 1));
}

TEST_F(ToolTipKindsTest, SomeKindsCloseThemselvesAfterTwoSeconds) {
    auto check = [](auto tip) {
        tip->ShowTooltip("GENERIC/play");
        RunSeconds(1.9);
        EXPECT_EQ(tip->Owner()->template FindInChildren<RichText>()->Text(), "Play");
        RunSeconds(0.4);
        EXPECT_FALSE(tip);
    };
    check(PopupHost::ShowToolTip<FloatingTooltip>("floating"));
    check(PopupHost::ShowToolTip<SpeechBubbleTooltip>("speech"));
}

TEST_F(ToolTipKindsTest, AButtonOfAMenuClosesItAndRunsItsOwnCallback) {
    std::string chosen;
    Tap({});
    auto menu = PopupHost::ShowToolTip<ButtonToolTip>("menu");
    menu->AddGreenButton("GENERIC/yes", [&] { chosen += "yes"; });
    menu->AddRedButton("GENERIC/no", [&] { chosen += "no"; });
    RunSeconds(0.4);
    auto buttons = menu->Owner()->FindAllInChildren<Button>();
    ASSERT_EQ(buttons.size(), 2u);
    Tap(canvas->Owner()->ToLocal(buttons[1]->Owner()->Position()));
    EXPECT_EQ(chosen, "no");
    EXPECT_FALSE(menu);
}

TEST_F(ToolTipKindsTest, AnInfoButtonTogglesItsTooltip) {
    Make<InfoTooltipButton>(
        R"({"use": "ui/kit/InfoButton", "InfoTooltipButton": {"m_infoTooltipLocalizationKey": "GENERIC/play"}})");
    Tap({});
    ASSERT_TRUE(Scenes::Find<EventInfoTooltip>());
    EXPECT_EQ(Scenes::Find<EventInfoTooltip>()->Owner()->FindInChildren<RichText>()->Text(), "Play");
    Tap({});
    EXPECT_FALSE(Scenes::Find<EventInfoTooltip>());
}

TEST_F(ToolTipKindsTest, ATooltipControlPlacesItsTooltipAtItsAnchor) {
    auto control = Make<TooltipControl>(
        R"({"rect": {"at": [-100, 200]}, "TooltipControl": {"m_infoTooltipTransform": "#", "m_offset": [0, 50]}})");
    control->ShowTooltip();
    EXPECT_FALSE(Scenes::Find<EventNameTooltip>());
    control->SetData({{"GENERIC/play"}});
    control->ShowTooltip();
    Vec2 at = canvas->Owner()->ToLocal(Scenes::Find<EventNameTooltip>()->Owner()->Position());
    EXPECT_NEAR(Distance(at, {-100, 250}), 0, 0.1);
}

TEST_F(ToolTipKindsTest, OneSpeechBubbleShowsAtATimeAlsoWhileTheGameIsPaused) {
    auto speech = Make<SpeechBubbleSystem>(
        R"({"SpeechBubbleSystem": {"m_duration": 1, "m_animatedTexts": ["#A", "#B"]}, "children": [
        {"name": "A", "use": "ui/kit/SpeechBubble", "active": false}, {"name": "B", "use": "ui/kit/SpeechBubble", "active": false}]})");
    Time::SetScale(0);
    for (int index : {0, 1, 7}) {
        speech->StartRoutine(speech->Show(index));
        RunSeconds(0.6);
        EXPECT_EQ(IsShown("A"), index == 0);
        EXPECT_EQ(IsShown("B"), index == 1);
    }
    speech->StartRoutine(speech->Show(0));
    RunSeconds(1.8);
    EXPECT_FALSE(IsShown("A"));
}

}  // namespace
}  // namespace game::ui
