// RadioModule: the authored data of one sound feature, and the factory of the session that plays it.
#pragma once
#include "audio/radio/RadioPacket.h"

namespace game::audio {

class AudioBundle;
class IRadioSession;
class RadioModuleChannelAsset;

class RadioModule : public ConfigAsset {
public:
    struct OnLoad {
        Ref<RadioModule> Module;
    };

    struct OnUnload {
        Ref<RadioModule> Module;
    };

    void Describe(Fields& f) override;
    virtual Ref<IRadioSession> InstantiateSession() = 0;
    virtual void Load();    // Takes the place of the default module of the same class.
    virtual void Unload();  // Brings the default module back.

private:
    Ref<RadioModuleChannelAsset> m_onLoad, m_onUnload;
};

class RadioModuleChannelAsset : public RadioChannelAsset<RadioModule> {};

// The base of the modules that arrive with the content of a live event.
class RemoteRadioModule : public RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<IRadioSession> InstantiateSession() override;  // Throws: only derived modules have a session.

    std::vector<Ref<AudioBundle>> AudioBundleDependencies;  // These are loaded before the module.
};

}  // namespace game::audio
