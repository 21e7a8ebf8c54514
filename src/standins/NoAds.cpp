// No advertisement comes.
#include "shared/contracts/IOsprinAds.h"
#include "standins/StandIn.h"

namespace game::standins {
namespace {

using namespace contracts;

class NoAds : public Object, public IOsprinAds {
public:
    bool IsAdsReady(const std::string&) override { return false; }

    bool ShowAds(const std::string&) override { return false; }

    void ShowInterstitial(const std::string&, Action<> onClose) override {
        if (onClose) onClose();
    }

    void ShowVideoForReward(const std::string&, Action<>, Action<> onFail) override {
        if (onFail) onFail();
    }

    void HideAds(const std::string&) override {}

    bool IsAnyAdVisible() override { return false; }

    bool IsAdsReadyOrHidden(const std::string&) override { return false; }

    bool IsAdsFailed(const std::string&) override { return true; }

    Area GetNewsFeedSize(float, float) override { return {}; }

    std::string GetAdsStatesPrint() override { return ""; }

    void AdsPlacementShown(const std::string&) override {}

    void AdsPlacementImpression(const std::string&) override {}

    void AdsHandleClick(const std::string&) override {}
};

void InstallNoAds(Container& c) { c.Single<NoAds, IOsprinAds>(); }

STAND_IN(InstallNoAds);

}  // namespace
}  // namespace game::standins
