/*
 * Plays a small figure's animations in fixed steps or whole frames and checks what it tells, where
 * its bones are and which quads it draws. The fixture registers sprites, reads the figure from
 * JSON and connects the puppet's signals to one shared log string, which a look at it empties.
 * Sprites have to be registered before the data is read, because reading reports pictures that it
 * cannot find.
 */
#include "RecordingPainter.h"
#include "Support.h"
#include "engine/puppet/BoneFollower.h"
#include "engine/puppet/Puppet.h"

namespace game {
namespace {

// A body 100 pixels wide with a wing that turns at its right edge.
class PuppetTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        for (auto part : {"bird#body", "bird#wing", "bird#wing_up", "ice#body", "hat"}) Put(part);
        // Bones are drawn in the order listed, so Wing stands before its parent Body and lies
        // behind it. A picture that starts with # is looked up under the name of the art, as in
        // bird#wing, while "hat" is a full name. With a mix of 0, animations switch at once.
        // Attack gives no length and ends with its last key, at 0.4.
        data = Read(R"({"art": "bird", "mix": 0, "bones": [
            {"name": "Wing", "parent": "Body", "at": [50, 0], "picture": "#wing"},
            {"name": "Body", "picture": "#body"},
            {"name": "Hat", "parent": "Body", "at": [0, 40]}],
          "skins": {"Ice": {"art": "ice", "pictures": {"#wing": "hat"}}},
          "animations": {
            "Idle": {"length": 1, "bones": {"Body": {"move": [[0, 0, 0], [1, 0, 100, "Linear"]]}}},
            "Attack": {"events": [[0, "Begin"], [0.3, "Hit"]], "bones": {"Wing": {"turn": [[0, 0], [0.4, 90]],
                "picture": [[0.2, "#wing_up"]], "order": [[0.2, 2]], "color": [[0, "#ff0000"]]}}},
            "Wave": {"bones": {"Wing": {"turn": [[0, -90], [9, -90]]}}}}})");
        puppet = Entity::Make("Bird")->Add<Puppet>();
        puppet->SetData(data);
        puppet->Started().Add([this](PuppetEntry& e) { log += "+" + e.Name() + " "; });
        puppet->Completed().Add([this](PuppetEntry& e) { log += e.Name() + ". "; });
        puppet->Events().Add([this](PuppetEntry&, const std::string& event) { log += event + " "; });
    }

    static Ref<Sprite> Put(const std::string& name) {
        auto sprite = Sprite::Of(New<Texture>(100, 20), name);
        Assets::Put(name, sprite);
        return sprite;
    }

    static Ref<PuppetData> Read(const char* json) {
        auto data = New<PuppetData>();
        ReadInto(*data, Json::Parse(json));
        return data;
    }

    // Keys that the JSON lacks leave the data as it was, so a second call can change the mix alone
    // and keep the bones and animations.
    static void ReadInto(PuppetData& data, const Json& json) {
        Fields f(json);
        f.Strict();
        data.Describe(f);
        f.End();
        data.OnEnabled();
    }

    std::string Log() { return std::exchange(log, {}); }

    Ref<PuppetData> data;
    Ref<Puppet> puppet;
    std::string log;
};

