// How a booster bird is set off, from the finger to the end of its blast.
#include "audio/Core.h"
#include "core/boosters/BoosterManager.h"
#include "core/boosters/ball/BoosterBall.h"
#include "core/boosters/ball/BoosterBallParticleAnimator.h"
#include "core/boosters/effects/ParticleManager.h"
#include "core/level/root/TevikLevel.h"
#include "core/objects/Interactable.h"
#include "core/objects/Matchable.h"
#include "core/objects/elements/BoosterAnimator.h"
#include "core/rules/hints/SuggestedMoveSystem.h"
#include "engine/core/Game.h"
#include "shared/contracts/signals/HapticsSignals.h"

namespace game::boosters {

using records::BlastFlag;
using records::BoosterActionType;
using rules::SuggestedMoveSystem;

// --- the finger

void BoosterBall::OnTouchStarted() {
    // The start time is set before the routine begins, because TouchHighlightRoutine() takes a
    // negative one as the sign to quit. An older routine is stopped first, or two of them could
    // pulse at once.
    m_touchStarted = Time::Real();
    m_touchHighlight.Stop();
    m_touchHighlight = StartRoutine(TouchHighlightRoutine());
    Signals::Send(SuggestedMoveSystem::BoosterTouchStarted);
}

// The finger may lift during any wait here, so m_touchStarted is read again after each one. A hold
// of 2.2 seconds pulses at about 0.5 and 1.5 and ends at 2.5; one of 0.3 seconds gives no pulse.
Routine BoosterBall::TouchHighlightRoutine() {
    co_await Seconds(delayBeforeHighlight);
    if (m_touchStarted < 0) co_return;
    if (!Activated()) Signals::Send<contracts::HapticsSignals::BoosterHighlightStart>();
    while (m_touchStarted >= 0) {
        PulseTargets();
        co_await Seconds(highlightPulseTotalDuration);
    }
}

// The blast area is asked for anew at each pulse, so what has moved in or out since the last one
// is taken into account. A collider may belong to a child object, hence the search through its
// parents.
void BoosterBall::PulseTargets() {
    if (!m_boosterManager || !m_boosterExplosion) return;
    for (auto& target : m_boosterExplosion->FindBlastAreaColliders(this, /*highlight=*/true)) {
        if (!target.Exploded) continue;
        if (auto bubble = target.Object->FindInParents<objects::Matchable>()) bubble->PulseHighlight();
        if (auto obstacle = target.Object->FindInParents<objects::Interactable>()) obstacle->PulseHighlight();
        if (auto booster = target.Object->FindInParents<Booster>()) booster->PulseHighlight();
    }
}

// The exchange clears the start time before any return, which also ends the highlight loop.
// Without a recorded start the length is the clock plus 1, so it fails the 0.5 test and is no tap.
void BoosterBall::OnTouchEnded(bool isTouching) {
    constexpr double LONGEST_TAP = 0.5;
    double length = Time::Real() - std::exchange(m_touchStarted, -1);
    Signals::Send(SuggestedMoveSystem::BoosterTouchEnded);
    if (!isTouching || length >= LONGEST_TAP || Activated() || IsExploding() || IsMerging()) return;
    if (!m_boosterManager || !m_boosterManager->Level()->CanMakeMove()) return;
    // The flag comes before the insert, so that whatever the queue runs at once already finds
    // ManuallyTriggered() true.
    m_manuallyTriggered = true;
    m_boosterManager->InsertActivatedBoosterToQueueFront(this);
}

// --- going off

bool BoosterBall::DelayActivation() {
    Booster::DelayActivation();
    auto animator = IsSuperBomb() && Activated() ? nullptr : GetActiveAnimator();
    if (animator) animator->Trigger();
    return true;
}

void BoosterBall::Attack() {
    auto animator = GetActiveAnimator();
    if (!animator) return;
    animator->Attack(m_boosterLevel);
    PulseHighlightedMatchables();
}

namespace {
// The handler holds its own share of the flag, so a late call still writes to live memory after
// the listener is gone. With no animator the flag stays false, and the wait must end by time.
struct HitListener {  // It listens as long as one attack lasts.
    std::shared_ptr<bool> hit = std::make_shared<bool>(false);
    Token token;

    explicit HitListener(const Ref<objects::BoosterAnimator>& animator) {
        if (animator) token = animator->AddTrackEntryEventHandler("Hit", [hit = hit] { *hit = true; });
    }

    HitListener(const HitListener&) = delete;

