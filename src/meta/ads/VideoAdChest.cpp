#include "meta/ads/VideoAdChest.h"

#include "audio/radio/RadioChannel.h"
#include "engine/net/Network.h"
#include "foundation/records/RewardItem.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/ads/OsprinAds.h"
#include "platform/consent/TrackingAuthorizationHandler.h"
#include "platform/sdk/FeatureEligibilityHelper.h"
#include "server/operations/Operations.h"
#include "server/queue/ClientOperationManager.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IRewardManager.h"
#include "shared/contracts/IRewardPopups.h"
#include "shared/contracts/signals/InventorySignals.h"
#include "shared/contracts/signals/MetaSignals.h"
#include "shared/contracts/signals/PlatformSignals.h"
#include "shared/parameters/GameParametersBase.h"
#include "shared/sound/sessions/VideoAdRadioSession.h"

namespace game::ads {

using analytics::AnalyticsUtils;
using consent::TrackingAuthorizationHandler;
using contracts::AdFinishedEvent;
using sound::VideoAdRadioSession;
using ui::PopupHost;

// Logs a failure of the task under its name. A cancellation is none.
template <class T> static Task<> LogFailure(Task<T> task, std::string name) {
    co_await Settled(task);
    if (task.Status() == TaskStatus::Failed)
        LogError("[VideoAdChest] Exception in " + name + ": " + Describe(task.State()->error));
}

void VideoAdChest::Describe(Fields& f) {
    BadgeGroupWithSinglePriorityHandler::Describe(f);
    f.Operation("VideoRewardsButton", this, &VideoAdChest::VideoRewardsButton);
}

std::string VideoAdChest::Placement() const { return m_gameParameters->Data()->videoRewardChestPlacement; }

void VideoAdChest::Init() {
    if (m_coreProgress->CurrentSagaLevel() < m_gameParameters->Data()->videoRewardChestMinSagaLevel)
        return SetBadgeVisible(false);
    UpdateBadge();
    ShowPendingReward();
    m_subscriptions.Add(Signals::Connect<OsprinAds::AdStateChanged>(this, &VideoAdChest::UpdateBadge));
    m_subscriptions.Add(Signals::Connect<contracts::OffersUpdatedEvent>(this, &VideoAdChest::UpdateBadge));
}

// A badge that is shown already has its place, even if it fills the column.
void VideoAdChest::UpdateBadge() {
    bool hasPrize = m_rewardManager->GetVideoAdChestReward(/*seed=*/1).has_value();
    bool isReady = hasPrize && !Placement().empty() && m_osprinServices->OsprinAds()->IsAdsReady(Placement());
    if (!m_isBadgeActive) Signals::Send(shell::VideoAdBadgeStateChanged{isReady});
    SetBadgeVisible(isReady && (m_isBadgeActive || CanAddBadge()));
}

void VideoAdChest::SetBadgeVisible(bool show) {
    ShowBadge(show);
    if (show && !std::exchange(m_analyticsSent, true)) m_osprinServices->OsprinAds()->AdsPlacementShown(Placement());
}

void VideoAdChest::VideoRewardsButton() {
    if (!m_osprinServices->IsLoggedIn() || m_osprinServices->InternetReachability() == Reachability::None)
        return PopupHost::ShowFloatingText("ERRORS/serverConnectionRequired");
    if (!m_isVideoRequested) LogFailure(VideoRewardButtonAsync(DestroyToken()), "VideoRewardButtonAsync").Forget();
}

Task<> VideoAdChest::VideoRewardButtonAsync(CancelToken ct) {
    co_await m_osprinServices->GdprConsentFlowAsync(contracts::GdprConsentPlacement::BeforeRewardVideoAd, ct);
    ct.ThrowIfCancelled();
    audio::RadioChannel<VideoAdRadioSession::OnVideoAdStarted>::Send();
    auto location =
        AnalyticsUtils::LOCATION_PREFIX_RIGHT_SIDE_BADGE + std::to_string(BadgeGroup()->GetVisibleIndex(this));
    PopupHost::Instance()->SendPopupAnalytics("VideoAd",
                                              AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Ads", location));
    ShowVideo();
}

// The reward is created even if the badge is gone when the video ends. The next home screen then shows it.
void VideoAdChest::ShowVideo() {
    auto onEnded = [self = Ref(this), queue = Ref(m_clientOperationManager), placement = Placement()](bool completed) {
        audio::RadioChannel<VideoAdRadioSession::OnVideoAdEnded>::Send();
        if (completed) {
            queue->ApplyOperation(New<server::VideoRewardOperation>(placement, queue->CurrentOperationIndex()));
            queue->SaveToDisk();
        }
        if (self) self->m_isVideoRequested = false;
        if (self && completed) self->ShowPendingReward();
        Signals::Send(AdFinishedEvent{AdFinishedEvent::AdTypes::RewardChest, completed});
    };
    m_isVideoRequested = true;
    m_osprinServices->OsprinAds()->ShowVideoForReward(Placement(), [=] { onEnded(true); }, [=] { onEnded(false); });
}

void VideoAdChest::ShowPendingReward() {
    auto bundle = m_rewardManager->GetExistingRewardBundle(records::InventoryItemBundleSourceType::VideoAdReward);
    if (!bundle || bundle->Items.empty()) return;
    auto popup = PopupHost::Show<contracts::IVideoAdRewardPopup>(
        {}, AnalyticsUtils::GeneratePopupAnalytics("main_screen", "Ads", "", /*autoTriggered=*/true, "ad_watched"));
    if (!popup) return;
    auto reward = New<records::Reward>(/*chest=*/"", New<records::RewardItem>(bundle->Items[0]));
    popup->Setup(reward, [rewards = Ref(m_rewardManager), tracking = Ref(m_trackingHandler), id = bundle->Id] {
        rewards->ClaimReward(id, /*flagEventClaimed=*/false);
        if (!sdk::FeatureEligibilityHelper::IsEligible(sdk::FeatureEligibilityValue::ATT)) return;
        auto check =
            tracking->TrackingAuthorizationCheckAsync(TrackingAuthorizationHandler::Placement::AfterVideoChestAd);
        LogFailure(check, "TrackingAuthorizationCheckAsync").Forget();
    });
}

COMPONENT(VideoAdChest);

}  // namespace game::ads
