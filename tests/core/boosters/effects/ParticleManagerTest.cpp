#include "core/boosters/effects/ParticleManager.h"

#include "Support.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/scene/Assets.h"

namespace game::boosters {
namespace {

class ParticleManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        manager = Instantiate(Assets::Template("Manager", Json::Parse(R"({
            "ParticleManager": {"particleRoot": "#Root"}, "children": [{"name": "Root"}]})")))
                      ->Find<ParticleManager>();
        root = manager->Owner()->Child(0);
    }

    static Ref<ParticleSystem> Effect(const std::string& name) {
        return Assets::Template(name, Json::Parse(R"({"ParticleSystem": {
            "duration": 0.1, "life": 0.3, "speed": 0, "bursts": [{"count": 2.5}]}})"))
            ->Find<ParticleSystem>();
    }

    Ref<ParticleManager> manager;
    Ref<Entity> root;
};

TEST_F(ParticleManagerTest, OneInstanceServesAllRequests) {
    auto pop = Effect("Pop");
    manager->EmitParticles(pop, {-1, 0}, 0);
    manager->EmitParticles(pop, {1, 0}, 0);
    manager->EmitParticles(pop, {5, 0}, 0.1f);
    RunFrames(2);
    ASSERT_EQ(root->ChildCount(), 1u);
    auto shared = manager->GetPooledParticleSystem("Pop");
    int first = shared->Count();
    EXPECT_EQ(first, 8) << "each burst of the main system comes twice";
    EXPECT_LT(shared->Bounds().min.x, -0.9f);
    EXPECT_LT(shared->Bounds().max.x, 2);
    RunFrames(5);
    EXPECT_EQ(shared->Count(), 12);
    EXPECT_GT(shared->Bounds().max.x, 4.9f);
}

TEST_F(ParticleManagerTest, BlastsHaveInstancesOfTheirOwnAndGiveThemBack) {
    auto line = Effect("RuskLineBig");
    auto a = manager->InstantiateParticles(line, {}, false), b = manager->InstantiateParticles(line, {1, 0}, false);
    EXPECT_FALSE(a == b);
    a->Owner()->SetAngle(90);
    EXPECT_EQ(root->ChildCount(), 2u);
    RunFrames(30);
    EXPECT_EQ(root->ChildCount(), 0u);
    EXPECT_TRUE(a) << "it waits in its pool";
    for (int i = 0; i < 5; ++i) EXPECT_EQ(manager->InstantiateParticles(line, {}, false)->Owner()->Angle(), 0);
}

TEST_F(ParticleManagerTest, WhatHasEndedIsRemoved) {
    auto once = manager->InstantiateParticles(Effect("Merge"), {}, false);
    RunFrames(10);
    EXPECT_TRUE(once);
    RunFrames(50);
    EXPECT_FALSE(once);
}

}  // namespace
}  // namespace game::boosters
