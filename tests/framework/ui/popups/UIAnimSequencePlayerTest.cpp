#include "framework/ui/popups/UIAnimSequencePlayer.h"

#include "Support.h"

namespace game::ui {
namespace {

std::string s_log;

class Singer : public Component {
public:
    void Describe(Fields& f) override { f.Operation("Sing", this, &Singer::Sing); }

    void Sing(int note) { s_log += std::to_string(note); }
};

COMPONENT(Singer);

class UIAnimSequencePlayerTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        s_log.clear();
    }

    // A player that does not play by itself, with one sequence named "Test" and two objects below it.
    Ref<UIAnimSequencePlayer> Make(const std::string& elements) {
        auto sequence = New<UIAnimSequence>();
        ReadJson(Json::Parse(elements), sequence->Elements);
        Assets::Put("Test", sequence);
        auto player = Instantiate(Assets::Template("player", Json::Parse(R"({ "rect": {}, "Singer": {},
            "UIAnimSequencePlayer": {
                "m_defaultAnimSequence": "Test", "PlayOnAwake": false, "SetToInitialStateOnAwake": false },
            "children": [ { "name": "A", "rect": { "at": [ 10, 20 ] } }, { "name": "B", "rect": {} } ] })")));
        m_a = player->FindChild("A");
        m_b = player->FindChild("B");
        return player->Find<UIAnimSequencePlayer>();
    }

    Vec2 A() const { return m_a->Rect().AnchoredPosition(); }

    Ref<Entity> m_a, m_b;
};

TEST_F(UIAnimSequencePlayerTest, StepsFollowEachOtherUnlessLinked) {
    // A from 0.1 to 0.4; B together with it, but 0.05 later; A again from 0.6 to 0.9.
    auto player = Make(R"([
        { "TargetPath": "A", "Delay": 0.1, "Duration": 0.3, "Actions": [ { "Type": "Move", "Vector": [ 30, 0 ] } ] },
        { "TargetPath": "B", "Delay": 0.05, "Duration": 0.1, "LinkToPrevious": true, "Actions": [ { "Type": "Hide" } ] },
        { "TargetPath": "A", "Delay": 0.2, "Duration": 0.3, "Actions": [
            { "Type": "Fly", "Direction": "To", "TravelDirection": "Up", "Float": 100 } ] } ])");
    int ended = 0;
    player->OnAnimationCompleted().Add([&] { ++ended; });
    player->Play();
    player->Play();
    EXPECT_EQ(A(), Vec2(40, 20));
    RunFrames(4);
    EXPECT_EQ(A(), Vec2(40, 20));
    RunFrames(8);
    EXPECT_TRUE(m_b->IsActive());
    RunFrames(1);
    EXPECT_FALSE(m_b->IsActive());
    RunFrames(7);
    EXPECT_NEAR(A().x, 10, 1e-3);
    RunFrames(24);
    EXPECT_GT(A().y, 100);
    EXPECT_TRUE(player->Animating());
    RunFrames(1);
    EXPECT_FALSE(player->Animating());
    EXPECT_EQ(A(), Vec2(10, 20));  // Everything is as before.
    EXPECT_TRUE(m_b->IsActive());
    EXPECT_EQ(ended, 1);
}

TEST_F(UIAnimSequencePlayerTest, WithoutResetItStaysAndPlaysAnewTheNextTime) {
    auto player = Make(R"([ { "TargetPath": "A", "Duration": 0.1, "Actions": [
        { "Type": "Scale", "Direction": "To", "Vector": [ 2, 2 ] }, { "Type": "RotateZ", "Direction": "To", "Float": 90 } ] } ])");
    for (float angle : {90.0f, 180.0f}) {
        player->Play("Test", false);
        RunFrames(6);
        EXPECT_FALSE(player->Animating());
        EXPECT_EQ(m_a->LocalScale(), Vec2(2, 2));
        EXPECT_NEAR(m_a->LocalAngle(), angle, 1e-3);
    }
    player->Play("Unknown", true);
    EXPECT_FALSE(player->Animating());
}

TEST_F(UIAnimSequencePlayerTest, APreparedOneWaitsAtItsStart) {
    auto player = Make(R"([
        { "TargetPath": "A", "Duration": 0.2, "Actions": [ { "Type": "Move", "Vector": [ 30, 0 ] } ] } ])");
    player->Prepare();
    RunFrames(5);
    EXPECT_EQ(A().x, 40);
    player->Play();
    RunFrames(9);
    EXPECT_TRUE(player->Animating());  // It plays all of it, not only the rest since the preparation.
    RunFrames(1);
    EXPECT_FALSE(player->Animating());
    EXPECT_EQ(A().x, 10);

    player->Prepare();
    RunFrames(9);
    EXPECT_EQ(A().x, 40);
    RunFrames(2);  // Nobody has played it.
    EXPECT_EQ(A().x, 10);
}

TEST_F(UIAnimSequencePlayerTest, CallsOperationsAndNamesWhatIsWrong) {
    auto player = Make(R"json([
        { "TargetPath": "player", "Duration": 0.1, "Actions": [
            { "Type": "Event", "Event": [ "Singer.Sing(5)", "Singer.Dance" ] } ] },
        { "TargetPath": "Nobody", "Actions": [ { "Type": "Show" } ] } ])json");
    player->Play();
    RunFrames(6);
    EXPECT_EQ(s_log, "5");
    ExpectError("Singer has no operation \"Dance\"");
    Make(R"([ { "Actions": [ { "Type": "Show" } ] } ])")->Play();
    ExpectError("Step has no target object");
}

}  // namespace
}  // namespace game::ui
