#include "audio/Core.h"

#include "engine/scene/Frame.h"

namespace game::audio {
namespace {

std::vector<Ref<PlaybackInstance>> s_playing;

STATIC_RESET(ForgetPlayingInstances) { s_playing.clear(); }

void ReportEndedInstances() {
    for (auto& instance : std::exchange(s_playing, {})) {
        instance->HasStopped = !instance->HasPlayback();
        if (instance->HasStopped)
            instance->OnPlaybackEnded();
        else
            s_playing.push_back(instance);
    }
}

FRAME_STEP(Phase::LateUpdate, ReportEndedInstances);

}  // namespace

Ref<PostResult> Core::PostEvent(const std::string& eventName, const Ref<Entity>& trackedSceneObject,
                                std::optional<float> delay, std::optional<float>) {
    auto sound = Audio::PostEvent(eventName, trackedSceneObject, delay.value_or(0));
    if (!sound.IsPlaying()) return New<PostResult>();
    s_playing.push_back(New<PlaybackInstance>(eventName, sound));
    return New<PostResult>(s_playing.back());
}

void Core::StopAudioEvents(const std::string& eventName) { Audio::StopEvent(eventName); }

void Core::Stop(const Ref<PlaybackInstance>& instance, std::optional<float> fade) { instance->Stop(fade); }

bool Core::IsMusicMuted() { return Audio::IsMuted(SoundCategory::Music); }

bool Core::IsSfxMuted() { return Audio::IsMuted(SoundCategory::Effects); }

bool Core::IsAmbienceMuted() { return Audio::IsMuted(SoundCategory::Ambience); }

void Core::MuteMusic(bool isMuted) { Audio::SetMuted(SoundCategory::Music, isMuted); }

void Core::MuteSfx(bool isMuted) { Audio::SetMuted(SoundCategory::Effects, isMuted); }

void Core::MuteAmbience(bool isMuted) { Audio::SetMuted(SoundCategory::Ambience, isMuted); }

float Core::GetPitchFactorFromDeltaCents(float deltaCents) { return std::exp2(deltaCents / 1200); }

}  // namespace game::audio