    ~HitListener() { token.Dispose(); }
};
}  // namespace

// The blast comes with the blow of the attack. A camera that moves meanwhile makes the bird begin anew.
Routine BoosterBall::ActivationRoutine(bool, Action<> callback) {
    constexpr float LONGEST_WAIT = 1;  // In seconds, for an attack without a blow.
    Attack();
    HitListener listener(GetActiveAnimator());
    Ref<audio::PostResult> fuse;
    float left = LONGEST_WAIT;
    // The wait ends with the blow or once left falls below 0. With frames of 0.25 seconds left
    // goes 0.75, 0.5, 0.25, 0, -0.25, so it takes five frames, not four.
    auto isWaiting = [&] { return !*listener.hit && left >= 0; };
    while (isWaiting() && !m_boosterManager->IsCameraMovingDelayActive()) {
        left -= Time::Delta();
        co_await Frames(1);
        if (!fuse) fuse = PlayBoosterAudio(BoosterActionType::Fuze, 0);
    }
    // Still waiting here means that the camera broke off the loop. The flag is cleared below
    // because the first attack may have struck during the pause, and that blow must not count for
    // the second.
    if (isWaiting()) {
        if (auto animator = GetActiveAnimator()) animator->Trigger();
        while (m_boosterManager->IsCameraMovingDelayActive()) co_await Frames(1);
        Attack();
        PlayBoosterAudio(BoosterActionType::Fuze, 0);
        *listener.hit = false;
        // The second attack gets a full second again. The camera is no longer asked, so there is
        // one new beginning at most.
        for (left = LONGEST_WAIT; isWaiting(); left -= Time::Delta()) co_await Frames(1);
    }
    if (fuse) fuse->StopAllPlayback();
    PlayBoosterAudio(BoosterActionType::Attack, 0);
    // This is reached after a timeout too, so an attack without a Hit event delays the callback
    // but does not hold it back.
    if (callback) callback();
}

Routine BoosterBall::WaitForEndOfAnimationRoutine(bool stopExploding) {
    co_await Frames(1);
    auto animator = GetActiveAnimator();
    for (float waited = 0; animator && !animator->CurrentAnimationEnded(); waited += Time::Delta()) {
        if (waited > LongestEndOfAnimation) {
            LogError(std::string(IsSuperBomb() ? "[Super Bomb] " : "") +
                     "End of animation not reached in 3s (looping animation?). Proceeding to avoid blocking the game.");
            break;
        }
        co_await Frames(1);
    }
    if (stopExploding) m_isExploding = false;
    // The move comes before the reset, or the starting pose would be seen at the place of the
    // blast. Nothing here moves the ball back.
    Owner()->SetPosition(Owner()->Position() + Vec2(0, 1000));  // It is out of sight, and its animations begin again.
    ResetAllAnimators();
    co_await Frames(1);
}

// --- particles of the blast

Routine BoosterBall::GetBoosterActivationParticles(Ref<ParticleManager> particleManager) {
    if (HasFlags(BlastFlag::Circle)) return GuskParticles(particleManager);
    if (HasFlags(BlastFlag::Vertical)) return QuilloLineParticles(particleManager);
    return RuskLineParticles(particleManager);
}

Routine BoosterBall::RuskLineParticles(Ref<ParticleManager> particleManager) {
    if (BlastFlags() != BlastFlag::None)
        co_await m_boosterBallParticleAnimator->AnimateRuskLineParticles(particleManager, Particles(),
                                                                         Owner()->Position(), BoosterReachBorder / 2,
                                                                         BlastFlags() == BlastFlag::Vertical);
}

Routine BoosterBall::QuilloLineParticles(Ref<ParticleManager> particleManager) {
    co_await m_boosterBallParticleAnimator->AnimateQuilloLineParticles(particleManager, Particles(),
                                                                       Owner()->Position(), BoosterReachBorder / 2);
}

// Unlike the lines, this does not wait for the effect to finish: it emits once and lets one frame
// pass.
Routine BoosterBall::GuskParticles(Ref<ParticleManager> particleManager) {
    if (particleManager) particleManager->EmitParticles(Particles(), Owner()->Position(), 0);
    co_await Frames(1);
}

// --- sounds

float BoosterBall::AppearDelay(records::BoosterFormType type) {
    return m_audioBoosterRegistry ? m_audioBoosterRegistry->GetBoosterBallDelay(type) : 0;
}

// Two sounds can start, one chosen by the action alone and one for this bird and level. Only the
// second takes the delay and is returned, so stopping the fuse leaves the first alone. A missing
// registry or name gives an empty result rather than null.
Ref<audio::PostResult> BoosterBall::PlayBoosterAudio(BoosterActionType action, float delay) {
    if (!m_audioBoosterRegistry) return New<audio::PostResult>();
    auto generic = m_audioBoosterRegistry->GetGenericBoosterBallEventString(action);
    if (!generic.empty()) audio::Core::PostEvent(generic, Owner());
    auto own = m_audioBoosterRegistry->GetBoosterBallEventString(GetBirdType(), action, IsSuperBomb(), m_boosterLevel,
                                                                 !m_canMerge);
    return own.empty() ? New<audio::PostResult>() : audio::Core::PostEvent(own, Owner(), delay);
}

}  // namespace game::boosters
