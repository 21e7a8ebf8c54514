/*
 * Puts a particle effect with the earned amount where bubbles are matched or blasted, and plays a
 * sound with it. Init chooses the effect's template once, from the active milestone event. A null
 * template switches the manager off, so signals that arrive before Init are dropped. Both signal
 * handlers reduce their data to one amount and one position, and Show does the rest.
 */
#include "core/rules/effects/EventsEffectsManager.h"

#include "audio/Core.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/text/RichText.h"
#include "shared/contracts/ICoreEventHooks.h"
#include "shared/contracts/IEventQuery.h"
#include "shared/contracts/signals/PlaySignals.h"
#include "shared/events/Event.h"

namespace game::rules {

using contracts::MatchablesBlastedEvent;
using contracts::MatchablesMatchedEvent;

void MatchMadeEventEffect::Describe(Fields& f) { f("m_text", m_text); }

void MatchMadeEventEffect::MatchMade(int amount) { m_text->SetText("+" + std::to_string(amount)); }

void EventsEffectsManager::OnEnabled() {
    Signals::Connect<MatchablesMatchedEvent>(this, &EventsEffectsManager::InstantiateEventParticlesMatched);
    Signals::Connect<MatchablesBlastedEvent>(this, &EventsEffectsManager::InstantiateEventParticlesBlasted);
}

// Undoes each connection of OnEnabled, or signals would still reach a disabled manager.
void EventsEffectsManager::OnDisabled() {
    Signals::Disconnect<MatchablesMatchedEvent>(this, &EventsEffectsManager::InstantiateEventParticlesMatched);
    Signals::Disconnect<MatchablesBlastedEvent>(this, &EventsEffectsManager::InstantiateEventParticlesBlasted);
}

void EventsEffectsManager::Init(const Ref<level::TevikLevel>& level,
                                const Ref<contracts::ICoreEventHooks>& coreEventHooks,
                                const Ref<contracts::IEventQuery>& eventQuery) {
    m_tevikLevel = level;
    auto event = eventQuery ? eventQuery->GetActiveEvent(records::EventType::Milestone).As<events::Event>() : nullptr;
    // Leaving here keeps the template null on a fresh manager. The hooks are not checked for null,
    // so they must exist whenever an event with unclaimed rewards is running.
    if (!event || event->AllEventRewardsClaimed()) return;
    if (auto effect = coreEventHooks->GetMatchMadeEffect(event)) m_matchEffect = effect->Find<ParticleSystem>();
}

void EventsEffectsManager::InstantiateEventParticlesMatched(MatchablesMatchedEvent* data) {
    if (data && m_matchEffect) Show(data->Amount, data->Position);
}

void EventsEffectsManager::InstantiateEventParticlesBlasted(MatchablesBlastedEvent* data) {
    if (!data || !m_matchEffect) return;
    int amount = 0;
    // The two lists run parallel by colour, and the shorter one sets the limit: with 3 amounts and
    // 2 object lists, only colours 0 and 1 are added up.
    for (std::size_t colour = 0; colour < std::min(data->matchableAmounts.size(), data->blastedObjects.size());
         ++colour)
        amount +=
            LevelGoals::GetCollectedMatchableAmount(data->matchableAmounts[colour], data->blastedObjects[colour]).first;
    Show(amount, data->position);
}

void EventsEffectsManager::Show(int amount, Vec2 position) {
    // The particle manager is asked for at each show; without it there is neither number nor
    // sound.
    auto& particles = m_tevikLevel->ParticleManagerRef();
    if (!particles) return;
    // The text is written into the template, so that each copy keeps its own number.
    if (auto label = m_matchEffect->Find<MatchMadeEventEffect>()) label->MatchMade(amount);
    particles->InstantiateParticles(m_matchEffect, position, /*pooled=*/false);
    audio::Core::PostEvent("ui/ui_eventitem_gain_inlevel");
}

COMPONENT(MatchMadeEventEffect);
COMPONENT(EventsEffectsManager);

}  // namespace game::rules
