/*
 * Tests the physics through the scene: entities get bodies, colliders and joints, frames run, and
 * then places, queries and told touches are compared. Small helpers make the entities and turn
 * found colliders into a string of their names. A step lasts 0.02 s, which most expected numbers
 * build on. Tests that need bodies to stay put switch gravity off or ask before a frame runs.
 */
#include "engine/physics/Physics.h"

#include "Support.h"
#include "engine/physics/Body.h"
#include "engine/physics/HingeJoint.h"
#include "engine/render/Camera.h"
#include "engine/scene/Pool.h"

namespace game {
namespace {

// Writes down what it is told: hits are counted, and triggers are added as "+name" and "-name", so
// one string shows both number and order.
class Ear : public Component, public ICollisionListener, public ITriggerListener {
public:
    void OnCollisionEnter(const Contact& c) override {
        ++hits;
        // This is a copy, as the tests read it long after the call.
        last = c;
        if (onHit) onHit();
    }

    void OnTriggerEnter(const Ref<Collider>& other) override { heard += "+" + other->Owner()->Name(); }

    void OnTriggerExit(const Ref<Collider>& other) override { heard += "-" + other->Owner()->Name(); }

    int hits = 0;
    Contact last;
    std::string heard;
    Action<> onHit;
};

class PhysicsTest : public GameTest {
protected:
    // It has a body and falls as soon as frames run under gravity.
    static Ref<Entity> Bubble(const char* name, Vec2 at, float radius = 0.2f) {
        auto e = Entity::Make(name);
        e->SetPosition(at);
        e->Add<Body>();
        e->Add<CircleCollider>()->SetRadius(radius);
        return e;
    }

    // It has no body, so it stands still unless a test adds one or puts it under another.
    static Ref<Entity> Box(const char* name, Vec2 at, Vec2 size, bool trigger = false) {
        auto e = Entity::Make(name);
        e->SetPosition(at);
        auto box = e->Add<BoxCollider>();
        box->SetSize(size);
        box->SetTrigger(trigger);
        return e;
    }

    // Joins the names in the order the query gave, with nothing between them, so the tests compare
    // the order, too.
    std::string Found() {
        std::string names;
        for (auto& c : m_found) names += c->Owner()->Name();
        return names;
    }

    // A radius of 0 asks about a single point.
    std::string InCircle(Vec2 at, float radius, PhysicsFilter filter = {}) {
        Physics::InCircle(at, radius, m_found, filter);
        return Found();
    }

