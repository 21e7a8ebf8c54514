#include "framework/ui/WidgetFixture.h"
#include "framework/ui/scrolling/BaseScroller.h"
#include "framework/ui/scrolling/DynamicScrollRect.h"
#include "framework/ui/scrolling/ScrollViews.h"

namespace game::ui {

namespace {

class CarouselTest : public WidgetTest {
protected:
    void MakeCarousel(int screens, const std::string& settings = "{}") {
        if (root) DestroyNow(root);
        carousel = Make<BaseScroller>(R"({"use": "ui/kit/Carousel", "BaseScroller": )" + settings + "}");
        for (int i = 0; i < screens; ++i) carousel->AddScreen(Entity::Make("Screen"));
        carousel->ScrollImmediateTo(0);
    }

    float X() { return root->FindDeep("Screens")->Rect().AnchoredPosition().x; }

    std::string ActiveScreens() {
        std::string active;
        for (auto& screen : root->FindDeep("Screens")->Children()) active += screen->IsActive() ? '1' : '0';
        return active;
    }

    Ref<BaseScroller> carousel;
};

TEST_F(CarouselTest, ASwipeTurnsOnePageAndWrapsOnlyForwards) {
    struct Case {
        bool wraps;
        int from;
        float swipe;
        int to;
    };

    for (auto c : {Case{false, 1, -300, 2}, Case{false, 1, 300, 0}, Case{false, 1, -90, 1}, Case{false, 3, -300, 3},
                   Case{true, 3, -300, 0}, Case{true, 0, 300, 0}}) {
        MakeCarousel(4);
        carousel->EnableScrollLooping(c.wraps);
        carousel->ScrollImmediateTo(c.from);
        Drag({}, {c.swipe, 0});
        RunSeconds(0.5);
        EXPECT_EQ(carousel->CurrentScreenIndex(), c.to);
        EXPECT_EQ(X(), -880 * c.to);
        EXPECT_EQ(IsShown("Left"), c.to > 0);
        EXPECT_EQ(IsShown("Right"), c.to < 3);
    }
}

TEST_F(CarouselTest, OnlyTheScreensAlongTheWayAreActive) {
    MakeCarousel(7);
    RunFrames(1);
    Tap({430, 0});
    RunSeconds(0.5);
    EXPECT_EQ(ActiveScreens(), "1110000");
    carousel->Scroll(4);
    EXPECT_EQ(ActiveScreens(), "1111110");
    RunSeconds(0.5);
    EXPECT_EQ(ActiveScreens(), "0001110");
    carousel->RemoveChild(1);
    RunFrames(1);
    EXPECT_EQ(carousel->GetChild(1)->LocalPosition().x, 880);
}

TEST_F(CarouselTest, NoScreensAndNoDurationStillGiveAFinalState) {
    MakeCarousel(0);
    Drag({}, {-300, 0});
    EXPECT_EQ(X(), 0);
    MakeCarousel(3, R"({"m_transitionTime": 0})");
    carousel->ScrollToNext();
    EXPECT_EQ(X(), -880);
}

using Position = DynamicScrollRect::Position;

class MessageListTest : public WidgetTest {
protected:
    // The list starts with one message at its bottom, and fetches the others by itself.
    void MakeList(int count, int first) {
        for (int i = 0; i < count; ++i) messages.push_back(New<Object>());
        list = FromKit<DynamicScrollRect>("MessageList");
        RunFrames(1);
        list->RequestMessageCallback = [this](const Ref<Object>& neighbour, Position side) {
            auto index = std::ranges::find(messages, neighbour) - messages.begin() + (side == Position::Top ? -1 : 1);
            if (index < 0 || index >= std::ssize(messages)) return false;
            Add(static_cast<int>(index), side);
            return true;
        };
        Add(first, Position::Bottom);
    }

    void Add(int index, Position side) {
        list->AddMessage(Box("Row", {}, {700, index % 2 ? 40.0f : 60.0f}), Message(index), side);
    }

    Ref<Object> Message(int index) { return messages[static_cast<std::size_t>(index)]; }

    float ScreenY(int index) { return canvas->Owner()->ToLocal(list->GetVisibleMessage(Message(index))->Position()).y; }

    std::size_t RowCount() { return root->FindDeep("Rows")->ChildCount(); }

