#include "shared/ui/popups/CloudTransitionPopup.h"

#include "engine/ui/Image.h"
#include "shared/contracts/IInventory.h"
#include "shared/ui/popups/PopupFixture.h"

namespace game::ui {
namespace {

using records::LevelTransitionStyle;
using records::TransitionSource;

class CloudTransitionPopupTest : public PopupFixture {
protected:
    static Ref<CloudTransitionPopup> Show() {
        return CloudTransitionPopup::GetOpened(LevelTransitionStyle::Matchables);
    }
};

TEST_F(CloudTransitionPopupTest, BothStylesHideEveryPixelOfEveryScreenShape) {
    auto camera = Scenes::Find<Camera>();
    auto pictureOn = [&](Color background) {
        camera->SetBackground(background);
        return app->Picture()->Pixels();
    };
    for (auto style : {LevelTransitionStyle::Matchables, LevelTransitionStyle::Clouds}) {
        for (Vec2 size : {Vec2{90, 160}, {90, 210}, {120, 160}}) {
            Screen::SetSize(size);
            app->Run(0.1f);
            auto transition = CloudTransitionPopup::GetOpened(style);
            transition->Open({});
            app->Run(1);
            EXPECT_TRUE(pictureOn({0, 0, 0, 1}) == pictureOn({1, 1, 1, 1}))
                << ToString(style) << " " << size.x << "x" << size.y;
            transition->Close();
            app->Run(1);
            EXPECT_FALSE(PopupHost::AnyPopupVisible());
        }
    }
}

TEST_F(CloudTransitionPopupTest, EveryCallerHearsOnceThatTheScreenIsCoveredAndTheBackKeyDoesNothing) {
    auto transition = Show();
    transition->Open(Note("first"));
    app->Run(0.2f);
    transition->Open(Note("moving"));
    EXPECT_EQ(log, "");
    PressBack();
    transition->Open(Note("covered"));
    EXPECT_EQ(log, "first moving covered ");

    transition->Close(Note("closed"));
    EXPECT_TRUE(transition->AreCloudsMoving());
    EXPECT_NEAR(transition->LastCloudClosedTime(), 1.25f, 0.1f);
    app->Run(1);
    EXPECT_EQ(log, "first moving covered closed ");
    EXPECT_FALSE(transition);
}

TEST_F(CloudTransitionPopupTest, ClosingEarlyDoesNotLoseTheOpenCallback) {
    for (float seconds : {0.0f, 0.2f}) {
        log.clear();
        auto transition = Show();
        transition->Open(Note("open"));
        app->Run(seconds);
        transition->Close();
        app->Run(1.5f);
        EXPECT_EQ(log, "open ") << seconds;
        EXPECT_FALSE(PopupHost::AnyPopupVisible());
    }
}

TEST_F(CloudTransitionPopupTest, InBatchModeOpenCallsBackAtOnce) {
    CloudTransitionPopup::SetBatchMode(true);
    Show()->Open(Note("open"));
    EXPECT_EQ(log, "open ");
}

TEST_F(CloudTransitionPopupTest, ARewardLevelHasCoinsAndOnlyOneBird) {
    auto transition = Show();
    transition->SetupRewardLevel();
    transition->Open({});
    app->Run(1);
    int coins = 0, enlarged = 0;
    for (auto& image : transition->Owner()->FindChild("Bubbles")->FindAllInChildren<Image>()) {
        coins += image->GetSprite()->name == "art/icons/coin";
        enlarged += image->Owner()->Rect().Size().x > 250;
    }
    EXPECT_GT(coins, 60);
    EXPECT_EQ(enlarged, 1);
}

TEST_F(CloudTransitionPopupTest, TheTipDependsOnTheLevelAndOnTheWayIntoTheTransition) {
    ChangeParameters()->LoadingTutorials = {
        {.LevelNumber = 4, .CompleteLevel = "Gusk"},
        {.LevelNumber = 5, .EnterFromMeta = "Rusk", .QuitLevel = "Dodo", .RetryLevel = "2"}};
    Service<contracts::ICoreProgress>()->SetCurrentLevelNumber(5);
    const std::pair<TransitionSource, std::string> CASES[] = {{TransitionSource::Meta, "Rusk"},
                                                              {TransitionSource::Retry, "Quillo"},
                                                              {TransitionSource::LevelComplete, "Gusk"},
                                                              {TransitionSource::Quit, ""},
                                                              {TransitionSource::Unknown, ""}};
    for (auto& [source, expected] : CASES) {
        auto transition = Show();
        transition->SetSource(source);
        app->Run(0.1f);
        std::string shown;
        for (auto* bird : {"Rusk", "Quillo", "Gusk", "BigRusk"})
            if (transition->Owner()->FindDeep(bird)->IsActive()) shown += bird;
        EXPECT_EQ(shown, expected) << ToString(source);
        transition->CloseImmediate();
    }
    ExpectError("Failed to parse tutorial state: Dodo, setting it as None");
}

}  // namespace
}  // namespace game::ui
