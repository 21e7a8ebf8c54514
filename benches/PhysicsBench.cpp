/*
 * Times an engine frame with 300 circles tumbling in a closed box against a plain Box2D step of
 * the same scene, and then 300 circle searches that look for an interface on what they find. The
 * two moving scenes share Start, Pull and WALLS. Both run 200 untimed steps first, and their step
 * counter carries on into the timed ones, so gravity keeps turning without a jump.
 */
#include <box2d/box2d.h>

#include "Compare.h"
#include "engine/physics/Body.h"
#include "engine/physics/Physics.h"
#include "engine/render/Renderer.h"
#include "engine/scene/Frame.h"

using namespace game;

namespace {

// 300 bubbles in a box that seems to roll, since gravity turns: they never come to rest.
constexpr int BUBBLES = 300, FIRST = 200;
constexpr float RADIUS = 0.2f, HALF = 4.5f;

// Rows of 18, with 0.05 left between circles of radius 0.2. Bubble 299 is in column 11 of row 16,
// at (1.15, 3.4), so even the last row starts inside the walls at 4.5.
Vec2 Start(int i) { return {static_cast<float>(i % 18) * 0.45f - 3.8f, static_cast<float>(i / 18) * 0.45f - 3.8f}; }

// Depends on nothing but the step number, so both scenes feel the same pull at the same step.
Vec2 Pull(int step) { return Vec2(0, -12).Turned(static_cast<float>(step) * 1.8f); }

// Its solid side is inside.
const std::vector<Vec2> WALLS = {{-HALF, -HALF}, {-HALF, HALF}, {HALF, HALF}, {HALF, -HALF}};

// Gives a bubble a renderer, as in the game, whose Draw costs nothing.
struct Picture : Renderer {
    void Draw(Painter&) override {}

    Area Bounds() const override { return {}; }
};

void FrameOurs(benchmark::State& s) {
    StaticReset::RunAll();
    Time::UseGivenClock();
    Entity::Make("Walls")->Add<EdgeCollider>()->SetPoints(WALLS, true);
    std::vector<Ref<Body>> bodies;
    for (int i = 0; i < BUBBLES; ++i) {
        auto e = Entity::Make("Bubble");
        e->SetPosition(Start(i));
        bodies.push_back(e->Add<Body>());
        e->Add<CircleCollider>()->SetRadius(RADIUS);
        e->Add<Picture>();
    }
    int step = 0;
    auto run = [&] {
        Physics::SetGravity(Pull(++step));
        Frame::Run(0.02);
    };
    while (step < FIRST) run();
    for (auto _ : s) run();
    float speed = 0;
    for (auto& b : bodies) speed += b->Velocity().Length() / BUBBLES;
    // Box2D puts resting bodies to sleep and skips them, so a pile that had settled would give too
    // good a figure.
    if (speed < 0.5f) s.SkipWithError("the bubbles stand still");
    StaticReset::RunAll();
}

void FramePeer(benchmark::State& s) {
    b2World world(b2Vec2(0, -12));
    b2BodyDef def;
    std::vector<b2Vec2> walls;
    for (auto& p : WALLS) walls.push_back({p.x, p.y});
    b2ChainShape loop;
    loop.CreateLoop(walls.data(), static_cast<int32>(walls.size()));
    // The definition still has its default type here, which is static; the loop below turns the
    // same one into a dynamic body.
    world.CreateBody(&def)->CreateFixture(&loop, 0);
    std::vector<b2Body*> bodies;
    for (int i = 0; i < BUBBLES; ++i) {
        def.type = b2_dynamicBody;
        def.position = {Start(i).x, Start(i).y};
        def.angularDamping = 0.05f;
        bodies.push_back(world.CreateBody(&def));
        b2CircleShape circle;
        circle.m_radius = RADIUS;
        b2FixtureDef fixture;
        fixture.shape = &circle;
        // One divided by the circle's area gives each bubble a mass of 1: the area is about 0.126,
        // so the density is about 7.96.
        fixture.density = 1 / (b2_pi * RADIUS * RADIUS);
        fixture.friction = 0.4f;
        bodies.back()->CreateFixture(&fixture);
    }
    int step = 0;
    auto run = [&] {
        Vec2 pull = Pull(++step);
        world.SetGravity({pull.x, pull.y});
        // New gravity does not wake a sleeping body in Box2D, and the step would leave it out.
        for (auto* b : bodies) b->SetAwake(true);
        world.Step(0.02f, 8, 3);
    };
    while (step < FIRST) run();
    for (auto _ : s) run();
    float speed = 0;
    for (auto* b : bodies) speed += b->GetLinearVelocity().Length() / BUBBLES;
    if (speed < 0.5f) s.SkipWithError("the bubbles stand still");
}

const Compare s_frame("frame with 300 moving bubbles", &FrameOurs, "a bare Box2D step of the same", &FramePeer);

// What a blast does: finds the colliders around and asks each for the part of its object that can be hit.
struct IHittable {
    virtual ~IHittable() = default;
};

struct Skin : Component, IHittable {};

void Blast(benchmark::State& s) {
    StaticReset::RunAll();
    for (int i = 0; i < BUBBLES; ++i) {
        auto e = Entity::Make("Bubble");
        e->SetPosition(Start(i));
        e->Add<Body>();
        e->Add<Picture>();
        e->Add<Skin>();
        // The collider is on a child and Skin on its parent, so the lookup in the loop has to
        // climb to find the interface.
        Entity::Make("Collider", e)->Add<CircleCollider>()->SetRadius(RADIUS);
    }
    Physics::Found found;
    std::size_t hits = 0;
    for (auto _ : s)
        for (int i = 0; i < BUBBLES; ++i) {
            Physics::InCircle(Start(i), 0.6f, found);
            // Counting the finds puts the result of each lookup to use and lets the check below
            // notice a blast that hits nothing.
            for (auto& c : found) hits += static_cast<bool>(c->OwnerPtr()->FindInParents<IHittable>());
        }
    if (!hits) s.SkipWithError("nothing was found");
    StaticReset::RunAll();
}

const Compare s_blast("300 blasts that look up what they hit", &Blast);

}  // namespace
