/*
 * These coroutines make a picture appear through a tween and finish when the tween's sequence
 * ends. One narrows the padding of a mask step by step, and the other scales an object up from
 * zero. Both set the hidden starting state before the tween begins, so the finished picture does
 * not flash up first.
 */
#include "events/ui/story/RevealAnimators.h"

#include "engine/core/Game.h"
#include "engine/render/Mask.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/AsyncTaskExtensions.h"

namespace game::events {

void MaskRevealAnimator::Describe(Fields& f) { STORED(m_maskContainer, m_revealDuration, m_revealEase); }

Task<> MaskRevealAnimator::RevealAsync(CancelToken ct) {
    // The height is read at each step, because the window may change its size meanwhile.
    auto uncover = [mask = m_maskContainer](float covered) {
        // With a height of 400, covered 1 gives a margin of 200 on both sides, which leaves
        // nothing open. At 0.5 the margins are 100, so the middle 200 show.
        float margin = mask->Owner()->Rect().Size().y / 2 * covered;
        mask->SetPadding({{0, margin}, {0, margin}});
    };
    uncover(1);
    auto sequence = GetSequence();
    sequence->Append(TweenFloat(1, 0, m_revealDuration, uncover)->SetEase(m_revealEase));
    co_await runtime::EndOf(sequence, std::move(ct));
}

void NarrativeBeatRevealAnimator::Describe(Fields& f) {
    STORED(m_scaleVector, m_animationDurationSec, m_revealAnimationCurve);
}

Task<> NarrativeBeatRevealAnimator::RevealAsync(Ref<Entity> target, CancelToken ct) {
    if (!target) co_return;
    // The scale must be zero before the object becomes active, or it could be seen at its old
    // size.
    target->SetLocalScale(0);
    target->SetActive(true);
    auto growth = ScaleTo(target, m_scaleVector, m_animationDurationSec);
    if (!m_revealAnimationCurve.Empty()) growth->SetEase(m_revealAnimationCurve);
    auto sequence = GetSequence();
    sequence->Append(growth);
    co_await runtime::EndOf(sequence, std::move(ct));
}

COMPONENT(MaskRevealAnimator);
COMPONENT(NarrativeBeatRevealAnimator);

}  // namespace game::events
