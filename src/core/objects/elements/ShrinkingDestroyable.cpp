/*
 * Shrinks a round blocker as it loses health, in both its physics and its look. The child circles
 * give the sizes, with health 1 at index 0. A hit first copies the new size to the object's own
 * collider, then updates the picture, shakes it and picks particles and sounds. The picture is
 * either a skeleton animation, whose highlights follow the new radius, or the sprite of the
 * current child. Even values of health, zero included, end a layer.
 */
#include "core/objects/elements/ShrinkingDestroyable.h"

#include "engine/core/Game.h"
#include "engine/particles/ParticleSystem.h"
#include "engine/physics/Body.h"
#include "engine/physics/Collider.h"
#include "engine/physics/HingeJoint.h"
#include "engine/render/SpriteRenderer.h"
#include "framework/data/ListExt.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::objects {

using records::AudioGameplayTrigger;

// --- the sizes

void ShrinkableVisualController::Describe(Fields& f) { f("m_childrenColliders2d", m_childrenColliders2d); }

Ref<CircleCollider> ShrinkableVisualController::GetAt(int index) const {
    return data::ListExt::At(m_childrenColliders2d, index);
}

void ShrinkableVisualController::SetActiveAt(int index) {
    auto active = GetAt(index);
    for (auto& collider : m_childrenColliders2d)
        if (collider) collider->Owner()->SetActive(collider == active);
}

Ref<SpriteRenderer> ShrinkableVisualController::GetSpriteRendererAt(int index) const {
    auto collider = GetAt(index);
    // ShowSprite asks for the next size before it turns it on, so the search must include inactive
    // sprites.
    return collider ? collider->Owner()->FindInChildren<SpriteRenderer>(Include::Inactive) : nullptr;
}

COMPONENT(ShrinkableVisualController);

// --- the blocker

void ShrinkingDestroyable::Describe(Fields& f) {
    Destroyable::Describe(f);
    f("m_shakeStrengthBeforeScaling", m_shakeStrengthBeforeScaling);
    f("m_disconnectChainOnLayerBreak", m_disconnectChainOnLayerBreak);
    f("m_damageStateParticles", m_damageStateParticles)("m_counterRotationObject", m_counterRotationObject);
    f("m_ownCollider", m_ownCollider)("m_isBirdProof", m_isBirdProof);
    f("m_tutorialHighlightTransform", m_tutorialHighlightTransform);
    f("m_shrinkableVisualController", m_shrinkableVisualController)("m_skeletonAnimation", m_skeletonAnimation);
}

void ShrinkingDestroyable::OnAwake() {
    Destroyable::OnAwake();
    m_hingeJoint = Find<HingeJoint>();
}

void ShrinkingDestroyable::OnLevelLoaded(const Ref<level::TevikLevel>&) {
    m_originalHealth = CurrentHealth();
    // The collider goes first because the highlights of the skeleton are scaled by its radius.
    SetCollider(CurrentHealth() - 1);
    UpdateVisuals();
}

void ShrinkingDestroyable::OnUpdate() {
    if (m_counterRotationObject.empty()) return;
    for (auto& object : m_counterRotationObject) object->SetAngle(0);
    auto body = RigidBody2D();
    if (body) body->SetAngularVelocity(Clamp(body->AngularVelocity(), -m_maxAngularVelocity, m_maxAngularVelocity));
}

bool ShrinkingDestroyable::CanEnterPortal() { return !IsStatic() && Destroyable::CanEnterPortal(); }

std::vector<Ref<ParticleSystem>> ShrinkingDestroyable::GetPrewarmedParticles(int, int) {
    std::vector<Ref<ParticleSystem>> particles{m_destroyParticles};
    particles.insert(particles.end(), m_damageStateParticles.begin(), m_damageStateParticles.end());
    std::erase(particles, nullptr);
    return particles;
}

// --- damage

void ShrinkingDestroyable::TakeDamage(bool blast) {
    if (LoseHealth(blast)) {
        SetCollider(CurrentHealth() - 1);
        UpdateVisuals();
        StartRoutine(Shake());
        if (m_health && !m_health->damageStates.empty() && !m_damageStateParticles.empty()) {
            // The product comes before the division so that whole numbers keep the share. With 18
            // states and 3 particles, health 12 gives 36 / 18 = 2 and health 5 gives 15 / 18 = 0.
            // The limit holds back a result such as 54 / 18 = 3, which is past the end.
            auto part = static_cast<std::size_t>(CurrentHealth()) * m_damageStateParticles.size();
            auto index = std::min(part / m_health->damageStates.size(), m_damageStateParticles.size() - 1);
            m_damageParticles = m_damageStateParticles[index];
        }
        EmitParticles(m_damageParticles);
        SetSelected(false);
    } else if (IsStatic()) {
        PostAudio(AudioGameplayTrigger::Custom, "detached");
    }

    constexpr int LAYER = 2;  // In hits.
    int left = std::max(0, CurrentHealth());
    // If each hit costs one, a blocker with 5 ends a layer at once, at 4, but not with the next
    // hit, at 3.
    if (left % LAYER != 0) return PostAudio(AudioGameplayTrigger::Damaged);
    if (m_disconnectChainOnLayerBreak) onLayerBroken();
    if (left > 0) PostAudio(AudioGameplayTrigger::Custom, "transformed");
}

