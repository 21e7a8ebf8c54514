/*
 * Tests particle effects and trails by running frames and looking at counts or at what a recording
 * painter was given. Effects are made from JSON settings as templates and then instantiated. The
 * numbers rest on a frame of 0.02 s, so 50 frames are a second.
 */
#include "RecordingPainter.h"
#include "Support.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/particles/TrailRenderer.h"
#include "engine/scene/Assets.h"

namespace game {
namespace {

class ParticleTest : public GameTest {
protected:
    // The settings are the inside of the component's JSON. The counter gives each template its own
    // name, so that one test's effect does not stand in for another's.
    static Ref<ParticleSystem> Make(const char* settings, const Ref<Entity>& parent = nullptr) {
        static int s_made = 0;
        auto original = Assets::Template("test/effect" + std::to_string(++s_made),
                                         Json::Parse(R"({"ParticleSystem": )" + std::string(settings) + "}"));
        return Instantiate(original, parent)->Find<ParticleSystem>();
    }

    // The sprite is put among the assets under its name, which is how the settings can refer to
    // it.
    static Ref<Sprite> PutSprite(const std::string& name, int width, int height) {
        auto sprite = Sprite::Of(New<Texture>(width, height), name);
        Assets::Put(name, sprite);
        return sprite;
    }
};

TEST_F(ParticleTest, ABurstShowsInItsFirstFrameLivesAndEnds) {
    // The counts fit rounding a half to the even number: 2.5 gives 2 and 3.5 gives 4, so 2 + 4 = 6
    // are there after 7 frames. By then 0.14 s have passed: the duration of 0.1 is over, but the
    // particles live for 0.2.
    auto p =
        Make(R"({"duration": 0.1, "life": 0.2, "bursts": [{"count": 2.5}, {"time": 0.05, "count": 3.5, "times": 2}]})");
    RunFrames(1);
    EXPECT_EQ(p->Count(), 2);
    EXPECT_TRUE(p->IsPlaying());
    RunFrames(6);
    EXPECT_EQ(p->Count(), 6);
    EXPECT_FALSE(p->IsPlaying());
    EXPECT_TRUE(p->IsAlive());
    // Now 0.38 s have passed, more than the duration and a life together, so the last one is gone.
    RunFrames(12);
    EXPECT_FALSE(p->IsAlive());
    p->Play();
    RunFrames(1);
    EXPECT_EQ(p->Count(), 2);
    // Switching off removes the particles at once, without a frame. Switching on plays from the
    // beginning, with the first burst again.
    p->Owner()->SetActive(false);
    EXPECT_EQ(p->Count(), 0);
    p->Owner()->SetActive(true);
    RunFrames(1);
    EXPECT_EQ(p->Count(), 2);
}

TEST_F(ParticleTest, EmissionStopsAndResumesWhileTheLivingLiveOn) {
    auto p = Make(R"({"loop": true, "duration": 0.5, "life": 10, "rate": 100, "most": 60, "bursts": [{"count": 5}]})");
    // The burst gives 5 and the rate about 20, at 2 a frame. A life of 10 s outlasts the test, so
    // no count falls by age.
    RunFrames(11);
    EXPECT_NEAR(p->Count(), 25, 1);
    // This refers to the settings in use, so changes act on the running effect. The next line
    // takes a copy to restore them from.
    auto& s = p->Settings();
    auto before = s;
    s.rate = 0;
    s.bursts.clear();
    int count = p->Count();
    RunFrames(30);
    EXPECT_EQ(p->Count(), count);
    s.rate = before.rate;
    s.bursts = before.bursts;
    // Two seconds at 100 a second would give far more, but "most" stops it at 60.
    RunFrames(100);
    EXPECT_EQ(p->Count(), 60);
    p->Stop();
    p->Clear();
    // Emit works on a stopped effect, and the rate adds nothing to the 7.
    p->Emit(7);
    RunFrames(10);
    EXPECT_EQ(p->Count(), 7);
}

TEST_F(ParticleTest, DelayPaceAndTheWholeTreeOfEffects) {
    auto parent = Make(R"({"autoplay": false, "delay": 0.1, "bursts": [{"count": 1}]})");
    auto child = Make(R"({"autoplay": false, "pace": 0.5, "life": 0.2, "bursts": [{"count": 1}]})", parent->Owner());
    RunFrames(2);
    EXPECT_FALSE(parent->IsAlive());
    // Play reaches the child, too. The parent waits for its 0.1 s, which is 5 frames: it has
    // nothing after 4 and its particle after 7.
    parent->Play();
    RunFrames(4);
    EXPECT_EQ(parent->Count(), 0);
    EXPECT_EQ(child->Count(), 1);
    RunFrames(3);
    EXPECT_EQ(parent->Count(), 1);
    // At half pace a life of 0.2 s takes 0.4 s, or 20 frames. The child's particle is there after
    // 17 and gone after 25.
    RunFrames(10);
    EXPECT_EQ(child->Count(), 1);
    RunFrames(8);
    EXPECT_EQ(child->Count(), 0);
    parent->Stop();
    parent->Clear(Reach::Own);
    EXPECT_FALSE(parent->IsAlive());
    // Without an argument, IsAlive asks the whole tree, so the child's playing counts for the
    // parent. With Reach::Own it does not.
    child->Play(Reach::Own);
    EXPECT_TRUE(parent->IsAlive());
    EXPECT_FALSE(parent->IsAlive(Reach::Own));
}

TEST_F(ParticleTest, ParticlesStayInTheWorldOrMoveWithTheObject) {
    for (bool local : {false, true}) {
        auto p = Make(R"({"speed": 0, "life": 9, "rateOverDistance": 10})");
        if (local) p->Settings().space = ParticleSpace::Local;
        p->Owner()->SetPosition({-5, 0});  // The place before its start leaves nothing.
        RunFrames(1);
        EXPECT_EQ(p->Count(), 0);
        // Ten steps of 0.1 are one unit, which gives 10 particles at 10 a unit.
        for (int i = 1; i <= 10; ++i) {
            p->Owner()->SetPosition({-5 + 0.1f * static_cast<float>(i), 0});
            RunFrames(1);
        }
        EXPECT_NEAR(p->Count(), 10, 1);
        Area all = BoundsOf(RecordingPainter::Of(*p)[0].vertices);
        // In the world they lie along the way, about one unit and a particle wide. In local space
        // they sit on each other, and the width is that of one.
        EXPECT_NEAR(all.Size().x, local ? 0.2f : 1.1f, 0.11f);
        EXPECT_TRUE(p->Bounds().Contains(all.min) && p->Bounds().Contains(all.max));
        // No frame runs after this move. Local particles are drawn at the new height at once, and
        // the others stay where they were.
        p->Owner()->SetPosition({0, 7});
        EXPECT_EQ(BoundsOf(RecordingPainter::Of(*p)[0].vertices).Center().y > 6, local);
    }
}

TEST_F(ParticleTest, OneDrawShowsSheetsColoursAndCurves) {
    auto sprite = PutSprite("test/sheet", 64, 32);
    auto p = Make(R"({"speed": 0, "life": 1, "size": 2, "sprites": ["test/sheet"], "columns": 4, "frames": "OverLife",
        "blend": "Add", "colors": ["#ff8000"], "alpha": 0.5, "alphaOverLife": [[0, 1], [1, 0]], "autoplay": false,
        "sizeOverLife": [[0, 1], [1, 0.5]]})");
    p->SetTint({1, 0.5f, 1});
    p->Emit(3);
    // 25 frames are 0.5 s, half of the life. That shows the third of the four frames, from 0.5 to
    // 0.75 of the sheet, and a size of 2 * 0.75 = 1.5.
    for (int i = 0; i < 25; ++i) RunFrames(1);
    auto calls = RecordingPainter::Of(*p);
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].texture, sprite->texture);
    EXPECT_EQ(calls[0].blend, Blend::Add);
    EXPECT_EQ(calls[0].triangles, 6u);
    auto& q = calls[0].vertices;
    EXPECT_EQ(q[0].uv, Vec2(0.5f, 0));
    EXPECT_EQ(q[3].uv, Vec2(0.75f, 1));
    // The bytes are alpha, blue, green and red from the top. Green is 80 halved by the tint, so
    // 40, and alpha is 0.5 * 0.5 = 0.25, also 40.
    EXPECT_EQ(q[0].light, 0x400040FFu);
    EXPECT_NEAR(Distance(q[0].at, q[2].at), 1.5f, 0.01f);  // The frame has a size of 16 by 32.
    EXPECT_NEAR(Distance(q[0].at, q[1].at), 0.75f, 0.01f);
}

