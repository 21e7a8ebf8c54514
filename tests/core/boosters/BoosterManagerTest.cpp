#include "core/boosters/BoosterManager.h"

#include "core/boosters/Stage.h"
#include "engine/core/Game.h"
#include "engine/scene/Pool.h"

namespace game::boosters {
namespace {

using records::BirdType;
using records::BlastFlag;
using records::BoosterType;

class BoosterManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Signals::Connect<contracts::BoosterFormedEvent>(
            [this](contracts::BoosterFormedEvent& e) { formed.push_back(e.Level); });
        Signals::Connect<contracts::BoosterActivatedEvent>(
            [this](contracts::BoosterActivatedEvent& e) { activated.push_back(e.BirdType); });
        Signals::Connect<contracts::BoosterExplosionSequenceEnded>(
            [this](contracts::BoosterExplosionSequenceEnded& e) { chains.push_back(e.BoosterExplosionsByType); });
    }

    static void ExpectAtRest(const Stage& stage) {
        EXPECT_FALSE(stage.manager->HasActiveBoosters());
        EXPECT_FALSE(stage.manager->WaitForPreviousBooster());
        EXPECT_FALSE(stage.explosion->ExplosionActive());
        EXPECT_EQ(stage.explosion->BlastingObjectsCount(), 0);
    }

    std::vector<int> formed;
    std::vector<BirdType> activated;
    std::vector<std::vector<BirdType>> chains;
};

TEST_F(BoosterManagerTest, OnlyASuperBombIsLargerThanItsLevelSays) {
    Stage stage;
    auto bird = stage.Bird(BlastFlag::Circle, {});
    float usual = bird->GetBlastSize(BlastFlag::Circle).x;
    bird->SetupSuperBomb(1.5f);
    EXPECT_EQ(bird->GetBlastSize(BlastFlag::Circle).x, 1.5f * usual);
    bird->Init(BlastFlag::Circle, 4, stage.explosion, records::BoosterFormType::Matched);  // Its next life.
    EXPECT_EQ(bird->GetBlastSize(BlastFlag::Circle).x, usual);
}

TEST_F(BoosterManagerTest, ALargeGroupBecomesABirdWhereItWasTapped) {
    struct Group {
        int amount;
        bool hasLarge;
        std::vector<int> levels;
    };

    for (auto& [amount, hasLarge, levels] : std::vector<Group>{
             {3, false, {}}, {4, false, {0}}, {5, false, {0}}, {6, false, {1}}, {10, false, {2}}, {2, true, {2}}}) {
        Stage stage;
        formed.clear();
        auto tapped = stage.Bubble({0.5f, 1});
        Signals::Send(contracts::MatchablesMatchedEvent{
            .Amount = amount, .TappedMatchableObject = tapped, .Matched = {tapped}, .largeMatchable = hasLarge});
        tapped->Owner()->SetPosition({0, 0});
        RunFrames(11);
        EXPECT_TRUE(formed.empty()) << "the bubbles fly together first";
        RunFrames(4);
        EXPECT_EQ(formed, levels) << amount;
        if (!levels.empty()) EXPECT_EQ(stage.manager->Boosters().at(0)->Owner()->Position(), Vec2(0.5f, 1));
        DestroyNow(stage.root);
    }
}

TEST_F(BoosterManagerTest, BirdsThatABlastHitsGoOffOneAfterTheOther) {
    Stage stage;
    auto first = stage.Bird(BlastFlag::Horizontal, {0, 0});
    stage.Bird(BlastFlag::Circle, {1.4f, 0});
    stage.Bird(BlastFlag::FourWay, {-0.7f, 0});
    stage.Bird(BlastFlag::Horizontal, {0, 2.9f});  // It is out of reach.
    stage.SetOff(first);
    for (int i = 0; i < 400; ++i) {
        RunFrames(1);
        auto& boosters = stage.manager->Boosters();
        EXPECT_LE(std::count_if(boosters.begin(), boosters.end(), [](auto& b) { return b->Activated(); }), 1);
    }
    using enum BirdType;
    EXPECT_EQ(activated, (std::vector{Rusk, Quillo, Gusk}));  // The nearest one comes first.
    EXPECT_EQ(chains, (std::vector<std::vector<BirdType>>{{Rusk, Quillo, Gusk}}));
    EXPECT_EQ(stage.manager->BoosterCount(), 1);
    ExpectAtRest(stage);
}

TEST_F(BoosterManagerTest, ABoosterLostBeforeItsBlastHoldsNobodyUp) {
    for (int frames : {3, 30, 45}) {  // By then it is in the queue, waits for its turn, or attacks.
        for (bool isDestroyed : {false, true}) {
            Stage stage;
            activated.clear();
            auto lost = stage.Bird(BlastFlag::Horizontal, {0, 0}), next = stage.Bird(BlastFlag::Horizontal, {0, 2});
            stage.SetOff(lost);
            stage.SetOff(next);
            RunFrames(frames);
            isDestroyed ? DestroyNow(lost->Owner()) : Pool::Return(lost->Owner());
            RunFrames(200);
            EXPECT_FALSE(activated.empty());
            EXPECT_FALSE(next->Owner()->IsActive()) << frames;
            ExpectAtRest(stage);
            DestroyNow(stage.root);
        }
    }
}

class ClosedClam : public BoosterBlock {
public:
    bool Activate(bool, Action<>) override { return false; }
};

