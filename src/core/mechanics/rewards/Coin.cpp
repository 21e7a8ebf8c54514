/*
 * Handles the life of a coin from chained to collected, and reports the collection as a reward.
 * Matches and blasts end in TakeDamage() unless a chain stops them, and DestroySelf() then raises
 * onCollected, which RewardObject on the same object turns into a signal for the goals.
 */
#include "core/mechanics/rewards/Coin.h"

#include "core/level/root/TevikLevel.h"
#include "core/objects/ComponentType.h"
#include "core/objects/LevelObject.h"
#include "core/objects/Spawnable.h"
#include "core/rules/goals/LevelGoals.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void Coin::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_chain", m_chain)("m_chained", m_chained)("m_chainBreakParticle", m_chainBreakParticle);
}

void Coin::RegisterComponentTypes() {
    Destroyable::RegisterComponentTypes();
    Cache()->AddComponentTypes(objects::ComponentType::Coin);
}

// A coin has no colour, so its match index is free to say that it is chained.
void Coin::LevelDataLoaded(const Ref<level::TevikLevel>& level) {
    // Index 0 or above means chained and -1 means free. The flag is set before the base call, so
    // anything that call triggers already sees it.
    m_chained = m_matchIndex >= 0;
    Destroyable::LevelDataLoaded(level);
}

void Coin::UpdateVisuals() {
    Destroyable::UpdateVisuals();
    if (m_chain) m_chain->SetActive(m_chained);
}

void Coin::ComeLoose() {
    // TakeDamage() calls this before the base class handles the hit, so the health is still the
    // old one. At health 1 the body keeps its type.
    if (auto body = RigidBody2D(); body && CurrentHealth() > 1) body->SetType(BodyType::Dynamic);
}

void Coin::OnMatchInNeighbor(const OnMatchInNeighborData&) {
    if (!m_chained) TakeDamage(/*blast=*/false);
}

void Coin::OnBlast(const OnBlastData&) {
    // The exchange clears the flag and returns its old value. The first blast on a chained coin
    // therefore breaks just the chain, and the next one does damage.
    if (!std::exchange(m_chained, false)) return TakeDamage(/*blast=*/true);
    EmitParticles(m_chainBreakParticle);
    UpdateVisuals();
}

void Coin::TakeDamage(bool blast) {
    Signals::Send<contracts::DestroyableDamagedEvent>();
    ComeLoose();
    Destroyable::TakeDamage(blast);
}

void Coin::DestroySelf() {
    // Without this check a second call would raise onCollected again and count the coin twice.
    if (m_destroyed) return;
    Destroyable::DestroySelf();
    onCollected();
}

COMPONENT(Coin);

void RewardObject::Describe(Fields& f) { f("m_amount", m_amount); }

// The coin is back in its pool when it reports, so the handler stays connected for all of its lives.
void RewardObject::OnAwake() {
    if (auto coin = Find<Coin>()) coin->onCollected.Add(this, &RewardObject::OnCollected);
}

void RewardObject::OnCollected() {
    // The handler is connected only if a Coin was found, so this lookup needs no null check.
    auto level = Find<Coin>()->Level();
    if (!level || !level->IsLevelRunning()) return;
    auto placed = Find<objects::LevelObject>();
    auto spawnable = Find<objects::Spawnable>();
    auto guid = placed ? placed->Data().TemplateGuid : spawnable ? spawnable->TemplateGuid : "";
    Signals::Send(rules::RewardCollectedEvent{.TemplateGuid = guid, .Amount = m_amount, .Object = Owner()});
}

COMPONENT(RewardObject);

}  // namespace game::mechanics
