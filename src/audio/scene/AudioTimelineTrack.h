// AudioTimelineTrack: posts audio events along with a ClipPlayer, which may be slowed down, stopped or set to any time.
//   "AudioTimelineTrack": { "timeline": "#Intro", "clips": [
//       { "start": 1, "end": 3, "easeOut": 0.5, "AudioEvent": "cutscene_wind", "Immortal": false } ] }
#pragma once
#include "audio/playback/PostResult.h"
#include "engine/Forward.h"
#include "engine/scene/Component.h"

namespace game::audio {

struct AudioTimelineAsset {
    void Describe(Fields& f);
    float WeightAt(float time) const;  // It rises during the ease-in, falls during the ease-out, and scales the volume.

    float start = 0, end = 0, easeIn = 0, easeOut = 0;  // Seconds of the timeline.
    std::string AudioEvent;
    bool Immortal = true;  // The sound plays to its own end, whatever happens to the clip.
};

// One clip of a track while the game runs.
class AudioTimelineItem : public Object {
public:
    explicit AudioTimelineItem(AudioTimelineAsset asset) : m_asset(std::move(asset)) {}

    const AudioTimelineAsset& Asset() const { return m_asset; }

    void ProcessFrame(float weight);  // The play head is inside the clip. The first call posts the event.
    void ItemEnded();

protected:
    // Hooks for derived items.
    virtual void OnPostingAudioEvent() {}

    virtual void OnPlayableEndReached() {}

    virtual void OnAllPlaybackStopped() {}

private:
    void Post();
    void UpdateVolumeLevel(float newVolumeLevel);
    void OnPostedActionEnded();
    void ClearPosted();

    AudioTimelineAsset m_asset;
    bool m_playing = false;
    Ref<PostResult> m_posted;
    float m_envelopeVolume = 0;
    int m_runningActions = 0;
};

class AudioTimelineTrack : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnLateFrame() override;
    void OnDisabled() override;

private:
    Ref<ClipPlayer> m_timeline;
    std::vector<AudioTimelineAsset> m_clips;
    std::vector<Ref<AudioTimelineItem>> m_items;
    std::optional<float> m_lastTime;  // It has no value while the timeline does not play.
};

}  // namespace game::audio