TEST_F(ParticleTest, OneEffectServesWorldAndCanvas) {
    struct Page : SortingGroup {
        bool MeasuresInPixels() const override { return true; }
    };

    // The page measures in pixels and is scaled down by as much, so the same settings must look
    // equally large on the panel and in the world.
    auto page = Entity::Make("Page");
    page->SetLocalScale(1 / PIXELS_PER_UNIT);
    page->Add<Page>();
    auto panel = Entity::Make("Panel", page);
    panel->Add<SortingGroup>();
    for (auto parent : {Ref<Entity>(), panel}) {
        auto p = Make(R"({"speed": 1, "gravity": 3, "life": 5, "size": 0.5, "shape": {"kind": "Edge", "angle": 0}})",
                      parent);
        p->Emit(50);
        RunFrames(10);
        Area all = BoundsOf(RecordingPainter::Of(*p)[0].vertices);
        EXPECT_NEAR(all.Size().x, 1.4f, 0.15f);
        // After 0.2 s the height is 1 * 0.2 - 3 * 0.2 * 0.2 / 2 = 0.14.
        EXPECT_NEAR(all.Center().y, 0.14f, 0.02f);
    }
}

TEST_F(ParticleTest, WhatIsSeenLeavesTheGamesChancesAlone) {
    // This needs the shared generator to start from the same seed. The effect draws many lives and
    // turns, yet the next shared number must still be the first of that row.
    Random expected(1);
    auto p = Make(R"({"rate": 500, "life": [0.1, 1], "turn": [0, 360]})");
    RunFrames(20);
    EXPECT_GT(p->Count(), 50);
    EXPECT_EQ(Random::Shared().Next(), expected.Next());
}

