#include "events/kinds/wager/WagerPile.h"

#include "audio/Core.h"
#include "engine/core/Random.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Image.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/animators/SkeletalGraphicAnimator.h"

namespace game::events::wager {

using runtime::Show;

void WagerEventPileController::Describe(Fields& f) {
    STORED(m_pileBottom, m_pileTop, m_pileCenter, m_randomCenterSprites, m_pileVerticalMovement,
           m_pileHorizontalMovement, m_pileHeight, m_pileFlyAnimation, m_pileSubmitParticles);
    STORED(m_shakePartLimitCount, m_shakeMoveAmount, m_shakeInterval, m_failureAnimation, m_dropDelay,
           m_afterPileDropsDelay);
    f.Operation("SubmitAnimationParticleTrigger", this, &WagerEventPileController::SubmitAnimationParticleTrigger);
}

void WagerEventPileController::SetupPile(bool eventEnded, int pileCount, const std::vector<int>& pile,
                                         bool lossAversionAnimation) {
    Show(m_pileFlyAnimation, !eventEnded);
    if (eventEnded) return;
    auto& random = Random::Shared();
    int count = std::clamp(pileCount, 0, MaxPileParts);
    float delay = m_dropDelay + m_dropInterval * static_cast<float>(count);
    auto original = m_pileCenter->Owner();
    Vec2 bottom = original->Rect().AnchoredPosition();
    for (int i = 0; i < count && !pile.empty() && !m_randomCenterSprites.empty(); ++i) {
        auto piece = Instantiate(original, original->Parent());
        piece->Find<Image>()->SetSprite(m_randomCenterSprites[pile[i % pile.size()] % m_randomCenterSprites.size()]);
        float sway = random.Range(-m_pileHorizontalMovement, m_pileHorizontalMovement);
        piece->Rect().SetAnchoredPosition(bottom + Vec2(sway, m_pileVerticalMovement * static_cast<float>(i)));
        piece->SetActive(true);
        if (count > m_shakePartLimitCount) Shake(piece, i, sway);
        if (!lossAversionAnimation) continue;
        FailurePartAnimation(piece->Find<ClipPlayer>(), delay + random.Range(-0.05f, 0.05f), {}).Forget();
        delay -= m_dropInterval - random.Range(0.0f, 0.5f * m_dropInterval);
    }
    m_topPartDropDelay = delay;
    Show(m_pileCenter, false);

    float height = m_pileVerticalMovement * static_cast<float>(count);
    auto top = m_pileTop->Owner();
    top->Rect().SetAnchoredPosition(bottom + Vec2(0, height));
    top->SetActive(count > 0);
    top->SetLastSibling();
    if (count > m_shakePartLimitCount) Shake(top, count, 0);
    if (m_pileHeight > 0 && height > m_pileHeight) original->Parent()->SetLocalScale(m_pileHeight / height);
}

void WagerEventPileController::Shake(const Ref<Entity>& piece, int height, float sway) {
    auto move = [object = piece.Get()](float x) {
        object->Rect().SetAnchoredPosition({x, object->Rect().AnchoredPosition().y});
    };
    TweenFloat(sway, sway + m_shakeMoveAmount * static_cast<float>(height), m_shakeInterval, move, piece)
        ->SetEase(Ease::Linear)
        ->SetDelay(0.1f * static_cast<float>(height))
        ->SetLoops(-1, Loop::BackAndForth);
}

// --- handing in

void WagerEventPileController::SubmitAnimation(const Ref<Entity>& newParent) {
    m_pileFlyAnimation->Owner()->SetParent(newParent);
    m_pileFlyAnimation->Play("WagerEventPileAnimation");
}

void WagerEventPileController::SubmitAnimationParticleTrigger() {
    if (m_pileSubmitParticles) m_pileSubmitParticles->SetPosition(m_pileBottom->Owner()->Position());
    Show(m_pileSubmitParticles, true);
    Signals::Send(contracts::HapticsSignals::ContinuousEffect{.Amplitude = 0.25f, .Duration = 1});
}

// --- the loss

void WagerEventPileController::SetupLossAversion(int pileCount, const std::vector<int>& pile, Action<> onComplete) {
    constexpr float ALL_DROPS = 1.2f, SHORTEST = 0.08f, LONGEST = 0.12f;
    int count = std::clamp(pileCount, 0, MaxPilePartsLossAversion);
    m_dropInterval = std::clamp(ALL_DROPS / static_cast<float>(std::max(count, 1)), SHORTEST, LONGEST);
    SetupPile(/*eventEnded=*/false, count, pile, /*lossAversionAnimation=*/true);
    FailurePartAnimation(m_pileTop, m_topPartDropDelay, {}).Forget();
    float last = m_dropDelay + m_dropInterval * static_cast<float>(count + 1);
    FailurePartAnimation(m_pileBottom, last, std::move(onComplete)).Forget();
    m_pileFlyAnimation->Play("WagerEventPileAnimationLossAversion");
    FailureAnimation().Forget();
}

Task<> WagerEventPileController::FailurePartAnimation(Ref<ClipPlayer> piece, float delay, Action<> onComplete) {
    co_await Delay(delay, DestroyToken());
    bool isLeft = Random::Shared().Range(0, 2) == 0;
    if (piece) piece->Play(isLeft ? "WagerEventPilePartDropLeft" : "WagerEventPilePartDropRight");
    if (!onComplete) co_return;
    co_await Delay(m_afterPileDropsDelay, DestroyToken());
    onComplete();
}

Task<> WagerEventPileController::FailureAnimation() {
    if (!m_failureAnimation) co_return;
    m_failureAnimation->SetAnimation({"Start_Sad"}, 0, /*clearTracks=*/true);
    co_await WaitUntil([this] { return m_failureAnimation->CurrentAnimationEnded(); }, DestroyToken());
    m_failureAnimation->ClearStack();
    m_failureAnimation->SetAnimation({"Idle_Sad", /*loop=*/true}, 0, /*clearTracks=*/true);
    audio::Core::PostEvent("event/wager/score_lost");
}

COMPONENT(WagerEventPileController);

}  // namespace game::events::wager
