/*
 * Checks two components that drive others from frame to frame: a track that sets a puppet's
 * animation from a timeline, and a group that hands its light colours to its sprites. Both scenes
 * are built from JSON, in which names with a # lead to other objects of the same scene. A change
 * to the timeline or the group reaches the puppet or the sprites in the next frame.
 */
#include "Support.h"
#include "engine/puppet/Puppet.h"
#include "engine/render/SpriteRenderer.h"
#include "engine/scene/Assets.h"
#include "engine/tween/ClipPlayer.h"
#include "framework/runtime/SpriteLightmaskGroup.h"

namespace game::runtime {
namespace {

class PresentationTest : public GameTest {};

TEST_F(PresentationTest, APuppetPlaysAlongWithATimeline) {
    auto scene = Instantiate(Assets::Template("test/intro", Json::Parse(R"({
        "ClipPlayer": { "clips": { "Intro": { "length": 5 } } },
        "SkeletalTrack": { "timeline": "#Intro", "skeleton": "#Bird", "clips": [
            { "start": 1, "end": 3, "animationName": "IdleLoop", "loop": true, "offset": 0.25 },
            { "start": 3, "end": 4, "animationName": "Attack1" } ] },
        "name": "Intro", "children": [ { "name": "Bird", "Puppet": { "data": "puppets/Chick" } } ] })")));
    auto timeline = scene->Find<ClipPlayer>();
    auto bird = scene->FindInChildren<Puppet>();
    timeline->Play();
    // The timeline stands still, so it moves only when the test sets its time. Any other movement
    // of the puppet is then its own.
    timeline->SetSpeed(0);

    // The place in an animation is the time since the start of its clip plus the offset: 1.5 - 1 +
    // 0.25 is 0.75. A start belongs to its clip and an end does not, so no clip covers 4. The
    // puppet then goes on from what the row before left, IdleLoop at 0.25, and the order of the
    // rows matters.
    struct {
        float time;
        const char* animation;
        float at;
        bool byItself;
    } cases[] = {{1.5f, "IdleLoop", 0.75f, false}, {1.6f, "IdleLoop", 0.85f, false}, {3.2f, "Attack1", 0.2f, false},
                 {1, "IdleLoop", 0.25f, false},    {4, "IdleLoop", 0.25f, true},     {3.1f, "Attack1", 0.1f, false}};

    for (auto& c : cases) {
        timeline->SetTime(c.time);
        RunFrames(1);
        ASSERT_TRUE(bird->Current()) << c.time;
        EXPECT_EQ(bird->Current()->Name(), c.animation) << c.time;
        EXPECT_NEAR(bird->Current()->Time(), c.at, 0.001f) << c.time;
        // Five frames are 0.1 seconds. A puppet left to itself gets past the margin of 0.05, while
        // one held by a clip stays where it is.
        RunFrames(5);
        EXPECT_EQ(bird->Current()->Time() > c.at + 0.05f, c.byItself) << c.time;
    }
}

TEST_F(PresentationTest, SpritesAreLitByTheirGroup) {
    auto scene = Instantiate(Assets::Template("test/hills", Json::Parse(R"({
        "SpriteLightmaskGroup": { "m_sprites": [ "#Hill", "#Tree" ], "m_ambient": "#ff0000" },
        "children": [ { "name": "Hill", "SpriteRenderer": {} }, { "name": "Tree", "SpriteRenderer": {} } ] })")));
    RunFrames(1);
    // The field is changed directly, with no call to tell the group. The group has to pass its
    // colours on in later frames too, not just in the first.
    scene->Find<SpriteLightmaskGroup>()->lights.fog = Color(0, 0, 1);
    RunFrames(1);
    for (auto& sprite : scene->FindAllInChildren<SpriteRenderer>()) {
        EXPECT_EQ(sprite->Overrides().colors["_ambient"], Color(1, 0, 0));
        EXPECT_EQ(sprite->Overrides().colors["_fog"], Color(0, 0, 1));
    }
}

}  // namespace
}  // namespace game::runtime
