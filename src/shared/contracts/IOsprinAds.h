// Advertisements, each shown in a placement that the platform fills.
#pragma once
#include <string>

#include "engine/core/Delegate.h"
#include "engine/core/Math.h"

namespace game::contracts {

class IOsprinAds {
public:
    virtual ~IOsprinAds() = default;
    virtual bool IsAdsReady(const std::string& placement) = 0;
    virtual bool ShowAds(const std::string& placement) = 0;  // Returns false before the ads are set up.
    virtual void ShowInterstitial(const std::string& placement, Action<> onClose) = 0;
    virtual void ShowVideoForReward(const std::string& placement, Action<> onComplete, Action<> onFail) = 0;
    virtual void HideAds(const std::string& placement) = 0;
    virtual bool IsAnyAdVisible() = 0;
    virtual bool IsAdsReadyOrHidden(const std::string& placement) = 0;
    virtual bool IsAdsFailed(const std::string& placement) = 0;               // Also true without a login or a network.
    virtual Area GetNewsFeedSize(float screenWidth, float screenHeight) = 0;  // In fractions of the screen.
    virtual std::string GetAdsStatesPrint() = 0;                              // Returns one line per placement.
    // Reports that the placement was offered to the player.
    virtual void AdsPlacementShown(const std::string& placement) = 0;
    virtual void AdsPlacementImpression(const std::string& placement) = 0;
    virtual void AdsHandleClick(const std::string& placement) = 0;
};

}  // namespace game::contracts
