// FloaterAudioHandler: the sounds of a puppet that flies. Its audio data says which belongs to which animation.
#pragma once
#include "engine/Forward.h"
#include "engine/core/Container.h"
#include "framework/runtime/SceneBehaviour.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game {
class ConfigAsset;
}  // namespace game

namespace game::ui {

class FloaterAudioHandler : public runtime::SceneBehaviour, public contracts::IAudioGameplayObject {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;
    void OnDisabled() override;

    Ref<ConfigAsset> AudioData() const override { return m_audioData; }

private:
    void OnAnimationStarted(PuppetEntry& animation);
    Ref<ConfigAsset> m_audioData;
    Ref<Puppet> m_animator;
    Inject<contracts::IAudioGameplaySystem> m_audioGameplaySystem;
};

}  // namespace game::ui