void ShrinkingDestroyable::OnBlast(const OnBlastData& data) {
    Destroyable::OnBlast(data);
    if (m_isBirdProof && m_audioGameplaySystem) m_audioGameplaySystem->OnBirdPowerBlocked(Owner());
}

void ShrinkingDestroyable::DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) {
    if (!m_gameParameters || !m_gameParameters->Data()->breakDownBigItemsWhenSceneClearing)
        return Destroyable::DisconnectWhenMovingToGameArea(level);
    // Each hit runs the full TakeDamage, so layers break and effects play on the way. The limit
    // ends the loop even if the hits cost no health.
    for (int hit = 0; hit < EDITOR_MAX_HEALTH && !m_destroyed; ++hit) TakeDamage(false);
    DestroySelf();  // Its health and damage do not matter.
}

void ShrinkingDestroyable::SetCollider(int at) {
    auto state = m_shrinkableVisualController ? m_shrinkableVisualController->GetAt(at) : nullptr;
    if (!state || !m_ownCollider) return;
    Vec2 scale = state->Owner()->LocalScale();
    // The child's radius is in its own scale, and a circle has one radius, so the mean of both
    // axes is used. A radius of 0.5 with a scale of 2 by 1 gives 0.75.
    m_ownCollider->SetRadius(state->Radius() * (scale.x + scale.y) / 2);
    m_ownCollider->SetEnabled(true);
    // The child's circle serves only as a measure. Left enabled, it would collide beside the real
    // one.
    state->SetEnabled(false);
}

// --- its look

void ShrinkingDestroyable::UpdateVisuals() {
    if (m_skeletonAnimation)
        ShowSkeleton();
    else
        ShowSprite();
}

std::string ShrinkingDestroyable::GetSkinString() const {
    return std::string(m_isBirdProof ? "BirdProof" : "Basic") + (IsStatic() ? "_Static" : "");
}

void ShrinkingDestroyable::ShowSkeleton() {
    int shown = Clamp(CurrentHealth(), 1, EDITOR_MAX_HEALTH);
    SkeletalAnimator::Animation state(std::to_string(shown) + "HP");
    m_skeletonAnimation->ClearStack();
    m_skeletonAnimation->SetSkin(GetSkinString());
    // At health 4 the puppet plays 5HP_Damage with 4HP on the stack. At 0 it plays 1HP_Destroy,
    // and the clamp keeps 1HP as the state below it.
    if (CurrentHealth() < m_originalHealth) {
        int before = Clamp(CurrentHealth() + 1, 1, EDITOR_MAX_HEALTH);
        m_skeletonAnimation->PushAnimation(state, 0, /*clearTracks=*/false);
        m_skeletonAnimation->SetAnimation(std::to_string(before) + (before == 1 ? "HP_Destroy" : "HP_Damage"), 0,
                                          false);
    } else {
        m_skeletonAnimation->SetAnimation(state, 0, false);
    }
    float radius = m_ownCollider ? m_ownCollider->Radius() : 0;
    ScaleHighlights(Vec2(1, 1) * (radius * m_highlightScaleSpline),
                    Vec2(1, 1) * (radius * m_tutorialHighlightScaleSpline));
}

void ShrinkingDestroyable::ShowSprite() {
    if (!m_health || m_health->damageStates.empty() || !m_shrinkableVisualController) return;
    int state = Clamp(m_health->health - 1, 0, static_cast<int>(m_health->damageStates.size()) - 1);
    m_visuals = m_shrinkableVisualController->GetSpriteRendererAt(state);
    // A size without a sprite stops here, so the size that was on before stays on.
    if (!m_visuals) return;
    m_shrinkableVisualController->SetActiveAt(state);
    Vec2 scale = m_visuals->Owner()->LocalScale() * m_highlightScale;
    ScaleHighlights(scale, scale);
}

void ShrinkingDestroyable::ScaleHighlights(Vec2 highlight, Vec2 tutorial) {
    if (m_highlightRenderer) m_highlightRenderer->Owner()->SetLocalScale(highlight);
    if (m_tutorialHighlightTransform) m_tutorialHighlightTransform->SetLocalScale(tutorial);
}

void ShrinkingDestroyable::UpdateMaterial(bool highlight) {
    if (!m_visuals) return;
    for (auto& renderer : m_visuals->Owner()->FindAllInChildren<SpriteRenderer>(Include::Inactive))
        renderer->SetMaterial(highlight ? SharedHintMaterial() : m_baseMaterial);
}

Routine ShrinkingDestroyable::Shake() {
    auto& sizes = m_shrinkableVisualController;
    auto largest = sizes ? sizes->GetAt(sizes->Count() - 1) : nullptr;
    if (!m_visuals || !largest) co_return;
    // The routine keeps this picture because a further hit can change m_visuals while it waits.
    // The last offset of 0 puts the same picture back in place.
    auto picture = m_visuals->Owner();
    // The strength follows the parent's scale relative to the largest size. A strength of 0.1, a
    // parent at 0.5 and a largest size at 1 give 0.05, so the picture moves 0.025 to each side.
    float way = m_shakeStrengthBeforeScaling * picture->Parent()->LocalScale().x / largest->Owner()->LocalScale().x;
    for (float x : {way / 2, -way / 2, way / 2, 0.0f}) {
        picture->SetLocalPosition({x, 0});
        co_await Frames(2);
    }
    if (auto body = RigidBody2D(); body && !m_counterRotationObject.empty()) body->SetAngularVelocity(0);
}

COMPONENT(ShrinkingDestroyable);

}  // namespace game::objects
