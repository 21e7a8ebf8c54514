// The badges through which the home screen shows the active offers.
#pragma once
#include "engine/core/Random.h"
#include "framework/signals/Disposables.h"
#include "framework/ui/popups/ContentTags.h"
#include "meta/shell/badges/MetaBadgeGroup.h"
#include "shared/Forward.h"
#include "shared/ui/animators/BaseAnimator.h"

namespace game::offers {

class IOfferStore;
class OfferBadgeHandler;
class OfferManager;

class OfferEntryPointButton : public Component {
public:
    void Describe(Fields& f) override;
    void OnFrame() override;

    void Setup(const Ref<parameters::Offer>& offer);
    void OpenOffer();

    Ref<OfferBadgeHandler> BadgeHandler;

private:
    void ShowDiscount();
    void UpdateCountdown();

    Ref<ui::LocalizedRichText> m_discountText;
    Ref<Image> m_icon, m_discountRibbon;
    Ref<Entity> m_saleText;
    Ref<ui::TimerAsync> m_timer;
    std::vector<ui::TagObjectList> m_dynamicObjects;
    Inject<OfferManager> m_offerManager;

    Ref<parameters::Offer> m_selectedOffer;
    double m_lastRefresh = 0,
           m_refreshInterval = 0;  // These use the device's clock, which also runs in the background.
};

class OfferBadgeHandler : public shell::MetaBadgeHandler {
public:
    void Describe(Fields& f) override;
    void OnEnabled() override;

    void OnDisabled() override { m_subscriptions.Clear(); }

    void Init() override;

    void SetupBadges();

    int GetActiveBadgesCount() override { return static_cast<int>(m_cachedBadges.size()); }

    // Returns the badge's place for analytics, such as "r2".
    std::string GetBadgeIndex(const OfferEntryPointButton& offerBadge);

private:
    Ref<OfferEntryPointButton> InstantiateBadge(const std::string& offerId);

    Ref<OfferEntryPointButton> m_badgeTemplate;
    Inject<OfferManager> m_offerManager;
    Inject<IOfferStore> m_store;
    Inject<contracts::IEventQuery> m_eventQuery;

    std::map<std::string, Ref<OfferEntryPointButton>> m_cachedBadges;
    signals::CompositeDisposable m_subscriptions;
    bool m_isInit = false;
};

// Shakes its object when the landing screen's sequence ends, until the player has opened an offer.
class OfferWiggle : public ui::BaseAnimator {
public:
    void Describe(Fields& f) override;
    void OnAwake() override;
    void OnDestroyed() override;

    void Wiggle(float initialDelay = 0);
    void WiggleWithDelay();
    void Disable();

private:
    void OnPopupOpened(const Ref<ui::Popup>& popup);
    void AppendShake(TweenSequence& sequence);

    float m_minDelay = 0, m_maxDelay = 0, m_duration = 0;
    float m_strength = 0;    // The widest swing, in degrees.
    int m_vibrato = 10;      // The swings of one shake.
    float m_randomness = 0;  // A swing is smaller by up to this fraction.
    bool m_fadeOut = true;
    Random m_random{static_cast<uint64_t>(Time::Frame())};  // Wiggling must not change what the next level spawns.
    Inject<parameters::GameParametersBase> m_gameParameters;
    Token m_popupOpenedSubscription;
};

}  // namespace game::offers
