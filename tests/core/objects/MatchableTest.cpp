/*
 * Checks a single coloured bubble: its sprites, its chain, how it counts towards a goal, its hint
 * and highlight, and the taps that pop it. The tests of looks and counting take bubbles from the
 * object pool through Make and read their enabled sprites as text through Look. The tap tests need
 * neighbours and a camera, so they build a whole board and feed it pointer input frame by frame.
 */
#include "core/objects/Matchable.h"

#include "Support.h"
#include "core/boosters/explosion/ExplodedBy.h"
#include "core/level/root/TemplateManager.h"
#include "core/objects/LevelObject.h"
#include "core/objects/TouchableObject.h"
#include "core/objects/presentation/LevelCamera.h"
#include "core/rules/Board.h"
#include "engine/input/Input.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/render/Camera.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "framework/runtime/SceneObjectPool.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::objects {
namespace {

class MatchableTest : public GameTest {
protected:
    // The body is made static so that the bubble keeps its place while frames run. Init gives the
    // pooled bubble its colour and state, so it has to run before the bubble is looked at.
    static Ref<Matchable> Make(int colour, bool chained = false, bool magic = false, bool large = false) {
        auto templates = Assets::Get<level::TemplateManager>("core/Templates");
        auto bubble = runtime::SceneObjectPool::New(templates->GetMatchable(large))->Find<Matchable>();
        bubble->RigidBody2D()->SetType(BodyType::Static);
        bubble->Init(colour, chained, magic, false);
        return bubble;
    }

