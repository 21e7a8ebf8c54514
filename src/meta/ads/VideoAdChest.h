// VideoAdChest is the badge of the home screen that gives a random reward for watching a video.
#pragma once
#include "meta/shell/badges/SingleBadges.h"
#include "shared/Forward.h"

namespace game::consent {
class TrackingAuthorizationHandler;
}

namespace game::server {
class ClientOperationManager;
}

namespace game::ads {

class VideoAdChest : public shell::BadgeGroupWithSinglePriorityHandler {
public:
    void Describe(Fields& f) override;
    void Init() override;
    void UpdateBadge();
    void SetBadgeVisible(bool show);
    void VideoRewardsButton();

private:
    std::string Placement() const;
    Task<> VideoRewardButtonAsync(CancelToken ct);
    void ShowVideo();
    void ShowPendingReward();

    Inject<server::ClientOperationManager> m_clientOperationManager;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<contracts::IRewardManager> m_rewardManager;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<consent::TrackingAuthorizationHandler> m_trackingHandler;
    bool m_analyticsSent = false;
    bool m_isVideoRequested = false;  // A second tap must not ask for a second video.
};

}  // namespace game::ads
