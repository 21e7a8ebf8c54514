/*
 * These views lead the player to the club and leave its rules to the account controller, which
 * they ask whether to appear and what to show. The home badge opens the club for members and shows
 * an invitation to others. The shop button opens the club directly, and the account button starts
 * the sign-in. Both ways into the club check the connection first.
 */
#include "meta/club/ClubViews.h"

#include "engine/net/Network.h"
#include "engine/text/RichText.h"
#include "engine/ui/Button.h"
#include "framework/data/StoredFields.h"
#include "framework/ui/popups/PopupHost.h"
#include "meta/prompts/PromptPopups.h"
#include "platform/social/LoginNetworks.h"
#include "shared/analytics/AnalyticsUtils.h"
#include "shared/contracts/ISocial.h"
#include "shared/contracts/IUserPrefs.h"

namespace game::club {

using analytics::AnalyticsUtils;
using ui::PopupHost;

// Tells the player about a missing connection itself, so callers just stop on false.
static bool CheckOnline(contracts::IOsprinServices& services) {
    bool isOnline = services.IsLoggedIn() && services.InternetReachability() != Reachability::None;
    if (!isOnline) PopupHost::ShowFloatingText("ERRORS/serverConnectionRequired");
    return isOnline;
}

// --- HalvexBadge

void HalvexBadge::Describe(Fields& f) {
    BadgeGroupWithSinglePriorityHandler::Describe(f);
    STORED(m_notification);
    f.Operation("OnClicked", this, &HalvexBadge::OnClicked);
}

// Besides the first update, the badge is judged again when the app config arrives, and it may give
// way when another badge is shown.
void HalvexBadge::Init() {
    UpdateBadge();
    m_subscriptions.Add(
        Signals::Connect<shell::PlayerCommBadge::BadgeShown>(this, &HalvexBadge::CheckForTooManyBadges));
    m_subscriptions.Add(m_osprinServices->OnAppConfigFetched().Add(this, &HalvexBadge::UpdateBadge));
}

void HalvexBadge::UpdateBadge() {
    // A badge that is already active skips CanAddBadge, so an update does not make it compete for
    // its own place.
    SetBadgeVisible(m_corvaneAccountController->IsHalvexEnabledInMeta() && (m_isBadgeActive || CanAddBadge()));
}

void HalvexBadge::SetBadgeVisible(bool show) {
    ShowBadge(show);
    // The gift for joining waits only for those who have not joined.
    bool hasGift = !m_corvaneAccountController->IsLoggedIn() && !m_userPrefs->GetBool(HalvexBadgeClicked);
    if (show) m_notification->SetActive(hasGift);
}

void HalvexBadge::CheckForTooManyBadges() {
    if (m_isBadgeActive && HasTooManyBadges()) SetBadgeVisible(false);
}

void HalvexBadge::OnClicked() {
    if (!CheckOnline(*m_osprinServices)) return;
    // Set after the connection check, so a tap without a connection leaves the gift mark in place
    // for the next try.
    m_userPrefs->SetBool(HalvexBadgeClicked, true);
    m_notification->SetActive(false);
    if (m_corvaneAccountController->IsLoggedIn())
        m_corvaneAccountController->OpenHalvex("main_screen", "badge_tap");
    else
        InviteToClub();
}

void HalvexBadge::InviteToClub() {
    auto location =
        AnalyticsUtils::LOCATION_PREFIX_RIGHT_SIDE_BADGE + std::to_string(BadgeGroup()->GetVisibleIndex(this));
    auto popup = PopupHost::Show<prompts::HalvexPopup>(
        {}, AnalyticsUtils::GeneratePopupAnalytics("main_screen", "halvex", location));
    if (!popup) return;
    // The first action holds the controller and not the badge, so it does not depend on the badge
    // still being there. The second tests the popup again because it runs later.
    popup->Setup([controller = Ref(m_corvaneAccountController)] { controller->ConnectToCorvaneAccount(); },
                 [popup] {
                     if (popup) popup->Close();
                 });
}

// --- HalvexStoreButton

void HalvexStoreButton::OnStart() {
    auto& onClick = Find<Button>()->OnClick();
    // Drops handlers added before, so that a tap does not also run those.
    onClick.Clear();
    onClick.Add(this, &HalvexStoreButton::OnClicked);
}

void HalvexStoreButton::OnClicked() {
    if (CheckOnline(*m_osprinServices)) m_corvaneAccountController->OpenHalvex("store", "store_tap");
}

// --- CorvaneAccountButton

void CorvaneAccountButton::Describe(Fields& f) { STORED(m_connect, m_disconnect, m_reward); }

// Adds a handler without clearing the old ones, so call it once per button. To refresh the look
// later, call SetupConnectButtonLabel alone.
void CorvaneAccountButton::SetupConnectButton(Action<bool> onCompleted) {
    Find<Button>()->OnClick().Add([this, onCompleted] { ConnectCorvaneAccount(onCompleted); });
    SetupConnectButtonLabel();
}

void CorvaneAccountButton::SetupConnectButtonLabel() {
    bool isLoggedIn = m_corvaneAccountController->IsLoggedIn();
    m_connect->SetActive(!isLoggedIn);
    m_disconnect->SetActive(isLoggedIn);
    if (!m_reward) return;
    m_reward->SetActive(!m_corvaneAccountController->HasLoggedInBeforeOnThisDeviceWithThisPlayer());
    // The search includes inactive objects because the line above may just have hidden the reward.
    m_reward->FindInChildren<RichText>(Include::Inactive)
        ->SetText(std::to_string(m_corvaneAccountController->GetRewardAmount()));
}

void CorvaneAccountButton::ConnectCorvaneAccount(Action<bool> onCompleted) {
    m_loginNetworks->LoginToNetwork(contracts::NetworkProvider::ProviderCorvaneAccount);
    // The true is fixed and says nothing about the outcome; IsLoggedIn tells that.
    if (onCompleted) onCompleted(true);
}

COMPONENT(HalvexBadge);
COMPONENT(HalvexStoreButton);
COMPONENT(CorvaneAccountButton);
COMPONENT(HalvexDirectRewardsPopup);

}  // namespace game::club