TEST_F(PuppetTest, OnesAreFollowedByTheQueueAndLoopsTellEachEnd) {
    auto attack = puppet->Set("Attack");
    auto idle = puppet->Queue("Idle", true);
    EXPECT_EQ(Log(), "+Attack ");
    puppet->Step(0);
    puppet->Step(0.2f);
    EXPECT_EQ(Log(), "Begin ");
    EXPECT_FLOAT_EQ(attack->Progress(), 0.5f);
    // Attack stands at 0.2 of 0.4, so the other 0.2 of this step is left over and goes to the
    // queued Idle.
    puppet->Step(0.4f);
    EXPECT_EQ(Log(), "Hit Attack. +Idle ");
    EXPECT_TRUE(attack->IsComplete());
    EXPECT_FALSE(attack->IsPlaying());
    EXPECT_EQ(puppet->Current(), idle);
    EXPECT_NEAR(idle->Time(), 0.2f, 1e-5);
    // From 0.2 to 2.2 the loop passes its end twice, at 1 and at 2, and one step tells both.
    puppet->Step(2);
    EXPECT_EQ(Log(), "Idle. Idle. ");
    EXPECT_TRUE(idle->IsPlaying());
    idle->SetSpeed(0.5f);
    // Half speed adds 0.5 to the 0.2. Idle lifts Body by 100 pixels over its length of 1, which
    // makes the 70 below.
    puppet->Step(1);
    EXPECT_NEAR(idle->Time(), 0.7f, 1e-5);
    puppet->ClearTracks();
    EXPECT_FALSE(idle->IsPlaying());
    EXPECT_NEAR(puppet->Bone("Body").at.y, 70 / PIXELS_PER_UNIT, 1e-5);  // It stays where it was.
    puppet->Rest();
    EXPECT_EQ(puppet->Bone("Body").at.y, 0);
}

TEST_F(PuppetTest, WhatTheArtLacksHasEnded) {
    std::string told;
    // An unknown animation still gives an entry, which ends even when it should loop. Handlers
    // waiting for its events are called before its completion is told, so whoever waits for the
    // hit still gets it.
    auto missing = puppet->Set("Dance", true);
    missing->OnComplete([&] { told += "complete "; });
    missing->OnEvent("Hit", [&] { told += "hit "; });
    puppet->Queue("Wave");
    EXPECT_EQ(missing->Progress(), 1);
    RunFrames(2);
    EXPECT_EQ(told, "hit complete ");
    EXPECT_EQ(puppet->Current()->Name(), "Wave");
    EXPECT_FALSE(puppet->HasAnimation("Dance"));

    auto idle = puppet->Set("Idle");
    idle->OnEvent("Hit", [&] { told += "late "; });
    // Being replaced calls the handler that still waits for Hit, though Idle has no such event.
    // Once an entry has ended, a new handler is called at once.
    puppet->Set("Attack");  // This comes in between.
    EXPECT_EQ(told, "hit complete late ");
    idle->OnEvent("Hit", [&] { told += "too late"; });
    EXPECT_EQ(told, "hit complete late too late");

    puppet->SetData(nullptr);
    auto nothing = puppet->Set("Idle", true);
    RunFrames(3);
    EXPECT_FALSE(nothing->IsPlaying());
    EXPECT_TRUE(RecordingPainter::Of(*puppet).empty());
}

TEST_F(PuppetTest, AHandlerMayChangeEverything) {
    int rounds = 0;
    // Two rounds start a new Attack and the third destroys the puppet, all from inside Step, which
    // has to cope with both. A step of 0.5 outlasts the 0.4 of Attack. The reference then tests
    // false, which ends the loop.
    puppet->Completed().Add([&](PuppetEntry& e) {
        if (e.Name() == "Attack" && ++rounds < 3) puppet->Set("Attack");
        if (rounds == 3) DestroyNow(puppet->Owner());
    });
    auto entry = puppet->Set("Attack");
    for (int i = 0; i < 10 && puppet; ++i) puppet->Step(0.5f);
    EXPECT_EQ(rounds, 3);
    EXPECT_FALSE(puppet);
    EXPECT_FALSE(entry->IsPlaying());
}