    std::vector<Ref<Object>> messages;
    Ref<DynamicScrollRect> list;
};

TEST_F(MessageListTest, OneRowIsEnoughToFillTheView) {
    MakeList(100, 99);
    EXPECT_TRUE(list->ViewIsFull());
    EXPECT_NEAR(ScreenY(99), -460, 0.1);
    EXPECT_TRUE(list->IsMessageVisible(Message(82)));
    EXPECT_FALSE(list->IsMessageVisible(Message(70)));
}

TEST_F(MessageListTest, RowsFollowTheFingerWhileTheContentGrowsAndStayFew) {
    MakeList(1000, 999);
    float height = root->FindDeep("Rows")->Rect().Size().y;
    Press({0, 400});
    Move({0, 375});
    float start = ScreenY(982);
    for (int step = 1; step <= 60; ++step) Move({0, 375 - 10.0f * static_cast<float>(step)});
    EXPECT_GT(root->FindDeep("Rows")->Rect().Size().y, height + 500);
    EXPECT_NEAR(ScreenY(982), start - 600, 6);  // The elastic edge holds the content back by a few units.
    EXPECT_NEAR(list->ScrollRect()->Velocity().y, -500, 50);
    Release();
    RunSeconds(2);
    EXPECT_TRUE(list->ViewIsFull());
    EXPECT_LE(RowCount(), 23u);
}

TEST_F(MessageListTest, TheButtonReturnsToTheNewestRowFromFarAway) {
    MakeList(400, 399);
    RunFrames(1);
    EXPECT_FALSE(IsShown("ToBottom"));
    for (int i = 0; i < 200; ++i) {
        list->MoveUp(60);
        RunFrames(1);
    }
    EXPECT_FALSE(list->GetVisibleMessage(Message(399)));
    EXPECT_LE(RowCount(), 23u);
    ASSERT_TRUE(IsShown("ToBottom"));
    Tap({310, -416});
    RunFrames(2);
    EXPECT_TRUE(list->IsMessageVisible(Message(399)));
    EXPECT_TRUE(list->ViewIsFull());
    EXPECT_FALSE(IsShown("ToBottom"));
}

TEST_F(MessageListTest, ACallbackThatAddsNothingCannotHangTheList) {
    list = FromKit<DynamicScrollRect>("MessageList");
    int calls = 0;
    list->RequestMessageCallback = [&](const Ref<Object>&, Position) { return ++calls > 0; };
    list->OnScroll();
    EXPECT_EQ(calls, 11);
}

using ScrollViewsTest = WidgetTest;

TEST_F(ScrollViewsTest, ADragAcrossAnInnerListMovesThePageUntilItEnds) {
    Make<ScrollView>(
        R"({"rect": {"size": [800, 800]}, "ScrollView": {"content": "#Page", "horizontal": false}, "children": [
        {"name": "Page", "rect": {"size": [800, 3000]}, "children": [
            {"name": "List", "rect": {"size": [800, 400]}, "Graphic": {}, "ScrollRectExtension": {"content": "#Items", "vertical": false},
             "children": [{"name": "Items", "rect": {"size": [3000, 400]}}]}]}]})");
    Press({});
    for (Vec2 at : {Vec2(0, 30), Vec2(0, 100), Vec2(300, 100)}) Move(at);
    EXPECT_NEAR(root->FindDeep("Page")->Rect().AnchoredPosition().y, 70, 0.1);
    EXPECT_EQ(root->FindDeep("Items")->Rect().AnchoredPosition().x, 0);
    Release();
    Drag({0, 70}, {300, 70});
    EXPECT_GT(root->FindDeep("Items")->Rect().AnchoredPosition().x, 200);
}

TEST_F(ScrollViewsTest, ItemsAreSwitchedOffOutsideTheViewport) {
    auto view = Make<ScrollView>(
        R"({"rect": {"size": [400, 400]}, "ScrollView": {"content": "#Items"}, "ScrollViewCulling": {}, "children": [
        {"name": "Items", "rect": {"size": [400, 2000]}, "children": [
            {"name": "Near", "rect": {"at": [0, -240]}, "Image": {}, "CullTarget": {}},
            {"name": "Far", "rect": {"at": [0, 900]}, "CullTarget": {"m_mode": "DisableObject"}}]}]})");
    RunFrames(2);
    EXPECT_TRUE(Part<Image>("Near")->IsEnabled());
    EXPECT_FALSE(IsShown("Far"));
    view->SetNormalizedPosition({0, 1});
    RunFrames(2);
    EXPECT_FALSE(Part<Image>("Near")->IsEnabled());
    EXPECT_TRUE(IsShown("Far"));
}

TEST_F(ScrollViewsTest, AVerticalListStacksItsElementsAndShowsTheLast) {
    auto list = Make<VerticalScrollList>(R"({"rect": {"size": [400, 400]}, "VerticalScrollList": {"content": "#Items"},
        "children": [{"name": "Items", "rect": {"to": "fillTop"}}]})");
    auto first = Box("First", {}, {400, 300}), second = Box("Second", {}, {400, 200});
    list->Add(first);
    list->Add(second);
    EXPECT_NEAR(root->ToLocal(first->Position()).y, 150, 0.1);
    EXPECT_NEAR(root->ToLocal(second->Position()).y, -100, 0.1);
}

}  // namespace
}  // namespace game::ui