    static std::string Look(const Ref<Matchable>& bubble) {
        std::string all;
        // The first 12 characters are the folder "art/bubbles/", so "art/bubbles/orange" becomes
        // "orange". An enabled renderer must have a sprite, and a name shorter than 12 characters
        // would make substr throw.
        for (auto& renderer : bubble->Owner()->FindAllInChildren<SpriteRenderer>())
            if (renderer->IsEnabled()) all += (all.empty() ? "" : " ") + renderer->GetSprite()->name.substr(12);
        return all;
    }
};

TEST_F(MatchableTest, LooksAsItIs) {
    EXPECT_EQ(Look(Make(1)), "green");
    EXPECT_EQ(Look(Make(2, true)), "blue chain");
    EXPECT_EQ(Look(Make(4, true, true)), "magic_purple chain_magic");
    EXPECT_EQ(Look(Make(0, false, false, true)), "large_red");
    // An index of -1 stands for no colour and has no sprite, whatever colour the bubble itself
    // has.
    EXPECT_FALSE(Make(6)->GetMatchableSprite(-1, false));
    EXPECT_NEAR(Make(0, false, false, true)->Radius(), 0.35f, 1e-5);
}

TEST_F(MatchableTest, TheFirstBlastOnlyBreaksTheChain) {
    auto bubble = Make(3, true);
    EXPECT_TRUE(bubble->ColorLocked());
    // Adds aims until the bubble refuses more and returns how many it took. The old ones are
    // cleared first, so that each call measures the full limit anew.
    auto aims = [&] {
        bubble->ClearTargeters();
        int count = 0;
        for (; bubble->AllowTargeting(); ++count) bubble->AddTargeter(Entity::Make("Aim"));
        return count;
    };
    // A chained bubble needs two hits, one for the chain and one for itself, and accepts as many
    // aims. Once the chain is broken, one is left.
    EXPECT_EQ(aims(), 2);
    bubble->OnBlast(nullptr, boosters::ExplodedBy::Booster);
    EXPECT_TRUE(bubble->Owner()->IsActive());
    EXPECT_EQ(Look(bubble), "orange");
    EXPECT_EQ(aims(), 1);
}

TEST_F(MatchableTest, CountsByColourAndSize) {
    rules::ObjectScope placed{.TargetMatchIndex = 1}, potential = placed;
    // The potential scope starts as a copy of the placed one and differs in its kind and in the
    // checker's colour, which is what lets the bubble of colour 2 count as colour 1.
    potential.ScopeKind = rules::ObjectScope::Kind::Potential;
    potential.CheckerMatchIndex = 1;
    EXPECT_EQ(Make(1)->CountMatchables(placed).MatchableFound, 1);
    EXPECT_EQ(Make(1, false, false, true)->CountMatchables(placed).MatchableFound, 5);
    EXPECT_EQ(Make(2)->CountMatchables(placed).MatchableFound, 0);
    EXPECT_EQ(Make(2)->CountMatchables(potential).MatchableFound, 1);  // It counts what it would become.
}

TEST_F(MatchableTest, AHintRunsOutwardsFromTheBooster) {
    std::vector<Ref<Matchable>> bubbles{Make(0), Make(1), Make(2)};
    // The bubbles stand at x = 2, 1 and 0 and the wave starts at the origin, so the last one in
    // the list is reached first and the first one last.
    for (std::size_t i = 0; i < 3; ++i) bubbles[i]->Owner()->SetPosition({2 - static_cast<float>(i), 0});
    auto hinted = [&] {
        std::string all;
        for (auto& bubble : bubbles)
            all += bubble->Owner()->FindDeep("Icon")->Find<SpriteRenderer>()->SharedMaterial() ? 'x' : '.';
        return all;
    };
    Matchable::PlayBoosterHintWave(bubbles[0], bubbles, {}, 0.1f, 0.5f);
    EXPECT_EQ(hinted(), "..x");
    RunFrames(6);
    EXPECT_EQ(hinted(), ".xx");
    // This bubble is switched off while tinted. The wave passes over it when the hints end, so at
    // 51 frames, about 1 s, its mark is the only one left.
    bubbles[2]->Owner()->SetActive(false);
    RunFrames(15);
    EXPECT_EQ(hinted(), "xxx");
    RunFrames(30);
    EXPECT_EQ(hinted(), "..x");
}

TEST_F(MatchableTest, AHighlightLiesAboveTheOthersForOnePulse) {
    auto bubble = Make(0);
    auto icon = bubble->Owner()->FindDeep("Icon")->Find<SpriteRenderer>();
    int order = icon->Order();
    bubble->PulseHighlight();
    // The second call comes while the first pulse runs. It must neither raise the order twice, to
    // 10 above, nor take the raised order for the one to restore at the end.
    bubble->PulseHighlight();
    RunFrames(50);
    EXPECT_EQ(Look(bubble), "red highlight");
    EXPECT_EQ(icon->Order(), order + 5);
    RunFrames(55);
    EXPECT_EQ(Look(bubble), "red");
    EXPECT_EQ(icon->Order(), order);
}

TEST_F(MatchableTest, OnlyAShortPressThatEndsOnItIsATap) {
    // One press with its expected outcome: the column pressed, the frames it is held, how far the
    // finger slides down, the row that is left and the number of refusals.
    struct Case {
        const char* what;
        std::size_t x;
        int frames;  // Each takes 0.02 s.
        float slide;
        const char* left;
        int refused;
    };

    // The limit is half a second: 24 frames are 0.48 s and still a tap, 25 are 0.5 s and no longer
    // one. In the rows a capital letter is a chained bubble, which neither pops nor signals a
    // refusal, unlike a single one.
    for (auto& c : std::vector<Case>{{"a tap on a pair", 0, 24, 0, "..bCc", 0},
                                     {"half a second", 0, 25, 0, "aabCc", 0},
                                     {"off the bubble", 0, 3, 0.3f, "aabCc", 0},
                                     {"a tap on a single one", 2, 3, 0, "aabCc", 1},
                                     {"a tap on a chained one", 3, 3, 0, "aabCc", 0}}) {
        rules::Board board({"aabCc"});
        board.Start(board.level);
        int refused = 0;
        auto heard = Signals::Connect<contracts::HapticsSignals::MatchableNegativeHighlightStart>([&] { ++refused; });
        auto on = [&](float slide) {
            return board.level->LevelCamera()->Camera()->ToScreen(board.At(c.x, 0) - Vec2(0, slide));
        };
        Input::Press(1, on(0));
        // The frame of the press counts towards the time held, so c.frames - 1 more follow after
        // the slide.
        RunFrames(1);
        Input::Move(1, on(c.slide));
        RunFrames(c.frames - 1);
        Input::Release(1);
        RunFrames(1);
        EXPECT_EQ(board.Text()[0], c.left) << c.what;
        EXPECT_EQ(refused, c.refused) << c.what;
        // The handler refers to this round's local counter, so it has to be disconnected before
        // the counter goes out of scope.
        heard.Dispose();
        DestroyNow(board.root);
    }
}

TEST_F(MatchableTest, ABubbleThatFallsAwayUnderTheFingerIsTapped) {
    rules::Board board({"aab"});
    board.Start(board.level);
    Input::Press(1, board.level->LevelCamera()->Camera()->ToScreen(board.At(0, 0)));
    RunFrames(2);
    // The bubbles drop by a whole unit while the finger keeps still. The finger has left the
    // bubble only because the bubble moved, so the release still counts as a tap: the pair goes
    // and the single bubble is left.
    for (auto& bubble : board.matcher->GetAllMatchables())
        bubble->Owner()->SetPosition(bubble->Owner()->Position() - Vec2(0, 1));
    RunFrames(2);
    Input::Release(1);
    RunFrames(1);
    EXPECT_EQ(board.matcher->GetAllMatchables().size(), 1u);
}

}  // namespace
}  // namespace game::objects
