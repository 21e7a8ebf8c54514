/*
 * Takes one health for a match nearby or a blast from another source. The activation runs in steps
 * that derived classes can hook into, and it waits until they let the explosion proceed.
 * Afterwards the block reports itself destroyed only if it can be disposed of, and otherwise keeps
 * its targeters.
 */
#include "core/objects/elements/MultiHPBoosterBlock.h"

#include "engine/core/Game.h"
#include "engine/physics/Body.h"
#include "engine/tween/ClipPlayer.h"

namespace game::objects {

void MultiHPBoosterBlock::Describe(Fields& f) {
    BoosterBlock::Describe(f);
    f("m_maxHealth", m_maxHealth);
}

void MultiHPBoosterBlock::OnLevelLoaded(const Ref<level::TevikLevel>& level) {
    LevelDataLoaded(level);
    OnReset(true);
}

void MultiHPBoosterBlock::OnReset(bool resetHealth) {
    if (auto body = RigidBody2D()) body->SetType(BodyType::Dynamic);
    m_activated = m_isExploding = false;
    if (resetHealth) m_health = m_maxHealth;
}

void MultiHPBoosterBlock::OnMatchInNeighbor(const OnMatchInNeighborData& data) {
    // The loss comes first because the default check reads the new health: from 3, the third match
    // reaches 0 and goes on to the base class.
    --m_health;
    if (!CanExplodeOnMatchNeighbour()) return;
    auto last = data;
    last.MatchIndex = FIRST_TNT_MATCHED;
    BoosterBlock::OnMatchInNeighbor(last);
}

void MultiHPBoosterBlock::OnBlast(const OnBlastData& data) {
    // Its own explosion must not cost it health.
    if (data.Booster == Ref(this)) return;
    SetSelected(false);
    --m_health;
}

Routine MultiHPBoosterBlock::ActivationRoutine(bool, Action<> callback) {
    OnHit();
    if (m_triggeredParticle) m_triggeredParticle->SetActive(true);
    if (m_activationAnimation) m_activationAnimation->Play(m_activationExplosionAnimationName);
    PulseHighlightedMatchables();
    while (!CanProceedWithExplosion()) co_await Frames(1);
    OnPostHit();
    if (callback) callback();
}

void MultiHPBoosterBlock::OnPostExplosion() {
    BoosterBlock::OnPostExplosion();
    if (!CanDispose()) return;
    TellDestroyed();
    ClearTargeters();
}

}  // namespace game::objects
