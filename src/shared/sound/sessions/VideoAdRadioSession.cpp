#include "shared/sound/sessions/VideoAdRadioSession.h"

#include "audio/radio/SnapshotRadioPacket.h"
#include "engine/core/Game.h"

namespace game::sound {

using audio::IRadioSession;

void VideoAdRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("AdStartSnapshot", AdStartSnapshot)("AdEndSnapshot", AdEndSnapshot);
}

Ref<IRadioSession> VideoAdRadioModule::InstantiateSession() {
    return New<VideoAdRadioSession>(Ref<VideoAdRadioModule>(this));
}

void VideoAdRadioSession::Connect() {
    BindPacket<OnVideoAdStarted>(Mod()->AdStartSnapshot);
    BindPacket<OnVideoAdEnded>(Mod()->AdEndSnapshot);
}

CONFIG_ASSET(VideoAdRadioModule);

}  // namespace game::sound
