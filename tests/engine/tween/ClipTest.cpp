/*
 * Plays the clips of a small panel through ClipPlayer and checks what they do to scale, fade,
 * position, angle and activity, and which operations they call. SetUp builds the panel and its
 * child "Star" anew for each test, and the starting clip has already set its first values when it
 * returns. The tests then advance the game with RunFrames. Their numbers rest on steps of 0.02
 * seconds, so five frames are half of "Show".
 */
#include "Support.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Assets.h"
#include "engine/tween/ClipPlayer.h"

namespace game {
namespace {

// The sum tells which calls ran: 11 means that both Switch(1) and Switch(10) came, once each.
class Lamp : public Component {
public:
    void Describe(Fields& f) override { f.Operation("Switch", this, &Lamp::Switch); }

    void Switch(int by) { light += by; }

    int light = 0;
};

COMPONENT(Lamp);

class ClipTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        // A key starts with its time, then come the values. The object "" is the panel itself, and
        // "#Star." sends a call to the child. The raw string needs its own delimiter because the
        // calls contain )" and would end a plain one.
        auto original =
            Assets::Template("test/panel", Json::Parse(R"json({"Lamp": {}, "ClipPlayer": {"start": "Show", "clips": {
            "Show": {"then": "Idle", "calls": [{"at": 0, "run": ["Lamp.Switch(1)"]}, {"at": 0.2, "run": ["Lamp.Switch(10)"]}],
                     "objects": {"": {"scale": [[0, 0.5], [0.2, 1, "Linear"]], "alpha": [[0, 0], [0.2, 1, "Linear"]]}}},
            "Idle": {"loop": true, "length": 0.1, "calls": [{"at": 0.05, "run": ["#Star.Lamp.Switch(1)"]}]},
            "Hide": {"objects": {"Star": {"move": [[0, 0, 0], [0.1, 0, 5, "Linear"]], "active": [[0, true], [0.1, false]]}}},
            "Turn": {"layer": 1, "objects": {"Star": {"turn": [[0, 0], [0.2, 90, "Linear"]]}}}}},
            "children": [{"name": "Star", "at": [1, 1], "Lamp": {}}]})json"));
        panel = Instantiate(original);
        star = panel->FindChild("Star");
        player = panel->Find<ClipPlayer>();
    }

    int Light(const Ref<Entity>& e) { return e->Find<Lamp>()->light; }

    Ref<Entity> panel, star;
    Ref<ClipPlayer> player;
};

TEST_F(ClipTest, TheStartingClipShowsAtOnceCallsAndPassesOn) {
    EXPECT_EQ(panel->LocalScale().x, 0.5f);
    EXPECT_EQ(FadeGroup::At(*star), 0);
    std::string ended;
    player->Ended().Add([&](const std::string& clip) { ended += clip + " "; });
    RunFrames(5);
    EXPECT_NEAR(panel->LocalScale().x, 0.75f, 1e-4);
    EXPECT_EQ(Light(panel), 1);
    RunFrames(6);
    EXPECT_EQ(Light(panel), 11);
    EXPECT_EQ(panel->LocalScale().x, 1);
    EXPECT_EQ(player->Current(), "Idle");
    // This makes 21 frames, or 0.42 seconds. "Idle" began at 0.2 and calls at 0.25 and 0.35. Its
    // rounds end at 0.3 and 0.4, and each round is told as an end.
    RunFrames(10);
    EXPECT_EQ(Light(star), 2);
    EXPECT_EQ(ended, "Show Idle Idle ");
    panel->SetActive(false);
    EXPECT_FALSE(player->IsPlaying());
    panel->SetActive(true);
    EXPECT_TRUE(player->IsPlaying("Show"));
    EXPECT_EQ(panel->LocalScale().x, 0.5f);
}

TEST_F(ClipTest, TheChildrenOfAListBeginOneAfterTheOther) {
    auto original = Assets::Template("test/item", Json::Parse(R"({"ClipPlayer": {"start": "Grow", "after": 0.1,
        "clips": {"Grow": {"objects": {"": {"scale": [[0, 0], [0.05, 1, "Linear"]]}}}}}})"));
    std::vector<Ref<Entity>> items;
    for (int i = 0; i < 3; ++i) items.push_back(Instantiate(original, star));
    auto grown = [&] { return std::ranges::count_if(items, [](auto& item) { return item->LocalScale().x > 0; }); };
    // Item i waits i times 0.1 seconds, which is five frames. The check comes after the fourth
    // frame of each wait, when the next item still has scale 0.
    for (int expected = 1; expected <= 3; ++expected) {
        RunFrames(4);
        EXPECT_EQ(grown(), expected);
        RunFrames(1);
    }
    items[2]->Find<ClipPlayer>()->Play("Grow");
    RunFrames(2);
    EXPECT_GT(items[2]->LocalScale().x, 0) << "A clip that is asked for does not wait.";
}

TEST_F(ClipTest, ObjectsMoveFromWhereTheyStandAndComeBack) {
    EXPECT_TRUE(player->Play("Hide"));
    RunFrames(2);
    star->SetLocalPosition(star->LocalPosition() + Vec2(3, 0));  // A layout could do this.
    RunFrames(10);
    EXPECT_FALSE(player->IsPlaying());
    EXPECT_LT(Distance(star->LocalPosition(), Vec2(4, 6)), 1e-5f);
    EXPECT_FALSE(star->IsActive());
    // Backwards it starts from the last key. Two frames lead back to 0.06 seconds, where the
    // offset is 3, so y is 1 + 3.
    player->Play("Hide", -1);
    RunFrames(2);
    EXPECT_NEAR(star->LocalPosition().y, 4, 1e-4);
    RunFrames(10);
    EXPECT_LT(Distance(star->LocalPosition(), Vec2(4, 1)), 1e-5f);
    EXPECT_FALSE(player->IsPlaying());
}

TEST_F(ClipTest, LayersTimesAndWhatIsMissing) {
    EXPECT_TRUE(player->Play("Turn"));
    EXPECT_TRUE(player->IsPlaying("Show"));
    EXPECT_FLOAT_EQ(player->Length(), 0.2f);
    player->SetTime(0.1f);
    EXPECT_FLOAT_EQ(star->LocalAngle(), 45);
    player->SetSpeed(0.5f);
    // Five frames at half speed add 0.05 seconds to the 0.1 set above.
    RunFrames(5);
    EXPECT_FLOAT_EQ(player->Time(), 0.15f);
    EXPECT_FALSE(player->Play("Dance"));
    EXPECT_FALSE(player->IsPlaying("Dance"));
    EXPECT_EQ(player->Length("Dance"), 0);
    player->Stop();
    EXPECT_FALSE(player->IsPlaying());
}

}  // namespace
}  // namespace game
