// BoosterBall: a booster bird. A tap sets it off; two that are equal and touch become one of the next kind.
#pragma once
#include "core/boosters/Booster.h"
#include "engine/Forward.h"

namespace game::audio {
class PostResult;
}

namespace game::objects {
class BoosterAnimator;
class TouchableObject;
}  // namespace game::objects

namespace game::parameters {
class WinStreakVersion2SettingProvider;
}

namespace game::boosters {

class BoosterBallParticleAnimator;

struct BoosterParticles {
    records::BlastFlag type = records::BlastFlag::None;
    std::vector<Ref<ParticleSystem>> particles;  // The index is the level.
    void Describe(Fields& f);
};

class BoosterBall : public Booster, public ITriggerListener {
public:
    static constexpr std::array<float, 3> MinimumBoosterWidthValue{0.45f, 0.51f, 0.6f};  // The index is the level.
    static constexpr float MinimumBoosterBombValue = 1;                                  // The radius of a disc.
    static constexpr float delayBeforeHighlight = 0.5f, highlightPulseTotalDuration = 1;
    static constexpr int MaxBoosterLevel = 2;
    static constexpr float LongestEndOfAnimation = 3;  // A blast waits for it at most this many seconds.

    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnTriggerEnter(const Ref<Collider>& other) override;
    void OnTriggerExit(const Ref<Collider>& other) override;

    Ref<game::Renderer> Renderer() override;
    records::BirdType GetBirdType() override;

    ExplodedBy BlastsAs() override { return m_canMerge ? ExplodedBy::Booster : ExplodedBy::StreakBoosterBot; }

    int Init(records::BlastFlag blastFlags, int matchAmount, const Ref<BoosterExplosion>& explosion,
             records::BoosterFormType createType) override;
    void SetupBoosterLevel(int matchAmount) override;
    Routine UpdateVisualsFirstTime(bool frozen) override;
    void UpdateSprite(bool firstTime, bool frozen) override;
    void UpdateParticles() override;
    float GetBoosterSize(records::BlastFlag forFlag) override;
    bool DelayActivation() override;
    Routine ActivationRoutine(bool initial, Action<> callback) override;
    Routine WaitForEndOfAnimationRoutine(bool stopExploding) override;
    Routine GetBoosterActivationParticles(Ref<ParticleManager> particleManager) override;
    void OnExitPortal() override;
    void SetLayer(const std::string& layerName) override;

    void SetMergingFlag(bool merging) { m_isMerging = merging; }

    void AttemptMergeWithBooster(const Ref<BoosterBall>& other);
    void SkeletalResetImmediate();  // It resets the pose within this frame.
    void SetupSuperBomb(std::vector<Ref<ParticleSystem>> particles);
    void SetupSuperBomb(float sizeModifier);
    void ResetAllAnimators();
    Ref<audio::PostResult> PlayBoosterAudio(records::BoosterActionType action, float delay);
    void TweenScaleFrom(float scale, float duration);  // It grows to its size.
    int GetMatchAmount() const;                        // Returns the size of group that its level means.
    void ForceBigSizeIfNeeded();
    void PlayMergeAnimation();
    Ref<objects::BoosterAnimator> GetActiveAnimator();

    bool IsRegularMergeableType() const { return m_canMerge; }

    bool IsSpellBooster() const { return m_spellBooster; }

    bool IsFinalForm() const { return HasFlags(records::BlastFlag::Circle); }

    bool IsSuperBomb() const;
    bool IsDoubleBooster() const;

    bool IsMerging() const { return m_isMerging; }

    const Ref<Booster>& MergingWith() const { return m_mergingWith; }

    bool ManuallyTriggered() const { return m_manuallyTriggered; }  // The player has tapped it.

    void ForgetTap() { m_manuallyTriggered = false; }

    int ExplosionTargetAmountCheckCount() const { return m_explosionTargetAmountCheckCount; }

    void SetExplosionTargetAmountCheckCount(int count) { m_explosionTargetAmountCheckCount = count; }

private:
    struct Flight;
    void ShowActiveAnimator();
    float GetStandardBirdBoosterSize(records::BlastFlag forFlag);
    float GetTovinBotBoosterSize(records::BlastFlag forFlag);
    float GetAdditionalBoosterWidth();
    float GetAdditionalBombRadius();
    float BaseBoosterThickness() const;
    std::vector<float> AdditionalBoosterThicknesses() const;
    float BaseBoosterBombSize() const;
    std::vector<float> AdditionalBoosterBombSizes() const;
    bool ForceMediumBombsIntoBigBombs() const;
    void OnTouchStarted();
    void OnTouchEnded(bool isTouching);
    Routine TouchHighlightRoutine();
    void PulseTargets();
    void Attack();
    Routine BoosterFuseSequence(Ref<BoosterBall> other, records::BlastFlag newFlags);
    void ShowAppearance();
    void BecomeNextKind(records::BlastFlag newFlags, int level);
    Routine RuskLineParticles(Ref<ParticleManager> particleManager);
    Routine QuilloLineParticles(Ref<ParticleManager> particleManager);
    Routine GuskParticles(Ref<ParticleManager> particleManager);
    float AppearDelay(records::BoosterFormType type);  // Returns the seconds until its voice sounds.

    std::vector<Ref<objects::BoosterAnimator>> m_animations;  // The index is the bird. One of them is shown.
    std::vector<BoosterParticles> m_particles;                // The index is the blast shape.
    Ref<ParticleSystem> m_appearParticles;                    // They show where it forms.
    bool m_spellBooster = false;
    Ref<objects::TouchableObject> m_touchableObject;
    Ref<Collider> m_ownBaseCollider, m_ownTriggerCollider;  // They replace those that are found by name.
    bool m_canBeDoubleBooster = true, m_canMerge = false, m_isMerging = false, m_manuallyTriggered = false;
    Ref<Booster> m_mergingWith;
    int m_explosionTargetAmountCheckCount = 0;
    float m_sizeModifier = 1;    // A super bomb is larger than its level says.
    double m_touchStarted = -1;  // In real time. It is negative if nobody touches the ball.
    RoutineHandle m_touchHighlight;
    std::vector<Ref<BoosterBall>> m_mergeQueue;
    std::vector<Ref<ParticleSystem>> m_superParticles;
    Ref<BoosterBallParticleAnimator> m_boosterBallParticleAnimator;
    Inject<contracts::IAudioBoosterRegistry> m_audioBoosterRegistry;
    Inject<parameters::WinStreakVersion2SettingProvider> m_winStreakVersion2SettingProvider;
};

}  // namespace game::boosters
