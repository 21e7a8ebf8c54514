/*
 * Times the mixing of one second of sound from 32 voices, first dry, then with a low-pass on each
 * and then with a reverb on each.
 */
#include "Compare.h"
#include "engine/sound/Mixer.h"

using namespace game;

namespace {

// A second of 32 voices, each with a filter of its own.
void Mix(benchmark::State& s, std::optional<FilterKind> kind) {
    auto sound = New<Sound>(std::vector<Stereo>(SAMPLE_RATE, {0.01f, 0.01f}));
    Mixer mixer;
    for (int i = 0; i < 32; ++i) {
        // The sound is one second long, so without the loop the voices would run out in the first
        // round.
        auto voice = mixer.Play(sound, {.pitch = 1.01f, .loop = {true}});
        if (kind) voice->Add(*kind);
    }
    std::vector<Stereo> out(SAMPLE_RATE);
    for (auto _ : s) mixer.Render(out);
}

const Compare s_dry("a second of 32 voices", [](benchmark::State& s) { Mix(s, {}); });
const Compare s_filtered("a second of 32 voices with a low-pass each",
                         [](benchmark::State& s) { Mix(s, FilterKind::LowPass); });
const Compare s_reverb("a second of 32 voices with a reverb each",
                       [](benchmark::State& s) { Mix(s, FilterKind::Reverb); });

}  // namespace
