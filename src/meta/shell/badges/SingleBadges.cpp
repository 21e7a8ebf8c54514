/*
 * Runs two kinds of single badge: one opens a message for the player, the other opens a promotion
 * ad. ShowBadge gives a hidden badge no room in the column. The promotion badge gives way to
 * others: it checks the column again when the message badge appears or the state of the video ad
 * badge changes, and hides if there is no room. It also answers a landing screen event with a
 * popup, which is shown once and then remembered in the user preferences.
 */
#include "meta/shell/badges/SingleBadges.h"

#include "engine/ui/Layout.h"
#include "framework/data/InputBridge.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "platform/ads/OsprinAds.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/IHomePopups.h"
#include "shared/contracts/IInventory.h"
#include "shared/contracts/IOsprinAds.h"
#include "shared/contracts/IOsprinServices.h"
#include "shared/contracts/IUserPrefs.h"
#include "shared/landing/LandingScreenRules.h"
#include "shared/parameters/GameParametersBase.h"

namespace game::shell {

using namespace contracts;
using ui::PopupHost;

void BadgeGroupWithSinglePriorityHandler::Describe(Fields& f) { STORED(m_badgeType); }

void BadgeGroupWithSinglePriorityHandler::ShowBadge(bool show) {
    auto& rect = Owner()->Rect();
    // The size is noted before the first collapse. Read later, it could be the zero that hiding
    // sets.
    if (!m_originalSize) m_originalSize = rect.SizeDelta();
    m_isBadgeActive = show;
    // The child is switched and not the owner, so hiding the badge doesn't deactivate the handler
    // itself.
    Owner()->Child(0)->SetActive(show);
    rect.SetSizeDelta(show ? *m_originalSize : Vec2());
    Layout::Mark(Owner()->Parent());
}

// --- PlayerCommBadge

void PlayerCommBadge::Describe(Fields& f) {
    BadgeGroupWithSinglePriorityHandler::Describe(f);
    STORED(m_notificationMark);
    f.Operation("Click", this, &PlayerCommBadge::Click);
}

void PlayerCommBadge::Init() {
    // The badge starts hidden, and a later SetBadgeVisible(true) has to bring it up.
    SetBadgeVisible(false);
    HideNotificationMark();
    m_subscriptions.Add(Signals::Connect<BadgeNotificationHidden>(this, &PlayerCommBadge::HideNotificationMark));
}

void PlayerCommBadge::SetBadgeVisible(bool show) {
    auto model = Find<IPlayerCommBadgeModel>();
    // A request to show is not enough: without a model, or while its assets are missing, the badge
    // is hidden instead.
    ShowBadge(show && model && model->HasAssets());
    // Sent after the badge has become active, because PortfolioPromoBadge reacts by counting the
    // column's badges.
    if (m_isBadgeActive) Signals::Send<BadgeShown>();
}

void PlayerCommBadge::Click() { Find<IPlayerCommBadgeModel>()->ShowMessage(); }

COMPONENT(PlayerCommBadge);

// --- PortfolioPromoBadge

void PortfolioPromoBadge::Describe(Fields& f) {
    BadgeGroupWithSinglePriorityHandler::Describe(f);
    f.Operation("OnClicked", this, &PortfolioPromoBadge::OnClicked);
}

void PortfolioPromoBadge::Init() {
    UpdateBadge();
    m_subscriptions.Add(Signals::Connect<ads::OsprinAds::AdStateChanged>(this, &PortfolioPromoBadge::UpdateBadge));
    m_subscriptions.Add(
        Signals::Connect<PlayerCommBadge::BadgeShown>(this, &PortfolioPromoBadge::CheckForTooManyBadges));
    m_subscriptions.Add(Signals::Connect<VideoAdBadgeStateChanged>(this, &PortfolioPromoBadge::OnVideoAdBadgeChanged));
    m_subscriptions.Add(m_osprinServices->OnAppConfigFetched().Add(this, &PortfolioPromoBadge::UpdateBadge));
}

bool PortfolioPromoBadge::HasReached(int sagaLevel) const {
    // A configured level of 0 switches the feature off. With 20, level 19 is too early and level
    // 20 is enough.
    return sagaLevel != 0 && m_coreProgress->CurrentSagaLevel() >= sagaLevel;
}

void PortfolioPromoBadge::UpdateBadge() {
    auto ads = m_osprinServices->OsprinAds();
    bool visible = HasReached(m_gameParameters->Data()->portfolioPromoMinSagaLevel) && !ads->IsAdsFailed(Placement) &&
                   CanAddBadge();
    // Reported on every update that finds the badge visible, not just when it first appears.
    if (visible) ads->AdsPlacementShown(Placement);
    SetBadgeVisible(visible);
}

void PortfolioPromoBadge::OnVideoAdBadgeChanged(VideoAdBadgeStateChanged& e) {
    // This hides the badge as soon as the column is full, while CheckForTooManyBadges waits until
    // it is over the limit. With a limit of 6, that means six active badges here and seven there.
    if (e.BadgeVisible && !CanAddBadge()) SetBadgeVisible(false);
}

void PortfolioPromoBadge::CheckForTooManyBadges() {
    if (m_isBadgeActive && HasTooManyBadges()) SetBadgeVisible(false);
}

void PortfolioPromoBadge::OnClicked() {
    using analytics::AnalyticsUtils;
    // The location ends with the badge's place in its column, so the third place adds "3".
    auto location =
        AnalyticsUtils::LOCATION_PREFIX_RIGHT_SIDE_BADGE + std::to_string(BadgeGroup()->GetVisibleIndex(this));
    PopupHost::Instance()->SendPopupAnalytics(
        "XPromo", AnalyticsUtils::GeneratePopupAnalytics("main_screen", "XPromo", location));
    m_osprinServices->OsprinAds()->ShowAds(Placement);
}

void PortfolioPromoBadge::OnFrame() {
    if (m_isBadgeActive && data::InputBridge::EscapeKeyUp()) SkipCrossPromotionAd();
}

void PortfolioPromoBadge::SkipCrossPromotionAd() { m_osprinServices->OsprinAds()->HideAds(Placement); }

// The event must be completed on every path. It completes with false at once if the popup isn't
// due or doesn't open, and otherwise with true when the popup closes.
void PortfolioPromoBadge::StartLandingScreenEvent(const Ref<LandingScreenEvent>& evt) {
    bool due = !m_userPrefs->GetBool(NewPlayerFlowShownKey) &&
               HasReached(m_gameParameters->Data()->portfolioPromoNewPlayerFlowMinSagaLevel) &&
               m_osprinServices->OsprinAds()->IsAdsReady(Placement);
    auto popup = due ? PopupHost::Show<IPortfolioPromoPopup>() : nullptr;
    if (!popup) return evt->Complete(/*popupOpened=*/false);
    // Set only once a popup exists, so an attempt that opened nothing can be repeated at a later
    // event.
    m_userPrefs->SetBool(NewPlayerFlowShownKey, true);
    // The action holds its own reference to the event, which keeps it alive until the popup
    // closes.
    popup->OnCloseActions().push_back([evt] { evt->Complete(/*popupOpened=*/true); });
}

COMPONENT(PortfolioPromoBadge);

static void InstallPortfolioPromoRule(Container& c) {
    landing::BindSceneLocatorRule<PortfolioPromoBadge>(c, LandingScreenEventTypes::PortfolioPromoCheck);
}

INSTALLER("App", InstallPortfolioPromoRule);

}  // namespace game::shell
