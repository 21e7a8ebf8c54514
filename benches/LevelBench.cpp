// The fullest of the levels, built and played.
#include <box2d/box2d.h>

#include <ctime>

#include "Compare.h"
#include "core/boosters/Booster.h"
#include "core/boosters/BoosterManager.h"
#include "core/level/format/LevelJson.h"
#include "core/level/root/TevikLevel.h"
#include "engine/files/Zip.h"
#include "engine/physics/Body.h"
#include "engine/physics/Outline.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Content.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scene.h"

using namespace game;
using level::TevikLevel;

namespace {

constexpr float STEP = 0.02f;

const std::string& FullestLevel() {
    static const std::string text = [] {
        std::string fullest;
        int most = 0;
        for (int number = 1; auto pack = Content::Read("LevelPack/LevelPack" + std::to_string(number) + ".zip");
             ++number) {
            auto files = Zip(*pack).ReadAll();
            for (auto& file : *files) {
                auto data = level::LevelJson::DeserializeLevelDataFromJson(file.bytes);
                if (!data->SpawnDefinition()) continue;  // This file lists the pack's levels.
                int pieces = data->SpawnDefinition()->TotalAmount + static_cast<int>(data->LevelObjectDatas.size());
                if (pieces > most) fullest = file.bytes;
                most = std::max(most, pieces);
            }
        }
        return fullest;
    }();
    return text;
}

Ref<TevikLevel> OpenScene() {
    StaticReset::RunAll();
    Scenes::Services()->AllowMissing();  // The board runs without the rest of the game.
    Time::UseGivenClock();
    Random::Shared().Seed(1);
    Scenes::Load("CoreLevel");
    Frame::Run(STEP);
    return Scenes::Find<TevikLevel>();
}

// --- building it

void BuildLevel(benchmark::State& s) {
    auto level = OpenScene();
    for (auto _ : s)
        if (!level->CreateLevelFromJson(FullestLevel())) s.SkipWithError("the level was refused");
    StaticReset::RunAll();
}

void ParseLevel(benchmark::State& s) {
    for (auto _ : s) benchmark::DoNotOptimize(Json::Parse(FullestLevel()));
}

const Compare s_build("a level's document to its board", &BuildLevel, "parsing its text", &ParseLevel);

// --- playing it: the ground seems to rock, so that no piece comes to rest

Vec2 Pull(int step) { return Vec2(0, -12).Turned(30 * std::sin(static_cast<float>(step) * 0.05f)); }

Ref<TevikLevel> OpenFullBoard() {
    auto level = OpenScene();
    level->CreateLevelFromJson(FullestLevel());
    for (int i = 0; i < 400; ++i) Frame::Run(STEP);
    return level;
}

double ProcessorMs() {  // Only this thread counts, not other work on the machine.
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
}

double TimeOneFrame() {
    double start = ProcessorMs();
    Frame::Run(STEP);
    return ProcessorMs() - start;
}

double Percentile(std::vector<double> times, std::size_t percent) {
    std::ranges::sort(times);
    return times[times.size() * percent / 100];
}

void CheckSlowFrames(benchmark::State& s, const std::vector<double>& times) {
    constexpr double LONGEST = 4;  // 99 of 100 frames must take fewer milliseconds than this.
    if (double slow = Percentile(times, 99); times.size() >= 100 && slow > LONGEST)
        s.SkipWithError(("one frame of a hundred takes " + std::to_string(slow) + " ms").c_str());
}

void PlayFrame(benchmark::State& s) {
    auto level = OpenFullBoard();
    std::vector<double> times;
    int step = 0;
    for (auto _ : s) {
        Physics::SetGravity(Pull(++step));
        times.push_back(TimeOneFrame());
    }
    CheckSlowFrames(s, times);
    StaticReset::RunAll();
}

// Five birds lie in a zigzag through the heap of a fresh board, and go off one after the other.
Ref<TevikLevel> StartChainOfBlasts() {
    using enum records::BlastFlag;
    auto level = OpenFullBoard();
    std::vector<Ref<boosters::Booster>> birds;
    for (Vec2 at(-0.8f, 0.6f); auto blast : {Horizontal, Circle, Horizontal, Circle, Horizontal}) {
        auto bird = level->Boosters()->CreateBooster(blast, /*matched=*/5, at, records::BoosterFormType::Matched,
                                                     /*isBrandedSpell=*/false, /*isMergeable=*/false);
        birds.push_back(bird->Find<boosters::Booster>());
        at = {-at.x, at.y - 0.55f};
    }
    level->Boosters()->AddActivatedBoostersToQueue(birds);
    return level;
}

// The figure is the median of the frames in which birds are going off.
void PlayBlastFrame(benchmark::State& s) {
    Ref<TevikLevel> level;
    std::vector<double> times;
    for (auto _ : s) {
        if (!level || !level->Boosters()->HasActiveBoosters()) level = StartChainOfBlasts();
        times.push_back(TimeOneFrame());
    }
    s.counters[Compare::FIGURE] = Percentile(times, 50) * 1e6;
    CheckSlowFrames(s, times);
    StaticReset::RunAll();
}

// The same bodies in a world of their own.
void AddShapes(const Collider& collider, b2Body& body) {
    b2FixtureDef fixture;
    fixture.friction = 0.2f;
    fixture.restitution = 0.25f;
    fixture.density = 8;
    if (auto* circle = dynamic_cast<const CircleCollider*>(&collider)) {
        b2CircleShape shape;
        shape.m_radius = circle->WorldRadius();
        fixture.shape = &shape;
        body.CreateFixture(&fixture);
        return;
    }
    std::vector<Vec2> outline;
    if (auto* polygon = dynamic_cast<const PolygonCollider*>(&collider)) outline = polygon->Points();
    if (auto* box = dynamic_cast<const BoxCollider*>(&collider)) {
        Vec2 half = box->Size() / 2;
        outline = {-half, {half.x, -half.y}, half, {-half.x, half.y}};
    }
    for (auto& part : Outline::ConvexParts(outline, b2_maxPolygonVertices)) {
        std::vector<b2Vec2> corners;
        for (auto point : part) {
            Vec2 at = collider.OwnerPtr()->ToWorld(point) - Vec2(body.GetPosition().x, body.GetPosition().y);
            corners.push_back({at.x, at.y});
        }
        b2PolygonShape shape;
        shape.Set(corners.data(), static_cast<int32>(corners.size()));
        fixture.shape = &shape;
        body.CreateFixture(&fixture);
    }
}

void BareStep(benchmark::State& s) {
    b2World world({0, -12});
    std::vector<b2Body*> bodies;
    auto level = OpenFullBoard();
    for (auto& collider : level->Owner()->FindAllInChildren<Collider>()) {
        if (collider->IsTrigger()) continue;
        auto owner = collider->GetBody();
        Vec2 at = owner ? owner->Owner()->Position() : collider->Owner()->Position();
        b2BodyDef def;
        def.type = owner && owner->Type() == BodyType::Dynamic ? b2_dynamicBody : b2_staticBody;
        def.position = {at.x, at.y};
        auto* body = world.CreateBody(&def);
        AddShapes(*collider, *body);
        if (def.type == b2_dynamicBody) bodies.push_back(body);
    }
    StaticReset::RunAll();
    int step = 0;
    for (auto _ : s) {
        Vec2 pull = Pull(++step);
        world.SetGravity({pull.x, pull.y});
        for (auto* body : bodies) body->SetAwake(true);
        world.Step(STEP, 8, 3);
    }
}

const Compare s_frame("a frame of the fullest level", &PlayFrame, "a bare Box2D step of its bodies", &BareStep);
const Compare s_blasts("a frame of blasts in the fullest level", &PlayBlastFrame, "a bare Box2D step of its bodies",
                       &BareStep, /*rounds=*/600);

}  // namespace
