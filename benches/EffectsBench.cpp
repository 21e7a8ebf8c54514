#include "Compare.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Assets.h"
#include "engine/scene/Frame.h"

using namespace game;

namespace {

constexpr int PARTICLES = 2000;

void Particles(benchmark::State& s) {
    StaticReset::RunAll();
    Time::UseGivenClock();
    auto effect = Instantiate(Assets::Template("bench/effect", Json::Parse(R"({"ParticleSystem": {"autoplay": false,
        "most": 2000, "life": 1000000, "size": [0.1, 0.2], "spin": 90, "gravity": 1, "drag": 1,
        "sizeOverLife": [[0, 0], [0.1, 1], [1, 0]], "colorOverLife": ["#ffffff", "#ff880000"]}})")));
    auto particles = effect->Find<ParticleSystem>();
    particles->Emit(PARTICLES);
    NullPainter painter;
    for (auto _ : s) {
        Frame::Run(0.016);
        particles->Draw(painter);
    }
}

// The least that must be done: each moved, turned and written as four vertices.
void BareParticles(benchmark::State& s) {
    struct Particle {
        Vec2 at, speed{1, 1};
        float angle = 0, size = 0.1f;
    };

    std::vector<Particle> all(PARTICLES);
    std::vector<Vertex> vertices(PARTICLES * 4);
    for (auto _ : s) {
        auto* v = vertices.data();
        for (auto& p : all) {
            p.at += p.speed * 0.016f;
            p.angle += 1.4f;
            Vec2 up = Vec2(0, p.size).Turned(p.angle), right(up.y, -up.x);
            for (Vec2 corner : {up - right, up + right, -up - right, right - up}) *v++ = {p.at + corner, {}, 0, 0, {}};
        }
        benchmark::DoNotOptimize(vertices.data());
        benchmark::ClobberMemory();
    }
}

const Compare s_particles("a frame of 2,000 particles", &Particles, "bare quads", &BareParticles);

void Puppets(benchmark::State& s) {
    StaticReset::RunAll();
    Time::UseGivenClock();
    std::vector<Ref<Puppet>> all;
    for (int i = 0; i < 20; ++i) {
        all.push_back(Entity::Make("Bird")->Add<Puppet>());
        all.back()->SetData(Assets::Get<PuppetData>("puppets/Rusk"));
        all.back()->Set("IdleLoop", true);
    }
    NullPainter painter;
    for (auto _ : s) {
        Frame::Run(0.016);
        for (auto& puppet : all) puppet->Draw(painter);
    }
}

const Compare s_puppets("a frame of 20 puppets with 13 bones", &Puppets);

}  // namespace
