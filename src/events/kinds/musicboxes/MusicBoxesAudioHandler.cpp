/*
 * Posts the sound events of the music boxes. Short sounds are posted and forgotten, while tunes go
 * through PlayAlone, which keeps the handle that StopMusic needs.
 */
#include "events/kinds/musicboxes/MusicBoxesAudioHandler.h"

#include "engine/core/Random.h"

namespace game::events::musicboxes {

using audio::Core;

void MusicBoxesAudioHandler::PopupOpenedAudio() const { Core::PostEvent("event/gusksballet/ui_popup_appear"); }

void MusicBoxesAudioHandler::BoxStartShakingAudio() const { Core::PostEvent("event/gusksmusicbox/box_shake"); }

void MusicBoxesAudioHandler::BoxClickedAudio(bool isOpen) const {
    Core::PostEvent(isOpen ? "event/gusksballet/ui_openedbox_click" : "event/gusksballet/ui_lockedbox_click");
}

void MusicBoxesAudioHandler::BoxOpeningAudio() const { Core::PostEvent("event/gusksmusicbox/box_open"); }

void MusicBoxesAudioHandler::BoxSelectionAudio() {
    constexpr int TUNES = 6;
    PlayAlone("event/gusksmusicbox/box_open_music_" + std::to_string(Random::Shared().Range(0, TUNES)));
}

void MusicBoxesAudioHandler::FinalRewardStartsAudio() {
    PlayAlone("event/gusksmusicbox/finalreward");
    // Posted outside PlayAlone, so the fireworks sound over the tune and StopMusic does not reach
    // them.
    Core::PostEvent("ui/ui_eventend_celebration_fireworks");
}

void MusicBoxesAudioHandler::FinalRewardEndsAudio() const { Core::PostEvent("ui/ui_eventend_celebration_applause"); }

void MusicBoxesAudioHandler::PlayAlone(const std::string& tune) {
    // The old tune has to stop first, because its handle is overwritten next.
    StopMusic();
    m_musicPostResult = Core::PostEvent(tune);
}

void MusicBoxesAudioHandler::StopMusic() {
    // The handle is cleared as it is taken, so a second call, or one before any tune, does
    // nothing.
    if (auto music = std::exchange(m_musicPostResult, nullptr)) music->StopAllPlayback();
}

static void InstallMusicBoxesAudio(Container& c) { c.Single<MusicBoxesAudioHandler>(); }

INSTALLER("App", InstallMusicBoxesAudio, 1009);

}  // namespace game::events::musicboxes
