/*
 * Swaps a set of objects from an initial to a revealed state, either at once or as a sequence with
 * sound, delays, a particle effect, haptics and a clip. Both ways go through Reveal; the sequence
 * then holds back the objects that have a delay and runs each delayed step as a routine of its
 * own. Missing objects are skipped, so a template may fill in only the parts it needs.
 */
#include "events/ui/ImageReveal.h"

#include "audio/Core.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::events {

static void Switch(const std::vector<Ref<Entity>>& objects, bool active) {
    for (auto& object : objects)
        if (object) object->SetActive(active);
}

void ImageReveal::Describe(Fields& f) {
    STORED(m_resetOnAwake, m_initialObj, m_initialImage, m_revealedObj, m_revealedImage, m_initialList, m_revealList,
           m_revealListDelay, m_hideList, m_hideListDelay);
    STORED(m_particle, m_particleDelay, m_hapticsDuration, m_hapticsDelay, m_anim, m_useRevealMusicSystem,
           m_revealAudioName);
    f.Operation("DebugRevealSequence", this, &ImageReveal::DebugRevealSequence);
}

void ImageReveal::OnAwake() {
    if (m_resetOnAwake) ResetInitial();
}

void ImageReveal::SetInitialImage(const Ref<Sprite>& sprite) {
    if (m_initialImage) m_initialImage->SetSprite(sprite);
}

void ImageReveal::SetRevealedImage(const Ref<Sprite>& sprite) {
    if (m_revealedImage) m_revealedImage->SetSprite(sprite);
}

void ImageReveal::ResetInitial() {
    Switch({m_initialObj}, /*active=*/true);
    // The particle is switched off here, but Reveal does not switch it on; only RevealSequence
    // does, after its delay.
    Switch({m_revealedObj, m_particle}, /*active=*/false);
    Switch(m_initialList, /*active=*/true);
    Switch(m_revealList, /*active=*/false);
}

void ImageReveal::Reveal() {
    Switch({m_initialObj}, /*active=*/false);
    Switch({m_revealedObj}, /*active=*/true);
    Switch(m_initialList, /*active=*/false);
    Switch(m_revealList, /*active=*/true);
    Switch(m_hideList, /*active=*/false);
}

Routine ImageReveal::RevealSequence(std::string audioEvent) {
    PlaySound(m_revealAudioName.empty() ? audioEvent : m_revealAudioName, /*delay=*/0);
    // Reveal has to come before RevealWithDelay, which puts the delayed objects back into their
    // earlier state. In the other order Reveal would show them too early.
    Reveal();
    RevealWithDelay();
    if (m_particle) StartRoutine(SwitchAfter(m_particle, /*active=*/true, m_particleDelay));
    if (m_hapticsDuration > 0) StartRoutine(RevealHapticsRoutine());
    // Without a clip that plays, the sequence ends here, while the delayed steps may still be
    // running. The loop below also ends when the clip player is disabled or destroyed, so a
    // waiting caller does not hang.
    if (!m_anim || !m_anim->Play()) co_return;
    while (m_anim && m_anim->IsActiveAndEnabled() && m_anim->IsPlaying()) co_await Frames();
}

void ImageReveal::RevealWithDelay() {
    // Lists and delays pair up by index, and the shorter one sets the count. With three objects
    // and the delays 0.2 and 0.5, the third gets no routine and keeps the state that Reveal gave
    // it.
    for (std::size_t i = 0; i < std::min(m_revealList.size(), m_revealListDelay.size()); ++i)
        StartRoutine(SwitchAfter(m_revealList[i], /*active=*/true, m_revealListDelay[i]));
    for (std::size_t i = 0; i < std::min(m_hideList.size(), m_hideListDelay.size()); ++i)
        StartRoutine(SwitchAfter(m_hideList[i], /*active=*/false, m_hideListDelay[i]));
}

// The object is passed by value because the routine outlives the call that starts it. It first
// takes the opposite state, so that the change after the wait can be seen.
Routine ImageReveal::SwitchAfter(Ref<Entity> object, bool active, float seconds) {
    Switch({object}, !active);
    co_await Seconds(seconds);
    Switch({object}, active);
}

Routine ImageReveal::RevealHapticsRoutine() {
    co_await Seconds(m_hapticsDelay);
    Signals::Send(contracts::HapticsSignals::ImageRevealHaptics{m_hapticsDuration});
}

void ImageReveal::DebugRevealSequence() {
    ResetInitial();
    StartRoutine(RevealSequence(""));
}

void ImageReveal::PlaySound(const std::string& audioEvent, float delay) {
    constexpr std::string_view BASE = "event/base/", REVEAL = "event/base/reveal";
    if (audioEvent.empty()) return;
    // The music event is posted in addition to the plain one. For example, "event/base/reveal_big"
    // also posts "event/base/mus/reveal_big".
    if (auto at = audioEvent.find(REVEAL); m_useRevealMusicSystem && at != std::string::npos)
        audio::Core::PostEvent(std::string(audioEvent).insert(at + BASE.size(), "mus/"), nullptr, delay);
    audio::Core::PostEvent(audioEvent, nullptr, delay);
}

COMPONENT(ImageReveal);

}  // namespace game::events
