// The fixture of the sound side's tests: the game's real audio tree and radio, and an ear on the mixer.
#pragma once
#include "Support.h"
#include "audio/Core.h"
#include "audio/nodes/AudioNode.h"
#include "audio/radio/RadioContext.h"
#include "engine/sound/AudioOutput.h"
#include "sounds/Measure.h"

namespace game::sound {

// Counts the clips of an event that play now, including those that fade out.
inline int Playing(const std::string& event) {
    std::size_t count = 0;
    for (auto& node : audio::Core::GetNodesForEventName(event)) count += node->GetBranchPlaybackInstances().size();
    return static_cast<int>(count);
}

class SoundTest : public GameTest {
protected:
    void SetUp() override {
        GameTest::SetUp();
        Instantiate(Assets::Get<Entity>("sounds/radio/RadioContext"));
        RunFrames(1);
    }

    template <class T> static void Send(const T& signal = {}) { audio::RadioChannel<T>::Send(signal); }

    static void SendPacket(const std::string& name) {
        Assets::Get<audio::IRadioPacket>("sounds/radio/" + name)->Send();
    }

    static void Wait(double seconds) { RunFrames(static_cast<int>(std::lround(seconds / 0.02))); }

    static synth::Samples Listen(double seconds) {
        synth::Samples heard;
        auto ear = AudioOutput::OnRendered().Add(
            [&](std::span<const Stereo> block) { heard.insert(heard.end(), block.begin(), block.end()); });
        Wait(seconds);
        ear.Dispose();
        return heard;
    }

    // Replaces a clip with a steady tone. It must be called before the bundle of the clip is loaded.
    static void PutTone(const std::string& clip, float hertz, double seconds) {
        std::vector<Stereo> frames(static_cast<std::size_t>(seconds * SAMPLE_RATE));
        for (std::size_t i = 0; i < frames.size(); ++i) {
            auto value = static_cast<float>(0.2 * std::sin(2 * M_PI * hertz * static_cast<double>(i) / SAMPLE_RATE));
            frames[i] = {value, value};
        }
        Assets::Put("sounds/" + clip, New<Sound>(std::move(frames)));
    }
};

}  // namespace game::sound
