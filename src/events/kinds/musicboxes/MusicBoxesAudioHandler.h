// The sounds of the music boxes. Only one of their tunes plays at a time.
#pragma once
#include "audio/Core.h"

namespace game::events::musicboxes {

class MusicBoxesAudioHandler : public Object {
public:
    void PopupOpenedAudio() const;
    void BoxStartShakingAudio() const;
    void BoxClickedAudio(bool isOpen) const;
    void BoxOpeningAudio() const;
    void BoxSelectionAudio();  // One of six tunes.
    void FinalRewardStartsAudio();
    void FinalRewardEndsAudio() const;
    void StopMusic();

private:
    void PlayAlone(const std::string& tune);

    Ref<audio::PostResult> m_musicPostResult;
};

}  // namespace game::events::musicboxes
