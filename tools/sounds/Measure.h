// What can be told of a sound by measuring, where nobody can listen.
#pragma once
#include "sounds/Tone.h"

namespace game::synth {

struct Measures {
    float seconds = 0;
    float peak = 0;        // In dB below full scale.
    float loudness = 0;    // LUFS: of its loudest 0.2 s, as a short sound is heard
    float average = 0;     // LUFS of the whole
    float brightness = 0;  // Hz: half of its power lies below
    float shrill = 0;      // The share of the power from 5 kHz on.
    float pitch = 0;       // Hz of its strongest tone
    float attack = 0;      // The seconds until it is loudest.
    float phone = 0;       // It loses so many dB on a small speaker, which plays little below 400 Hz.
    float offset = 0;      // The mean of the samples.
    float end = 0;         // The loudest of its last 2 ms.
};

Measures Measure(const Samples& samples);

float Loudness(const Samples& samples, float window);  // LUFS of the loudest stretch of that length; 0: of the whole

}  // namespace game::synth
