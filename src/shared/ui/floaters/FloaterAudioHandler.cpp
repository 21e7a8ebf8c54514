#include "shared/ui/floaters/FloaterAudioHandler.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "engine/scene/Assets.h"

namespace game::ui {

void FloaterAudioHandler::Describe(Fields& f) { f("AudioData", m_audioData)("m_animator", m_animator); }

void FloaterAudioHandler::OnEnabled() {
    if (m_animator) m_animator->Started().Add(this, &FloaterAudioHandler::OnAnimationStarted);
}

void FloaterAudioHandler::OnDisabled() {
    if (m_animator) m_animator->Started().Remove(this, &FloaterAudioHandler::OnAnimationStarted);
}

void FloaterAudioHandler::OnAnimationStarted(PuppetEntry& animation) {
    if (m_audioGameplaySystem)
        m_audioGameplaySystem->OnProcessEvent(this, records::AudioGameplayTrigger::Animated, animation.Name());
}

COMPONENT(FloaterAudioHandler);

}  // namespace game::ui
