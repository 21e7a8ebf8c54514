/*
 * Draws one tier of the track from a snapshot of its data and plays the effects around it. Setup
 * fills in what stays the same and keeps the handlers, so it has to run before Refresh, which
 * passes them on to the claim buttons. Refresh can be repeated with newer data. The animations of
 * the rail, the gate and the golden lock change the same objects that Refresh sets, so the order
 * of the two matters to what the player sees.
 */
#include "events/kinds/nimbrapass/NimbraPassTierItem.h"

#include "audio/radio/RadioSession.h"
#include "engine/text/RichText.h"
#include "engine/tween/Tween.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "events/kinds/nimbrapass/NimbraPassEvent.h"
#include "events/kinds/nimbrapass/NimbraPassNarrativeTier.h"
#include "events/ui/PassTierSide.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/AsyncTaskExtensions.h"
#include "framework/runtime/Showing.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/sound/sessions/NimbraPassRadioSession.h"

namespace game::events::nimbrapass {

using audio::RadioChannel, contracts::HapticsSignals, runtime::Show, sound::NimbraPassRadioSession;

// --- the gate

void GoldenGateAnimator::Describe(Fields& f) { STORED(m_gate, m_animationDuration); }

// The closed positions are read once, at the first animation, while the doors still stand where
// the layout put them. Later calls keep them: by then the doors may be open, and measuring again
// would take that for closed and push them further out.
void GoldenGateAnimator::CaptureClosedPositions() {
    auto x = [this](int door) { return m_gate->Child(door)->Rect().AnchoredPosition().x; };
    if (!m_closedPositions) m_closedPositions = {x(0), x(1)};
}

float GoldenGateAnimator::CanvasHalfWidth() const { return Canvas::RootOf(*m_gate)->Owner()->Rect().Size().x / 2; }

Task<> GoldenGateAnimator::AnimateOpenAsync(CancelToken ct) {
    CaptureClosedPositions();
    RadioChannel<NimbraPassRadioSession::OnGateOpen>::Send();
    Signals::Send(HapticsSignals::ContinuousEffect{.Amplitude = 0.25f, .Duration = m_animationDuration});
    return MoveDoorsAsync(CanvasHalfWidth(), Ease::InQuad, std::move(ct));
}

Task<> GoldenGateAnimator::AnimateCloseAsync(CancelToken ct) {
    CaptureClosedPositions();
    RadioChannel<NimbraPassRadioSession::OnGateClose>::Send();
    // Refresh hides the gate of a tier that is not in progress, so it has to be shown before its
    // doors can be seen to close.
    m_gate->SetActive(true);
    for (int door : {0, 1}) {
        auto& rect = m_gate->Child(door)->Rect();
        // The doors jump to where AnimateOpenAsync would leave them, so that closing looks the
        // same even if they never opened.
        float open = (*m_closedPositions)[door] + (door == 0 ? -1 : 1) * CanvasHalfWidth();
        rect.SetAnchoredPosition({open, rect.AnchoredPosition().y});
    }
    // No distance outwards means the closed positions themselves. The ease draws the doors back a
    // little before they shut.
    return MoveDoorsAsync(0, Ease::InBack, std::move(ct));
}

Task<> GoldenGateAnimator::MoveDoorsAsync(float outwards, Ease ease, CancelToken ct) {
    auto both = TweenSequence::Make(m_gate);
    for (int door : {0, 1}) {
        // The left door moves to smaller x and the right one to larger. With doors closed at -100
        // and 100 and a canvas 1000 wide, outwards is 500 and they end at -600 and 600.
        float x = (*m_closedPositions)[door] + (door == 0 ? -outwards : outwards);
        auto slide = AnchoredXTo(m_gate->Child(door), x, m_animationDuration);
        slide->SetEase(ease);
        // Both slides start at time 0 of the sequence; appended, the right door would wait for the
        // left.
        both->Insert(0, slide);
    }
    return runtime::EndOf(both, std::move(ct));
}

// --- the tier

void NimbraPassTierItem::Describe(Fields& f) {
    STORED(m_free, m_paid, m_vipOverlayButton, m_number, m_locked, m_active, m_claimed, m_railFill, m_goldenGate);
    STORED(m_story, m_storyLocked, m_storyUnlocked, m_burstParticle);
}

void NimbraPassTierItem::Setup(const Ref<NimbraPassEvent>& pass, const NimbraPassTierData& tier, Handlers handlers) {
    m_tier = tier.TierIndex;
    m_handlers = std::move(handlers);
    m_number->SetText(std::to_string(m_tier + 1));
    m_free->SetRewards(tier.FreeRewards);
    m_paid->SetRewards(tier.VipRewards);
    // Added here and not in Refresh, which runs many times and would add the handler again.
    m_vipOverlayButton->OnClick().Add(m_handlers.BuyPass);
    if (m_story) m_story->Setup(m_tier, pass);
}

void NimbraPassTierItem::Refresh(const NimbraPassTierData& tier, bool isVipOpen) {
    // Unlocked is tested first, so a reached tier has the claimed look even while its gifts still
    // wait to be taken.
    SetLook(tier.IsUnlocked ? Look::Claimed : tier.IsCurrent ? Look::Active : Look::Locked);
    SetRailFill(tier.IsUnlocked ? 1 : 0);
    m_goldenGate->SetVisible(tier.IsCurrent);
    Show(m_storyLocked, !tier.IsUnlocked);
    Show(m_storyUnlocked, tier.IsUnlocked);
    m_paid->SetLock(!isVipOpen);
    m_vipOverlayButton->Owner()->SetActive(!isVipOpen);
    RefreshSide(m_free, tier.CanClaimFreeReward, tier.FreeRewardClaimed, m_handlers.ClaimFree);
    // The data may already allow the golden gift while its lock is still shut, so the button also
    // waits for isVipOpen.
    RefreshSide(m_paid, tier.CanClaimVipReward && isVipOpen, tier.VipRewardClaimed, m_handlers.ClaimVip);
}

void NimbraPassTierItem::RefreshSide(const Ref<PassTierSide>& side, bool isClaimable, bool isClaimed,
                                     const Action<int>& onClaim) {
    // Taken wins over claimable, so a collected gift never gets a claim button here. The button's
    // callback holds its own copies of the handler and the tier number.
    if (isClaimed)
        side->SetItemsCollected();
    else if (isClaimable)
        side->ShowClaimButton([onClaim, tier = m_tier] { onClaim(tier); });
    else
        side->HideClaimButton();
}

void NimbraPassTierItem::SetLook(Look look) {
    m_locked->SetActive(look == Look::Locked);
    m_active->SetActive(look == Look::Active);
    m_claimed->SetActive(look == Look::Claimed);
}

void NimbraPassTierItem::SetRailFill(float amount) { m_railFill->SetFillAmount(amount); }

Task<> NimbraPassTierItem::FillRailAsync(CancelToken ct) {
    constexpr float SECONDS = 0.5f;
    return runtime::EndOf(TweenFloat(0, 1, SECONDS, {this, &NimbraPassTierItem::SetRailFill}, Owner()), std::move(ct));
}

void NimbraPassTierItem::Burst() {
    RadioChannel<NimbraPassRadioSession::OnTierNode>::Send();
    Signals::Send(HapticsSignals::HapticEffect{records::HapticEffect::Light});
    // Switching the particles off first makes them start again if an earlier burst left them on.
    Show(m_burstParticle, false);
    Show(m_burstParticle, true);
}

Routine NimbraPassTierItem::OpenVipLock() {
    // The overlay goes at once, so it no longer catches taps. The lock is left to the returned
    // routine, which the caller has to start.
    m_vipOverlayButton->Owner()->SetActive(false);
    return m_paid->OpenLock();
}

COMPONENT(GoldenGateAnimator);
COMPONENT(NimbraPassTierItem);

}  // namespace game::events::nimbrapass
