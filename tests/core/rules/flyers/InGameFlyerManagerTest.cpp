/*
 * Flies an icon to a target and checks its path, its looks and the single report at its end. Fly
 * starts a flight with the shared settings and keeps the flyer from the start callback, and onEnd
 * writes down whether flyer and target still existed. Tests change the target or the flyer in
 * between and then compare the words.
 */
#include "core/rules/flyers/InGameFlyerManager.h"

#include "Support.h"
#include "engine/scene/Pool.h"

namespace game::rules {
namespace {

class InGameFlyerManagerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        manager = Entity::Make("Manager")->Add<InGameFlyerManager>();
        icon = Entity::Make("Icon");
        settings.flightPath = Curve::Linear(0, 0, 1, 1);
        settings.onEnd = [this](Ref<Entity> flyer, Ref<Entity> target) {
            told += flyer ? "flyer " : "nothing ";
            told += target ? "hit " : "missed ";
        };
    }

    // The flyer is set only when the flight really starts; otherwise the one of an earlier flight
    // remains. The two frames bring the flight under way before a test interferes.
    void Fly(const Ref<Entity>& target) {
        settings.target = target;
        manager->SpawnFlyer(icon, settings, [this](Ref<Entity> started, Ref<Entity>) { flyer = started; });
        RunFrames(2);
    }

    Ref<InGameFlyerManager> manager;
    Ref<Entity> icon, flyer;
    FlyerSettings settings;
    std::string told;
};

TEST_F(InGameFlyerManagerTest, FollowsItsTargetAndLooksWhereItFlies) {
    auto target = Entity::Make("Target");
    target->SetPosition({2, 0});
    Fly(target);
    ASSERT_TRUE(flyer);
    EXPECT_GT(flyer->Position().y, 0);  // It bends to the left of its way.
    RunFrames(24);
    EXPECT_LT(flyer->LocalScale().x, 0);  // It is mirrored, not upside down.
    EXPECT_NEAR(flyer->LocalScale().y, 1.25f, 0.01f);
    // The target moves in mid-flight, and the flyer must end at the new place, not where the
    // target was at the start.
    target->SetPosition({-3, 1});
    RunFrames(30);
    EXPECT_EQ(told, "flyer hit ");
    EXPECT_NEAR(Distance(flyer->Position(), {-3, 1}), 0, 0.01f);

    manager->DisposeAfterDelay(flyer, 0.1f);
    // Ten frames are 0.2 s, longer than the delay of 0.1 s, so the flyer has been disposed of
    // before the next flight.
    RunFrames(10);
    Fly(target);
    EXPECT_GT(flyer->LocalScale().x, 0) << "the last flight shows in the next";
}

TEST_F(InGameFlyerManagerTest, EveryFlightEndsOnceWhateverGoes) {
    auto pooled = Entity::Make("Piece");

    struct Case {
        const char* name;
        Action<Ref<Entity>> begin, midway;  // They get the target.
        std::string told;
    } cases[] = {
        {"the target sleeps at the start", [](auto target) { target->SetActive(false); }, {}, ""},
        {"the target is destroyed", {}, [](auto target) { Destroy(target); }, "flyer missed "},
        {"the target begins another life",
         {},
         [&](auto target) {
             // Returned and taken again, the entity exists and the reference to it holds, yet the
             // flight was meant for its former life and must count as missed.
             Pool::Return(target);
             Pool::Take(pooled);
         },
         "flyer missed "},
        {"the flyer is destroyed", {}, [this](auto) { Destroy(flyer); }, "nothing hit "},
    };

    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        told.clear();
        auto target = Pool::Take(pooled, Vec2(1, 1));
        if (c.begin) c.begin(target);
        Fly(target);
        if (c.midway) c.midway(target);
        RunFrames(60);
        // The whole text is compared, so a second report would fail too, and a flight that never
        // began must report nothing.
        EXPECT_EQ(told, c.told);
    }
}

}  // namespace
}  // namespace game::rules
