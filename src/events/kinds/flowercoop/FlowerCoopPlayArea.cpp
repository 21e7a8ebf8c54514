#include "events/kinds/flowercoop/FlowerCoopPlayArea.h"

#include "engine/particles/ParticleSystem.h"
#include "engine/puppet/Puppet.h"
#include "engine/text/RichText.h"
#include "engine/tween/ClipPlayer.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "events/hub/EventManager.h"
#include "events/kinds/flowercoop/FlowerCoopAudio.h"
#include "events/kinds/flowercoop/FlowerCoopMilestones.h"
#include "events/kinds/flowercoop/FlowerCoopTapAnimator.h"
#include "events/kinds/flowercoop/FlowerCoopWheel.h"
#include "framework/data/StoredFields.h"
#include "meta/player/PlayerProfile.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/assets/BadgeSpriteMapping.h"
#include "shared/contracts/signals/HapticsSignals.h"
#include "shared/ui/controls/FrameBadgeBase.h"
#include "shared/ui/timers/TimerAsync.h"

namespace game::events::flowercoop {

using Answer = server::ClientOperationManager::OperationQueueSuccessEvent;

void FlowerCoopEventPlayArea::Describe(Fields& f) {
    STORED(m_closeButton, m_timerAsync, m_friendName, m_playerScore, m_friendScore, m_playerScoreToastText);
    STORED(m_friendScoreToastText, m_playerBadge, m_friendBadge, m_milestoneBar, m_playerScoreToast);
    STORED(m_friendScoreToast, m_flowerSkins, m_completedDrewDrops, m_flowerSkeletonGraphic);
    STORED(m_hatchlingSkeletonGraphic, m_drewDrop, m_regularDrewDrop, m_flowerTapAnimatorController);
    STORED(m_hatchlingTapAnimatorController, m_flowerSparklesParticles, m_waterParticles, m_flowerGrowingParticles);
    STORED(m_wheel, m_wheelAnimator, m_timeToAutoCloseOnComplete, m_vibrationOnFlowerGrow);
}

void FlowerCoopEventPlayArea::OnEnabled() { Signals::Connect<Answer>(this, &FlowerCoopEventPlayArea::OnServerAnswer); }

void FlowerCoopEventPlayArea::OnDisabled() {
    Signals::Disconnect<Answer>(this, &FlowerCoopEventPlayArea::OnServerAnswer);
    std::exchange(m_cts, {}).Cancel();
    if (auto subscription = std::exchange(m_timerSubscription, nullptr)) subscription->Dispose();
}

FlowerSlot FlowerCoopEventPlayArea::Slot() const { return EventReference()->slots.at(m_slotIndex); }

int FlowerCoopEventPlayArea::FlowerState(const FlowerSlot& slot) const {
    return FlowerCoopEventManager::GetFlowerState(*EventReference(), m_slotIndex, slot.GetTotalScore());
}

// --- Entering and leaving

void FlowerCoopEventPlayArea::Setup(const Ref<IFlowerCoopPopup>& popup, int flowerIndex) {
    m_popup = popup;
    m_flowerIndex = flowerIndex;
    auto ev = EventReference();
    m_slotIndex = m_flowerCoopEventManager->GetSlotForFlower(*ev, flowerIndex);
    bool isCompleted = m_flowerCoopEventManager->IsSlotCompletedShown(*ev, m_slotIndex);
    m_hatchlingCelebrating = m_animatingFlower = false;
    m_shownSlot = m_flowerCoopEventManager->GetLastSeenFlowerSlot(*ev, m_slotIndex).value_or(FlowerSlot());
    m_scoreWhenEnteringWheel = Slot().score;

    ResetHatchlingToIdle(isCompleted);
    m_wheelAnimator->Play(isCompleted ? "Hidden" : "Restore");
    m_wheel->Setup(Ref(this));
    m_milestoneBar->Setup(*ev, m_slotIndex);
    ShowPlayers();
    ShowScores();
    SetupFlower();
    SetCloseButtonState(true);
    if (m_timerSubscription) m_timerSubscription->Dispose();
    m_timerSubscription = m_timerAsync->UpdateTimerSubscription(m_eventManager->GetTimeLeft(ev), /*showFinished=*/true);
    m_popup->ClaimMilestones();
}

bool FlowerCoopEventPlayArea::SaveData() {
    m_wheel->SaveLocalMultiplier();
    auto ev = EventReference();
    bool wasCompleted = m_flowerCoopEventManager->IsSlotCompletedShown(*ev, m_slotIndex);
    if (!wasCompleted) m_flowerCoopEventManager->UpdateLastSeenFlowerSlot(*ev, m_slotIndex);
    return !wasCompleted && m_flowerCoopEventManager->IsSlotCompletedShown(*ev, m_slotIndex);
}

void FlowerCoopEventPlayArea::SaveMultiplierIndex() {
    if (!m_popup) return;  // The player has opened no flower.
    auto ev = EventReference();
    m_flowerCoopEventManager->SetMultiplierIndex(*ev, m_wheel->MultiplierIndex()).Forget();
    m_flowerCoopEventManager->SaveSuperSpinMultiplierIndex(*ev, m_slotIndex, m_wheel->MultiplierIndex()).Forget();
}

bool FlowerCoopEventPlayArea::CanLeave() const { return m_closeButton->Owner()->IsActiveSelf(); }

void FlowerCoopEventPlayArea::SetCloseButtonState(bool enabled) { m_closeButton->Owner()->SetActive(enabled); }

void FlowerCoopEventPlayArea::ShowMilestones() { m_milestoneBar->RefreshUI(*EventReference(), m_slotIndex); }

// --- The players

void FlowerCoopEventPlayArea::UpdateUI() {
    ShowScores();
    ShowMilestones();
    m_popup->ClaimMilestones();
}

// The partner may have scored, and the server may have granted a milestone. A spin shows its own result when it ends.
void FlowerCoopEventPlayArea::OnServerAnswer() {
    if (!m_popup || m_wheel->IsSpinning() || !m_flowerCoopEventManager->FindEvent(EventReference()->Id())) return;
    // A server that was set back to a backup lacks the partner until the game has given its data back.
    if (std::cmp_greater_equal(m_slotIndex, EventReference()->slots.size())) return;
    auto slot = Slot();
    if (slot.GetTotalScore() != m_shownSlot.GetTotalScore())
        UpdateUI();
    else
        m_popup->ClaimMilestones();
    if (FlowerState(slot) != m_shownFlowerState) AnimateFlowerReactionAsync().Forget();
}

void FlowerCoopEventPlayArea::ShowPlayers() {
    auto own = m_badgeSpriteMapping->GetPlayerBadge(m_playerProfile->GetPlayerAvatar());
    m_playerBadge->SetBadge(own, m_playerProfile->GetBadgeDataExtra(own));
    auto partner = Slot().partner;
    auto badge = m_badgeSpriteMapping->GetPlayerBadge(partner.avatar);
    m_friendBadge->SetBadge(badge, New<records::BadgeDataExtra>(partner.avatarFrameType, partner.rankId, badge));
    m_friendName->SetText(partner.name);
}

void FlowerCoopEventPlayArea::ShowScores() {
    auto slot = Slot(), before = std::exchange(m_shownSlot, slot);
    m_playerScore->SetText(std::to_string(slot.score));
    m_friendScore->SetText(std::to_string(slot.partner.score));
    ShowToastAsync(m_playerScoreToast, m_playerScoreToastText, slot.score - before.score).Forget();
    ShowToastAsync(m_friendScoreToast, m_friendScoreToastText, slot.partner.score - before.partner.score).Forget();
}

Task<> FlowerCoopEventPlayArea::ShowToastAsync(Ref<ClipPlayer> toast, Ref<RichText> text, int gained) {
    if (gained <= 0) co_return;
    text->SetText("+" + std::to_string(gained));
    toast->Owner()->SetActive(true);
    toast->Play("Animate");
    co_await Settled(Delay(toast->Length("Animate"), m_cts.Token()));
    if (toast && !toast->IsPlaying("Animate")) toast->Owner()->SetActive(false);
}

// --- The flower

void FlowerCoopEventPlayArea::SetupFlower() {
    m_flowerSkeletonGraphic->SetSkin(m_flowerSkins.at(m_flowerIndex));
    m_shownFlowerState = FlowerState(
        m_flowerCoopEventManager->GetLastSeenFlowerSlot(*EventReference(), m_slotIndex).value_or(FlowerSlot()));
    m_flowerTapAnimatorController->ShowFlower(m_shownFlowerState);
    ShowSeed(m_shownFlowerState >= MILESTONES);
    if (FlowerState(Slot()) != m_shownFlowerState) AnimateFlowerReactionAsync().Forget();
}

void FlowerCoopEventPlayArea::ShowSeed(bool isCompleted) {
    m_drewDrop->SetSprite(isCompleted ? m_completedDrewDrops.at(m_flowerIndex) : m_regularDrewDrop);
}

Task<> FlowerCoopEventPlayArea::PlayAsync(Ref<Puppet> puppet, std::string animation) {
    auto playing = puppet->Set(animation);
    return WaitUntil([playing] { return !playing->IsPlaying(); }, m_cts.Token());
}

Task<> FlowerCoopEventPlayArea::AnimateFlowerReactionAsync() {
    if (std::exchange(m_animatingFlower, true)) co_return;
    auto token = m_cts.Token();
    auto reaction = ReactAsync();
    co_await Settled(reaction);
    if (token.IsCancelled()) co_return;  // The player may already be at another flower.
    m_animatingFlower = false;
    co_await reaction;
}

Task<> FlowerCoopEventPlayArea::ReactAsync() {
    auto token = m_cts.Token();
    bool grows = FlowerState(Slot()) != m_shownFlowerState;
    if (grows || !m_flowerCoopEventManager->IsSuperSpinEnabled(*EventReference(), m_slotIndex)) {
        co_await WaterFlowerAsync();
        if (grows) {
            while (m_shownFlowerState < FlowerState(Slot())) co_await GrowAsync();
        } else {
            FlowerCoopAudioStatics::OnFlowerGrow(1);
            co_await PlayAsync(m_flowerSkeletonGraphic, FlowerStage(m_shownFlowerState) + "_Point");
        }
    }
    token.ThrowIfCancelled();
    m_flowerTapAnimatorController->ShowFlower(m_shownFlowerState);
}

Task<> FlowerCoopEventPlayArea::GrowAsync() {
    int from = m_shownFlowerState;
    bool isLast = from == MILESTONES - 1;
    FlowerCoopAudioStatics::OnFlowerGrow(from);
    Signals::Send(
        contracts::HapticsSignals::FlowerCoopCustomHapticFeedback{m_vibrationOnFlowerGrow, m_vibrationOnFlowerGrow});
    m_flowerGrowingParticles.at(from)->Play();
    m_flowerSparklesParticles->Play();
    co_await PlayAsync(m_flowerSkeletonGraphic, FlowerStage(from) + "_To_" + FlowerStage(from + 1));
    ++m_shownFlowerState;
    CelebrateAsync(isLast).Forget();
    if (isLast) CompleteAsync().Forget();
}

Task<> FlowerCoopEventPlayArea::CompleteAsync() {
    ShowSeed(/*isCompleted=*/true);
    co_await Delay(m_timeToAutoCloseOnComplete, m_cts.Token());
    m_popup->ReturnFromPlayArea();
}

// --- The hatchling

Task<> FlowerCoopEventPlayArea::WaterFlowerAsync() {
    FlowerCoopAudioStatics::OnHatchlingWaterPlant();
    m_waterParticles->Play();
    co_await PlayAsync(m_hatchlingSkeletonGraphic, "Water");
    if (!m_hatchlingCelebrating) ResetHatchlingToIdle(/*flowerCompleted=*/false);
}

Task<> FlowerCoopEventPlayArea::CelebrateAsync(bool isFinalCelebration) {
    m_hatchlingCelebrating = true;
    FlowerCoopAudioStatics::OnHatchlingJump();
    co_await PlayAsync(m_hatchlingSkeletonGraphic, "Celebration");
    m_hatchlingCelebrating = false;
    ResetHatchlingToIdle(isFinalCelebration);
    if (isFinalCelebration) m_wheelAnimator->Play("AnimateOut");
}

void FlowerCoopEventPlayArea::ResetHatchlingToIdle(bool flowerCompleted) {
    std::string idle = flowerCompleted ? "Idle_02" : "Idle";
    m_hatchlingSkeletonGraphic->Set(idle, /*loop=*/true);
    m_hatchlingTapAnimatorController->SetUp(idle);
    m_hatchlingTapAnimatorController->SetTapState(flowerCompleted);
}

// --- Analytics

void FlowerCoopEventPlayArea::SendSpinAnalytics() {
    if (!m_popup || m_wheel->Visit.SpinsUsed == 0) return;
    auto ev = EventReference();
    auto slot = Slot();
    auto& visit = m_wheel->Visit;
    auto& rewards = ev->milestoneRewards.at(m_slotIndex);
    auto next = std::ranges::find_if(rewards, [&](auto& reward) { return reward.price > slot.GetTotalScore(); });
    int missing = next == rewards.end() ? 0 : next->price - slot.GetTotalScore();
    m_eventManager->SendEventReport("event_action", *ev,
                                    {{"event_start_time", std::to_string(ev->start)},
                                     {"current_path", std::to_string(m_flowerIndex + 1)},
                                     {"action", visit.AutoSpinUsed ? "auto_spin" : "manual_spin"},
                                     {"tokens_used", std::to_string(visit.TokensUsed)},
                                     {"score_count", std::to_string(slot.score - m_scoreWhenEnteringWheel)},
                                     {"score_reached", std::to_string(slot.score)},
                                     {"score_reached_teammate", std::to_string(slot.partner.score)},
                                     {"maximum_score_required", std::to_string(missing)},
                                     {"max_score_multiplier", std::to_string(visit.MaxMultiplierUsed)}});
}

COMPONENT(FlowerCoopEventPlayArea);

}  // namespace game::events::flowercoop
