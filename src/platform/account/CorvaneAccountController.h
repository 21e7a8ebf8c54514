// The one entry to the maker's web account. It opens the two windows and makes links that carry the sign-in.
#pragma once
#include "engine/core/Container.h"
#include "platform/account/WebRequests.h"
#include "shared/Forward.h"

namespace game::account {

struct AnalyticsService {
    static void LogTrackViewEvent(const std::string& value);
    static void LogExternalLinkEvent();
};

class CorvaneAccountController : public Object,
                                 public contracts::ICorvaneAccount,
                                 public contracts::ICorvaneAccountRedirects {
public:
    static constexpr const char* Version = "2.9.0";

    static bool IsLoggedIn();
    static Task<Result> ValidateSession(Ref<osprin::Session> session, CancelToken ct);

    Task<Result> ShowAuthenticationViewAsync(Ref<osprin::Session> session, contracts::StartingScreen startingScreen,
                                             std::string locale, CancelToken ct = {}) override;
    Task<Result> ShowProfileAsync(const osprin::IdentitySessionParameters& parameters, std::string locale,
                                  CancelToken ct = {}) override;
    void ClearAccountTokens() override;
    void EnableLogging(bool logMessages) override;

    bool IsRedirectionWithLoginSupported(const std::string& uri) override;
    Task<std::string> GenerateRedirectionUrlWithLoginAsync(Ref<osprin::Session> session,
                                                           std::string targetUrl) override;

private:
    using Flag = bool CorvaneAccountController::*;

    Task<Result> Authenticate(Ref<osprin::Session> session, contracts::StartingScreen startingScreen,
                              std::string locale, CancelToken ct);
    Task<Result> ShowProfile(std::string locale, CancelToken ct);
    Task<Result> Finish(Task<Result> flow, Flag inProgress, const char* viewName);

    Inject<contracts::IOsprinServices> m_osprinServices;
    bool m_isAuthenticationInProgress = false, m_isProfileViewInProgress = false;
};

}  // namespace game::account
