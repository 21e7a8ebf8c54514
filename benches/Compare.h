// A measure and its peer, taken in turns in the same run:
//   static void Ours(benchmark::State& s) { for (auto _ : s) Signals::Send(m); }
//   static void Peer(benchmark::State& s) { for (auto _ : s) call(m); }
//   static const Compare s_signal("a signal to one listener", &Ours, "an indirect call", &Peer);
// Without a peer the time is reported alone.
#pragma once
#include <benchmark/benchmark.h>

#include <string>

#include "engine/core/Game.h"

struct Compare {
    // A measure that sets this counter, in nanoseconds, is reported by it instead of by its mean time.
    static constexpr const char* FIGURE = "figure";

    using Run = void (*)(benchmark::State&);
    Compare(std::string name, Run ours, std::string peerName = "", Run peer = nullptr, int rounds = 0);
    std::string name, peerName;
    Run ours, peer;
    int rounds;  // A measure with a slow setup fixes the rounds of a run. With 0 a run lasts a tenth of a second.
};

// A peer for what a player must not feel: this share of the 16 ms between two pictures.
template <int PERCENT> void ShareOfFrame(benchmark::State& s) {
    for (auto _ : s) continue;
    s.counters[Compare::FIGURE] = 1e9 / 60 * PERCENT / 100;
}
