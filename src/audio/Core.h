// Core: the front door of the audio engine. The game says what happened, and the audio tree says how it sounds.
//   audio::Core::PostEvent("ui/ui_select");
//   m_fuse = audio::Core::PostEvent("gameplay/gem_fuse_loop", bomb);   m_fuse->SetPitch(1.2f);
//   m_fuse->StopAllPlayback();
#pragma once
#include "audio/playback/PostResult.h"

namespace game {
class Entity;
}

namespace game::audio {

class Core {
public:
    // The result is never null. The sound follows the tracked object. Delay and fade are in seconds.
    static Ref<PostResult> PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject = nullptr,
                                     std::optional<float> delay = {}, std::optional<float> fadeDurationOverride = {});
    static void StopAudioEvents(const std::string& eventName);

    static void Stop(const Ref<PlaybackInstance>& instance, std::optional<float> fadeDurationOverride = {});

    static bool IsMusicMuted();
    static bool IsSfxMuted();
    static bool IsAmbienceMuted();
    static void MuteMusic(bool isMuted);
    static void MuteSfx(bool isMuted);
    static void MuteAmbience(bool isMuted);

    static float GetPitchFactorFromDeltaCents(float deltaCents);
};

}  // namespace game::audio
