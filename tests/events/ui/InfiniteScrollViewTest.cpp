#include "events/ui/InfiniteScrollView.h"

#include "framework/ui/WidgetFixture.h"

namespace game::events {
namespace {

class Card : public Component {
public:
    int item = 0;
    bool isActive = false;
};

struct Cards {
    int count = 0, centre = 0;
};

class CardView : public InfiniteScrollViewBase<Cards, int, Card> {
public:
    // The items from the left to the right, with the places at which their cards stand.
    std::string Shown() {
        std::string all;
        for (auto& card : m_controlsBuffer.ToArray())
            all += std::to_string(card->item) + (card->isActive ? "*@" : "@") +
                   std::to_string(static_cast<int>(std::lround(card->Owner()->LocalPosition().x / 100))) + " ";
        return all;
    }

    void Swipe(HorizontalScrollDirection direction) { AnimateScroll(direction); }

    int made = 0, rebound = 0;

protected:
    void OnModelUpdate(const Ref<Cards>& model) override {
        for (int i = 0; i < model->count; ++i) m_allItems.push_back(i);
        m_currentGlobalIndex = model->centre;
        UpdateSlidingWindow();
        SetupBuffer();
    }

    void ReleaseControl(const Ref<Card>& card) override { Destroy(card->Owner()); }

    Ref<Card> CreateAndBindControl(const int& item, int index, bool& isActive) override {
        ++made;
        auto card = Entity::Make("Card")->Add<Card>();
        card->item = item;
        card->isActive = isActive = index == CentreInBuffer();
        return card;
    }

    void SetControlActiveState(const Ref<Card>& card, bool isActive) override { card->isActive = isActive; }

    void UpdateControlData(const Ref<Card>& card, const int& item) override {
        ++rebound;
        card->item = item;
    }
};

COMPONENT(Card);
COMPONENT(CardView);

class InfiniteScrollViewTest : public ui::WidgetTest {
protected:
    void Show(int count, int centre) {
        view = Make<CardView>(
            R"({"CardView": {"m_controlPositions": ["#A", "#B", "#C", "#D", "#E"], "m_controlContainer": "#Cards",
            "m_scrollViewAnimator": "#"}, "ScrollViewAnimator": {}, "children": [{"name": "Cards", "rect": {}},
            {"name": "A", "rect": {"at": [-200, 0]}}, {"name": "B", "rect": {"at": [-100, 0]}}, {"name": "C", "rect": {}},
            {"name": "D", "rect": {"at": [100, 0]}}, {"name": "E", "rect": {"at": [200, 0]}}]})");
        view->SetModel(New<Cards>(Cards{count, centre}));
    }

    Ref<CardView> view;
};

TEST_F(InfiniteScrollViewTest, TenItemsGoRoundWithFiveControls) {
    Show(10, 0);
    EXPECT_EQ(view->Shown(), "8@-2 9@-1 0*@0 1@1 2@2 ");
    view->Swipe(HorizontalScrollDirection::Left);
    RunSeconds(0.6);
    EXPECT_EQ(view->Shown(), "9@-2 0@-1 1*@0 2@1 3@2 ");
    // The second swipe begins while the first still moves.
    view->Swipe(HorizontalScrollDirection::Right);
    RunSeconds(0.1);
    view->Swipe(HorizontalScrollDirection::Right);
    RunSeconds(0.6);
    EXPECT_EQ(view->Shown(), "7@-2 8@-1 9*@0 0@1 1@2 ");
    EXPECT_EQ(view->made, 5);
    EXPECT_EQ(view->rebound, 3);
}

TEST_F(InfiniteScrollViewTest, TwoItemsStopAtTheirEnds) {
    Show(2, 1);
    EXPECT_EQ(view->Shown(), "0@-1 1*@0 ");
    view->Swipe(HorizontalScrollDirection::Left);
    RunSeconds(0.6);
    EXPECT_EQ(view->Shown(), "0@-1 1*@0 ");
    view->Swipe(HorizontalScrollDirection::Right);
    RunSeconds(0.6);
    EXPECT_EQ(view->Shown(), "0*@0 1@1 ");
    Show(0, -1);
    view->Swipe(HorizontalScrollDirection::Left);
    EXPECT_EQ(view->Shown(), "");
}

}  // namespace
}  // namespace game::events
