/*
 * Compares the timeline's time with each clip in every late frame, and turns entering and leaving
 * a clip into posting its event and ending it. The track makes one item per clip on awake. An
 * item's m_playing flag lets ProcessFrame and ItemEnded be called frame after frame, while posting
 * and ending happen once per pass.
 */
#include "audio/scene/AudioTimelineTrack.h"

#include "audio/Core.h"
#include "audio/log/Logger.h"
#include "engine/tween/ClipPlayer.h"

namespace game::audio {

COMPONENT(AudioTimelineTrack);

namespace {

void LogItem(InfoType type, const AudioTimelineAsset& asset) {
    if (Logger::logger().ShouldLog(LogLevel::Debug))
        Logger::logger().Debug({.Type = type, .AudioEventName = asset.AudioEvent}, "AudioTimelineItem");
}

}  // namespace

void AudioTimelineAsset::Describe(Fields& f) {
    f("start", start)("end", end)("easeIn", easeIn)("easeOut", easeOut)("AudioEvent", AudioEvent)("Immortal", Immortal);
}

// An ease of 0 counts as full weight and avoids the division. For a clip from 1 to 3 with an
// easeOut of 0.5, time 2.75 gives 0.25 / 0.5, so the weight is 0.5. Where both eases overlap, they
// multiply.
float AudioTimelineAsset::WeightAt(float time) const {
    float rise = easeIn > 0 ? (time - start) / easeIn : 1, fall = easeOut > 0 ? (end - time) / easeOut : 1;
    return Clamp01(rise) * Clamp01(fall);
}

void AudioTimelineItem::ProcessFrame(float weight) {
    bool isEntering = !std::exchange(m_playing, true);
    if (isEntering) Post();
    // A new posting has not been given a volume yet, so entering sets it even when the weight
    // equals the one remembered from the previous pass.
    if (isEntering || weight != m_envelopeVolume) UpdateVolumeLevel(weight);
}

void AudioTimelineItem::Post() {
    LogItem(InfoType::AudioTimelineItemStarted, m_asset);
    OnPostingAudioEvent();
    m_posted = Core::PostEvent(m_asset.AudioEvent);
    for (auto& posted : m_posted->PostedActions) {
        // The count is not reset per posting. When an immortal clip is entered again while its
        // earlier sound still runs, OnAllPlaybackStopped waits for the actions of both.
        ++m_runningActions;
        // The action owns its listeners, and reports the end of each of its instances.
        posted->OnPlaybackEnded.Add([item = Weak(Ref(this)), action = posted.Ptr()](const Ref<PlaybackInstance>&) {
            if (auto self = item.Lock(); self && action->HasEnded()) self->OnPostedActionEnded();
        });
    }
}

void AudioTimelineItem::UpdateVolumeLevel(float newVolumeLevel) {
    m_envelopeVolume = newVolumeLevel;
    if (m_posted) m_posted->SetVolume(newVolumeLevel);
}

void AudioTimelineItem::OnPostedActionEnded() {
    if (m_runningActions == 0 || --m_runningActions > 0) return;
    LogItem(InfoType::AudioTimelinePlaybackStopped, m_asset);
    OnAllPlaybackStopped();
}

void AudioTimelineItem::ItemEnded() {
    if (!std::exchange(m_playing, false)) return;
    LogItem(InfoType::AudioTimelineItemEnded, m_asset);
    OnPlayableEndReached();
    // An immortal item keeps its result, but its volume is no longer updated once the clip is
    // left.
    if (!m_asset.Immortal) ClearPosted();
}

void AudioTimelineItem::ClearPosted() {
    if (auto posted = std::exchange(m_posted, nullptr)) posted->StopAllPlayback();
    m_envelopeVolume = 0;
}

void AudioTimelineTrack::Describe(Fields& f) { f("timeline", m_timeline)("clips", m_clips); }

void AudioTimelineTrack::OnAwake() {
    for (auto& clip : m_clips) m_items.push_back(New<AudioTimelineItem>(clip));
}

void AudioTimelineTrack::OnLateFrame() {
    if (!m_timeline || !m_timeline->IsPlaying()) return OnDisabled();
    float time = m_timeline->Time();
    // After a pause the previous time counts as -1, so a clip that starts at 0 is still recognised
    // as just entered.
    float before = std::exchange(m_lastTime, time).value_or(-1);
    for (auto& item : m_items) {
        auto& clip = item->Asset();
        bool isInside = clip.start <= time && time < clip.end;
        // A slow frame can step over a short clip. A jump over it, by more than a frame can last, stays silent.
        constexpr float LONGEST_STEP = 0.25f;
        // With frames at 0.98 and 1.1, a clip from 1 to 1.05 is never inside, yet it was stepped
        // over by 0.1 seconds. It is then posted and ended within the same frame.
        bool wasSteppedOver = before < clip.start && clip.start <= time && time - clip.start < LONGEST_STEP;
        if (isInside || wasSteppedOver) item->ProcessFrame(clip.WeightAt(time));
        if (!isInside) item->ItemEnded();
    }
}

void AudioTimelineTrack::OnDisabled() {
    m_lastTime.reset();
    for (auto& item : m_items) item->ItemEnded();
}

}  // namespace game::audio
