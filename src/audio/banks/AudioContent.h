// AudioContent: one clip of a bundle or sound bank. AudioClipHandle: counts the playbacks that use such a clip.
#pragma once
#include <limits>

#include "audio/Clock.h"
#include "engine/core/Fields.h"

namespace game {
class Sound;
}

namespace game::audio {

class AudioContent {
public:
    AudioContent() = default;

    AudioContent(std::string audioClipPath, std::string audioClipAssetGuid, std::string audioClipKey)
        : m_audioClipKey(std::move(audioClipKey)),
          m_audioClipAssetGuid(std::move(audioClipAssetGuid)),
          m_audioClipPath(std::move(audioClipPath)) {}

    void Describe(Fields& f);

    const std::string& AudioClipKey() const { return m_audioClipKey; }

    const std::string& AudioClipAssetGuid() const { return m_audioClipAssetGuid; }

    // The file is looked up on first use, so loading a bundle touches no clip. It is null when there is no such file.
    const Ref<Sound>& AudioClip();

    void ReleaseAudioClip() { m_audioClip = nullptr; }

    std::string LoadedSoundBankName;

private:
    std::string m_audioClipKey, m_audioClipAssetGuid, m_audioClipPath;
    Ref<Sound> m_audioClip;
};

class AudioClipHandle {
public:
    AudioClipHandle(std::string audioClipKey, std::string bankName)
        : AudioClipKey(std::move(audioClipKey)), SoundBankName(std::move(bankName)) {}

    void IncreaseReferenceCount();
    void DecreaseReferenceCount();

    void KeepActive() { LastTimeActive = Clock::Now(); }

    const std::string AudioClipKey, SoundBankName;
    double LastTimeActive = Clock::Now();
    double LastTimePosted = std::numeric_limits<double>::lowest();  // A clip that never played is not cooling down.
    int ReferenceCount = 0;
    Ref<AudioContent>
        Content;  // The manager sets it when it hands the handle out. It is null if the bank lacks the clip.
};

}  // namespace game::audio
