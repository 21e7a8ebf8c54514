#include "shared/sound/sessions/PlaylistRadioPacket.h"

#include "audio/AudioRandom.h"
#include "engine/core/Game.h"

namespace game::sound {

void PlaylistRadioPacket::TrackData::Describe(Fields& f) { f("TrackName", TrackName)("Weight", Weight); }

void PlaylistRadioPacket::Describe(Fields& f) {
    f("Context", Context)("OnlyPlayOneTrack", OnlyPlayOneTrack)("m_tracks", m_tracks);
}

const PlaylistRadioPacket::TrackData* PlaylistRadioPacket::Track(int index) const {
    return index >= 0 && index < TrackCount() ? &m_tracks[static_cast<std::size_t>(index)] : nullptr;
}

int PlaylistRadioPacket::RandomTrackIndex() const { return audio::AudioRandom().Range(0, TrackCount()); }

std::string PlaylistRadioPacket::GetTrackName(int index) const { return Track(index) ? Track(index)->TrackName : ""; }

int PlaylistRadioPacket::GetTrackWeight(int index) const { return Track(index) ? Track(index)->Weight : 0; }

int PlaylistRadioPacket::GetWeightedRandomTrackIndex() const {
    int total = 0;
    for (auto& track : m_tracks) total += track.Weight;
    int drawn = audio::AudioRandom().Range(0, total), sum = 0;
    for (int i = 0; i < TrackCount(); ++i) {
        sum += GetTrackWeight(i);
        if (drawn < sum) return i;
    }
    return TrackCount() - 1;
}

bool PlaylistRadioPacket::ContainsTrackWithName(const std::string& name) const {
    return std::ranges::any_of(m_tracks, [&](auto& track) { return track.TrackName == name; });
}

CONFIG_ASSET(PlaylistRadioPacket);

}  // namespace game::sound
