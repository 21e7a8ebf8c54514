// Reveals that are played by puppets. A background uses them for the pieces that wake up.
#pragma once
#include "events/ui/ImageReveal.h"
#include "shared/Forward.h"

namespace game::events {

class SkeletalReveal : public ImageReveal {  // Its picture is a puppet that goes from one animation to another.
public:
    void Describe(Fields& f) override;
    void ResetInitial() override;
    void Reveal() override;
    Routine RevealSequence(std::string audioEvent) override;

private:
    Ref<Puppet> m_skeleton;
    std::string m_animationNameInitial, m_animationNameRevealed, m_animationNameTransition;  // The last may be empty.
    float m_transitionTime = 0;  // The seconds that the sequence lasts.
};

// Plays an animation when it is told to, and returns to the puppet's starting one:
//   "onClick": [ "SkeletalTrigger.TriggerAnimation" ]
class SkeletalTrigger : public Component {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;

    void TriggerAnimation();

private:
    Ref<Puppet> m_animator;
    std::string m_animationName, m_audioName;
    float m_hapticsDuration = 0;  // 0 is one light tap.
};

class MultiTierReveal : public Component {  // A piece that changes with every tier.
public:
    virtual void InitToTier(int /*tier*/) {}  // At once. -1 is the look before the first tier.

    virtual Routine RevealTier(int tier);
};

class MultiTierSkeletalReveal : public MultiTierReveal {
public:
    struct TierData {
        std::string AnimationNameTransition, AnimationNameRevealed, AudioEventName;
        Ref<Entity> Particle, PopupEnd;

        void Describe(Fields& f);
    };

    void Describe(Fields& f) override;
    void OnAwake() override;
    void InitToTier(int tier) override;
    Routine RevealTier(int tier) override;

    void DebugRevealSequence(int tier);

private:
    bool HasTier(int tier) const { return tier >= 0 && tier < std::ssize(m_tiers); }

    Ref<Puppet> m_skeleton;
    std::string m_animationNameInitial;
    std::vector<TierData> m_tiers;
    Inject<contracts::IPopupService> m_popupService;
};

}  // namespace game::events
