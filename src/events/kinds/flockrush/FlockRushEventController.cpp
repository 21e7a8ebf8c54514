#include "events/kinds/flockrush/FlockRushEventController.h"

#include "events/hub/EventManager.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/popups/rewards/ChestReceivedPopup.h"
#include "meta/popups/rewards/DirectRewardsPopup.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/LandingScreenEvent.h"
#include "shared/landing/LandingScreenRules.h"

namespace game::events::flockrush {

using enum FlockRushEventState;
using ui::PopupHost;

FlockRushEventState FlockRushEventController::GetFlockRushEventState(const Ref<FlockRushEvent>& evt) {
    if (m_manager->GetEventState(*evt)->IsFinalRewardClaimed) return FinalRewardClaimed;
    if (m_hub->GetTimeLeft(evt) > 0)
        return m_manager->HasJoined(evt) && !evt->leaderboard ? JoinedNotStarted : JoinedStarted;
    auto bundle = FinalBundle(*evt);
    if (!bundle) return CompletedWithoutBundle;
    return bundle->Items.empty() ? CompetedWithoutRewards : CompetedWithRewards;
}

FlockRushEventController::Bundle FlockRushEventController::FinalBundle(const Event& evt) {
    return m_rewardManager->GetExistingRewardBundle(m_hub->GetEventExtraBundleId(evt));
}

FlockRushEventController::Bundle FlockRushEventController::LivesBundle(const Event& evt) {
    return m_rewardManager->GetExistingRewardBundle(evt.Id() + "_flock_lives");
}

void FlockRushEventController::SendEventActionAnalytics(const Ref<FlockRushEvent>& evt, const std::string& actionName) {
    m_hub->SendEventReport("event_action", *evt, {{"event_name", evt->configuration}, {"action", actionName}});
}

// --- the start

void FlockRushEventController::StartCompetition(const Ref<FlockRushEvent>& evt, Action<> onStarted) {
    if (!m_manager->HasJoined(evt)) {
        m_manager->SetEventJoined(evt->Id()).Forget();
        SendEventActionAnalytics(evt, "join");
        m_hub->SendEventProgressAnalytics(evt);
    }
    auto lives = LivesBundle(*evt);
    if (!lives) return onStarted();
    popups::DirectRewardsPopupModelBase model;
    model.reward = m_rewardManager->CreateRewardFromBundle(*lives);
    model.titleKey = {"EVENTS/FLOCK_RUSH_EVENT/FlockRushStarted"};
    auto popup = PopupHost::Show<popups::DirectRewardsPopup>();
    popup->SetTitleWrapping(false);
    popup->Setup(model);
    popup->OnCloseActions().push_back(
        [rewards = Ref<contracts::IRewardManager>(m_rewardManager), id = lives->Id, onStarted = std::move(onStarted)] {
            rewards->ClaimReward(id, /*flagEventClaimed=*/false);
            onStarted();
        });
}

// --- the end

void FlockRushEventController::EndCompetition(const Ref<FlockRushEvent>& evt) {
    m_manager->SetFinalRewardClaimed(evt->Id()).Forget();
    m_hub->ClaimAndEndEvent(evt, {}, /*forceRefresh=*/true, /*sendAnalytics=*/true);
}

void FlockRushEventController::ClaimFinalReward(const Ref<FlockRushEvent>& evt, Action<bool> onDone) {
    auto bundle = evt ? FinalBundle(*evt) : nullptr;
    if (!bundle || bundle->Items.empty()) {
        if (bundle) EndCompetition(evt);
        return onDone(false);
    }
    auto chest = PopupHost::Show<popups::ChestReceivedPopup>();
    chest->Setup(popups::ChestReceivedPopup::ChestType::BigChest, m_rewardManager->CreateRewardFromBundle(*bundle),
                 chest->GetLocalizedEventName(evt));
    chest->OnCloseActions().push_back([self = Ref(this), evt, onDone = std::move(onDone)] {
        self->SendEventActionAnalytics(evt, "claim_reward");
        self->EndCompetition(evt);
        onDone(true);
    });
}

// --- the way home

// The lives still wait if the server heard of the join only later, or if the game was closed before they were shown.
void FlockRushEventController::StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& step) {
    auto evt = m_manager->GetEvent();
    if (evt && !m_hub->HasEventEnded(evt) && LivesBundle(*evt))
        StartCompetition(evt, [step] { step->Complete(/*popupOpened=*/true); });
    else if (evt && GetFlockRushEventState(evt) == CompetedWithoutRewards)
        ClaimFinalReward(evt, [step](bool wasShown) { step->Complete(wasShown); });
    else
        step->Complete(/*popupOpened=*/false);
}

static void InstallFlockRushController(Container& c) {
    c.Single<FlockRushEventController>();
    landing::BindDirectRule<FlockRushEventController>(c, contracts::LandingScreenEventTypes::FlockRushProgress);
}

INSTALLER("App", InstallFlockRushController);

}  // namespace game::events::flockrush
