#include "events/kinds/seasonpass/SeasonPassReward.h"

#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/kinds/seasonpass/SeasonPassEvent.h"
#include "events/ui/PassTierSide.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::events::seasonpass {

using runtime::Show;

void SeasonPassReward::Describe(Fields& f) {
    ImageReveal::Describe(f);
    STORED(m_body, m_lockBar, m_particleLockBar, m_door, m_dayTxt, m_free, m_paid, m_vipOverlayButton);
}

void SeasonPassReward::Setup(const SeasonPassEvent& pass, int index, Claim onClaim, Action<> onBuyPass) {
    m_index = index;
    m_onClaim = std::move(onClaim);
    m_dayTxt->SetText(std::to_string(index + 1));
    for (auto side : {Side::Free, Side::Paid}) {
        auto* items = side == Side::Free ? pass.GetFreeRewardsForTier(index) : pass.GetPaidRewardsForTier(index);
        if (items) At(side)->SetRewards(*items);
        At(side)->HideClaimButton();
    }
    Show(m_door, std::ranges::count(pass.backgroundUnlockTiers, index) > 0);
    if (m_vipOverlayButton) m_vipOverlayButton->OnClick().Add(std::move(onBuyPass));
    SetLock(!pass.PassPurchased());
    SetLockBar(false);
}

void SeasonPassReward::SetShown(bool isShown) { m_body->SetActive(isShown); }

// --- reaching the tier

void SeasonPassReward::Reveal() {
    ImageReveal::Reveal();
    SetLockBar(false);
}

Routine SeasonPassReward::RevealSequence(std::string) {
    constexpr float SECONDS = 0.4f;
    bool canSkip = m_gameParameters->Data()->tapToContinue;
    m_wasSkipped = false;
    SetLockBar(true);
    Show(m_particleLockBar, true);
    for (float left = 1; left > 0 && !m_wasSkipped; left -= Time::UnscaledDelta() / SECONDS) {
        if (m_lockBar) m_lockBar->SetLocalScale({left, 1});
        co_await Frames();
        m_wasSkipped = canSkip && data::InputBridge::AnyKeyOrTouchHeld();
    }
    Show(m_particleLockBar, false);
    Reveal();
}

void SeasonPassReward::SetLockBar(bool value) {
    Show(m_lockBar, value);
    if (m_lockBar) m_lockBar->SetLocalScale(1);
}

// --- the gifts

void SeasonPassReward::SetClaimable(Side side, bool isClaimable) {
    if (isClaimable)
        At(side)->ShowClaimButton([this, side] { m_onClaim(m_index, side); });
    else if (At(side)->IsClaimable())
        SetCollected(side);
}

void SeasonPassReward::SetCollected(Side side) { At(side)->SetItemsCollected(); }

Routine SeasonPassReward::UntilTaken() {
    for (auto& side : {m_free, m_paid}) {
        if (!side->IsClaimable()) continue;
        while (!side->IsCollected()) co_await Frames();
    }
}

void SeasonPassReward::SetLock(bool value) {
    m_paid->SetLock(value);
    Show(m_vipOverlayButton, value);
}

Routine SeasonPassReward::OpenLock() {
    Show(m_vipOverlayButton, false);
    co_await m_paid->OpenLock();
}

COMPONENT(SeasonPassReward);

}  // namespace game::events::seasonpass