COMPONENT(ClosedClam);

TEST_F(BoosterManagerTest, OneThatDeclinesStaysAndLosesItsTurn) {
    Stage stage;
    auto clam = stage.Place(R"({"ClosedClam": {}})", {0, 0})->Find<ClosedClam>();
    auto bird = stage.Bird(BlastFlag::Horizontal, {0, 2});
    stage.SetOff(clam);
    stage.SetOff(bird);
    RunFrames(200);
    EXPECT_TRUE(clam->Owner()->IsActive());
    EXPECT_FALSE(clam->IsExploding());
    EXPECT_FALSE(bird->Owner()->IsActive());
    ExpectAtRest(stage);
}

TEST_F(BoosterManagerTest, AChainedBirdWaitsAWhileForMoreToFallIntoItsReach) {
    auto parameters = New<parameters::GameParameterData>();
    Stage stage(parameters);
    for (int i = 0; i < 17; ++i) stage.Bubble({static_cast<float>(i) * 0.1f - 0.8f, 0});
    stage.SetOff(stage.Bird(BlastFlag::Horizontal, {0, 0}));  // With its own two colliders there are 19: 22, 20, 18.
    RunFrames(44);
    EXPECT_TRUE(activated.empty());
    RunFrames(4);  // This is the third check. Its turn comes half a second later.
    EXPECT_TRUE(activated.empty());
    RunFrames(27);
    EXPECT_EQ(activated.size(), 1u);
}

TEST_F(BoosterManagerTest, EqualBirdsFuse) {
    using enum BlastFlag;
    for (auto [one, other, result] : {std::tuple(Horizontal, Horizontal, FourWay),
                                      {FourWay, FourWay, Circle},
                                      {Circle, Circle, None},
                                      {Horizontal, FourWay, None}}) {
        Stage stage;
        auto a = stage.Bird(one, {0, 0}, 4), b = stage.Bird(other, {0.4f, 0}, 6);
        formed.clear();
        a->AttemptMergeWithBooster(b);
        b->AttemptMergeWithBooster(a);
        RunFrames(30);
        if (result == None) {
            EXPECT_EQ(stage.manager->BoosterCount(), 2);
            EXPECT_TRUE(formed.empty());
        } else {
            ASSERT_EQ(stage.manager->BoosterCount(), 1);
            EXPECT_EQ(a->BlastFlags(), result);
            // The larger one wins. Discs have no medium size.
            EXPECT_EQ(formed, std::vector{result == Circle ? 2 : 1});
            EXPECT_FALSE(b->Owner()->IsActive());
            EXPECT_FALSE(a->IsMerging());
        }
        DestroyNow(stage.root);
    }
}

TEST_F(BoosterManagerTest, ABirdWhosePartnerGoesIsFreeAgain) {
    Stage stage;
    auto a = stage.Bird(BlastFlag::Horizontal, {0, 0}), b = stage.Bird(BlastFlag::Horizontal, {0.4f, 0});
    a->AttemptMergeWithBooster(b);
    RunFrames(5);
    Pool::Return(a->Owner());
    EXPECT_FALSE(b->IsMerging());
    EXPECT_EQ(b->RigidBody2D()->Type(), BodyType::Dynamic);
}

TEST_F(BoosterManagerTest, AtTheEndOfTheLevelAllBirdsGoOff) {
    for (bool skip : {false, true}) {
        Stage stage;
        activated.clear();
        for (float x : {-1.0f, 0.0f, 1.0f}) stage.Bird(BlastFlag::Circle, {x, x * 2.5f});
        DestroyNow(stage.Bird(BlastFlag::Circle, {0, 0})->Owner());
        bool isComplete = false;
        stage.manager->StartRoutine(
            stage.manager->LevelEndBlastBoostersRoutine(skip, true, {}, [&] { isComplete = true; }));
        RunFrames(400);
        EXPECT_TRUE(isComplete);
        EXPECT_EQ(activated.size(), skip ? 0u : 3u);
        EXPECT_EQ(stage.manager->BoosterCount(), 0);
        DestroyNow(stage.root);
    }
}

TEST_F(BoosterManagerTest, FindsGapsAmongTheBubblesInView) {
    Stage stage;
    std::vector<Vec2> places;
    stage.Bubble({1.6f, 0});  // It is too near to the edge.
    EXPECT_FALSE(stage.manager->FindSpawnPositions(2, places));
    for (int x = -3; x <= 3; ++x)
        for (int y = -3; y <= 3; ++y)
            stage.Bubble(Vec2(static_cast<float>(x) + 0.5f * static_cast<float>(y & 1), static_cast<float>(y) * 0.87f) *
                         0.4f);
    ASSERT_TRUE(stage.manager->FindSpawnPositions(2, places));
    ASSERT_EQ(places.size(), 2u);
    EXPECT_GT(Distance(places[0], places[1]), 0.4f);
    Physics::Found found;
    for (Vec2 place : places) {
        Physics::AtPoint(place, found);
        EXPECT_TRUE(found.empty());
    }

    // A second search gives other places, and leaves the level's own random numbers alone.
    Random before = Random::Shared();
    std::vector<Vec2> others;
    ASSERT_TRUE(stage.manager->FindSpawnPositions(2, others));
    EXPECT_NE(others, places);
    EXPECT_EQ(Random::Shared().Next(), before.Next());
}

}  // namespace
}  // namespace game::boosters
