/*
 * Shows a tiered event and replays the progress made since the player last looked. The stored last
 * shown score is the shared state: opening may rewind it, Sequence raises it tier by tier up to
 * the event's real score, and each reached tier hands out its reward on the way. The completion
 * reward comes last, in a chest whose closing also ends the event. InitProgress has to run before
 * Sequence, which starts from the score it leaves behind.
 */
#include "events/ui/SinglePlayerTierEventPopup.h"

#include "audio/Core.h"
#include "engine/core/Game.h"
#include "engine/ui/Button.h"
#include "events/framework/EventKindManager.h"
#include "events/framework/EventManagerMapping.h"
#include "events/hub/EventManager.h"
#include "events/hub/EventRewardService.h"
#include "events/ui/ImageReveal.h"
#include "events/ui/ProgressContainer.h"
#include "framework/data/StoredFields.h"
#include "framework/runtime/Showing.h"
#include "framework/ui/localisation/LocalizedRichText.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/economy/ItemViews.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "shared/assets/EventExtensions.h"
#include "shared/bases/UserDataBase.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/skins/EventSkin.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/effects/TimedEffects.h"

namespace game::events {

using runtime::Show;

void SinglePlayerTierEventPopup::Describe(Fields& f) {
    EventPopup::Describe(f);
    STORED(m_progressContainer, m_messageContainer, m_messageBasic, m_messageEnd, m_messageBasicNoAvatar, m_tiers,
           m_tierRevealAudioEvent, m_claimPendingRewards, m_hideCloseButtonOnRewardProcess);
    STORED(m_rewardChestType, m_completionRewardChestType, m_completionRewardChestTemplate,
           m_completionRewardChestCustomParticles);
}

// Looks the event up by its id on each call, because the manager may hold a newer object by now.
// If it no longer knows the event, the last known one stays in use. The result can be null, and
// Setup closes the popup in that case.
Ref<SinglePlayerEvent> SinglePlayerTierEventPopup::TierEvent() {
    if (auto latest = m_eventReference ? m_eventManager->GetEventById(m_eventReference->Id()) : nullptr)
        m_eventReference = latest;
    return m_eventReference.As<SinglePlayerEvent>();
}

// --- Opening

void SinglePlayerTierEventPopup::Setup(const Ref<Event>& ev, Action<> onCloseCallback) {
    EventPopup::Setup(ev, std::move(onCloseCallback));
    if (!TierEvent()) return Close();
    SetBonusIcon(ev);
    SetupAvatarReward();
    ShowPrizes();
    UpdateTimer(/*animateClock=*/true);
    InitProgress();
    if (EventHasEnded()) SetEndedState();
    // While a replay runs, the end of the event must not hide the bar under it. Sequence makes the
    // same check when it is done.
    RaiseFinishedEvent.Add([this] {
        if (!m_sequenceInProgress && EventHasEnded()) SetEndedState();
    });
    RegisterUpdate();
    StartRoutine(Sequence({}, {}));
}

void SinglePlayerTierEventPopup::SetBonusIcon(const Ref<Event>& ev) {
    if (auto skin = m_progressContainer ? m_eventManager->GetEventSkin(ev) : nullptr)
        m_progressContainer->SetupProgressContainer(ev->movesLeftMax, skin->TokenIconSprite());
}

void SinglePlayerTierEventPopup::ShowTooltip() {
    // The stored mark limits the tooltip to one showing. LastShownScore deletes it when a new
    // event begins.
    if (!m_progressContainer || TierEvent()->movesLeftMax <= 0 || m_userData->GetInt(MOVES_LEFT_TOOLTIP_SHOW) >= 1)
        return;
    m_progressContainer->ShowTooltip();
    m_userData->Set(MOVES_LEFT_TOOLTIP_SHOW, 1);
}

void SinglePlayerTierEventPopup::ShowPrizes() {
    auto ev = TierEvent();
    for (int i = 0; i < std::ssize(m_tiers); ++i) {
        // The search includes inactive views, since a prize view may be switched off until this
        // loop turns it on.
        auto view = m_tiers[i]->Owner()->FindInChildren<economy::InventoryItemView>(Include::Inactive);
        if (!view) continue;
        bool hasPrize = ev->HasTier(i) && !ev->Rewards()[i].items.empty();
        view->Owner()->SetActive(hasPrize);
        // A tier with several items shows just the first one.
        if (hasPrize) view->Setup(ev->Rewards()[i].items.front());
    }
}

void SinglePlayerTierEventPopup::InitProgress() {
    auto ev = TierEvent();
    if (!ev->rewards) return;
    RewindToUnpaidTier();  // It comes first, so that the pictures start from where the replay will.
    if (auto progress = GetProgress(); progress.NextReward) {
        InitProgressVisualisation(progress);
    } else {
        SetTierProgress(static_cast<int>(ev->Rewards().size()) - 1);
        // This also stores the reached score, so the only thing that Sequence can still have to do
        // is a pending completion reward.
        SetCompletedState();
    }
    // From here on the event has no avatar to offer, so its container goes, and the message
    // changes if another key is set.
    if (ev->GetAvatarReward(&assets::EventFrameworkExtensions::IsAvatar)) return;
    Show(m_avatarRewardContainer, false);
    if (m_messageBasic && !m_messageBasicNoAvatar.Value.empty()) m_messageBasic->SetKey(m_messageBasicNoAvatar.Value);
}

// A tier that was earned offline is not marked as claimed yet, but its bundle waits all the same. The score never moves
// forward here, which would skip tiers that the player has not seen yet.
void SinglePlayerTierEventPopup::RewindToUnpaidTier() {
    auto ev = TierEvent();
    for (int i = 0; ev->HasTier(i) && !ev->manualClaiming; ++i) {
        // The first tier with a waiting bundle decides, so that the replay passes through it and
        // all later ones.
        auto& tier = ev->Rewards()[i];
        auto bundleId = EventManager::GetEventRewardBundleId(*ev, i, /*premium=*/false);
        // One point below the price makes the tier unreached again. For a price of 50, a last
        // shown score of 80 becomes 49, but 30 stays 30. A price of 0 is skipped, as it would give
        // -1.
        if (tier.price != 0 && m_rewardManager->GetExistingRewardBundle(bundleId))
            return SetLastShownScore(std::min(LastShownScore(), tier.price - 1));
    }
}

void SinglePlayerTierEventPopup::InitProgressVisualisation(const TierProgressState& progress) {
    if (progress.NextReward) {
        int last = LastShownScore(), given = progress.GivenScore, price = progress.NextReward->price;
        // The bar counts from the last given tier, not from zero: given 100, last shown 130 and
        // price 200 appear as 30 of 100.
        SetProgressBar(TierProgressCalculator::CalculateProgressFill(given, last, price), last - given, price - given,
                       progress.CurrentTier());
    }
    SetTierProgress(progress.LastGivenRewardIndex);
}

// --- Progress

int SinglePlayerTierEventPopup::ReachedScore() { return TierEvent()->score; }

// Reading has a side effect. The score of one event does not fall below what was shown, so a
// stored 80 with a reached 5 is taken as left over from an earlier event, and both stored values
// are deleted.
int SinglePlayerTierEventPopup::LastShownScore() {
    auto ev = TierEvent();
    if (!ev) return 0;
    if (int stored = m_userData->GetInt(ProgressKey()); stored <= ReachedScore()) return stored;
    m_userData->Delete(ProgressKey());  // A new event has begun.
    m_userData->Delete(MOVES_LEFT_TOOLTIP_SHOW);
    return 0;
}

void SinglePlayerTierEventPopup::SetLastShownScore(int score) {
    if (m_eventReference) m_userData->Set(ProgressKey(), score);
}

TierProgressState SinglePlayerTierEventPopup::GetProgress() {
    return TierProgressCalculator::Calculate(TierEvent(), LastShownScore());
}

bool SinglePlayerTierEventPopup::HasReachedRewardScore(const std::optional<SinglePlayerEventReward>& nextReward) {
    return nextReward && ReachedScore() >= nextReward->price;
}

// Running out of time is not enough. While progress rewards are waiting, the popup stays usable so
// that they can be handed out.
bool SinglePlayerTierEventPopup::EventHasEnded() {
    auto ev = TierEvent();
    return !m_eventRewardService->HasProgressRewards(ev, /*includeEmpty=*/false) &&
           m_eventManager->GetTimeLeft(ev) <= 0;
}

void SinglePlayerTierEventPopup::SetProgressBar(float fill, int collected, int max, int tier) {
    if (m_progressContainer) m_progressContainer->SetProgressBar(fill, collected, max, tier);
}

void SinglePlayerTierEventPopup::SetTierProgress(int index) {
    // There may be fewer pictures than tiers, and a negative index reveals nothing.
    for (int i = 0; i <= index && i < std::ssize(m_tiers); ++i) m_tiers[i]->Reveal();
}

// --- The replay

Routine SinglePlayerTierEventPopup::Sequence(Step onBeforeRewards, Step onBeforeCompletionReward) {
    if (!TierEvent()) co_return;
    // True if all tiers have been shown but a reward still waits, for example because the popup
    // was closed too early. The replay then runs even though the scores are equal.
    bool isFinalPending = !GetProgress().NextReward && !TierEvent()->manualClaiming &&
                          m_eventRewardService->HasRewardForEvent(TierEvent(), /*includeEmpty=*/true);
    m_sequenceInProgress = ReachedScore() != LastShownScore() || isFinalPending;
    if (m_sequenceInProgress) RaiseSequenceStart();
    while (IsAppearing()) co_await Frames();

    bool wasLocked = false;
    while (m_sequenceInProgress && !IsDissappearing()) {
        auto progress = GetProgress();
        // The normal way out: no tier is left, or the shown score has caught up with the reached
        // one.
        if (!isFinalPending && (!progress.NextReward || ReachedScore() == LastShownScore())) break;
        // The close button is locked only when this pass will hand out something. A bar that
        // merely fills can be left at will.
        if (m_hideCloseButtonOnRewardProcess && (isFinalPending || HasReachedRewardScore(progress.NextReward))) {
            SetClosable(false);
            wasLocked = true;
        }
        if (isFinalPending) {
            co_await AdvanceToCompletionReward();
            co_await ClaimCompletionReward();
            SetCompletedState();
            m_eventComplete = true;
            break;
        }
        // Each pass stores a new last shown score, and GetProgress starts from it in the next one.
        co_await ReplayTier(progress, onBeforeRewards, onBeforeCompletionReward);
    }
    // Returning here leaves the stored score where the last finished tier put it.
    if (IsDissappearing()) co_return;  // The rest is shown the next time.
    m_sequenceInProgress = false;
    if (wasLocked) SetClosable(true);
    SetLastShownScore(ReachedScore());
    RaiseSequenceEnd();
    if (EventHasEnded()) SetEndedState();
}

// The progress is taken by value, because the routine is suspended many times while it still needs
// it. NextReward must be set, which the loop in Sequence checks.
Routine SinglePlayerTierEventPopup::ReplayTier(TierProgressState progress, Step onBeforeRewards,
                                               Step onBeforeCompletionReward) {
    constexpr const char* FILLING_SOUND = "ui/ui_event_progressbar_advance";
    // Both are read before the first wait, so one replay sticks to one decision even if the event
    // changes meanwhile.
    bool isReached = HasReachedRewardScore(progress.NextReward), isManual = TierEvent()->manualClaiming;
    int index = progress.CurrentTier();
    audio::Core::PostEvent(FILLING_SOUND);
    co_await AnimateProgressBar(progress.GivenScore, *progress.NextReward);
    audio::Core::StopAudioEvents(FILLING_SOUND);
    if (onBeforeRewards) co_await onBeforeRewards();
    if (isReached) {
        audio::Core::PostEvent("ui/ui_event_progressbar_reachend");
        co_await Advance(index);
        // The flag is shared with the callback, which may run after this routine has ended. In
        // manual mode it starts as true, and the wait below is skipped.
        auto isPaid = std::make_shared<bool>(isManual);
        if (!isManual) ClaimReward(index, [isPaid] { *isPaid = true; });
        while (!*isPaid) co_await Frames();
    }
    // A tier with a successor resets the bar for it. The last one leads to the completed state and
    // the completion reward.
    if (isReached && TierEvent()->HasTier(index + 1)) {
        co_await SetMidSequenceProgress(index);
    } else if (isReached) {
        if (onBeforeCompletionReward) co_await onBeforeCompletionReward();
        co_await AdvanceToCompletionReward();
        m_eventComplete = true;
        SetCompletedState();
        if (!isManual) co_await ClaimCompletionReward();
    }
    SetEndSequenceProgress(progress.NextReward->price, progress.LastGivenRewardIndex);
}

Routine SinglePlayerTierEventPopup::AnimateProgressBar(int given, SinglePlayerEventReward nextReward) {
    if (m_progressContainer) co_await m_progressContainer->ProgressBarFill(given, ReachedScore(), nextReward.price);
}

Routine SinglePlayerTierEventPopup::Advance(int index) {
    // Tiers without a picture are passed over in silence, while their rewards are still claimed by
    // the caller.
    if (index < 0 || index >= std::ssize(m_tiers)) co_return;
    co_await m_tiers[index]->RevealSequence(m_tierRevealAudioEvent.empty() ? "event/seasonal_advance"
                                                                           : m_tierRevealAudioEvent);
}

Routine SinglePlayerTierEventPopup::AdvanceToCompletionReward() { co_await Frames(); }

// The bar adds 1 to the tier that it is given, so this shows the number of the next tier.
Routine SinglePlayerTierEventPopup::SetMidSequenceProgress(int rewardIndex) {
    auto ev = TierEvent();
    // For prices of 10 and 30 the new bar starts at 0 of 20. The next tier must exist, which
    // ReplayTier checks beforehand.
    SetProgressBar(0, 0, ev->Rewards()[rewardIndex + 1].price - ev->Rewards()[rewardIndex].price, rewardIndex + 1);
    co_await Frames();
}

void SinglePlayerTierEventPopup::SetEndSequenceProgress(int tierScore, int) {
    // With 25 reached, a price of 10 stores 10, while a price of 30 stores 25, as that tier is
    // only partly filled.
    SetLastShownScore(std::min(ReachedScore(), tierScore));
}

void SinglePlayerTierEventPopup::SetClosable(bool isClosable) {
    // The button and the flag change together, so that closing by other means is covered as well.
    Show(m_closeButton, isClosable);
    m_preventClose = !isClosable;
}

// --- Rewards

void SinglePlayerTierEventPopup::ClaimAllPendingRewards() {
    // Tiers whose bundle is gone do nothing in ClaimReward, so going through all of them again
    // does not pay twice.
    for (int i = 0, last = GetProgress().LastGivenRewardIndex; i <= last; ++i) ClaimReward(i, {});
}

Routine SinglePlayerTierEventPopup::ClaimCompletionReward() {
    // Shared with the callback, since after a timeout the callback may still come when this
    // routine is gone.
    auto isDone = std::make_shared<bool>();
    ClaimReward(COMPLETION_REWARD, [isDone] { *isDone = true; });
    for (double began = Time::Real(); !*isDone; co_await Frames()) {
        // The chest waits for the player's tap, and that time does not count.
        if (ui::PopupHost::IsPopupOpen<popups::ChestReceivedPopup>()) began = Time::Real();
        // The continue still passes through the wait in the loop header, so each round takes a
        // frame.
        if (Time::Real() - began <= ClaimTailTimeout) continue;
        LogError("SinglePlayerTierEventPopup: timed out waiting for completion reward claim of " +
                 ToString(m_eventReference->eventType));
        // After a timeout the replay goes on as if the claim were done, so that the popup does not
        // stay locked.
        break;
    }
}

// Pays out one tier or the completion reward, provided that its bundle exists. Without a bundle
// just the callback runs, which keeps the waiting routines from hanging. A completion reward with
// items hands the callback to the chest, so it comes when that closes. An empty one ends the event
// at once.
void SinglePlayerTierEventPopup::ClaimReward(int rewardIndex, Action<> callback) {
    auto ev = TierEvent();
    bool isCompletion = rewardIndex == COMPLETION_REWARD;
    auto bundle = ev ? m_rewardManager->GetExistingRewardBundle(
                           isCompletion ? m_eventManager->GetEventExtraBundleId(*ev)
                                        : EventManager::GetEventRewardBundleId(*ev, rewardIndex, /*premium=*/false))
                     : nullptr;
    if (bundle && isCompletion && !bundle->Items.empty()) return ShowCompletionChest(*bundle, std::move(callback));
    if (bundle && isCompletion) Conclude();
    if (bundle && ev->HasTier(rewardIndex)) RewardCollectWithoutChest(rewardIndex);
    if (callback) callback();
}

void SinglePlayerTierEventPopup::RewardCollectWithoutChest(int rewardIndex) {
    auto ev = TierEvent();
    // A copy, because the claim below may change the event, and the effect can start much later.
    auto items = ev->Rewards()[rewardIndex].items;
    // The items fly from the tier's picture, or else from the progress bar, or else from the popup
    // itself. Only the position is kept, so the effect does not need the object later.
    auto place = rewardIndex < std::ssize(m_tiers) ? m_tiers[rewardIndex]->Owner()
                 : m_progressContainer             ? m_progressContainer->Owner()
                                                   : Owner();
    auto fly = [items, from = place->Position()] {
        if (auto effect = items.empty() ? nullptr : ui::PopupHost::ShowTimedEffect<ui::RewardCollectedTimedEffect>())
            effect->Setup(items, from);
    };
    // A new avatar is presented by a popup, and the other gifts must not fly across its text.
    bool hasAvatar = std::ranges::any_of(items, &assets::EventFrameworkExtensions::IsAvatar);
    // Without an avatar the effect starts before the claim.
    if (!hasAvatar) fly();
    m_eventRewardService->ClaimReward(ev, rewardIndex, {}, /*premium=*/false);
    if (!hasAvatar) return;
    // The popup can be looked up only after the claim. If none is open, there is nothing to wait
    // for.
    if (auto newAvatar = ui::PopupHost::GetOpenedPopup<contracts::IUnlockPopup>())
        newAvatar->OnCloseActions().push_back(fly);
    else
        fly();
}

void SinglePlayerTierEventPopup::ShowCompletionChest(const records::InventoryItemBundle& bundle, Action<> callback) {
    auto reward = m_rewardManager->CreateRewardFromBundle(bundle);
    auto chest = ui::PopupHost::Show<popups::ChestReceivedPopup>();
    Ref<contracts::IEvent> source = m_eventReference;
    // The template type without a template falls back to the plain setup, so a missing asset still
    // leaves a chest to open.
    if (m_completionRewardChestType != records::ChestType::Template || !m_completionRewardChestTemplate)
        chest->Setup(m_completionRewardChestType, reward, source, MainRewardChestRectTransform());
    else if (m_completionRewardChestCustomParticles)
        chest->SetupWithTemplate(m_completionRewardChestTemplate, m_completionRewardChestCustomParticles, reward,
                                 source);
    else
        chest->SetupWithTemplate(m_completionRewardChestTemplate, reward, source, MainRewardChestRectTransform());
    chest->SetOverlayColor(ChestPopupOverlayColor);
    // Ending the event is listed ahead of the callback that lets ClaimCompletionReward continue.
    chest->OnCloseActions().push_back({this, &SinglePlayerTierEventPopup::Conclude});
    chest->OnCloseActions().push_back(std::move(callback));
}

void SinglePlayerTierEventPopup::Conclude() {
    // The chest, an empty completion bundle and Close can all lead here. The check on claimed
    // rewards keeps the event from being ended twice.
    if (auto ev = TierEvent(); ev && !ev->RewardsClaimed())
        m_eventManager->ClaimAndEndEvent(ev, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

// --- The last states

void SinglePlayerTierEventPopup::SetCompletedState() {
    EventPopup::SetCompletedState();
    Show(m_avatarRewardContainer, false);
    Show(m_progressContainer, false);
    Show(m_messageBasic, false);
    // Close reads this message's active state as the sign that the event was completed.
    Show(m_messageEnd, true);
    // With the score stored, the next opening has no tiers to replay.
    if (TierEvent()) SetLastShownScore(ReachedScore());
}

void SinglePlayerTierEventPopup::SetEndedState() {
    EventPopup::SetEndedState();
    Show(m_avatarRewardContainer, false);
    Show(m_progressContainer, false);
    // The whole container is hidden, not the end message itself, whose own active flag therefore
    // still tells Close about completion.
    Show(m_messageContainer, false);
}

void SinglePlayerTierEventPopup::Close() {
    if (IsDissappearing() || IsClosed()) return;
    EventPopup::Close();
    // IsActiveSelf ignores the parents, so the message counts even while its container is hidden.
    bool isCompleted = EndsWhenCompleted() && m_messageEnd && m_messageEnd->Owner()->IsActiveSelf();
    // The event also ends here if its time is up and m_seenEventEnd is set.
    if (isCompleted || (m_seenEventEnd && m_eventReference && m_eventManager->GetTimeLeft(TierEvent()) <= 0))
        Conclude();
}

bool SinglePlayerTierEventPopup::ShowPopupPreview(int state) {
    // State 0 keeps the popup as it was opened, and 1 shows it completed. Any other number returns
    // false.
    if (state == 1) SetCompletedState();
    return state == 0 || state == 1;
}

COMPONENT(SinglePlayerTierEventPopup);

}  // namespace game::events
