/*
 * Turns praise signals from the level's rules into one animated word at a time. OnStart connects a
 * handler for each signal, and each handler clears what is showing, activates a container and
 * plays its clip, while a routine waits for the end and hides the word. The particles take a path
 * of their own: the trigger component calls PlayParticle, which relies on the size that
 * ShowAffirmation stored last.
 */
#include "core/hud/widgets/InGameAffirmations.h"

#include "audio/Core.h"
#include "core/rules/goals/IngameAffirmationController.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/tween/ClipPlayer.h"
#include "framework/ui/widgets/LooksDice.h"
#include "shared/contracts/IEvent.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/IFlockRush.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/ui/effects/RichTextArch.h"

namespace game::events {
class FlockRushEvent;
}

namespace game::hud {

using Praise = rules::IngameAffirmationController;

constexpr const char *ANIMATION_NAME = "IngameAffirmationMovement",
                     *ANIMATION_NAME_BIG = "IngameAffirmationMovementBig";

void InGameAffirmations::Describe(Fields& f) {
    f("smallAffirmation", m_containers[Small])("mediumAffirmation", m_containers[Medium]);
    f("bigAffirmation", m_containers[Big])("lastMoveAffirmation", m_lastMoveAffirmation)("m_particles", m_particles);
}

void InGameAffirmations::OnStart() {
    // This comes before the return, so that the words are hidden even where no signal gets
    // connected.
    HideAll();
    if (!m_gameParameters || !m_gameParameters->Data()->PositiveMessagingEnabled || IsInFlockRush()) return;
    m_connections = {
        Signals::Connect(Praise::AFFIRMATION_KEY_SMALL, Action<>(this, &InGameAffirmations::ShowSimpleAffirmation)),
        Signals::Connect(Praise::AFFIRMATION_KEY_MEDIUM, Action<>(this, &InGameAffirmations::ShowMediumAffirmation)),
        Signals::Connect(Praise::AFFIRMATION_KEY_BIG, Action<>(this, &InGameAffirmations::ShowBigAffirmation)),
        Signals::Connect(Praise::AFFIRMATION_KEY_LAST_MOVE,
                         Action<>(this, &InGameAffirmations::ShowLastMoveAffirmation)),
    };
}

void InGameAffirmations::OnDestroyed() {
    SceneBehaviour::OnDestroyed();
    for (auto& connection : m_connections) connection.Dispose();
}

bool InGameAffirmations::IsInFlockRush() {
    // An event that has already ended counts too, if it was joined.
    auto event = m_eventQuery ? m_eventQuery->GetEndedOrCurrentEvent<events::FlockRushEvent>() : nullptr;
    return event && m_flockRushEventManager->HasJoined(event);
}

void InGameAffirmations::HideAll() {
    // The previous word's routine stops first, so that at most one is waiting for a clip to end.
    m_animationRoutine.Stop();
    for (auto& container : m_containers) container->SetActive(false);
    m_lastMoveAffirmation->SetActive(false);
    for (auto& particles : m_particles) {
        if (!particles) continue;
        particles->Stop();
        particles->Clear();
    }
}

void InGameAffirmations::ShowAffirmation(Size size) {
    // Indexed by Size, so the order must follow the enum.
    constexpr const char* AUDIO_EVENTS[SIZES] = {"ui/feedback_match_01", "ui/feedback_match_02",
                                                 "ui/feedback_match_03"};
    HideAll();
    // PlayParticle is called later and without a size, so it is kept here.
    m_currentParticleIndex = size;
    auto& container = m_containers[size];
    std::size_t pick = GetNextShuffleBagIndex(size);
    // The pick is a child index: exactly that text is switched on and its siblings are switched
    // off.
    for (std::size_t i = 0; i < container->ChildCount(); ++i) container->Child(i)->SetActive(i == pick);
    Play(container, size == Big ? ANIMATION_NAME_BIG : ANIMATION_NAME);
    if (auto arch = container->Child(pick)->Find<ui::RichTextArch>()) arch->StartRoutine(arch->BendTextSequence());
    audio::Core::PostEvent(AUDIO_EVENTS[size]);
}

void InGameAffirmations::ShowLastMoveAffirmation() {
    HideAll();
    Play(m_lastMoveAffirmation, ANIMATION_NAME);
}

void InGameAffirmations::Play(const Ref<Entity>& container, const std::string& animation) {
    container->SetActive(true);
    // The search must include inactive entities, because HideWhenEnded leaves the animator's owner
    // switched off after the previous word.
    auto animator = container->FindInChildren<ClipPlayer>(Include::Inactive);
    animator->Owner()->SetActive(true);
    animator->Play(animation);
    m_animationRoutine = StartRoutine(HideWhenEnded(animator));
}

Routine InGameAffirmations::HideWhenEnded(Ref<ClipPlayer> animator) {
    while (animator->IsPlaying()) co_await Frames();
    animator->Owner()->SetActive(false);
}

// Each text is in the bag three times, so that none is missing for long and the order still seems random.
std::size_t InGameAffirmations::GetNextShuffleBagIndex(Size size) {
    auto& bag = m_shuffleBags[size];
    if (bag.empty()) {
        std::size_t texts = m_containers[size]->ChildCount();
        // With 4 texts, i runs from 0 to 11 and i % 4 puts 0, 1, 2, 3 into the bag three times.
        for (std::size_t i = 0; i < 3 * texts; ++i) bag.push_back(i % texts);
        // Shuffles from the back, settling place k - 1 in each step. The same text can still come
        // twice in a row, also across a refill.
        for (std::size_t k = bag.size(); k > 1; --k)
            std::swap(bag[k - 1], bag[static_cast<std::size_t>(ui::LooksDice().Range(0, static_cast<int>(k)))]);
    }
    std::size_t pick = bag.back();
    bag.pop_back();
    return pick;
}

void InGameAffirmations::PlayParticle() {
    // The list may be shorter than the number of sizes or have empty slots; such a size simply has
    // no particles.
    if (m_currentParticleIndex < m_particles.size() && m_particles[m_currentParticleIndex])
        m_particles[m_currentParticleIndex]->Play();
}

void IngameAffirmationParticleTrigger::Describe(Fields& f) {
    f("m_InGameAffirmations", m_InGameAffirmations);
    f.Operation("TriggerParticle", this, &IngameAffirmationParticleTrigger::TriggerParticle);
}

COMPONENT(InGameAffirmations);
COMPONENT(IngameAffirmationParticleTrigger);

}  // namespace game::hud
