// PlaylistRadioPacket: the music tracks of one context. Sending it replaces that context's playlist.
#pragma once
#include "audio/radio/RadioPacket.h"
#include "foundation/records/enums/AudioEnums.h"

namespace game::sound {

class PlaylistRadioPacket : public audio::RadioPacket<PlaylistRadioPacket> {
public:
    struct TrackData {
        void Describe(Fields& f);

        std::string TrackName;  // An audio event whose sound ends by itself.
        int Weight = 0;         // The relative chance of the track, from 0 to 100.
    };

    void Describe(Fields& f) override;

    int TrackCount() const { return static_cast<int>(m_tracks.size()); }

    int RandomTrackIndex() const;
    std::string GetTrackName(int index) const;  // Empty outside the list.
    int GetTrackWeight(int index) const;        // 0 outside the list.
    int GetWeightedRandomTrackIndex() const;    // -1 for an empty list, and the last track when all weights are 0.
    bool ContainsTrackWithName(const std::string& name) const;

    records::AudioMusicContext Context = records::AudioMusicContext::None;
    bool OnlyPlayOneTrack = false;  // The track that was drawn first repeats.

private:
    const TrackData* Track(int index) const;

    std::vector<TrackData> m_tracks;
};

}  // namespace game::sound
