// AudioOutput: the game's one mixer, its snapshots and the sound device that plays it.
// Without a device the mixer runs with the frames, so that sounds still end when they should.
#pragma once
#include "engine/core/Delegate.h"
#include "engine/sound/Mixer.h"

namespace game {

class AudioOutput {
public:
    static constexpr int REAL_VOICES = 64;      // This many voices are heard at once.
    static constexpr int VIRTUAL_VOICES = 256;  // This many run at once; the least important ones are silent.
    static constexpr float SILENCE = -80;       // An exposed gain of this many decibels, or less, is silent.

    static Mixer& GetMixer();  // The first call builds it from sounds/Mixer.

    static bool HasSnapshot(const std::string& name);
    static void SetSnapshot(const std::string& name, float seconds);

    // Sets the gain of the buses that expose this name, on top of the snapshot's. Returns false when no bus does.
    static bool SetExposedGain(const std::string& name, float decibels);

    // When no device opens, or the device goes away later, one warning is logged and the game plays on.
    static bool OpenDevice();
    static void CloseDevice();
    static bool HasDevice();

    // Mixes nothing until the game starts again. Sounds still end when they should, which suits simulations.
    static void Silence();

    // Receives what would have been heard, block by block, while no device plays it. Tests and recordings listen here.
    static Actions<std::span<const Stereo>>& OnRendered();
};

}  // namespace game
