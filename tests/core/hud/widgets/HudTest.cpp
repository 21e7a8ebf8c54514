// The screen of a level: moves, goals, and the banner that takes their place.
#include "Support.h"
#include "core/hud/widgets/HUDHandler.h"
#include "core/hud/widgets/LevelGoalInfo.h"
#include "core/hud/widgets/LevelGoalItem.h"
#include "core/hud/widgets/MovesInfo.h"
#include "core/level/format/LevelGoalsDataRuntime.h"
#include "engine/render/Camera.h"
#include "engine/scene/Assets.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "shared/contracts/signals/LevelSignals.h"
#include "shared/contracts/signals/TutorialSignals.h"

namespace game::hud {
namespace {

using contracts::MoveCountEvent, contracts::TutorialActivatedEvent;
using records::GoalType, records::LevelGoalsData;

class HudTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        for (auto* tag : {"MainCamera", "UICamera"}) {
            auto camera = Entity::Make(tag);
            camera->SetTag(tag);
            camera->Add<Camera>();
        }
        hud = Instantiate(Assets::Get<Entity>("core/hud/Hud"));
        moves = hud->FindInChildren<MovesInfo>();
        RunFrames(1);
    }

    static void RunSeconds(double seconds) { RunFrames(static_cast<int>(seconds * 50 + 0.5)); }

    Ref<Entity> hud;
    Ref<MovesInfo> moves;
};

TEST_F(HudTest, MovesWalkToTheirNewNumber) {
    auto text = moves->Find<RichText>();
    Signals::Send(MoveCountEvent{.Moves = 20});
    EXPECT_EQ(text->Text(), "20") << "the first number shows at once";
    Signals::Send(MoveCountEvent{.Moves = 3, .Type = records::MoveEventType::Remove});
    Signals::Send(MoveCountEvent{.Moves = 19});
    RunSeconds(0.06);
    EXPECT_EQ(text->Text(), "20");
    RunSeconds(0.1);
    EXPECT_EQ(text->Text(), "19");
    Signals::Send(MoveCountEvent{.Moves = 0, .InstantUpdateUI = true});
    EXPECT_EQ(text->Text(), "0");
    EXPECT_NE(text->Tint().g, 1) << "few are left";
    Signals::Send(MoveCountEvent{.Moves = 6});
    RunSeconds(0.36);
    EXPECT_EQ(text->Text(), "3");
    RunSeconds(1);
    EXPECT_EQ(text->Text(), "6");
    EXPECT_EQ(text->Tint().g, 1);
    EXPECT_EQ(text->Owner()->LocalScale(), Vec2(1, 1));
}

TEST_F(HudTest, EachGoalHasACounterThatEndsInATick) {
    LevelGoalsData data;
    data.Goals = {
        {.TargetId = 0, .Amount = 2}, {.Type = GoalType::Reward, .TargetId = 1}, {.TargetId = 2, .Amount = 9}};
    level::LevelGoalsDataRuntime progress(data);
    auto& goals = progress.Goals();
    auto info = hud->FindInChildren<LevelGoalInfo>();
    info->Init(goals);
    for (int i : {0, 1, 2})
        EXPECT_EQ(info->GetGoalItems(goals[static_cast<std::size_t>(i)])->Owner()->Rect().AnchoredPosition(),
                  Vec2(150.0f * static_cast<float>(i - 1), 0));

    auto shown = [&](std::size_t goal) {
        auto counter = info->GetGoalItems(goals[goal])->Owner();
        return counter->FindInChildren<RichText>()->Text() + (counter->FindDeep("Done")->IsActiveSelf() ? "done" : "");
    };
    EXPECT_EQ(shown(0), "2");
    EXPECT_EQ(shown(1), "0") << "rewards are collected without end";
    auto bubble = Entity::Make("Bubble");
    auto collect = [&] { info->UpdateGoalFromSource(goals[0], 1, bubble, [&] { --goals[0]->Amount; }, false); };
    collect();
    EXPECT_EQ(shown(0), "2") << "it is on its way";
    RunSeconds(2);
    EXPECT_EQ(shown(0), "1");
    bubble = nullptr;
    collect();
    EXPECT_EQ(shown(0), "done") << "what cannot fly counts at once";

    int taps = 0;
    for (int i : {0, 1}) info->AddGoalItemCallback(goals[1], [&taps, i] { taps += i + 1; });
    info->GetGoalItems(goals[1])->Find<Button>()->Click();
    EXPECT_EQ(taps, 3);
}

TEST_F(HudTest, WhatAPowerUpDoesTakesThePlaceOfTheGoals) {
    auto handler = hud->Find<HUDHandler>();
    auto top = hud->FindDeep("Top"), help = hud->FindDeep("Help"), howTo = hud->FindDeep("HowTo");
    int runs = 0;
    handler->ShowMechanicTutorialButton([&] { ++runs; });
    Signals::Send(TutorialActivatedEvent{"Hammer"});
    EXPECT_FALSE(howTo->IsActive());
    RunSeconds(0.1);
    EXPECT_EQ(handler->CurrentState(), HUDHandler::State::TutorialComing);
    Signals::Send(TutorialActivatedEvent{"Shuffle"});
    RunSeconds(0.3);
    EXPECT_EQ(handler->CurrentState(), HUDHandler::State::Tutorial);
    EXPECT_EQ(help->Rect().AnchoredPosition(), Vec2());
    EXPECT_EQ(help->FindInChildren<RichText>()->Text(), "Tornado");

    Signals::Send(TutorialActivatedEvent{});
    RunSeconds(0.3);
    EXPECT_EQ(handler->CurrentState(), HUDHandler::State::Objective);
    EXPECT_EQ(top->Rect().AnchoredPosition(), Vec2());
    EXPECT_FALSE(howTo->IsActive());
    RunSeconds(0.3);
    ASSERT_TRUE(howTo->IsActive());
    for (int i = 0; i < 2; ++i) howTo->FindInChildren<Button>()->Click();
    EXPECT_EQ(runs, 1);
}

TEST_F(HudTest, ABannerWarnsOfTheLastFiveMoves) {
    auto banner = hud->FindDeep("FiveMovesLeft");
    EXPECT_FALSE(banner->IsActive());
    Signals::Send<contracts::FiveMovesLeftSignal>();
    RunSeconds(1);
    EXPECT_TRUE(banner->IsActive());
    RunSeconds(1.5);
    EXPECT_FALSE(banner->IsActive());
}

}  // namespace
}  // namespace game::hud
