// Handlers that own exactly one badge. Their templates start from ui/home/SideBadge, whose first child is the badge.
#pragma once
#include "engine/scene/Entity.h"
#include "framework/signals/Disposables.h"
#include "meta/shell/badges/MetaBadgeGroup.h"
#include "shared/Forward.h"
#include "shared/contracts/ILandingScreen.h"

namespace game::shell {

struct VideoAdBadgeStateChanged {  // The video chest sends this when its badge appears or disappears.
    bool BadgeVisible = false;
};

class BadgeGroupWithSinglePriorityHandler : public MetaBadgeHandler, public IPrioritizedBadge {
public:
    void Describe(Fields& f) override;

    void OnDestroyed() override {
        m_subscriptions.Clear();
        MetaBadgeHandler::OnDestroyed();
    }

    int GetActiveBadgesCount() override { return m_isBadgeActive ? 1 : 0; }

    int GetPriority() override { return m_landingScreenManager->BadgeSortingPriority(m_badgeType); }

protected:
    void ShowBadge(bool show);  // A hidden badge takes no room in its column.

    bool m_isBadgeActive = false;
    signals::CompositeDisposable m_subscriptions;  // They also hold while the map covers the home screen.

private:
    std::string m_badgeType;  // Its name in the badge lists of the landing screen's configuration.
    std::optional<Vec2> m_originalSize;
    Inject<landing::LandingScreenManager> m_landingScreenManager;
};

class IPlayerCommBadgeModel {  // The component beside the badge that knows the message.
public:
    virtual ~IPlayerCommBadgeModel() = default;
    virtual bool HasAssets() = 0;
    virtual void ShowMessage() = 0;
};

// The badge of messages and surveys from the server.
class PlayerCommBadge : public BadgeGroupWithSinglePriorityHandler {
public:
    struct BadgeShown {};

    struct BadgeNotificationHidden {};  // The survey popup sends this when a survey was passed.

    void Describe(Fields& f) override;
    void Init() override;

    void SetBadgeVisible(bool show);

    void SetNotificationMarkVisible(bool show) { m_notificationMark->SetActive(show); }

    void HideNotificationMark() { SetNotificationMarkVisible(false); }

    void Click();

private:
    Ref<Entity> m_notificationMark;
};

// The badge that advertises other games. It also shows their popup once, as a step of the landing screen.
class PortfolioPromoBadge : public BadgeGroupWithSinglePriorityHandler, public contracts::ILandingScreenEventSource {
public:
    static constexpr const char* Placement = "PortfolioPromo.default";
    static constexpr const char* NewPlayerFlowShownKey = "PortfolioPromoNewPlayerFlowShown";

    void Describe(Fields& f) override;
    void OnFrame() override;
    void Init() override;

    void UpdateBadge();

    void SetBadgeVisible(bool show) { ShowBadge(show); }

    void OnClicked();
    void SkipCrossPromotionAd();
    void CheckForTooManyBadges();

    bool WantsToRun(contracts::LandingScreenEventTypes) override { return true; }

    void StartLandingScreenEvent(const Ref<contracts::LandingScreenEvent>& evt) override;

private:
    bool HasReached(int sagaLevel) const;  // A level of 0 switches the feature off.
    void OnVideoAdBadgeChanged(VideoAdBadgeStateChanged& e);

    Inject<contracts::ICoreProgress> m_coreProgress;
    Inject<parameters::GameParametersBase> m_gameParameters;
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
};

}  // namespace game::shell
