// NimbraAlbumAudioHandler: the sounds of the sticker album's screens.
#pragma once
#include "engine/core/Ref.h"

namespace game::audio {
class PostResult;
}

namespace game::sound {

class NimbraAlbumAudioHandler : public Object {
public:
    void OnPackOpen();
    void OnSnapHide();
    void OnCardOpen();
    void OnCardClose();
    void OnAppear();
    void OnBadgeClicked();
    void OnAlbumComplete();
    void OnStarFly();
    void OnStarGain();
    void OnProgressBarIncrement();  // Starts the sound of the filling bar.
    void OnChapterComplete();       // Ends it.

private:
    Ref<audio::PostResult> m_progressLoop;
};

}  // namespace game::sound
