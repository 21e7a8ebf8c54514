// What the photoshoot's popup sells, and the chests to which it leads.
#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/kinds/photoshoot/PhotoshootPhotoMode.h"
#include "events/kinds/photoshoot/PhotoshootPopup.h"
#include "events/kinds/photoshoot/PhotoshootSetItem.h"
#include "events/kinds/photoshoot/PhotoshootVisualization.h"
#include "events/ui/ProgressContainer.h"
#include "foundation/records/Items.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/RewardPreviewToolTip.h"
#include "shared/contracts/ICoreEvents.h"
#include "shared/contracts/IEnvelopeBundleOpener.h"
#include "shared/contracts/INimbraAlbum.h"
#include "shared/contracts/IPopupService.h"
#include "shared/contracts/IRewardManager.h"

namespace game::events::photoshoot {

// --- A prop

void PhotoshootPopup::PurchaseItem(int setIndex, int itemIndex) {
    if (m_sequenceInProgress || !Shoot()) return;
    auto before = m_state->ActivatedItems.Items[setIndex];
    MarkItem(setIndex, itemIndex, /*activate=*/true);  // It is stored with the purchase.
    auto saving = m_photoshootEventManager->PurchaseItem(Shoot()->Id(), setIndex, itemIndex, *m_state);
    if (!saving) {
        m_state->ActivatedItems.Items[setIndex] = before;
        return RefreshSetInfo();
    }
    saving->Forget();
    m_state = Shoot()->GetPhotoshootEventState();
    m_unlockedSet = GetLastUnlockedSet();
    FlyIcon(itemIndex);
    m_visualization->SetupSet(setIndex, m_state->ActivatedItems.Items[setIndex], before);
    m_photoModeControl->WelcomeProp();
    if (Shoot()->EndlessModeActivated()) m_currentSet = SetCount();  // That was the last prop.
    RefreshSetInfo();
    StartRoutine(Sequence({}, {}));
    m_eventManager->SendEventProgressAnalytics(Shoot(),
                                               {.claimedRewardIndex = setIndex * PropGrid::PROPS_IN_SET + itemIndex});
    Report("item_purchased");
}

int PhotoshootPopup::GetLastUnlockedSet() {
    auto shoot = Shoot();
    auto& bought = m_state->BoughtItems;
    if (shoot->lastTierUnlockRequirement) {
        int next = std::min(PhotoshootEvent::LastSet(bought) + 1, SetCount() - 1);
        return shoot->IsSetUnlocked(next, bought) ? next : -1;
    }
    for (int set = 0; set < SetCount(); ++set)
        if (shoot->UnlockThreshold(set) == bought.Count()) return set;
    return -1;
}

void PhotoshootPopup::FlyIcon(int place) {
    m_waitForFlier = true;
    m_setItems[place]->ShowPurchasingFlyer(m_progressContainer->Owner()->Position(), [self = Ref(this)] {
        if (self) self->m_waitForFlier = false;
    });
}

// All sets but the last one show a single prop at a time.
void PhotoshootPopup::MarkItem(int setIndex, int itemIndex, bool activate) {
    auto& marks = m_state->ActivatedItems.Items[setIndex];
    if (activate && setIndex < SetCount() - 1) std::ranges::fill(marks, 0);
    marks[itemIndex] = activate ? 1 : 0;
}

void PhotoshootPopup::SetItemActivation(int setIndex, int itemIndex, bool activate) {
    if (!m_state->BoughtItems.Has(setIndex, itemIndex)) return;
    auto before = m_state->ActivatedItems.Items[setIndex];
    MarkItem(setIndex, itemIndex, activate);
    m_visualization->SetupSet(setIndex, m_state->ActivatedItems.Items[setIndex], before);
    if (activate) m_photoModeControl->WelcomeProp();
    RefreshSetInfo();
    Report("item_changed");
}

void PhotoshootPopup::Report(const std::string& action) {
    m_photoshootCoreEvent->SendEventActionAnalytics(m_eventReference->Id(), action);
}

// --- A prize without end

void PhotoshootPopup::PurchaseEndlessItem(int track) {
    if (m_sequenceInProgress || m_waitForFlier || m_isPurchasingEndlessItem || !Shoot()) return;
    auto* reward = Shoot()->EndlessReward(track, m_state->EndlessCount(track));
    auto prize = reward ? reward->items : std::vector<records::InventoryItemStacked>();
    auto saving = m_photoshootEventManager->PurchaseEndlessItem(Shoot()->Id(), track, *m_state);
    if (!saving) return RefreshSetInfo();
    m_state = Shoot()->GetPhotoshootEventState();
    m_isPurchasingEndlessItem = true;
    m_newEndlessTrack = track;
    m_tokenAmountText->SetText(std::to_string(Shoot()->score));
    StartRoutine(FinishEndlessPurchase(track, *saving, std::move(prize)));
    Report("endless_item_purchased");
}

bool PhotoshootPopup::OpensEnvelopes(const std::vector<records::InventoryItemStacked>& prize) {
    auto isEnvelope = [](auto& item) { return records::GetItemType(item) == records::ItemType::Envelope; };
    return std::ranges::any_of(prize, isEnvelope) && m_envelopeBundleOpener && m_nimbraAlbumDataProvider &&
           m_nimbraAlbumDataProvider->CanRevealEnvelopeIntoAlbum();
}

// The envelopes open once the server knows of the purchase. Without its answer they stay in the player's stock, and the
// album offers them later.
Routine PhotoshootPopup::FinishEndlessPurchase(int track, Saving request,
                                               std::vector<records::InventoryItemStacked> prize) {
    constexpr double TIMEOUT = 15;  // In real seconds.
    if (OpensEnvelopes(prize)) {
        for (double began = Time::Real(); !request.IsDone() && Time::Real() - began < TIMEOUT;) co_await Frames();
        bool isKnown = request.Status() == TaskStatus::Succeeded && request.Result() == EventRequestResponse::NoError;
        auto opening = isKnown ? m_envelopeBundleOpener->OpenFromItems(prize, DestroyToken()) : std::nullopt;
        if (opening) co_await opening->WaitForCompletionAsync(DestroyToken());
    } else {
        FlyIcon(track);
        while (m_waitForFlier) co_await Frames();
    }
    m_isPurchasingEndlessItem = false;
    if (Shoot() && !IsDissappearing()) RefreshSetInfo();
}

// --- The way to the chests

int PhotoshootPopup::ReachedScore() { return Shoot()->BoughtCount(); }

Routine PhotoshootPopup::AnimateProgressBar(int given, SinglePlayerEventReward nextReward) {
    while (m_waitForFlier) co_await Frames();
    co_await SinglePlayerTierEventPopup::AnimateProgressBar(given, nextReward);
}

Routine PhotoshootPopup::Advance(int) { co_await Seconds(0.15f); }

void PhotoshootPopup::ClaimReward(int rewardIndex, Action<> callback) {
    if (rewardIndex != COMPLETION_REWARD) return void(StartRoutine(ClaimChest(rewardIndex, std::move(callback))));
    if (callback) callback();  // The event goes on, and ends when the popup is closed after its time.
}

Routine PhotoshootPopup::ClaimChest(int rewardIndex, Action<> callback) {
    m_eventRewardService->GrantRewardsIfAvailable(Shoot());  // The server's answer may still be on its way.
    auto bundle = m_rewardManager->GetExistingRewardBundle(
        EventManager::GetEventRewardBundleId(*Shoot(), rewardIndex, /*premium=*/false));
    if (bundle) {
        auto last = m_completionRewardChestTypes.size() - 1;
        auto type = m_completionRewardChestTypes[std::min(static_cast<std::size_t>(rewardIndex), last)];
        if (auto chest = bundle->Items.empty() ? nullptr : ui::PopupHost::Show<popups::ChestReceivedPopup>()) {
            chest->Setup(type, m_rewardManager->CreateRewardFromBundle(*bundle), m_eventReference,
                         m_chestTooltipButton->Owner());
            chest->SetOverlayColor(ChestPopupOverlayColor);
            while (chest && !chest->IsClosed()) co_await Frames();
        }
        auto claim = m_eventRewardService->ClaimReward(TierEvent(), rewardIndex, {}, /*premium=*/false);
        if (claim) co_await claim->WaitForEnvelopeRevealCompletion(DestroyToken());
    }
    if (!TierEvent()->HasTier(rewardIndex + 1)) m_popupService->ShowFromBundle<ui::Popup>(m_eventCompletedPopup);
    if (callback) callback();
}

void PhotoshootPopup::RefreshRewardIcon() {
    auto last = m_completionRewardIcons.size() - 1;
    auto next = static_cast<std::size_t>(GetProgress().CurrentTier());
    m_progressContainer->SetCompletionIcon(m_completionRewardIcons[std::min(next, last)]);
}

Ref<ui::ToolTip> PhotoshootPopup::ShowRewardTooltip() {
    auto next = Shoot() ? GetProgress().NextReward : std::nullopt;
    auto tip = next ? ui::PopupHost::ShowToolTip<popups::RewardPreviewToolTip>(Owner()->Name()) : nullptr;
    if (!tip) return nullptr;
    tip->Setup(next->items);
    tip->Owner()->SetPosition(m_chestTooltipButton->Owner()->Position());
    audio::Core::PostEvent("ui/popup/event/pimsy/badge_popup");
    return tip;
}

Routine PhotoshootPopup::PreviewReward() {
    while (IsAppearing()) co_await Frames();
    if (m_sequenceInProgress) co_return;  // A chest may open at once.
    auto tip = ShowRewardTooltip();
    co_await Seconds(2);
    if (tip) tip->Close();
}

}  // namespace game::events::photoshoot
