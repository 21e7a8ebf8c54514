// The pile that stands for the points at stake: one piece for each level since the last one was handed in.
#pragma once
#include "framework/runtime/SceneBehaviour.h"
#include "shared/Forward.h"

namespace game::events::wager {

class WagerEventPileController : public runtime::SceneBehaviour {
public:
    static constexpr int MaxPileParts = 35, MaxPilePartsLossAversion = 25;

    void Describe(Fields& f) override;

    void SetupPile(bool eventEnded, int pileCount, const std::vector<int>& pile, bool lossAversionAnimation);
    void SubmitAnimation(const Ref<Entity>& newParent);  // The pile flies away above everything in that parent.
    // The pieces fall from the top down, beside a sad bird.
    void SetupLossAversion(int pileCount, const std::vector<int>& pile, Action<> onComplete);

private:
    void Shake(const Ref<Entity>& piece, int height, float sway);
    void SubmitAnimationParticleTrigger();
    Task<> FailurePartAnimation(Ref<ClipPlayer> piece, float delay, Action<> onComplete);
    Task<> FailureAnimation();

    Ref<ClipPlayer> m_pileBottom, m_pileTop, m_pileCenter;  // The middle one is the template of all pieces.
    std::vector<Ref<Sprite>> m_randomCenterSprites;
    float m_pileVerticalMovement = 24, m_pileHorizontalMovement = 8;
    float m_pileHeight = 0;  // A higher pile is drawn smaller. 0 means no limit.
    Ref<ClipPlayer> m_pileFlyAnimation;
    Ref<Entity> m_pileSubmitParticles;
    int m_shakePartLimitCount = 10;  // A higher pile shakes.
    float m_shakeMoveAmount = 0.6f, m_shakeInterval = 0.5f;
    Ref<ui::SkeletalGraphicAnimator> m_failureAnimation;
    float m_dropDelay = 1, m_afterPileDropsDelay = 1;

    float m_dropInterval = 0, m_topPartDropDelay = 0;
};

}  // namespace game::events::wager
