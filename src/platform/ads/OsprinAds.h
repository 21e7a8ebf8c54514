// OsprinAds registers the game's placements with the SDK, mirrors their states, and runs interstitials and videos.
#pragma once
#include "engine/core/Container.h"
#include "engine/core/Routine.h"
#include "platform/osprin/Ads.h"
#include "shared/Forward.h"
#include "shared/contracts/IOsprinAds.h"

namespace game::ads {

class BrandedSpellAd;
class TestAdCard;

// Each login disposes of it at its start and initialises it again at its end.
class OsprinAds : public Object, public contracts::IOsprinAds {
public:
    using State = osprin::Ads::State;
    using RewardResult = osprin::Ads::RewardResult;

    // Sent on each call of SetState, even when the state is the same as before, so a listener must
    // accept repeats.
    struct AdStateChanged {
        std::string Placement;
        // The type is written out in full because the field has the same name as the State alias
        // of the class.
        osprin::Ads::State State = osprin::Ads::State::Hidden;
    };

    // Needs a session from the Osprin services, and does nothing if the ads are already
    // initialised.
    void InitializeAds();
    void Dispose();  // A video that still runs fails, and an interstitial closes.

    // Call this only between InitializeAds and Dispose, because it uses m_ads directly.
    void AddPlacement(const std::string& placement, osprin::Ads::RendererHandler readyDataHandler);
    void Refresh(const std::string& placement);

    State GetAdState(const std::string& placement) const;  // A placement that never reported counts as failed.
    // Ready also requires a login and a network connection, so this can turn false without any
    // report from the SDK.
    bool IsAdsReady(const std::string& placement) override;
    bool IsAdsReadyOrHidden(const std::string& placement) override;
    bool IsAdsFailed(const std::string& placement) override;

    // Stricter than IsOnScreen, which accepts Shown as well as Expanded.
    bool IsAdsVisible(const std::string& placement) const { return GetAdState(placement) == State::Expanded; }

    bool IsAnyAdVisible() override;

    // Returns whether the SDK showed the advert. On false the former state is back in place.
    bool ShowAds(const std::string& placement) override;
    // onClose also runs when no advert could be shown.
    void ShowInterstitial(const std::string& placement, Action<> onClose) override;
    // Ends in one of the two callbacks, and either may be empty.
    void ShowVideoForReward(const std::string& placement, Action<> onComplete, Action<> onFail) override;
    void HideAds(const std::string& placement) override;

    void AdsPlacementShown(const std::string& placement) override;
    void AdsPlacementImpression(const std::string& placement) override;
    void AdsHandleClick(const std::string& placement) override;

    int GetAdsNewContentCount(const std::string& placement) const { return m_adsNewContentCount.Get(placement); }

    // The area is the one worked out at initialisation, so it does not follow a later change of
    // the screen size.
    Area GetPlacementScreenPosition(const std::string& placement) const { return m_placementPositions.Get(placement); }

    Area GetNewsFeedSize(float screenWidth, float screenHeight) override;
    std::string GetAdsStatesPrint() override;

private:
    void RegisterPlacements();
    void InstallHandlers();
    bool IsOnline() const;
    bool IsOnScreen(const std::string& placement) const;
    void SetState(const std::string& placement, State state);
    void PresentTestAd(const std::string& placement, Action<bool> onEnded);
    // The routines take their arguments by value, since they run on after the caller has returned.
    Routine CoShowInterstitial(std::string placement, Action<> onClose);
    Routine CoShowVideoForReward(std::string placement, Action<> onComplete, Action<> onFail);

    void OnStateChanged(const std::string& placement, State state);
    void OnRewardResult(const std::string& placement, RewardResult result, const std::string& text);
    void OnNewContent(const std::string& placement, int count);
    void OnRevenue(const std::string& placement, const osprin::Ads::Revenue& revenue);

    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IAnalyticsManager> m_analyticsManager;
    Inject<Container> m_container;
    // Written through SetState only, apart from being cleared.
    OrderedMap<std::string, State> m_adsStates;
    // Holds the last result of each placement. The entry is removed before a new video starts.
    OrderedMap<std::string, RewardResult> m_adsRewardResults;
    OrderedMap<std::string, int> m_adsNewContentCount;
    OrderedMap<std::string, Area> m_placementPositions;  // In fractions of the screen.
    Ref<osprin::Ads> m_ads;                              // It is null until the ads are initialised.
    Ref<BrandedSpellAd> m_brandedSpellAd;
    // The latest card of each placement, kept so that SetState can close it.
    OrderedMap<std::string, Ref<TestAdCard>> m_cards;
};

}  // namespace game::ads
