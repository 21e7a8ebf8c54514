#include "events/kinds/nimbrapass/NimbraPassRewardClaimer.h"

#include <chrono>

#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/nimbrapass/NimbraPassDataProvider.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/contracts/IRewardManager.h"

namespace game::events::nimbrapass {

bool NimbraPassRewardClaimer::ClaimTier(Pass evt, int rewardIndex, bool isPaid) {
    auto pass = evt ? m_dataProvider->Find(evt->Id()) : nullptr;
    if (!pass || !pass->HasTier(rewardIndex)) return false;
    bool wasClaimed = false;
    // The hub makes the bundle if the server has not delivered it yet.
    m_eventRewardService->ClaimReward(pass, rewardIndex, [&](bool hadBundle) { wasClaimed = hadBundle; }, isPaid);
    if (!wasClaimed) return false;
    m_eventManager->SendEventProgressAnalytics(pass, {.claimedRewardIndex = rewardIndex, .manualClaim = true});
    m_nimbraPassEventManager->MarkRewardClaimed(pass->Id(), rewardIndex, isPaid);
    m_clientOperationManager->Flush();
    return true;
}

bool NimbraPassRewardClaimer::ShouldPromoteVip(Pass evt, int rewardIndex) {
    auto pass = evt ? m_dataProvider->Find(evt->Id()) : nullptr;
    if (!pass || m_nimbraPassEventManager->IsVipOwned(*pass) || m_eventManager->HasEventEnded(pass)) return false;
    return std::ranges::count(pass->promoteNimbraPassOnTiers, rewardIndex + 1) > 0;
}

void NimbraPassRewardClaimer::ClaimOrbBundle(Pass evt) {
    if (!evt || evt->orb.empty()) return;
    auto now = std::chrono::system_clock::now().time_since_epoch();
    Signals::Send(
        contracts::OrbUnlockSignal{{.orbId = evt->orb,
                                    .unlockTimestamp = std::chrono::duration_cast<std::chrono::seconds>(now).count(),
                                    .purchased = evt->nimbraPassPurchased}});
    // The server makes the bundle, and may not have heard of the last tier yet.
    m_clientOperationManager->Flush(
        [rewards = Ref<contracts::IRewardManager>(m_rewardManager), id = evt->Id() + "_orb"](bool) {
            if (rewards && rewards->GetExistingRewardBundle(id)) rewards->ClaimReward(id, /*flagEventClaimed=*/false);
        });
}

}  // namespace game::events::nimbrapass
