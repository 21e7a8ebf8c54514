#include "UiFixture.h"
#include "engine/physics/Collider.h"
#include "engine/render/Drawing.h"
#include "engine/render/Mask.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Pointer.h"

namespace game {
namespace {

std::string s_log;

std::string Log() { return std::exchange(s_log, {}); }

struct Teller : Component {
    void Say(const char* what) { s_log += Owner()->Name() + "." + what + " "; }
};

struct PressListener : Teller, IPointerDown, IPointerUp, IPointerExit {
    void OnPointerDown(Pointer&) override { Say("down"); }

    void OnPointerUp(Pointer&) override { Say("up"); }

    void OnPointerExit(Pointer&) override { Say("exit"); }
};

struct ClickListener : Teller, IPointerClick {
    void OnPointerClick(Pointer&) override { Say("click"); }
};

struct DragListener : Teller, IDragBegin, IDrag, IDragEnd {
    void OnDragBegin(Pointer&) override { Say("begin"); }

    void OnDrag(Pointer& p) override {
        Say("drag");
        moved += p.delta;
    }

    void OnDragEnd(Pointer&) override { Say("end"); }

    Vec2 moved;
};

class PointerTest : public UiTest {
protected:
    void SetUp() override {
        UiTest::SetUp();
        s_log.clear();
        button = Box("Button", {}, {200, 100});
        button->Add<PressListener>();
        button->Add<ClickListener>();
        icon = Box("Icon", {}, {50, 50}, button);
        RunFrames(1);
    }

