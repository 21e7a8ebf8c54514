/*
 * Announces the loading and unloading of a module, which itself creates no session here. The radio
 * context listens on the static channel and does the swap.
 */
#include "audio/radio/RadioModule.h"

#include "audio/banks/AudioBundle.h"
#include "engine/core/Game.h"

namespace game::audio {

void RadioModule::Describe(Fields& f) { f("_onLoad", m_onLoad)("_onUnload", m_onUnload); }

void RadioModule::Load() {
    Ref<RadioModule> self(this);
    RadioChannel<OnLoad>::Send({self});
    // Sent second, so listeners of the asset run after the radio context has handled the load. An
    // asset that is not set is skipped.
    RadioChannelAssetExtensions::Send<RadioModule>(m_onLoad, self);
}

void RadioModule::Unload() {
    Ref<RadioModule> self(this);
    RadioChannel<OnUnload>::Send({self});
    RadioChannelAssetExtensions::Send<RadioModule>(m_onUnload, self);
}

void RemoteRadioModule::Describe(Fields& f) {
    RadioModule::Describe(f);
    f("AudioBundleDependencies", AudioBundleDependencies);
}

// A derived module that doesn't override this fails as soon as the context tries to start its
// session.
Ref<IRadioSession> RemoteRadioModule::InstantiateSession() {
    throw Error("RemoteRadioModule: Cannot instantiate this, only derivations ");
}

CONFIG_ASSET(RadioModuleChannelAsset);

}  // namespace game::audio
