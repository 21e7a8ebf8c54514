#include "events/ui/story/StoryBeatRevealPopup.h"

#include "engine/render/Mask.h"
#include "engine/render/Sprite.h"
#include "shared/ui/popups/NoticePopups.h"
#include "shared/ui/popups/PopupFixture.h"

namespace game::events {
namespace {

using records::StoryBeatRevealMode;
using enum records::StoryBeatRevealMode;

class StoryBeatRevealPopupTest : public PopupFixture {
protected:
    struct Story {
        int pictures = 3;
        bool turnsByItself = true, closing = true;
        StoryBeatRevealMode mode = StoriesList;
        int start = 0;
    };

    void Show(const Story& story) {
        popup = ui::PopupHost::Show<StoryBeatRevealPopup>();
        popup->OnUserInteraction().Add([this](const std::string& action, int index, int count) {
            log +=
                action.substr(action.rfind('_') + 1) + " " + std::to_string(index) + "/" + std::to_string(count) + " ";
        });
        std::vector<Ref<Sprite>> images(static_cast<std::size_t>(story.pictures),
                                        Assets::Get<Sprite>("art/icons/coin"));
        // The pictures are the beats 10, 11 and so on of their story.
        std::vector<int> indexes;
        for (int i = 0; i < story.pictures; ++i) indexes.push_back(10 + i);
        popup->SetModel(New<StoryBeatRevealPopupModel>(std::move(images), std::move(indexes), story.turnsByItself,
                                                       story.closing, story.mode, story.start));
    }

    std::string Buttons() {
        std::string shown;
        for (auto name : {"Close", "Skip"})
            if (popup->Owner()->FindDeep(name)->IsActive()) shown += name;
        return shown;
    }

    Ref<StoryBeatRevealPopup> popup;
};

TEST_F(StoryBeatRevealPopupTest, PicturesTurnByThemselvesAndTheLastOneIsReportedOnce) {
    Show({.closing = false});
    EXPECT_EQ(Buttons(), "Skip");
    PressBack();
    EXPECT_TRUE(popup);
    app->Run(1.5f);
    EXPECT_EQ(log, "");
    app->Run(2);
    EXPECT_EQ(log, "narrative 12/3 ");
    EXPECT_EQ(Buttons(), "Close");
    app->Run(5);
    EXPECT_EQ(log, "narrative 12/3 ");
    PressBack();
    EXPECT_FALSE(popup);
}

TEST_F(StoryBeatRevealPopupTest, ASkipJumpsToTheEndWithoutTheReportOfTheLastPicture) {
    Show({.pictures = 4, .closing = false});
    Click("Skip");
    app->Run(5);
    EXPECT_EQ(log, "skip 13/4 ");
    EXPECT_EQ(Buttons(), "Close");
    Click("Close");
    EXPECT_EQ(Buttons(), "");
    app->Run(1);
    EXPECT_FALSE(popup);
}

TEST_F(StoryBeatRevealPopupTest, TheFirstSwipeIsReportedAndThenThePicturesTurnAgain) {
    Show({.turnsByItself = false});
    app->Run(5);
    EXPECT_EQ(log, "");
    Click("Next");
    EXPECT_EQ(log, "scroll 11/3 ");
    app->Run(2.5f);
    EXPECT_EQ(log, "scroll 11/3 narrative 12/3 ");
    Click("Back");
    EXPECT_EQ(log, "scroll 11/3 narrative 12/3 ");
}

TEST_F(StoryBeatRevealPopupTest, AStoryThatStartsAtItsEndIsReportedAtOnce) {
    for (auto [pictures, start, expected] :
         {std::tuple(1, 0, "narrative 10/1 "), {3, 7, "narrative 12/3 "}, {0, 0, "narrative 0/0 "}}) {
        auto blocker = ui::PopupHost::Show<ui::InputBlockerPopup>();
        Show({.pictures = pictures, .closing = false, .start = start});
        EXPECT_EQ(std::exchange(log, ""), expected);
        EXPECT_EQ(Buttons(), "Close");
        EXPECT_TRUE(!blocker || blocker->IsClosed());
        popup->CloseImmediate();
    }
}

TEST_F(StoryBeatRevealPopupTest, AMaskUncoversASinglePicture) {
    Show({.pictures = 1, .mode = MaskReveal});
    EXPECT_EQ(log, "narrative 10/1 ");
    auto mask = popup->Owner()->FindDeep("View")->Find<Mask>();
    EXPECT_NEAR(mask->Local().Size().y, 0, 1);
    app->Run(1);
    EXPECT_NEAR(mask->Local().Size().y, popup->Owner()->Rect().Size().y, 1);
}

TEST_F(StoryBeatRevealPopupTest, AnUnknownModeIsLoggedAndClosesThePopup) {
    Show({.mode = static_cast<StoryBeatRevealMode>(7)});
    ExpectError("cannot be revealed");
    app->Run(1);
    EXPECT_FALSE(popup);
}

}  // namespace
}  // namespace game::events
