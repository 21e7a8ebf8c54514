#include "core/mechanics/water/Sponge.h"

#include "core/objects/PinnedBody.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Collider.h"
#include "engine/puppet/Puppet.h"
#include "shared/contracts/signals/PlaySignals.h"

namespace game::mechanics {

void AnimatedWaterAffectingBlock::Describe(Fields& f) {
    WaterLevelAffectingBlock::Describe(f);
    f("animation", m_animation)("m_popParticle", m_popParticle)("m_suckParticle", m_suckParticle);
    f("m_enlargeMultiplier", m_enlargeMultiplier);
}

void AnimatedWaterAffectingBlock::OnAwake() {
    WaterLevelAffectingBlock::OnAwake();
    m_collider = Find<CircleCollider>();
    if (m_collider) m_colliderRadius = m_collider->Radius();
    m_animation->AddTrackEntryEventHandler("SpongePop", [this] { EmitParticles(m_popParticle); });
    m_animation->AddTrackEntryEventHandler("SucksInWater", [this] { Suck(); });
    m_animation->AddTrackEntryEventHandler("Enlarge", [this] { Enlarge(); });
}

void AnimatedWaterAffectingBlock::OnStart() {
    WaterLevelAffectingBlock::OnStart();
    if (!m_preDestroyStarted) PlaySpawnAnimation();
}

void AnimatedWaterAffectingBlock::OnReset() {
    WaterLevelAffectingBlock::OnReset();
    m_preDestroyStarted = false;
    if (!m_collider) return;
    m_collider->SetEnabled(true);
    m_collider->SetRadius(m_colliderRadius);
}

// --- The look

Ref<Entity> AnimatedWaterAffectingBlock::SeparableVisuals() { return m_animation->Owner(); }

Ref<Renderer> AnimatedWaterAffectingBlock::Renderer() { return m_animation->Animator(); }

void AnimatedWaterAffectingBlock::UpdateMaterial(bool highlight) {
    Renderer()->SetMaterial(highlight ? SharedHintMaterial() : m_baseMaterial);
}

std::vector<Ref<ParticleSystem>> AnimatedWaterAffectingBlock::GetPrewarmedParticles(int index, int extraIndex) {
    auto particles = WaterLevelAffectingBlock::GetPrewarmedParticles(index, extraIndex);
    for (auto& own : {m_popParticle, m_suckParticle})
        if (own) particles.push_back(own);
    return particles;
}

void AnimatedWaterAffectingBlock::PlaySpawnAnimation() {
    constexpr int ACTIVITIES = 5;
    objects::SkeletalAnimator::Animation idle{"Idle", /*loop=*/true};
    for (int i = 1; i <= ACTIVITIES; ++i)
        idle.loopClips.emplace_back("Idleactivity" + std::to_string(i), /*loop=*/false, 0.1f);
    m_animation->ClearStack();
    m_animation->PushAnimation(idle, 0, /*clearTracks=*/false);
    m_animation->SetAnimation({"Spawn"}, 0, /*clearTracks=*/true);
}

Routine AnimatedWaterAffectingBlock::PlaySuckAnimation() {
    m_animation->ClearStack();
    m_animation->SetAnimation({"SucksWater"}, 0, /*clearTracks=*/false);
    while (!m_animation->CurrentAnimationEnded()) co_await Frames(1);
}

// --- Hits

void AnimatedWaterAffectingBlock::TakeDamage(bool blast) {
    if (m_preDestroyStarted || !Owner()->IsActive()) return;
    Signals::Send<contracts::DestroyableDamagedEvent>();
    SetCurrentHealth(CurrentHealth() - (blast ? m_blastDamage : m_matchDamage));
    if (CurrentHealth() < 1) {
        m_preDestroyStarted = true;
        StartRoutine(DelayedDestroySelf());
        return;
    }
    OnDamaged();
    UpdateVisuals();
    EmitParticles(m_damageParticles);
    SetSelected(false);
}

Routine AnimatedWaterAffectingBlock::DelayedDestroySelf() {
    objects::PinnedBody::Pin(Owner());
    ChangeWater();
    co_await PlaySuckAnimation();
    DestroySelf();
}

void AnimatedWaterAffectingBlock::Enlarge() {
    if (m_collider) m_collider->SetRadius(m_collider->Radius() * m_enlargeMultiplier);
}

// --- Sponges

void Sponge::Describe(Fields& f) {
    AnimatedWaterAffectingBlock::Describe(f);
    f("matchIndexSkinNames", m_matchIndexSkinNames);
}

void Sponge::SetMatchIndex(int index) {
    Destroyable::SetMatchIndex(index);
    UpdateVisuals();
}

void Sponge::UpdateVisuals() {
    AnimatedWaterAffectingBlock::UpdateVisuals();
    if (m_matchIndex >= 0 && !m_matchIndexSkinNames.empty())
        m_animation->SetSkin(
            m_matchIndexSkinNames[static_cast<std::size_t>(m_matchIndex) % m_matchIndexSkinNames.size()]);
}

COMPONENT(Sponge);
COMPONENT(SpongeColorless);

}  // namespace game::mechanics