TEST_F(PuppetTest, PartsFitTogetherTurnAndChange) {
    auto quads = [&] {
        std::vector<std::pair<Ref<Texture>, Area>> all;
        for (auto& call : RecordingPainter::Of(*puppet)) {
            Area a = BoundsOf(call.vertices);
            all.push_back({call.texture, {a.min * PIXELS_PER_UNIT, a.max * PIXELS_PER_UNIT}});
        }
        return all;
    };
    auto texture = [](const char* name) { return Assets::Get<Sprite>(name)->texture; };
    auto rest = quads();
    ASSERT_EQ(rest.size(), 2u);
    EXPECT_EQ(rest[0].first, texture("bird#wing"));
    EXPECT_EQ(rest[0].second, rest[1].second);  // Both are as drawn.

    puppet->Set("Attack")->SetTime(0.4f);
    auto attack = quads();
    EXPECT_EQ(attack[1].first, texture("bird#wing_up"));  // It is now in front.
    // The wing reaches 100 pixels to the left of its joint, and a quarter turn points that end
    // straight down.
    EXPECT_NEAR(attack[1].second.min.y, -100, 1e-3);      // It has turned about its joint at (50, 0).
    EXPECT_NEAR(attack[1].second.Center().x, 50, 1e-3);
    // The light holds alpha in its highest byte and red in its lowest.
    EXPECT_EQ(RecordingPainter::Of(*puppet)[1].vertices[0].light, 0xFF0000FFu);

    puppet->Set("Wave", true, 1);  // A higher track covers what it moves.
    EXPECT_NEAR(quads()[1].second.max.y, 100, 1e-3);

    EXPECT_FALSE(puppet->SetSkin("Fire"));
    EXPECT_TRUE(puppet->SetSkin("Ice"));
    EXPECT_EQ(quads()[0].first, texture("ice#body"));
    puppet->Exchange("#body", Assets::Get<Sprite>("hat"));
    EXPECT_EQ(quads()[0].first, texture("hat"));
}

TEST_F(PuppetTest, OneAnimationPassesSoftlyIntoTheNext) {
    ReadInto(*data, Json::Parse(R"({"mix": 0.2})"));
    auto height = [&] { return puppet->Bone("Body").at.y * PIXELS_PER_UNIT; };
    puppet->Set("Idle")->SetTime(1);
    puppet->Set("Wave", true);
    EXPECT_NEAR(height(), 100, 1e-3);
    // Wave does not move Body, so Body returns from 100 to its rest at 0 within the mix of 0.2 and
    // is halfway after 0.1.
    puppet->Step(0.1f);
    EXPECT_NEAR(height(), 50, 1e-3);
    puppet->Set("Idle")->SetTime(1);  // It starts from its place, not from an end.
    EXPECT_NEAR(height(), 50, 1e-3);
    puppet->Step(0.2f);
    puppet->ClearTracks();
    puppet->Rest();
    puppet->Set("Wave");  // After a rest, it starts at once.
    EXPECT_EQ(height(), 0);
}

TEST_F(PuppetTest, ObjectsFollowABone) {
    auto hat = Entity::Make("Hat");
    auto follower = hat->Add<BoneFollower>();
    EXPECT_FALSE(follower->Follow(puppet, "Tail"));
    EXPECT_TRUE(follower->Follow(puppet, "Hat"));
    puppet->Owner()->SetPosition({2, 0});
    puppet->Owner()->SetLocalAngle(90);
    RunFrames(1);
    EXPECT_NEAR(hat->Position().x, 2 - 40 / PIXELS_PER_UNIT, 1e-5);
    EXPECT_NEAR(hat->Angle(), 90, 1e-3);
    Destroy(puppet->Owner());
    RunFrames(2);
    EXPECT_TRUE(hat);
}

TEST_F(PuppetTest, MistakesInTheDataAreNamed) {
    Assets::Problems problems;
    // One read reports four separate mistakes, so the first does not end the check: a ring of
    // parents, an unknown parent, a missing picture and an animated bone that does not exist.
    Read(R"({"art": "bird", "bones": [{"name": "A", "parent": "B"}, {"name": "B", "parent": "A"},
        {"name": "C", "parent": "X", "picture": "#nose"}], "animations": {"Go": {"bones": {"Leg": {}}}}})");
    std::string all;
    for (auto& p : problems.all) all += p + "\n";
    for (auto part : {"A hangs on itself", "C hangs on \"X\"", "no picture named \"#nose\"", "Go moves a bone \"Leg\""})
        EXPECT_NE(all.find(part), std::string::npos) << part << "\nin\n" << all;
}

}  // namespace
}  // namespace game
