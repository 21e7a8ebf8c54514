#include "events/ui/story/BookReveal.h"

#include "engine/render/Sprite.h"
#include "events/ui/story/StoryPicture.h"
#include "framework/ui/WidgetFixture.h"

namespace game::events {
namespace {

class BookRevealTest : public ui::WidgetTest {
protected:
    void SetUp() override {
        WidgetTest::SetUp();
        book = Make<BookRevealControl>(R"({"use": "ui/story/Book"})");
    }

    Ref<Sprite> PictureOn(const std::string& page) { return Part<StoryPicture>(page)->GetSprite(); }

    Ref<BookRevealControl> book;
};

TEST_F(BookRevealTest, TheBookOpensAtTheFirstPictureAndWaitsForATap) {
    auto coin = Assets::Get<Sprite>("art/icons/coin"), heart = Assets::Get<Sprite>("art/icons/heart");
    book->SetSprites({coin, heart});
    EXPECT_TRUE(PictureOn("RightPicture") == coin && !PictureOn("LeftPicture"));
    book->SetSprites({heart}, coin);
    EXPECT_TRUE(PictureOn("RightPicture") == heart && PictureOn("LeftPicture") == coin);

    auto opening = book->PlayAnimationAsync({}, /*reverse=*/false, /*waitForInput=*/true);
    EXPECT_TRUE(IsShown("Cover"));
    RunSeconds(1.3);
    EXPECT_FALSE(IsShown("Cover"));
    EXPECT_FALSE(opening.IsDone());
    Press({});
    EXPECT_TRUE(opening.IsDone());
    Release();

    auto again = book->PlayAnimationAsync({}, /*reverse=*/false, /*waitForInput=*/true);
    RunSeconds(2.4);
    EXPECT_FALSE(again.IsDone());
    RunSeconds(0.4);
    EXPECT_TRUE(again.IsDone());

    auto closing = book->PlayAnimationAsync({}, /*reverse=*/true, /*waitForInput=*/false);
    RunSeconds(1.2);
    EXPECT_TRUE(closing.IsDone() && IsShown("Cover"));
}

TEST_F(BookRevealTest, AHiddenBookIsNotWaitedFor) {
    auto opening = book->PlayAnimationAsync({}, /*reverse=*/false, /*waitForInput=*/false);
    root->SetActive(false);
    RunFrames(3);
    EXPECT_TRUE(opening.IsDone());
    book->SetSprites({});
    ExpectError("no picture to show");
}

}  // namespace
}  // namespace game::events
