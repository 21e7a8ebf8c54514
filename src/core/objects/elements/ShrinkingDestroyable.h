// ShrinkingDestroyable: a round blocker of up to 18 hits that is smaller after each of them. It may hang on a hinge.
#pragma once
#include "core/objects/Destroyable.h"
#include "core/objects/elements/SkeletalAnimator.h"
#include "shared/Forward.h"

namespace game {
class HingeJoint;
}  // namespace game

namespace game::objects {

// The sizes of the blocker: a child with a circle, and perhaps a sprite, for each state of its health.
class ShrinkableVisualController : public Component {
public:
    void Describe(Fields& f) override;

    int Count() const { return static_cast<int>(m_childrenColliders2d.size()); }

    Ref<CircleCollider> GetAt(int index) const;  // 0: for a health of 1. Null when there is none
    void SetActiveAt(int index);                 // Turns all others off.
    Ref<SpriteRenderer> GetSpriteRendererAt(int index) const;

private:
    std::vector<Ref<CircleCollider>> m_childrenColliders2d;
};

class ShrinkingDestroyable : public Destroyable, public IBirdProof, public ICriticalCameraObject {
public:
    static constexpr int EDITOR_MAX_HEALTH = 18;

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnUpdate() override;

    void DisconnectWhenMovingToGameArea(const Ref<level::TevikLevel>& level) override;
    void UpdateVisuals() override;
    void TakeDamage(bool blast) override;
    void OnBlast(const OnBlastData& data) override;
    void UpdateMaterial(bool highlight) override;
    bool CanEnterPortal() override;
    std::vector<Ref<ParticleSystem>> GetPrewarmedParticles(int index, int extraIndex) override;
    void OnLevelLoaded(const Ref<level::TevikLevel>& level) override;

    bool CanBlockExplosion() override { return m_isBirdProof; }

    bool IsStatic() const { return m_hingeJoint != nullptr; }  // It hangs.

    bool IsCriticalForCamera() override { return IsStatic(); }

    bool DisconnectChainOnLayerBreak() const { return m_disconnectChainOnLayerBreak; }

    Actions<> onLayerBroken;  // Every second hit breaks a layer.

private:
    static constexpr float m_highlightScale = 1.2f;
    // They are shares of the radius.
    static constexpr float m_highlightScaleSpline = 6, m_tutorialHighlightScaleSpline = 2;
    static constexpr float m_maxAngularVelocity = 0.001f;  // In degrees a second, while its children stay upright.

    void SetCollider(int at);
    std::string GetSkinString() const;
    Routine Shake();
    void ShowSkeleton();
    void ShowSprite();
    void ScaleHighlights(Vec2 highlight, Vec2 tutorial);

    Inject<parameters::GameParametersBase> m_gameParameters;
    float m_shakeStrengthBeforeScaling = 0.1f;
    bool m_disconnectChainOnLayerBreak = true;
    std::vector<Ref<ParticleSystem>> m_damageStateParticles;  // The first one is for little health.
    std::vector<Ref<Entity>> m_counterRotationObject;         // They stay upright.
    Ref<CircleCollider> m_ownCollider;                        // This collider shrinks.
    bool m_isBirdProof = false;
    Ref<Entity> m_tutorialHighlightTransform;
    Ref<HingeJoint> m_hingeJoint;
    // It also knows the size if a puppet draws the object.
    Ref<ShrinkableVisualController> m_shrinkableVisualController;
    Ref<SkeletalAnimator> m_skeletonAnimation;  // If it is null, sprites draw the object.
    int m_originalHealth = 0;
};

}  // namespace game::objects
