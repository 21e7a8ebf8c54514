#include "Compare.h"
#include "engine/scene/Entity.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Pool.h"

using namespace game;

namespace {

struct Pinged {
    int n = 0;
};

struct Listener : Object {
    int sum = 0;

    void OnPinged(Pinged& p) { sum += p.n; }
};

void SignalOurs(benchmark::State& s) {
    StaticReset::RunAll();
    auto listener = New<Listener>();
    Signals::Connect<Pinged>(listener.Ptr(), &Listener::OnPinged);
    Pinged p{1};
    for (auto _ : s) Signals::Send(p);
    benchmark::DoNotOptimize(listener->sum);
}

void SignalPeer(benchmark::State& s) {
    Listener listener;
    auto call = &Listener::OnPinged;
    benchmark::DoNotOptimize(call);
    Pinged p{1};
    for (auto _ : s) {
        (listener.*call)(p);
        benchmark::ClobberMemory();
    }
}

const Compare s_signal("signal to one listener", &SignalOurs, "an indirect call", &SignalPeer);

struct Widget : Component {
    void Describe(Fields& f) override { f("m_next", next)("m_text", text)("m_size", size); }

    Ref<Widget> next;
    std::string text = "Play";
    Vec2 size;
};

Ref<Entity> Tree(int objects) {  // Each parent has ten children.
    std::vector<Ref<Entity>> all{Entity::Make("Popup")};
    all[0]->SetActive(false);
    for (int i = 1; i < objects; ++i) {
        all.push_back(Entity::Make("Part", all[static_cast<std::size_t>((i - 1) / 10)]));
        all.back()->Add<Widget>()->next = all.back()->Find<Widget>();
        all.back()->Add<Widget>();
    }
    return all[0];
}

void InstantiateTree(benchmark::State& s) {
    StaticReset::RunAll();
    auto tree = Tree(1000);
    for (auto _ : s) {
        auto copy = Instantiate(tree);
        copy->SetActive(true);
        s.PauseTiming();
        DestroyNow(copy);
        SweepDestroyed();
        s.ResumeTiming();
    }
}

const Compare s_instantiate("instantiate a popup of 1,000 objects", &InstantiateTree);

void TakeBubbles(benchmark::State& s) {
    StaticReset::RunAll();
    auto bubble = Tree(4);
    Pool::Prepare(bubble, 300);
    std::vector<Ref<Entity>> taken;
    for (auto _ : s) {
        for (int i = 0; i < 300; ++i) taken.push_back(Pool::Take(bubble));
        s.PauseTiming();
        for (auto& b : taken) Pool::Return(b);
        taken.clear();
        s.ResumeTiming();
    }
}

const Compare s_pool("300 bubbles out of a pool", &TakeBubbles);

}  // namespace