    Ref<Entity> button, icon;
};

TEST_F(PointerTest, TheNearestListenerAboveTheHitGetsPressAndClick) {
    Tap({10, 10});
    EXPECT_EQ(Log(), "Button.down Button.up Button.click Button.exit ");
    icon->Add<ClickListener>();
    Tap({10, 10});
    EXPECT_EQ(Log(), "Button.down Button.up Icon.click Button.exit ");
    icon->Find<ClickListener>()->SetEnabled(false);
    Tap({10, 10});
    EXPECT_EQ(Log(), "Button.down Button.up Button.click Button.exit ");
    Tap({0, 300});
    EXPECT_EQ(Log(), "");
}

TEST_F(PointerTest, SlidingOffEndsTheClickAndTheUpStaysWithTheOneThatGotTheDown) {
    auto other = Box("Other", {0, 200}, {200, 100});
    other->Add<PressListener>();
    Press({0, 0});
    Move({0, 40});  // It is still on the button, but off its icon.
    EXPECT_EQ(Log(), "Button.down ");
    Move({0, 200});
    EXPECT_EQ(Log(), "Button.exit ");
    Release();
    EXPECT_EQ(Log(), "Button.up Other.exit ");
}

TEST_F(PointerTest, ADragOfSomethingAroundItTakesTheClickAway) {
    auto list = Box("List", {}, {600, 600});
    button->SetParent(list);
    auto drag = list->Add<DragListener>();
    Press({0, 0});
    Move({0, 10});  // A trembling finger still taps.
    Move({0, 30});
    EXPECT_EQ(Log(), "Button.down Button.exit List.begin List.drag ");
    Move({0, 40});
    Release();
    EXPECT_EQ(Log(), "List.drag Button.up List.end ");
    EXPECT_EQ(drag->moved, Vec2(0, 30));
}

TEST_F(PointerTest, WhatLiesAboveBlocksUnlessItLetsTouchesThrough) {
    auto cover = Box("Cover", {}, {1080, 1920});
    Tap({});
    EXPECT_EQ(Log(), "");
    auto group = cover->Add<CanvasGroup>();
    group->SetBlocksTouches(false);
    Tap({});
    EXPECT_EQ(Log(), "Button.down Button.up Button.click Button.exit ");
    group->SetBlocksTouches(true);
    cover->SetFirstSibling();
    auto hits = Pointers::HitsAt(MIDDLE);
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_EQ(hits[0].object, icon);
    EXPECT_EQ(hits[2].object, cover);
    cover->Add<Mask>();
    button->SetParent(cover);
    EXPECT_EQ(Pointers::HitsAt(MIDDLE + Vec2(90, 0)).front().object, button);
    cover->Find<Mask>()->SetPadding({{0, 0}, {500, 0}});  // A part of the button is cut off.
    EXPECT_EQ(Pointers::HitsAt(MIDDLE + Vec2(90, 0)).front().object, cover);
    EXPECT_EQ(Pointers::HitsAt(MIDDLE).front().object, icon);
    button->SetParent(canvas->Owner());
    cover->SetActive(false);
    EXPECT_EQ(Pointers::HitsAt(MIDDLE).size(), 2u);
}

TEST_F(PointerTest, ANestedCanvasNeedsItsOwnRaycasterAndMayRiseAboveAll) {
    auto cover = Box("Cover", {}, {1080, 1920});
    auto lifted = button->Add<Canvas>();
    lifted->SetOverrideSorting(true);
    lifted->SetOrder(10);
    EXPECT_EQ(Pointers::HitsAt(MIDDLE).front().object, cover);
    auto raycaster = button->Add<Raycaster>();
    EXPECT_EQ(Pointers::HitsAt(MIDDLE).front().object, icon);
    EXPECT_EQ(Pointers::HitsOn(*lifted, MIDDLE).size(), 2u);
    lifted->SetOverrideSorting(false);
    EXPECT_EQ(Pointers::HitsAt(MIDDLE).front().object, cover);
    raycaster->SetEnabled(false);
    canvas->Owner()->Find<Raycaster>()->SetEnabled(false);
    EXPECT_TRUE(Pointers::HitsAt(MIDDLE).empty());
}

TEST_F(PointerTest, PiecesOfTheWorldComeAfterTheUi) {
    auto piece = Entity::Make("Piece");
    piece->Add<ClickListener>();
    auto rim = Entity::Make("Rim", piece);
    rim->Add<CircleCollider>()->SetRadius(1);
    Tap({0, 100});
    EXPECT_EQ(Log(), "Piece.click ");
    Tap({});
    EXPECT_EQ(Log(), "Button.down Button.up Button.click Button.exit ");
    Tap({0, 400});
    camera->SetMask({0});
    Tap({0, 100});
    EXPECT_EQ(Log(), "");
}

TEST_F(PointerTest, ATouchThatEndsDuringAPauseIsNoClick) {
    Press({});
    Frame::SetPaused(true);
    Release();
    RunFrames(1);
    Frame::SetPaused(false);
    RunFrames(1);
    EXPECT_EQ(Log(), "Button.down Button.up Button.exit ");
    EXPECT_EQ(Pointers::Find(0), nullptr);
}

TEST_F(PointerTest, AListenerThatFailsOrVanishesHarmsNobodyElse) {
    struct Broken : Component, IPointerDown {
        void OnPointerDown(Pointer&) override {
            DestroyNow(Owner());
            throw Error("oops");
        }
    };

    icon->Add<Broken>();
    Press({});
    ExpectError("oops");
    Release();
    EXPECT_EQ(Log(), "Button.click Button.exit ");
}

TEST_F(PointerTest, ACanvasTakesAllThatItHoldsToItsLayer) {
    canvas->Owner()->SetLayer(Layers::Find("UI"));
    camera->SetMask({Layers::Mask({"UI"})});
    auto level = Entity::Make("LevelCamera")->Add<Camera>();
    level->SetMask({Layers::Mask({"Default"})});
    EXPECT_EQ(Drawing::SeenBy(*level).size(), 0u);
    EXPECT_EQ(Drawing::SeenBy(*camera).size(), 2u);
    Tap({10, 10});
    EXPECT_EQ(Log(), "Button.down Button.up Button.click Button.exit ");
}

}  // namespace
}  // namespace game
