#include "events/kinds/heist/HeistFigures.h"

#include "engine/core/Game.h"
#include "engine/puppet/Puppet.h"
#include "framework/ui/widgets/LooksDice.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::events::heist {

static float UpTo(float seconds) { return ui::LooksDice().Range(0.0f, seconds); }

const NimbraHeistCharacterAnimation::Clips& NimbraHeistCharacterAnimation::GetClips() const {
    static const Clips CLIPS{.idle = "Idle1",
                             .idles = {"Idle1", "Idle2", "Idle3"},
                             .intro = "Intro",
                             .victory = "Victory",
                             .arrival = "Victory",
                             .fail = "Fail",
                             .moveStart = "GoingUp_start",
                             .move = "GoingUp_loop",
                             .moveEnd = "GoingUp_end"};
    return CLIPS;
}

void NimbraHeistCharacterAnimation::SetSpeed(float speed) { SkeletalGraphic()->SetSpeed(speed); }

CancelToken NimbraHeistCharacterAnimation::CancelOtherAnimations() {
    std::exchange(m_cts, {}).Cancel();
    ClearStack();
    SetSpeed(1);
    return CancelSource::Linked({m_cts.Token(), DestroyToken()}).Token();
}

void NimbraHeistCharacterAnimation::Setup(int currentScore) {
    auto ct = CancelOtherAnimations();
    SetSpeed(0);
    if (currentScore > 0) return WakeUpAsync(ct).Forget();
    SetAnimation({GetClips().intro});  // The figure waits in its first pose.
}

// The figures wake up one after the other, so that they do not move alike.
Task<> NimbraHeistCharacterAnimation::WakeUpAsync(CancelToken ct) {
    co_await Delay(UpTo(1.5f), ct);
    SetSpeed(1);
    Idle();
}

void NimbraHeistCharacterAnimation::Idle() {
    std::vector<Animation> between;
    for (auto& name : GetClips().idles) between.emplace_back(name);
    ClearStack();
    PushAnimation({GetClips().idle, /*loop=*/true, /*loopProbability=*/1, between});
    PickRandomAnimation(between);
}

void NimbraHeistCharacterAnimation::PlayIntro() { IntroAsync(CancelOtherAnimations()).Forget(); }

Task<> NimbraHeistCharacterAnimation::IntroAsync(CancelToken ct) {
    co_await Delay(UpTo(0.75f), ct);
    Idle();
    SetAnimation({GetClips().intro});
}

void NimbraHeistCharacterAnimation::PlayVictory(float backToIdle) {
    VictoryAsync(backToIdle, CancelOtherAnimations()).Forget();
}

Task<> NimbraHeistCharacterAnimation::VictoryAsync(float backToIdle, CancelToken ct) {
    SetAnimation({GetClips().victory, /*loop=*/true});
    co_await Delay(backToIdle + UpTo(0.5f), ct);
    Idle();
}

void NimbraHeistCharacterAnimation::PlayMoveStart() {
    CancelOtherAnimations();
    PushAnimation({GetClips().move, /*loop=*/true});
    SetAnimation({GetClips().moveStart});
}

void NimbraHeistCharacterAnimation::PlayMoveEnd(bool finalNode) {
    MoveEndAsync(finalNode, CancelSource::Linked({m_cts.Token(), DestroyToken()}).Token()).Forget();
}

Task<> NimbraHeistCharacterAnimation::MoveEndAsync(bool finalNode, CancelToken ct) {
    co_await Delay(UpTo(0.5f), ct);
    Idle();
    if (finalNode) PushAnimation({GetClips().arrival, /*loop=*/true});
    SetAnimation({GetClips().moveEnd});
}

void NimbraHeistCharacterAnimation::PlayGainLife() {
    CancelOtherAnimations();
    Idle();
    SetAnimation({GetClips().intro});
}

void NimbraHeistCharacterAnimation::PlayLose() { HideAsync(CancelOtherAnimations()).Forget(); }

Task<> NimbraHeistCharacterAnimation::HideAsync(CancelToken ct) {
    constexpr float SECONDS = 1;
    SetAnimation({GetClips().fail});
    co_await Delay(SECONDS, ct);
    Owner()->SetActive(false);
}

// --- the diver

const NimbraHeistCharacterAnimation::Clips& TreasureDiveCharacterAnimation::GetClips() const {
    static const Clips CLIPS{.idle = "idle",
                             .idles = {"idle"},
                             .intro = "start",
                             .victory = "victory 2",
                             .arrival = "victory",
                             .fail = "fail",
                             .moveStart = "swim 2",
                             .move = "swim 2",
                             .moveEnd = "idle"};
    return CLIPS;
}

void TreasureDiveCharacterAnimation::Setup(int currentScore) {
    m_score = currentScore;
    Idle();
}

void TreasureDiveCharacterAnimation::PlayIntro() {
    CancelOtherAnimations();
    Idle();
    if (m_score > 0 || m_userPrefs->GetBool(DivingAnimSeenKey)) return;
    SetAnimation({GetClips().intro});
    m_userPrefs->SetBool(DivingAnimSeenKey, true);
}

void TreasureDiveCharacterAnimation::PlayLose() {
    CancelOtherAnimations();
    Idle();
    SetAnimation({GetClips().fail});
}

// --- the flag

void NimbraHeistCheckpointAnimation::Idle() {
    ClearStack();
    SetAnimation({"in"});
    SkeletalGraphic()->SetSpeed(0);
}

void NimbraHeistCheckpointAnimation::Appear() {
    ClearStack();
    SkeletalGraphic()->SetSpeed(1);
    SetAnimation({"in"});
}

COMPONENT(NimbraHeistCharacterAnimation);
COMPONENT(TreasureDiveCharacterAnimation);
COMPONENT(NimbraHeistCheckpointAnimation);

}  // namespace game::events::heist
