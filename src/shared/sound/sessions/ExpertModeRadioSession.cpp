/*
 * Connect ties most signals straight to an event name from the module, so they need no handler.
 * The popup is different: opening it is bound to a playlist packet, and closing it asks the music
 * session to remove that same packet. Disconnect makes the same request.
 */
#include "shared/sound/sessions/ExpertModeRadioSession.h"

#include "engine/core/Game.h"
#include "shared/sound/sessions/MusicRadioSession.h"

namespace game::sound {

using audio::IRadioSession, audio::RadioChannel;

void ExpertModeRadioModule::UIStrings::Describe(Fields& f) {
    f("Complete", Complete)("Fail", Fail)("Checkmark", Checkmark)("Steps", Steps)("Unlock", Unlock);
    f("ChestReached", ChestReached)("TryAgain", TryAgain)("LevelFail", LevelFail);
}

void ExpertModeRadioModule::Describe(Fields& f) {
    // The base class describes its own fields first. Without this call they would be left out.
    RemoteRadioModule::Describe(f);
    f("MetaPlaylistOverride", MetaPlaylistOverride)("UIEvents", UIEvents);
}

Ref<IRadioSession> ExpertModeRadioModule::InstantiateSession() {
    return New<ExpertModeRadioSession>(Ref<ExpertModeRadioModule>(this));
}

void ExpertModeRadioSession::Connect() {
    auto& events = Mod()->UIEvents;
    BindPacket<OnPopupOpened>(Mod()->MetaPlaylistOverride);
    Bind<OnPopupClosed>(this, &ExpertModeRadioSession::RemoveOverrides);
    Bind<OnExpertModeComplete>(events.Complete);
    Bind<OnExpertModeFail>(events.Fail);
    Bind<OnExpertModeCheckmark>(events.Checkmark);
    Bind<OnExpertModeSteps>(events.Steps);
    Bind<OnExpertModeUnlock>(events.Unlock);
    Bind<OnExpertModeChestReached>(events.ChestReached);
    Bind<OnExpertModeTryAgain>(events.TryAgain);
    Bind<OnExpertModeLevelFail>(events.LevelFail);
}

// The session may end while the popup is open, and the override would then stay with the music
// session.
void ExpertModeRadioSession::Disconnect() { RemoveOverrides(); }

void ExpertModeRadioSession::RemoveOverrides() {
    // The message names the packet, so the request concerns this mode's override.
    if (Mod()) RadioChannel<MusicRadioSession::OnRemovePlaylistOverride>::Send({Mod()->MetaPlaylistOverride});
}

CONFIG_ASSET(ExpertModeRadioModule);

}  // namespace game::sound
