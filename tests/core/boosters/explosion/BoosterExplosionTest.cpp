#include "core/boosters/explosion/BoosterExplosion.h"

#include "core/boosters/Stage.h"
#include "engine/core/Game.h"

namespace game::boosters {
namespace {

using records::BlastFlag;

class BoosterExplosionTest : public GameTest {};

TEST_F(BoosterExplosionTest, EachBirdHasItsOwnReach) {
    const std::vector<Vec2> PLACES{{1.5f, 0}, {0, 1.5f}, {1, 1}, {0.8f, 0}, {0, -0.8f}, {-4, 0}, {0, -3.2f}};
    for (auto& [flags, matched, hit] : std::vector<std::tuple<BlastFlag, int, std::vector<int>>>{
             {BlastFlag::Horizontal, 4, {1, 0, 0, 1, 0, 1, 0}},
             {BlastFlag::FourWay, 4, {1, 1, 0, 1, 1, 1, 0}},  // It hits nothing below the view.
             {BlastFlag::Circle, 4, {0, 0, 0, 1, 1, 0, 0}},
             {BlastFlag::Circle, 6, {1, 1, 1, 1, 1, 0, 0}}}) {
        Stage stage;
        std::vector<int> amounts;
        Signals::Connect<contracts::MatchablesBlastedEvent>(
            [&](contracts::MatchablesBlastedEvent& e) { amounts = e.matchableAmounts; });
        std::vector<Ref<objects::Matchable>> bubbles;
        for (Vec2 place : PLACES) bubbles.push_back(stage.Bubble(place, static_cast<int>(bubbles.size() % 2)));
        stage.SetOff(stage.Bird(flags, {0, 0}, matched));
        RunFrames(120);
        std::vector<int> gone;
        for (auto& bubble : bubbles) gone.push_back(!bubble || !bubble->Owner()->IsActive());
        EXPECT_EQ(gone, hit) << ToString(flags) << matched;
        ASSERT_GE(amounts.size(), 2u);
        EXPECT_EQ(amounts[0] + amounts[1], std::count(hit.begin(), hit.end(), 1));
        EXPECT_EQ(amounts[1], hit[1] + hit[3] + hit[5]);
        DestroyNow(stage.root);
    }
}

class Wall : public Component, public objects::IBirdProof, public objects::IShowsBlockedBlast {
public:
    bool CanBlockExplosion() override { return true; }

    void BlastBlockParticles(Vec2) override { ++shown; }

    int shown = 0;
};

COMPONENT(Wall);

TEST_F(BoosterExplosionTest, NothingBehindABarrierIsHit) {
    Stage stage;
    auto wall = stage.Place(R"({"layer": "Ground", "BoxCollider": {"size": [0.1, 1]}, "Wall": {}})", {0.6f, 0});
    auto before = stage.Bubble({0.3f, 0}), behind = stage.Bubble({1, 0});
    auto bird = stage.Bird(BlastFlag::Horizontal, {0, 0});
    EXPECT_FALSE(stage.explosion->FindBlastAreaColliders(bird, true).empty());
    EXPECT_EQ(wall->Find<Wall>()->shown, 0) << "only looked at";
    stage.SetOff(bird);
    RunFrames(120);
    EXPECT_TRUE(!before || !before->Owner()->IsActive());
    EXPECT_TRUE(behind && behind->Owner()->IsActive());
    EXPECT_GT(wall->Find<Wall>()->shown, 0);
}

class Fragile : public Component, public objects::IBlastable {
public:
    void OnBlast(const OnBlastData&) override { throw Error("it broke in the wrong place"); }
};

COMPONENT(Fragile);

TEST_F(BoosterExplosionTest, ABlastThatFailsHoldsNobodyUp) {
    Stage stage;
    stage.Place(R"({"layer": "Touchable", "CircleCollider": {"radius": 0.2}, "Fragile": {}})", {0.5f, 0});
    auto bubble = stage.Bubble({1, 0});
    auto next = stage.Bird(BlastFlag::Horizontal, {0, 2});
    stage.SetOff(stage.Bird(BlastFlag::Horizontal, {0, 0}));
    stage.SetOff(next);
    RunFrames(200);
    ExpectError("it broke in the wrong place");
    EXPECT_EQ(stage.explosion->BlastingObjectsCount(), 0);
    EXPECT_FALSE(next->Owner()->IsActive());
    EXPECT_TRUE(bubble->Targeters().empty());
}

}  // namespace
}  // namespace game::boosters
