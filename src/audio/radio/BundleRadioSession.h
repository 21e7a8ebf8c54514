// BundleRadioSession: loads the audio bundles that the game needs, as soon as the master bundle is there.
#pragma once
#include "audio/radio/RadioSession.h"

namespace game::audio {

class BundleRadioModule : public RadioModule {
public:
    void Describe(Fields& f) override;
    Ref<IRadioSession> InstantiateSession() override;

    bool SpawnAndPersistAudioManager = true;
    Ref<AudioBundle> MasterBundle;  // The audio engine loads this one itself.
    float DeferTimeout = 0.3f;      // Seconds to wait for the master bundle.
    std::vector<Ref<AudioBundle>> RuntimeBundleDependencies;
};

class BundleRadioSession : public RadioSession<BundleRadioModule>, public ILateTickable {
public:
    using RadioSession::RadioSession;
    void LateTick() override;

private:
    void Connect() override;
    bool TryLoadAllBundleDependencies();
    void LoadDependency(const Ref<AudioBundle>& bundle);

    std::string m_lastDeferReason;
    float m_elapsed = 0;
    bool m_isWaiting = false;
};

}  // namespace game::audio
