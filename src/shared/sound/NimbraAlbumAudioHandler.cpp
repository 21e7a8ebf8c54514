/*
 * Each method posts one fixed event for a moment in the album. Most of them drop the result, but
 * the sound of the filling bar is kept in m_progressLoop, so that OnChapterComplete can stop it.
 */
#include "shared/sound/NimbraAlbumAudioHandler.h"

#include "audio/Core.h"
#include "engine/core/Game.h"

namespace game::sound {

using audio::Core;

void NimbraAlbumAudioHandler::OnPackOpen() { Core::PostEvent("ui_nimbraalbum_pack_open"); }

// This is the counterpart of OnPackOpen: what is heard is the pack closing.
void NimbraAlbumAudioHandler::OnSnapHide() { Core::PostEvent("ui_nimbraalbum_pack_close"); }

void NimbraAlbumAudioHandler::OnCardOpen() { Core::PostEvent("ui_nimbraalbum_card_open"); }

void NimbraAlbumAudioHandler::OnCardClose() { Core::PostEvent("ui_nimbraalbum_card_close"); }

void NimbraAlbumAudioHandler::OnAppear() { Core::PostEvent("ui_nimbraalbum_appear"); }

void NimbraAlbumAudioHandler::OnBadgeClicked() { Core::PostEvent("ui_nimbraalbum_badge_click"); }

void NimbraAlbumAudioHandler::OnAlbumComplete() { Core::PostEvent("ui_nimbraalbum_complete"); }

void NimbraAlbumAudioHandler::OnStarFly() { Core::PostEvent("ui_nimbraalbum_star_fly"); }

void NimbraAlbumAudioHandler::OnStarGain() { Core::PostEvent("ui_nimbraalbum_star_gain"); }

void NimbraAlbumAudioHandler::OnProgressBarIncrement() {
    m_progressLoop = Core::PostEvent("ui_nimbraalbum_banner_fill");
}

void NimbraAlbumAudioHandler::OnChapterComplete() {
    Core::PostEvent("ui_nimbraalbum_chapter_complete");
    // The handle is empty if no bar has filled yet, and then only the chapter's sound is heard.
    if (m_progressLoop) m_progressLoop->StopAllPlayback();
}

}  // namespace game::sound