    Physics::Found m_found;
};

TEST_F(PhysicsTest, ABowlOfBubblesComesToRestAlwaysInTheSameWay) {
    // This is the original for the pool. It is switched off so that it does not fall into the bowl
    // itself.
    auto bubble = Bubble("Bubble", {0, 0});
    bubble->SetActive(false);
    std::vector<Vec2> ends[2];
    for (auto& end : ends) {
        // Both runs draw the same starting places from the same seed, so a difference at the end
        // can come from the simulation alone.
        Random::Shared().Seed(7);
        auto bowl = Entity::Make("Bowl");
        bowl->Add<EdgeCollider>()->SetPoints(
            {{-1.7f, 12}, {-1.7f, -2.2f}, {-0.8f, -2.8f}, {0.8f, -2.8f}, {1.7f, -2.2f}, {1.7f, 12}});
        std::vector<Ref<Entity>> bubbles;
        for (int i = 0; i < 80; ++i) {
            // The heights go from -2 to 5.9 in steps of 0.1, less than a bubble's width of 0.4.
            // Many start inside each other and must be pushed apart.
            Vec2 at(Random::Shared().Range(-1.4f, 1.4f), -2 + 0.1f * static_cast<float>(i));
            bubbles.push_back(Pool::Take(bubble, at));
            bubbles.back()->SetActive(true);
            // A bubble from the pool may still be turned from the run before, which would change
            // this one.
            bubbles.back()->SetAngle(0);
        }
        RunFrames(120);
        int moving = 0;
        for (auto& b : bubbles) {
            moving += b->Find<Body>()->Velocity().Length() > 0.2f;
            // The walls are at 1.7 and the bottom at -2.8. Less the radius, a centre can reach 1.5
            // and -2.6, and 0.02 is left for pressing in.
            EXPECT_TRUE(Area({-1.52f, -2.62f}, {1.52f, 3}).Contains(b->Position())) << b->Position().y;
            end.push_back(b->Position());
            // The angle travels as a vector, so one comparison covers places and angles.
            end.push_back({b->LocalAngle(), 0});
        }
        EXPECT_LT(moving, 8);
        for (auto b = bubbles.rbegin(); b != bubbles.rend(); ++b) Pool::Return(*b);  // The next run takes others.
        // It goes at once, so the second run does not have two bowls.
        DestroyNow(bowl);
    }
    // The comparison is exact, without a tolerance: the smallest difference in the order of work
    // would show.
    EXPECT_EQ(ends[0], ends[1]);
}

TEST_F(PhysicsTest, QueriesSeeWhatTheSameFrameChanged) {
    // No frame runs in this whole test. Each query must itself take in the changes made since the
    // last one.
    auto a = Bubble("a", {0, 0}), b = Bubble("b", {1, 0}), c = Box("c", {2, 0}, {0.4f, 0.4f}, true);
    // Each bubble's edge is 0.5 - 0.2 = 0.3 away, so 0.31 just reaches both.
    EXPECT_EQ(InCircle({0.5f, 0}, 0.31f), "ab");
    b->SetPosition({0, 0.1f});
    EXPECT_EQ(InCircle({0, 0}, 0), "ab");
    EXPECT_EQ(InCircle({2, 0}, 0.1f), "c");
    EXPECT_EQ(InCircle({2, 0}, 0.1f, {.triggers = false}), "");
    a->SetLayer(Layers::Find("Touchable"));
    EXPECT_EQ(InCircle({0, 0}, 3, {Layers::Mask({"Touchable"})}), "a");
    b->SetLocalScale(3);
    // At three times the size, the radius is 0.6, and the point lies right on the edge.
    EXPECT_EQ(InCircle({0.6f, 0.1f}, 0), "b");
    b->SetLocalScale(0);
    // The circle stays 0.1 - 0.085 = 0.015 away from b's centre, so a bubble scaled to nothing
    // must not be found. The centre of a is 0.14 away, within its 0.2.
    EXPECT_EQ(InCircle({0.1f, 0.1f}, 0.085f), "a");
    b->SetActive(false);
    a->Find<CircleCollider>()->SetEnabled(false);
    EXPECT_EQ(InCircle({0, 0}, 3), "c");
    a->Find<CircleCollider>()->SetEnabled(true);
    a->Find<Body>()->SetSimulated(false);
    EXPECT_EQ(InCircle({0, 0}, 3), "c");
    auto carrier = Entity::Make("carrier");
    c->SetParent(carrier);
    // Turned by 90 degrees and stretched, the local (2, 0) of c becomes (0, 4), so c is at (0, 9).
    // Its doubled side now stands upright.
    carrier->SetPositionAndAngle({0, 5}, 90);
    carrier->SetLocalScale({2, 1});
    Physics::InBox({0, 9}, {0.01f, 0.78f}, 0, m_found);
    EXPECT_EQ(Found(), "c");
    // c reaches to x = 0.2. Had the stretch stayed across, it would reach 0.4 and be found here.
    Physics::InBox({0.3f, 9}, {0.1f, 3}, 0, m_found);
    EXPECT_EQ(Found(), "");
    EXPECT_THROW(InCircle({NAN, 0}, 1), ArgumentError);
}

TEST_F(PhysicsTest, RaysHitTheNearestFirstAndWhatTheyStartIn) {
    Bubble("far", {3, 0});
    Bubble("near", {1, 0});
    Box("start", {0, 0}, {0.5f, 0.5f}, true);
    Entity::Make("line")->Add<EdgeCollider>()->SetPoints({{2, -1}, {2, 1}});
    std::vector<RayHit> hits;
    Physics::RayAll({0, 0}, {1, 0}, 10, hits);
    std::string names;
    for (auto& hit : hits) names += hit.collider->Owner()->Name() + " ";
    // The ray starts inside the first box, which counts as a hit at distance 0. The others follow
    // by distance and not in the order they were made.
    EXPECT_EQ(names, "start near line far ");
    EXPECT_EQ(hits[0].distance, 0);
    EXPECT_NEAR(hits[1].point.x, 0.8f, 1e-4);
    EXPECT_NEAR(hits[1].normal.x, -1, 1e-4);
    EXPECT_NEAR(hits[3].distance, 2.8f, 1e-4);
    EXPECT_EQ(Physics::Line({5, 0}, {-5, 0}).collider->Owner()->Name(), "far");
    // This begins behind "near", whose edge is at 1.2, so the line at x = 2 comes first.
    EXPECT_EQ(Physics::Line({1.5f, 0}, {4, 0}).collider->Owner()->Name(), "line");
    EXPECT_EQ(Physics::Ray({0, 0}, {1, 0}, 10, {.triggers = false}).collider->Owner()->Name(), "near");
    // A ray without a direction hits nothing. The box around its start does not count, as it is a
    // trigger.
    EXPECT_FALSE(Physics::Ray({0, 0}, {0, 0}, 10, {.triggers = false}));
}

TEST_F(PhysicsTest, TouchesAreToldOncePerPair) {
    auto floor = Entity::Make("floor");
    // The ground has a crest in the middle and a dip on each side, so it is not convex and
    // consists of several parts. Rolling from one to the next must not count as a new hit.
    floor->Add<PolygonCollider>()->SetPoints({{-5, 0}, {-5, -2}, {5, -2}, {5, 0}, {2, -0.1f}, {0, 0}, {-2, -0.1f}});
    auto zone = Box("zone", {0, 0.5f}, {1, 1}, true);
    auto ball = Bubble("ball", {-4, 2});
    auto ear = ball->Add<Ear>(), zoneEar = zone->Add<Ear>();
    RunFrames(50);
    EXPECT_EQ(ear->hits, 1);
    EXPECT_NEAR(ear->last.speed, 6.6f, 0.3f);
    EXPECT_GT(ear->last.normal.y, 0.9f);
    EXPECT_EQ(ear->last.other->Owner(), floor);
    std::vector<Contact> contacts;
    ball->Find<Body>()->Contacts(contacts);
    ASSERT_FALSE(contacts.empty());
    EXPECT_GT(contacts[0].normal.y, 0.9f);
    for (int i = 0; i < 150; ++i) {  // It rolls over all parts of the ground and grows meanwhile.
        // The ball is pushed sideways, while its fall stays as the simulation made it.
        ball->Find<Body>()->SetVelocity({3, ball->Find<Body>()->Velocity().y});
        // Each change of size changes the shape during a touch. The zone must not hear of a
        // leaving and a new entering because of it.
        ball->SetLocalScale(1 + 0.002f * static_cast<float>(i));
        RunFrames(1);
    }
    EXPECT_LE(ear->hits, 3);  // The crest in the middle may throw it up.
    EXPECT_EQ(ear->heard, "+zone-zone");
    EXPECT_EQ(zoneEar->heard, "+ball-ball");
}

TEST_F(PhysicsTest, LeavingIsToldHoweverItHappens) {
    Physics::SetGravity({0, 0});
    auto zone = Box("zone", {0, 0}, {4, 4}, true);
    auto ear = zone->Add<Ear>();
    // Gives what was heard and empties it, so each check covers the time since the one before.
    auto told = [&] { return std::exchange(ear->heard, {}); };
    Ref<Entity> all[] = {Bubble("a", {-1, 0}), Bubble("b", {0, 0}), Bubble("c", {1, 0}), Bubble("d", {0, 1})};
    RunFrames(2);
    // Four times "+" and a letter make 8. The order of entering is left open.
    EXPECT_EQ(told().size(), 8u);
    // Changing the type to and fro keeps the touch, so nothing is told.
    all[0]->Find<Body>()->SetType(BodyType::Kinematic);
    RunFrames(2);
    all[0]->Find<Body>()->SetType(BodyType::Dynamic);
    RunFrames(2);
    EXPECT_EQ(told(), "");
    all[0]->SetActive(false);
    all[1]->Find<Collider>()->SetEnabled(false);
    all[2]->Find<Body>()->SetSimulated(false);
    DestroyNow(all[3]);
    // No frame has run since these four changes: each leaving is told at once, in the order of the
    // calls.
    EXPECT_EQ(told(), "-a-b-c-d");
    all[0]->SetActive(true);
    all[2]->Find<Body>()->SetSimulated(true);
    RunFrames(2);
    EXPECT_EQ(told().size(), 4u);
    // Moving away is noticed by the simulation, so this one needs frames.
    all[0]->SetPosition({9, 0});
    RunFrames(2);
    EXPECT_EQ(told(), "-a");
    // c is the last one inside. The zone still tells of it as it is switched off itself.
    zone->SetActive(false);
    EXPECT_EQ(told(), "-c");
}

TEST_F(PhysicsTest, TriggersFeelWhatOnlyMovesAsItIsTold) {
    auto zone = Box("zone", {0, 0}, {1, 1}, true), platform = Box("platform", {-2, 0}, {0.5f, 0.5f});
    auto body = platform->Add<Body>();
    body->SetType(BodyType::Kinematic);
    auto ear = platform->Add<Ear>();
    // 100 steps of 0.04 lead from -2 to 2, right through the zone.
    for (int i = 0; i < 100; ++i) {
        body->MoveTo(platform->Position() + Vec2(0.04f, 0));
        RunFrames(1);
    }
    EXPECT_NEAR(platform->Position().x, 2, 1e-3);
    // MoveTo moves for its step and leaves no speed behind.
    EXPECT_EQ(body->Velocity(), Vec2());
    EXPECT_EQ(ear->heard, "+zone-zone");
    // Putting it there directly, without MoveTo, must make a touch as well.
    platform->SetPosition({0, 0});
    RunFrames(1);
    EXPECT_TRUE(body->Touches(zone->Find<Collider>()));
}

TEST_F(PhysicsTest, AListenerMayDestroyBothAndMakeOthers) {
    Box("floor", {0, -1}, {10, 1});
    auto a = Bubble("a", {0, 0});
    auto ear = a->Add<Ear>();
    ear->onHit = [&] {
        Bubble("child", {1, 0});
        DestroyNow(Scenes::FindPath("floor"));
        // This destroys the ear that holds the running handler, in the middle of the physics' call
        // to it.
        DestroyNow(a);
    };
    RunFrames(40);
    EXPECT_FALSE(a);
    // The floor's top is at -0.5. The child can get below -1 only if the floor is really gone.
    EXPECT_LT(Scenes::FindPath("child")->Position().y, -1);
}

TEST_F(PhysicsTest, CollidersBelongToTheNearestBody) {
    auto top = Bubble("top", {0, 0}), part = Box("part", {1, 0}, {0.2f, 0.2f});
    part->SetParent(top);
    auto collider = part->Find<Collider>();
    // The box has no body of its own, so the one of its parent counts, and it falls along.
    EXPECT_EQ(collider->GetBody(), top->Find<Body>());
    RunFrames(20);
    EXPECT_EQ(InCircle({1, top->Position().y}, 0.05f), "part");
    part->SetParent(nullptr);
    RunFrames(20);
    // Without a parent it has no body and stays where it was let go.
    EXPECT_EQ(collider->GetBody(), nullptr);
    EXPECT_EQ(InCircle(part->Position(), 0.05f), "part");
    float height = part->Position().y;
    part->Add<Body>()->SetMass(3);
    RunFrames(20);
    EXPECT_LT(part->Position().y, height - 0.5f);
    Destroy(part->Find<Body>());
    // Destroy does not act at once, so one frame passes before the height is taken. After that it
    // must not change at all.
    RunFrames(1);
    height = part->Position().y;
    RunFrames(5);
    EXPECT_EQ(part->Position().y, height);
    EXPECT_EQ(InCircle(part->Position(), 0.05f), "part");
}

TEST_F(PhysicsTest, ForcesImpulsesAndIgnoredPairs) {
    Physics::SetGravity({0, 0});
    auto a = Bubble("a", {0, 0}), b = Bubble("b", {1, 0});
    auto body = a->Find<Body>();
    body->SetMass(2);
    body->AddForce({50, 0});
    body->AddForce({50, 0});
    RunFrames(1);
    // The forces add up for one step: 100 / 2 * 0.02 = 1. After the next step it is still 1, as
    // they are used up.
    EXPECT_NEAR(body->Velocity().x, 1, 1e-4);
    RunFrames(1);
    EXPECT_NEAR(body->Velocity().x, 1, 1e-4);
    body->AddImpulse({2, 0});
    // An impulse acts at once, without a frame: 2 / 2 = 1 more.
    EXPECT_NEAR(body->Velocity().x, 2, 1e-4);
    Physics::Ignore(a->Find<Collider>(), b->Find<Collider>());
    EXPECT_TRUE(Physics::Ignores(b->Find<Collider>(), a->Find<Collider>()));
    // At a speed of 2, 40 steps lead 1.6 units on, through b. b must not have moved at all.
    RunFrames(40);
    EXPECT_GT(a->Position().x, 1.5f);
    EXPECT_EQ(b->Position(), Vec2(1, 0));
    EXPECT_THROW(body->AddForce({NAN, 0}), ArgumentError);
}

TEST_F(PhysicsTest, HingesHoldUntilTheyAreRemoved) {
    auto nail = Box("nail", {0, 0}, {0.1f, 0.1f});
    nail->Add<Body>()->SetType(BodyType::Static);
    auto a = Bubble("a", {1, 0}), b = Bubble("b", {2, 0});
    auto first = a->Add<HingeJoint>(), second = b->Add<HingeJoint>();
    first->SetConnected(nail->Find<Body>());
    // The anchor is on the nail's place, seen from a. The second joint hangs b on a in the same
    // way, which makes a chain.
    first->SetAnchor({-1, 0});
    first->SetLimits({-30, 30});
    second->SetConnected(a->Find<Body>());
    second->SetAnchor({-1, 0});
    RunFrames(100);
    EXPECT_NEAR(a->Position().Length(), 1, 0.02);
    // Gravity pulls it down as far as the limit lets it.
    EXPECT_NEAR(a->Position().Angle(), -30, 2);
    EXPECT_NEAR(Distance(a->Position(), b->Position()), 1, 0.02);
    // Without its hinge to the nail, a falls, but the other joint still holds b at its distance.
    Destroy(first);
    RunFrames(40);
    EXPECT_LT(a->Position().y, -2);
    EXPECT_NEAR(Distance(a->Position(), b->Position()), 1, 0.02);
}

TEST_F(PhysicsTest, ImpossibleShapesAndPlacesAreRefused) {
    auto a = Bubble("a", {0, 0}, NAN), b = Box("b", {0, 0}, {1, 0});
    auto line = Entity::Make("line")->Add<PolygonCollider>();
    // These three points lie on one line.
    line->SetPoints({{0, 0}, {1, 1}, {2, 2}});
    EXPECT_EQ(InCircle({0, 0}, 5), "");
    ExpectError("a/CircleCollider touches nothing, it has no radius");
    ExpectError("b/BoxCollider touches nothing, it has no size");
    ExpectError("line/PolygonCollider touches nothing, it has no area");
    // A refused shape is not lost: a good radius brings it back.
    a->Find<CircleCollider>()->SetRadius(0.2f);
    EXPECT_EQ(InCircle({0, 0}, 5), "a");
    a->SetPosition({INFINITY, 0});
    RunFrames(1);
    ExpectError("a was put at a place that is no number");
    // The impossible place is not taken over, and the body goes on from where it was.
    EXPECT_NEAR(a->Position().x, 0, 1e-3);
}

TEST_F(PhysicsTest, TheWorldStandsStillUntilCodeMovesIt) {
    auto a = Bubble("a", {0, 0});
    Physics::SetRunning(false);
    RunFrames(10);
    EXPECT_EQ(a->Position(), Vec2());
    // This moves the world although it is not running.
    Physics::Simulate(0.1f);
    EXPECT_LT(a->Position().y, -0.1f);
}

TEST_F(PhysicsTest, DrawingGlidesWhileGameCodeReadsSteps) {
    static float s_drawn;
    static Ref<Entity> s_ball;
    // The static makes sure that the handler is added once, even if the test runs again. As it
    // stays after the test, what it reads is static, too.
    static const bool s_registered =
        (Frame::On(Phase::Draw, [] { s_drawn = s_ball ? s_ball->Position().x : 0; }), true);
    ASSERT_TRUE(s_registered);
    Physics::SetGravity({0, 0});
    Entity::Make("camera")->Add<Camera>();
    s_ball = Bubble("ball", {0, 0});
    s_ball->Find<Body>()->SetVelocity({1, 0});
    float before = -1;
    for (int i = 0; i < 20; ++i) {
        Frame::Run(0.008);
        float step = s_ball->Position().x;
        // Frames of 0.008 s are shorter than a step, so game code sees whole multiples of 0.02
        // here.
        EXPECT_NEAR(std::remainder(step, 0.02f), 0, 1e-5);
        // The drawing runs one step behind, between the last two steps. After 4 frames, at 0.032
        // s, the body is at 0.02 and drawn at 0.012.
        EXPECT_NEAR(s_drawn, std::max(0.0f, 0.008f * static_cast<float>(i + 1) - 0.02f), 1e-5);
        EXPECT_GE(s_drawn, before);
        before = s_drawn;
    }
    s_ball->SetPosition({5, 0});
    Frame::Run(0.001);
    // A body that is put somewhere is drawn there at once. It must not glide over from the old
    // place.
    EXPECT_EQ(s_drawn, 5);
    // The handler lives on, so the ball is let go here.
    s_ball = nullptr;
}

TEST_F(PhysicsTest, ShapesAnswerForThemselves) {
    auto box = Box("box", {2, 0}, {2, 1});
    // Turned, the box is 1 wide and 2 high: x goes from 1.5 to 2.5 and y from -1 to 1. Both points
    // below would give the opposite answer without the turn.
    box->SetAngle(90);
    auto collider = box->Find<Collider>();
    EXPECT_NEAR(collider->Bounds().min.x, 1.5f, 1e-5);
    EXPECT_NEAR(collider->Bounds().max.y, 1, 1e-5);
    EXPECT_TRUE(collider->Contains({2, 0.9f}));
    EXPECT_FALSE(collider->Contains({2.9f, 0}));
    // A point inside is its own closest point.
    EXPECT_EQ(collider->Closest({2, 0.5f}), Vec2(2, 0.5f));
    EXPECT_NEAR(collider->Closest({5, 0.5f}).x, 2.5f, 1e-5);
    auto circle = Bubble("circle", {0, 0}, 1)->Find<Collider>();
    EXPECT_NEAR(circle->Closest({0, 3}).y, 1, 1e-5);
}

}  // namespace
}  // namespace game
