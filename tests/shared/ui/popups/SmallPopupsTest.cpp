#include "engine/ui/Image.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "shared/inventory/InventoryBase.h"
#include "shared/ui/popups/AssetDownloadPopup.h"
#include "shared/ui/popups/BoosterAdvicePopup.h"
#include "shared/ui/popups/ChapterUnlockPopup.h"
#include "shared/ui/popups/ConfirmationPopup.h"
#include "shared/ui/popups/InputValuePopup.h"
#include "shared/ui/popups/MessagePopups.h"
#include "shared/ui/popups/PopupFixture.h"

namespace game::ui {
namespace {

class SmallPopupsTest : public PopupFixture {
protected:
    Ref<ConfirmationPopup> Ask(Action<> yes, Action<> no) {
        return ConfirmationPopup::Show("QVMR_POPUPS/areYouSure", "QVMR_POPUPS/exitLevel", yes, no);
    }
};

TEST_F(SmallPopupsTest, AConfirmationOpenedFromAnAnswerKeepsItsOwnCallbacks) {
    Ask([this] { Ask(Note("yes"), Note("no")); }, Note("outer"));
    Click("Yes");
    Click("No");
    app->Run(0.5f);
    EXPECT_EQ(log, "no ");
    EXPECT_FALSE(PopupHost::AnyPopupVisible());

    Ask(Note("yes"), Note("no"));
    PressBack();
    EXPECT_EQ(log, "no ");
    EXPECT_FALSE(PopupHost::AnyPopupVisible());
}

TEST_F(SmallPopupsTest, FlippedButtonsKeepTheirPlaceTextAndAnswer) {
    auto popup = Ask(Note("yes"), Note("no"));
    auto yes = [&] { return popup->Owner()->FindDeep("Yes"); };
    auto red = popup->Owner()->FindDeep("No")->Find<Image>()->GetSprite();
    Vec2 place = yes()->Rect().AnchoredPosition();
    popup->FlipButtonColors();
    EXPECT_EQ(yes()->Find<Image>()->GetSprite(), red);
    EXPECT_EQ(yes()->Rect().AnchoredPosition(), place);
    EXPECT_EQ(yes()->FindInChildren<RichText>()->Text(), "Yes");
    Click("Yes");
    EXPECT_EQ(log, "yes ");
}

TEST_F(SmallPopupsTest, TheDownloadPromptAnswersOnceAndIgnoresTheBackKeyWhileItDownloads) {
    auto show = [this] {
        auto popup = PopupHost::Show<AssetDownloadPopup>();
        popup->OnResponse() = [this](bool agreed) { log += agreed ? "agreed " : "refused "; };
        popup->SetDownloadSize(2.5f * 1024 * 1024);
        return popup;
    };
    show();
    PressBack();
    auto popup = show();
    Click("Confirm");
    popup->SetDownloadProgress(640, 2560);
    PressBack();
    ASSERT_TRUE(popup);
    EXPECT_EQ(popup->Owner()->FindDeep("Progress")->FindInChildren<RichText>()->Text(), "0.62 / 2.50 MB");
    EXPECT_EQ(popup->Owner()->FindDeep("Fill")->Find<Image>()->FillAmount(), 0.25f);
    popup->Close();
    EXPECT_EQ(log, "refused agreed ");
}

TEST_F(SmallPopupsTest, ARepeatedSetupOfTheInfoPopupRunsOnlyTheLastCallback) {
    auto popup = PopupHost::Show<InfoPopup>();
    popup->Setup("", "QVMR_POPUPS/exitGame", "", Note("first"));
    popup->Setup("", "", "", Note("second"));
    EXPECT_EQ(popup->Owner()->FindDeep("Message")->Find<LocalizedRichText>()->LocalizationKey(),
              "QVMR_POPUPS/exitGame");
    Click("Confirm");
    EXPECT_EQ(log, "second ");
}

TEST_F(SmallPopupsTest, TheAdviceShowsOwnedBoostersAndTheBackKeyDeclinesIt) {
    Service<inventory::InventoryBase>()->SetItemCount(records::ItemType::PreLevelBooster, "Booster2", 1);
    auto popup = PopupHost::Show<BoosterAdvicePopup>();
    popup->Callback2().Add(Note("declined"));
    PressBack();
    EXPECT_EQ(log, "declined ");
    ASSERT_TRUE(popup);
    EXPECT_FALSE(popup->Owner()->FindDeep("Rusk")->IsActive());
    EXPECT_TRUE(popup->Owner()->FindDeep("Quillo")->IsActive());
}

TEST_F(SmallPopupsTest, ATapEndsTheChapterCelebrationOnlyWhereTheParametersAllowIt) {
    for (bool tapToContinue : {true, false}) {
        ChangeParameters()->tapToContinue = tapToContinue;
        auto popup = PopupHost::Show<WorldUnlockPopup>();
        PressBack();
        app->Tap({270, 480});
        app->Run(0.4f);
        EXPECT_EQ(!popup, tapToContinue);
        app->Run(2);
        EXPECT_FALSE(popup);
    }
}

TEST_F(SmallPopupsTest, TypedValuesThatAreNoNumbersReadAsZero) {
    auto popup = PopupHost::Show<InputValuePopup>();
    const std::tuple<std::string, int, float> CASES[] = {
        {" -12 ", -12, -12}, {"1,5", 0, 1.5f}, {"3x", 0, 0}, {"", 0, 0}};
    for (auto& [text, whole, fraction] : CASES) {
        popup->Setup(text);
        EXPECT_EQ(popup->GetIntValue(), whole) << text;
        EXPECT_EQ(popup->GetFloatValue(), fraction) << text;
    }
}

}  // namespace
}  // namespace game::ui