TEST_F(ParticleTest, UnscaledEffectsRunOnAndPrewarmedOnesAreThere) {
    Time::SetScale(0);
    auto p = Make(R"({"unscaled": true, "rate": 100, "loop": true, "prewarm": true, "duration": 1, "life": 0.5})");
    auto still = Make(R"({"rate": 100})");
    // No frame has run yet. At 100 a second and a life of 0.5 s, 50 live at a time, and prewarming
    // puts them there from the start.
    EXPECT_NEAR(p->Count(), 50, 2);
    RunFrames(60);
    EXPECT_NEAR(p->Count(), 50, 2);
    EXPECT_EQ(still->Count(), 0);
    Time::SetScale(1);
}

TEST_F(ParticleTest, ATrailFollowsRunsOutAndBeginsAnewAfterAJump) {
    auto flyer = Entity::Make("Flyer");
    auto trail = flyer->Add<TrailRenderer>();
    trail->Settings().time = 0.2f;
    trail->Settings().width = 0.1f;
    auto fly = [&](int frames) {
        for (int i = 0; i < frames; ++i) {
            flyer->SetPosition(flyer->Position() + Vec2(0.1f, 0));
            RunFrames(1);
        }
    };
    // 30 steps of 0.1 end at x = 3.
    fly(30);
    Area band = BoundsOf(RecordingPainter::Of(*trail)[0].vertices);
    EXPECT_NEAR(band.max.x, 3, 1e-4);
    EXPECT_NEAR(band.Size().x, 1, 0.02f);  // 0.2 s of 5 units a second
    EXPECT_NEAR(band.Size().y, 0.1f, 1e-3);
    flyer->SetPosition({100, 100});
    // Without this, the band would stretch from the old place to the new one.
    trail->Clear();
    fly(2);
    EXPECT_LT(BoundsOf(RecordingPainter::Of(*trail)[0].vertices).Size().x, 0.2f);
    trail->Settings().growing = false;
    // 12 frames are 0.24 s, longer than the trail's 0.2. It runs out although the flyer still
    // moves, as it no longer grows.
    fly(12);
    EXPECT_TRUE(RecordingPainter::Of(*trail).empty());
}

}  // namespace
}  // namespace game
