/*
 * Carries a chain reaction from element to element. NotifyNeighbors looks in a circle for live
 * elements of the same colour and gives each one a delayed hit. When the delay is over,
 * TakeDamageDelayed calls NotifyNeighbors for that element in turn and then raises
 * OnTakeDamageDelayed, where the owner takes its damage. The time key names the chain and travels
 * with it unchanged, so that each component can tell whether the chain has reached it before.
 */
#include "core/mechanics/jelly/JellyReactionComponent.h"

#include "engine/core/Game.h"
#include "engine/physics/Physics.h"

namespace game::mechanics {

void JellyReactionComponent::Describe(Fields& f) {
    f("m_chainReactionRadius", m_chainReactionRadius)("m_chainDamageDelay", m_chainDamageDelay);
}

// A pooled element must not remember the chains of its last life.
void JellyReactionComponent::OnDisabled() { m_chainReactionTimeKeys.clear(); }

bool JellyReactionComponent::Contains(double timeKey) const {
    // Exact comparison of doubles works here, because the key is only copied and never calculated
    // anew.
    return std::ranges::count(m_chainReactionTimeKeys, timeKey) > 0;
}

void JellyReactionComponent::AddTimeKey(double timeKey) { m_chainReactionTimeKeys.push_back(timeKey); }

void JellyReactionComponent::NotifyNeighbors(double timeKey, int matchIndex) {
    // A radius of zero or less switches the spreading off.
    if (m_chainReactionRadius <= 0) return;
    Vec2 position = Owner()->Position();
    Physics::Found found;
    Physics::InCircle(position, m_chainReactionRadius, found, {Layers::Mask({"MatchInteractable"})});
    for (auto& collider : found) {
        // The collider may sit on a child of the element, so the search goes up through the
        // parents.
        auto neighbor = collider->Owner()->FindInParents<IJellyReactable>();
        if (!neighbor || neighbor->Destroyed() || neighbor->CurrentHealth() <= 0 ||
            neighbor->MatchIndex() != matchIndex)
            continue;
        auto reaction = neighbor.As<Component>()->Find<JellyReactionComponent>();
        // The circle is centred on this element and can find its own collider, so the component
        // leaves itself out.
        if (reaction && reaction.Ptr() != this && !reaction->Contains(timeKey))
            reaction->TakeDamageWithDelay({timeKey, matchIndex, position, neighbor, this});
    }
}

void JellyReactionComponent::TakeDamageWithDelay(const ChainReactionData& data) {
    // The key is recorded before the wait. Otherwise two neighbours that react within the same
    // delay would each give this element a hit.
    AddTimeKey(data.timeKey);
    StartRoutine(TakeDamageDelayed(data));
}

Routine JellyReactionComponent::TakeDamageDelayed(ChainReactionData entry) {
    // Each ring adds one delay. At the default 0.2 seconds the third ring is hit about 0.6 seconds
    // after the start.
    co_await Seconds(m_chainDamageDelay);
    // Something else may have destroyed the element during the wait. It then passes nothing on.
    if (entry.adjacentJellyReactable->Destroyed()) co_return;
    // The chain is passed on first, because the damage may remove this element.
    NotifyNeighbors(entry.timeKey, entry.matchIndex);
    OnTakeDamageDelayed({entry.position, entry.timeKey, entry.lastDamageDealtBy});
}

bool GoalAcceptsColor(const objects::ILevelGoal::CountOverrideData& data, int ownColor) {
    // A negative SpawnIndex stands for the element's own colour, and a goal with a negative
    // TargetId accepts every colour. With own colour 2, SpawnIndex -1 and TargetId 3 the answer is
    // false.
    int color = data.SpawnIndex < 0 ? ownColor : data.SpawnIndex;
    return data.Goal && (data.Goal->TargetId < 0 || data.Goal->TargetId == color);
}

COMPONENT(JellyReactionComponent);

}  // namespace game::mechanics
