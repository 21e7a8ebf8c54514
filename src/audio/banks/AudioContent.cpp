/*
 * Reads and writes the entry of a clip, fetches its sound on demand and keeps the use count and
 * times of its handle.
 */
#include "audio/banks/AudioContent.h"

#include "engine/scene/Assets.h"
#include "engine/sound/Sound.h"

namespace game::audio {

void AudioContent::Describe(Fields& f) {
    f.Former("_leafNodeKey", m_audioClipKey)("_audioClipKey", m_audioClipKey);
    f.Former("_assetIdentification", m_audioClipAssetGuid)("_audioClipAssetGuid", m_audioClipAssetGuid);
    f.Former("_clip", m_audioClipPath)("_audioClip", m_audioClipPath);
}

const Ref<Sound>& AudioContent::AudioClip() {
    // A failed lookup is not remembered, so the next call tries again.
    if (!m_audioClip && !m_audioClipPath.empty()) m_audioClip = Assets::TryGet<Sound>(m_audioClipPath);
    return m_audioClip;
}

void AudioClipHandle::IncreaseReferenceCount() {
    LastTimeActive = LastTimePosted = Clock::Now();
    ++ReferenceCount;
}

void AudioClipHandle::DecreaseReferenceCount() {
    // Idle time is counted from the end of a playback, not from its start.
    KeepActive();
    --ReferenceCount;
}

}  // namespace game::audio
