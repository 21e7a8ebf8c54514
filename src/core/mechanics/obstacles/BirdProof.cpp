#include "core/mechanics/obstacles/BirdProof.h"

#include "core/boosters/effects/ParticleManager.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scene.h"
#include "shared/contracts/IGameplayAudio.h"

namespace game::mechanics {

void BirdProof::Describe(Fields& f) { f("m_blastParticles", m_blastParticles)("m_sparkParticles", m_sparkParticles); }

void BirdProof::OnStart() {
    m_isBirdProofWall = Owner()->Layer() == Layers::Find("Ground");
    m_collider = Owner()->FindInChildren<Collider>();
    m_particleManager = Scenes::Find<boosters::ParticleManager>();
    if (!m_blastParticles) return;
    auto flash = Instantiate(m_blastParticles, Owner());
    m_proofParticles = flash->Owner();
    m_proofParticles->SetActive(false);
    if (!m_isBirdProofWall) return;
    flash->Settings().size *= 3;
    flash->Settings().speed *= 0.8f;
    flash->Settings().shape.radius *= 2;
}

void BirdProof::OnFrame() {
    if (m_disableTimer <= 0) return;
    m_disableTimer -= Time::Delta();
    if (m_disableTimer <= 0) m_proofParticles->SetActive(false);
}

// The flash sits just inside a wall, and just outside any other barrier.
Vec2 BirdProof::FlashPoint(Vec2 blastPosition) const {
    float offset = m_isBirdProofWall ? -0.02f : 0.08f;
    Vec2 closest = m_collider->Closest(blastPosition), way = blastPosition - closest;
    return way.Length() <= offset ? blastPosition : closest + way.Normalized() * offset;
}

void BirdProof::BlastBlockParticles(Vec2 blastPosition) {
    constexpr float SPARK_DELAY = 0.01f, UP = 90;
    if (!m_collider) return;
    Vec2 point = FlashPoint(blastPosition);
    if (m_proofParticles) {
        m_proofParticles->SetActive(false);
        m_proofParticles->SetPosition(point);
        m_proofParticles->SetActive(true);
        m_disableTimer = m_blastParticles->Settings().duration;
    }
    if (m_particleManager)
        m_particleManager->EmitParticles(m_sparkParticles, point, (blastPosition - point).Angle() - UP, SPARK_DELAY);
    if (m_audioGameplaySystem) m_audioGameplaySystem->OnBirdPowerBlocked(Owner());
}

COMPONENT(BirdProof);

}  // namespace game::mechanics
