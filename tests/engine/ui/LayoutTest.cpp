/*
 * Builds layout groups from JSON settings, fills them with boxes and compares where the children
 * end up after a frame. Place and Places write positions as text measured from the parent's upper
 * left corner, so a whole arrangement is one string and a failure shows all of it. The later tests
 * change sizes, texts or activity and expect every dependent size to settle within the same frame,
 * and nothing to be arranged again when no size has changed.
 */
#include <fmt/format.h>

#include "UiFixture.h"
#include "engine/text/RichText.h"
#include "engine/ui/LayoutGroup.h"

namespace game {
namespace {

class LayoutTest : public UiTest {
protected:
    template <class G> Ref<G> Group(const char* settings, Vec2 size) {
        auto group = Box("Group", {}, size)->Add<G>();
        Read(*group, settings);
        return group;
    }

    template <class C> static void Read(C& component, const char* json) {
        const Json parsed = Json::Parse(json);
        Fields f(parsed);
        f.Strict();
        component.Describe(f);
        f.End();
    }

    // Left, top, right and bottom of a child, from the upper left corner of its parent.
    static std::string Place(const Ref<Entity>& child) {
        // Both rectangles are relative to their own pivots, and y grows upwards, so heights are
        // subtracted from the parent's top. In a parent of 300 by 300 with its pivot in the
        // middle, a centred child of 100 by 20 at (-100, 140) has its top at 150 - 140 - 10 = 0.
        Area at = child->Rect().Local(), parent = child->Parent()->Rect().Local();
        Vec2 p = child->LocalPosition();
        return fmt::format("{:.0f} {:.0f} {:.0f} {:.0f}", p.x + at.min.x - parent.min.x, parent.max.y - p.y - at.max.y,
                           p.x + at.max.x - parent.min.x, parent.max.y - p.y - at.min.y);
    }

