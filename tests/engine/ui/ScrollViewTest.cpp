#include "UiFixture.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/ScrollView.h"

namespace game {
namespace {

class ScrollViewTest : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        view = MakeView({}, {400, 500}, {400, 1500}, false);
    }

    // The content hangs from the top left corner.
    Ref<ScrollView> MakeView(Vec2 at, Vec2 size, Vec2 contentSize, bool sideways, Ref<Entity> parent = nullptr) {
        auto box = Box("View", at, size, parent);
        auto content = Box("Content", {}, contentSize, box);
        content->Rect().SetAnchors({0, 1}, {0, 1});
        content->Rect().SetPivot({0, 1});
        auto made = box->Add<ScrollView>();
        made->SetContent(content);
        made->SetDirections(sideways, !sideways);
        RunFrames(1);
        return made;
    }

    float Y() const { return view->Content()->Rect().AnchoredPosition().y; }

    Ref<ScrollView> view;
};

TEST_F(ScrollViewTest, TheContentFollowsTheFingerAndGlidesOn) {
    EXPECT_EQ(view->NormalizedPosition(), Vec2(0, 1));
    Press({0, 0});
    Move({0, 30});
    EXPECT_EQ(Y(), 0);  // The drag begins here, without a jump.
    for (float y = 60; y <= 180; y += 30) Move({50, y});
    EXPECT_NEAR(Y(), 150, 0.01);
    EXPECT_EQ(view->Content()->Rect().AnchoredPosition().x, 0);
    Release();
    float speed = view->Velocity().y;
    EXPECT_GT(speed, 300);
    RunFrames(20);
    EXPECT_GT(Y(), 200);
    EXPECT_LT(view->Velocity().y, speed);
    view->Stop();
    float y = Y();
    RunFrames(5);
    EXPECT_EQ(Y(), y);
}

TEST_F(ScrollViewTest, BeyondItsEndItResistsAndSpringsBack) {
    Press({0, 200});
    Move({0, 170});
    Move({0, -130});
    EXPECT_LT(Y(), -50);
    EXPECT_GT(Y(), -200);  // It moves less than the finger.
    Release();
    Time::SetScale(0);  // Lists move while the game is stopped.
    RunFrames(60);
    EXPECT_NEAR(Y(), 0, 0.01);
    Time::SetScale(1);
}

TEST_F(ScrollViewTest, SetsAndTellsItsPlace) {
    std::vector<float> told;
    view->OnScrolled().Add([&](Vec2 p) { told.push_back(p.y); });
    view->SetNormalizedPosition({0, 0});
    EXPECT_EQ(Y(), 1000);
    RunFrames(2);
    view->SetNormalizedPosition({0, 0.25f});
    RunFrames(1);
    EXPECT_EQ(told, (std::vector<float>{0, 0.25f}));
    auto item = Box("Item", {0, 500}, {10, 10}, view->Content());  // 250 below the top
    view->ScrollTo(item);
    EXPECT_NEAR(Y(), 0, 0.01);
    item->Rect().SetAnchoredPosition({0, 0});
    view->ScrollTo(item);
    EXPECT_NEAR(Y(), 500, 0.01);
}

TEST_F(ScrollViewTest, ADragAcrossGoesToTheViewAroundIt) {
    auto pages = MakeView({}, {400, 500}, {1200, 500}, true);
    view->Owner()->SetParent(pages->Content(), Keep::Local);
    view->Owner()->Rect().SetAnchoredPosition({-400, 0});  // This is the first of three pages.
    RunFrames(1);
    Press({0, 0});
    Move({-40, 5});
    Move({-100, 80});
    EXPECT_EQ(Y(), 0);
    EXPECT_NEAR(pages->Content()->Rect().AnchoredPosition().x, -60, 0.01);
    EXPECT_FALSE(view->IsDragged());
    Release();
    EXPECT_FALSE(pages->IsDragged());
    pages->Stop();
    Press({0, 0});
    Move({5, 40});
    Move({5, 60});
    EXPECT_NEAR(Y(), 20, 0.01);
}

TEST_F(ScrollViewTest, RowsAddedAboveDuringADragDoNotMakeItJump) {
    Press({0, 0});
    Move({0, 30});
    Move({0, 130});
    EXPECT_NEAR(Y(), 100, 0.01);
    auto& rect = view->Content()->Rect();
    rect.SetAnchoredPosition(rect.AnchoredPosition() + Vec2(0, 200));
    view->SetDragStartPosition(view->DragStartPosition() + Vec2(0, 200));
    Move({0, 140});
    EXPECT_NEAR(Y(), 310, 0.01);
    Press({100, 0}, 1);  // A second finger changes nothing.
    Move({100, -200}, 1);
    Release(1);
    Move({0, 150});
    EXPECT_NEAR(Y(), 320, 0.01);
}

}  // namespace
}  // namespace game
