// AudioContext: loads the sound banks that a scene needs, and keeps them from being unloaded while it is enabled.
#pragma once
#include "engine/scene/Component.h"

namespace game::audio {

class AudioContext : public Component {
public:
    void Describe(Fields& f) override { f("SoundBanksToLoad", SoundBanksToLoad)("UsedAudioEvents", UsedAudioEvents); }

    void OnEnabled() override;
    void OnFrame() override;

    std::vector<std::string> SoundBanksToLoad, UsedAudioEvents;

private:
    void Request(const std::string& bankName);

    std::vector<std::string> m_requestedSoundBanks;
};

}  // namespace game::audio