    static std::string Places(const Ref<Entity>& parent) {
        std::string all;
        for (auto& child : parent->Children()) all += (all.empty() ? "" : ", ") + Place(child);
        return all;
    }
};

TEST_F(LayoutTest, AColumnSharesItsRoom) {
    struct Case {
        const char *settings, *places;
    };

    // In the second case the right edge is 300 - 7 and the bottom 300 - 6, so the second padding
    // number is the bottom and the third the right. In the third, 240 are left over and each
    // child's share grows by 120. A is centred in 0 to 140, B in 140 to 300.
    for (auto& c : {
             Case{R"({"spacing": 10})", "0 0 100 20, 0 30 60 70"},
             {R"({"spacing": 10, "padding": [5, 6, 7, 8], "align": "BottomRight"})",
              "193 224 293 244, 233 254 293 294"},
             {R"({"align": "Center", "expandHeight": true})", "100 60 200 80, 120 200 180 240"},
             {R"({"controlWidth": true, "expandWidth": true})", "0 0 300 20, 0 20 300 60"},
             {R"({"controlHeight": true, "expandHeight": true, "spacing": 20})", "0 0 100 110, 0 130 60 300"},
         }) {
        auto column = Group<VerticalLayout>(c.settings, {300, 300});
        auto a = Box("A", {}, {100, 20}, column->Owner()), b = Box("B", {}, {60, 40}, column->Owner());
        // The preferred height counts only where the group controls heights, as in the last case.
        // After spacing and these 60, 220 are left, 110 for each child: A gets 110 and B 170.
        // Elsewhere B keeps its own 40.
        b->Add<LayoutElement>()->SetPreferred({0, 60});
        RunFrames(1);
        EXPECT_EQ(Places(column->Owner()), c.places) << c.settings;
    }
}

TEST_F(LayoutTest, WhereRoomIsShortAllShrinkTowardsTheirLeast) {
    auto row = Group<HorizontalLayout>(R"({"controlWidth": true})", {150, 50});
    for (float least : {50.0f, 0.0f}) {
        auto e = Box("Item", {}, {10, 50}, row->Owner())->Add<LayoutElement>();
        e->SetLeast({least, 0});
        e->SetPreferred({100, 0});
    }
    RunFrames(1);
    // The children prefer 200 together and need at least 50. With 150 there, each gets two thirds
    // of the way from least to preferred: 50 + 33 and 0 + 67.
    EXPECT_EQ(Places(row->Owner()), "0 0 83 50, 83 0 150 50");
}

TEST_F(LayoutTest, AGridFillsByCornerAndAxis) {
    struct Case {
        const char *settings, *places;
    };

    // "start" picks the corner of the block where the first cell goes, and "align" places the
    // whole block. In the last case the block of 60 by 40 lies at the lower right, but is filled
    // from its own lower left.
    for (auto& c : {
             Case{R"({"cell": [40, 20], "spacing": [10, 5]})", "0 0 40 20, 50 0 90 20, 0 25 40 45"},
             {R"({"cell": [40, 20], "limit": "Rows", "count": 2, "columnsFirst": true, "start": "TopRight"})",
              "40 0 80 20, 40 20 80 40, 0 0 40 20"},
             {R"({"cell": [30, 20], "limit": "Columns", "count": 2, "start": "BottomLeft", "align": "BottomRight"})",
              "40 80 70 100, 70 80 100 100, 40 60 70 80"},
         }) {
        auto grid = Group<GridLayout>(c.settings, {100, 100});
        for (int i = 0; i < 3; ++i) Box("Cell", {}, {1, 1}, grid->Owner());
        RunFrames(1);
        EXPECT_EQ(Places(grid->Owner()), c.places) << c.settings;
    }
}

TEST_F(LayoutTest, AListGrowsWithItsRowsAndLeavesOutTheHidden) {
    auto list = Group<VerticalLayout>(R"({"spacing": 10, "padding": [0, 5, 0, 5]})", {100, 0});
    Read(*list->Owner()->Add<FitToContent>(), R"({"vertical": "Preferred"})");
    std::vector<Ref<Entity>> rows;
    for (int i = 0; i < 4; ++i) rows.push_back(Box("Row", {}, {100, 50}, list->Owner()));
    RunFrames(1);
    float y = list->Owner()->Rect().Size().y;
    // Four rows of 50, three gaps of 10 and padding of 5 at both ends.
    EXPECT_EQ(y, 240);
    rows[1]->SetActive(false);
    rows[2]->Add<LayoutElement>()->SetIgnored(true);
    Layout::Update();  // Code that needs the new places calls it within the frame.
    // The hidden and the ignored row lose their gaps too: 2 * 50 + 10 + 10. The last row moves up
    // to 5 + 50 + 10 = 65.
    EXPECT_EQ(list->Owner()->Rect().Size().y, 120);
    EXPECT_EQ(Place(rows[3]), "0 65 100 115");
    Destroy(rows[0]);
    rows[3]->Rect().SetSize({100, 70});
    RunFrames(1);
    // Only the last row is left, 70 high plus the padding.
    EXPECT_EQ(list->Owner()->Rect().Size().y, 80);
}

TEST_F(LayoutTest, GroupsWithinGroupsSettleInOneFrame) {
    auto outer =
        Group<VerticalLayout>(R"({"controlWidth": true, "controlHeight": true, "expandWidth": true})", {400, 400});
    auto row = Box("Row", {}, {}, outer->Owner());
    Read(*row->Add<HorizontalLayout>(), R"({"spacing": 10})");
    Box("A", {}, {30, 80}, row);
    auto frame = Box("Frame", {}, {100, 100}, row);  // It is no group itself, but a group that stretches is below it.
    auto inner = Box("Inner", {}, {}, frame);
    inner->Rect().Stretch();
    Read(*inner->Add<VerticalLayout>(), R"({"align": "BottomRight"})");
    auto leaf = Box("Leaf", {}, {10, 10}, inner);
    RunFrames(1);
    // The row takes its height from its tallest child, the frame with 100, and its width from the
    // outer group.
    EXPECT_EQ(Place(row), "0 0 400 100");
    EXPECT_EQ(Place(leaf), "90 90 100 100");
    frame->Rect().SetSize({200, 300});
    RunFrames(1);
    EXPECT_EQ(Place(row), "0 0 400 300");
    // The leaf is aligned to the lower right of a group that only stretches with the frame, so
    // that group must be arranged again after the frame has its new size.
    EXPECT_EQ(Place(leaf), "190 290 200 300");
}

TEST_F(LayoutTest, ALongerTextMakesRoomInTheSameFrame) {
    auto list =
        Group<VerticalLayout>(R"({"controlWidth": true, "controlHeight": true, "expandWidth": true})", {300, 0});
    Read(*list->Owner()->Add<FitToContent>(), R"({"vertical": "Preferred"})");
    auto label = Entity::Make("Label", list->Owner())->Add<RichText>();
    label->SetText("Hello");
    RunFrames(1);
    float line = label->OwnerPtr()->Rect().Size().y;
    EXPECT_GT(line, 0);
    // This text needs at least two lines at a width of 300. Its height depends on its width, so
    // widths have to be settled before heights.
    label->SetText("Hello to all of you who came from so far away");
    RunFrames(1);
    EXPECT_GT(label->OwnerPtr()->Rect().Size().y, 1.9f * line);
    EXPECT_EQ(list->OwnerPtr()->Rect().Size().y, label->OwnerPtr()->Rect().Size().y);
}

TEST_F(LayoutTest, TellsWhoWasResizedAndRestsWhenNothingChanges) {
    struct Counter : Component, IResized {
        void OnResized() override {
            ++times;
            // The size stays the same, so no listener is called.
            OwnerPtr()->Rect().SetPivot({0.5f, times % 2 ? 0.4f : 0.6f});
        }

        int times = 0;
    };

    struct Counting : VerticalLayout {
        void Arrange(Axis axis) override {
            VerticalLayout::Arrange(axis);
            ++times;
        }

        int times = 0;
    };

    auto box = Box("Box", {}, {100, 100});
    auto layout = box->Add<Counting>();
    auto child = Box("Child", {}, {10, 10}, box);
    child->Rect().SetAnchors({0, 0}, {1, 0});
    auto counter = child->Add<Counter>();
    RunFrames(2);
    // The counts are taken once the layout has settled. How many calls that took does not matter,
    // only that later frames add none.
    int told = counter->times, arranged = layout->times;
    EXPECT_GT(told, 0);
    // Moving the box changes no size, so neither the child's listener nor the arrangement may run.
    box->Rect().SetAnchoredPosition({5, 5});
    RunFrames(3);
    EXPECT_EQ(counter->times, told);
    EXPECT_EQ(layout->times, arranged);
    child->Rect().SetSize({20, 20});
    RunFrames(1);
    // One change of size is told exactly once, although the listener itself changes the rectangle.
    EXPECT_EQ(counter->times, told + 1);
}

}  // namespace
}  // namespace game
