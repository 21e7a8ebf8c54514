// The account's two windows are popups. Each holds a frame and the screens that its presenter shows one at a time.
#pragma once
#include "framework/ui/popups/Popup.h"
#include "platform/account/ui/LocalizationManager.h"

namespace game::account {

class HyperTextManager;
class MenuView;
class EntryMenuView;
class RegistrationMenuView;
class LoginMenuView;
class VerificationMenuView;
class FinalMenuView;
class MainProfileView;
class AccountDetailsView;
class ErasureView;

// A view knows nothing of the flow. It passes the player's actions to its presenter and shows what it is told.
class AccountView : public Component {
public:
    void Describe(Fields& f) override;

    virtual void SetViewState(bool isShowing);
    void LocalizeUI(const Ref<LocalizationManager>& localizationManager);

protected:
    void AddDateToUIElement(const std::string& name, const std::string& date);
    void CloseWindow();

    Ref<HyperTextManager> hyperTextManager;

private:
    std::vector<LocalizedElement> localizedElements;
    Ref<LocalizationManager> m_localizationManager;
};

struct AuthenticationViews {
    Ref<MenuView> menuView;
    Ref<EntryMenuView> entryMenuView;
    Ref<RegistrationMenuView> registrationMenuView;
    Ref<LoginMenuView> loginMenuView;
    Ref<VerificationMenuView> verificationMenuView;
    Ref<FinalMenuView> finalView;
};

class AuthenticationWindow : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;  // It also works while the close button is hidden.

    const AuthenticationViews& Views() const { return m_views; }

private:
    AuthenticationViews m_views;
};

struct ProfileViews {
    Ref<MainProfileView> mainProfileView;
    Ref<AccountDetailsView> accountDetailsView;
    Ref<ErasureView> erasureView;
};

class AccountProfileWindow : public ui::Popup {
public:
    void Describe(Fields& f) override;
    void BackButtonPress() override;

    const ProfileViews& Views() const { return m_views; }

private:
    ProfileViews m_views;
};

}  // namespace game::account
