// Leads through the sign-in window: the e-mail address, the pass code and the exchange for tokens. It is used once.
#pragma once
#include "platform/account/AuthenticationRequests.h"
#include "platform/account/ui/AccountWindow.h"

namespace game::account {

class AuthenticationView;
class EmailMenuView;

ENUM(AuthenticationScreenType, MainMenu, Entry, Registration, Login, Verification, Final)

struct AuthenticationState {
    std::string AuthenticationId;
    account::AuthenticationType AuthenticationType = account::AuthenticationType::Registration;
    std::string ExternalLink, LastEmail;
};

class AuthenticationMenuPresenter : public Object {
public:
    AuthenticationMenuPresenter(bool isMarketingForbidden, std::string codeVerifier,
                                Ref<AuthenticationRequestHandler> requestHandler,
                                Ref<LocalizationManager> localizationManager, AuthenticationViews views,
                                CancelToken ct);

    // Ends with the window. A cancellation of the token closes the window and is thrown.
    Task<Result> ShowEntryMenuAsync(AuthenticationScreenType startingScreen);

    void ShowRegistrationMenu();
    void ShowLoginMenu();
    Task<> VerifyRegistrationEmailAsync(std::string email, bool isMarketingAllowed, bool isUaTargetingAllowed);
    Task<> VerifyLoginEmailAsync(std::string email);
    Task<> VerifyPasscodeAsync(std::string passcode);
    Task<> ResendPasscodeAsync();
    void BackToEmailInput();
    void OpenPrivacyNotice();
    void OpenExternalLink();

    void FinishAuthentication() { CloseMenu(""); }

    void CloseMenu(const std::string& message);  // The result is that of the token exchange, or else Dismissed.

private:
    using Screens = std::initializer_list<AuthenticationScreenType>;

    std::array<Ref<AuthenticationView>, 6> ScreenViews() const;  // They are in the order of AuthenticationScreenType.
    void TransitionScreens(Screens closeScreens, Screens openScreens);
    Task<> VerifyEmail(AuthenticationType type, std::string email, Ref<EmailMenuView> view,
                       Func<Task<AuthenticationResponseWrapper>> send);
    void ShowFinalScreen(const VerificationResponse& response);
    void CloseOpenScreen();

    bool m_isMarketingForbidden;
    std::string m_codeVerifier;
    Ref<AuthenticationRequestHandler> m_requestHandler;
    Ref<LocalizationManager> m_localizationManager;
    AuthenticationViews m_views;
    CancelToken m_cancellationToken;
    CompletionSource<Result> m_tcs;
    AuthenticationState m_authState;
    std::optional<Result> m_authenticationResult;
    bool m_isAuthenticationMenuClosed = false;
};

}  // namespace game::account
