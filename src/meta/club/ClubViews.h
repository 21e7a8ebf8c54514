// The ways into the maker's loyalty club: its badge at home, its button in the shop, and the button that signs in.
#pragma once
#include "meta/popups/rewards/DirectRewardsPopup.h"
#include "meta/shell/badges/SingleBadges.h"
#include "shared/Forward.h"

namespace game::social {
class LoginNetworks;
}

namespace game::club {

class HalvexBadge : public shell::BadgeGroupWithSinglePriorityHandler {
public:
    static constexpr const char* HalvexBadgeClicked = "HalvexBadgeClicked";

    void Describe(Fields& f) override;
    void Init() override;
    void UpdateBadge();
    void SetBadgeVisible(bool show);
    void CheckForTooManyBadges();
    void OnClicked();

private:
    void InviteToClub();

    Ref<Entity> m_notification;  // It shows until the first tap.
    Inject<contracts::IUserPrefs> m_userPrefs;
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
};

class HalvexStoreButton : public runtime::SceneBehaviour {
public:
    void OnStart() override;
    void OnClicked();

private:
    Inject<contracts::IOsprinServices> m_osprinServices;
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
};

class CorvaneAccountButton : public runtime::SceneBehaviour {
public:
    void Describe(Fields& f) override;
    void SetupConnectButton(Action<bool> onCompleted);
    void SetupConnectButtonLabel();
    void ConnectCorvaneAccount(Action<bool> onCompleted);  // It calls back as soon as the sign-in has started.

private:
    Ref<Entity> m_connect, m_disconnect;
    Ref<Entity> m_reward;  // It may be missing. Its label shows the coins for the first sign-in.
    Inject<contracts::ICorvaneAccountController> m_corvaneAccountController;
    Inject<social::LoginNetworks> m_loginNetworks;
};

class HalvexDirectRewardsPopup : public popups::DirectRewardsPopup {};

}  // namespace game::club
