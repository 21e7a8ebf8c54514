/*
 * Times the search for the whole group around a tapped bubble, once through the game's
 * MatchManager and once as a hand-written flood fill over Box2D queries. Both sides place their
 * bubbles with Place and start from the last one, so they walk the same grid. Each reports an
 * error unless its final group holds all 112 bubbles.
 */
#include <box2d/box2d.h>

#include "Compare.h"
#include "core/objects/Matchable.h"
#include "core/rules/match/MatchManager.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

using namespace game;

namespace {

// A full screen of one colour: the largest group there can be.
constexpr int COLUMNS = 8, BUBBLES = 112;
// In the peer's grid, neighbours in a row or column count as touching, since 0.42 is less than
// REACH + RADIUS = 0.5. Diagonal ones are about 0.59 apart and do not.
constexpr float GAP = 0.42f, REACH = 0.3f, RADIUS = 0.2f;

// Fills rows of eight: bubble 9 is at (0.42, 0.42) and bubble 111 at (2.94, 5.46).
Vec2 Place(int i) { return Vec2(static_cast<float>(i % COLUMNS), static_cast<float>(i / COLUMNS)) * GAP; }

void GroupOurs(benchmark::State& s) {
    StaticReset::RunAll();
    Scenes::Services()->AllowMissing();  // The bubbles run without the rest of the game.
    Time::UseGivenClock();
    auto bubble = Assets::Template("Bubble", Json::Parse(R"({"use": "core/bubbles/Bubble", "Body": {"type": "Static"},
        "Matchable": {}})"));
    Ref<objects::Matchable> tapped;
    for (int i = 0; i < BUBBLES; ++i) {
        // Overwritten in each round, so the tap falls on bubble 111, where the peer starts as
        // well.
        tapped = Instantiate(bubble)->Find<objects::Matchable>();
        tapped->Owner()->SetPosition(Place(i));
        tapped->Init(0, false, false, false);
    }
    auto matcher = Entity::Make("Level")->Add<rules::MatchManager>();
    Frame::Run(0.02);
    rules::MatchManager::Matchables group;
    for (auto _ : s) matcher->FindTouchingMatchables(tapped, group);
    if (group.size() != BUBBLES) s.SkipWithError("the group is not whole");
    StaticReset::RunAll();
}

// Gathers the bodies that the circle really touches. The world's query only compares bounding
// boxes, so the exact overlap is tested here, and seen keeps a body from joining the group twice.
struct Overlaps : b2QueryCallback {
    b2CircleShape circle;
    std::vector<int> group;
    std::vector<char> seen;

    bool ReportFixture(b2Fixture* fixture) override {
        auto& body = *fixture->GetBody();
        auto i = body.GetUserData().pointer;
        if (!seen[i] &&
            b2TestOverlap(&circle, 0, fixture->GetShape(), 0, b2Transform({0, 0}, b2Rot(0)), body.GetTransform())) {
            seen[i] = true;
            group.push_back(static_cast<int>(i));
        }
        // True lets Box2D go on with the query; false would end it at this fixture.
        return true;
    }
};

void GroupPeer(benchmark::State& s) {
    b2World world(b2Vec2(0, 0));
    b2CircleShape shape;
    shape.m_radius = RADIUS;
    for (int i = 0; i < BUBBLES; ++i) {
        b2BodyDef def;
        def.position = {Place(i).x, Place(i).y};
        def.userData.pointer = static_cast<uintptr_t>(i);
        world.CreateBody(&def)->CreateFixture(&shape, 0);
    }
    Overlaps found;
    found.circle.m_radius = REACH;
    for (auto _ : s) {
        found.group = {BUBBLES - 1};
        found.seen.assign(BUBBLES, false);
        found.seen[BUBBLES - 1] = true;
        // The group is its own queue. The callback appends to it during the loop, so the size is
        // read anew each time and elements are reached by index, not by an iterator that growth
        // would break.
        for (std::size_t i = 0; i < found.group.size(); ++i) {
            Vec2 at = Place(found.group[i]);
            found.circle.m_p = {at.x, at.y};
            world.QueryAABB(&found, {{at.x - REACH, at.y - REACH}, {at.x + REACH, at.y + REACH}});
        }
    }
    if (found.group.size() != BUBBLES) s.SkipWithError("the group is not whole");
}

const Compare s_group("the group of a tap, 112 bubbles", &GroupOurs, "bare Box2D queries", &GroupPeer);

}  // namespace
