// The requests of a sign-in: the OAuth session with its PKCE verifier, and the three steps of the pass code.
#pragma once
#include "platform/account/WebRequests.h"

namespace game::account {

class RegistrationUrlBuilder {
public:
    std::string GetAccountUrlForRegistration();  // Each address has a new verifier.

    const std::string& CodeVerifier() const { return m_codeVerifier; }

private:
    std::string m_codeVerifier;
};

struct OAuthSessionResponse {
    std::string oauthSession;

    void Describe(Fields& f) { f("oauthSession", oauthSession); }
};

struct OauthVerificationHandler {
    static Task<AccountResponse<OAuthSessionResponse>> VerifyRegistrationUrlAsync(std::string registrationUrl,
                                                                                  CancelToken ct);
};

struct AuthenticationRequestData {
    std::string AccessToken;  // It is the SDK session's token, not the account's.
    std::string AppEnv, AppId, OauthSession, ServerUrl;
};

struct AuthenticationResponse {
    std::string id;
    int resendAvailableInSec = 0;

    void Describe(Fields& f) { f("id", id)("resendAvailableInSec", resendAvailableInSec); }
};

struct VerificationResponse {
    std::string authorizationCode, externalLink, buttonLabel;
    bool isExistingAccount = false;

    void Describe(Fields& f);
};

using AuthenticationResponseWrapper = AccountResponse<AuthenticationResponse>;
using PasscodeVerifyResponseWrapper = AccountResponse<VerificationResponse>;

class AuthenticationRequestHandler : public Object {
public:
    explicit AuthenticationRequestHandler(AuthenticationRequestData data) : m_data(std::move(data)) {}

    Task<AuthenticationResponseWrapper> SendRegistrationAuthenticationRequestAsync(const std::string& email,
                                                                                   bool isMarketingAllowed,
                                                                                   bool isUaTargetingAllowed,
                                                                                   CancelToken ct);
    Task<AuthenticationResponseWrapper> SendLoginAuthenticationRequestAsync(const std::string& email, CancelToken ct);
    Task<PasscodeVerifyResponseWrapper> VerifyPasscodeRequestAsync(AuthenticationType type, const std::string& email,
                                                                   const std::string& passCode,
                                                                   const std::string& authenticationId, CancelToken ct);
    Task<AuthenticationResponseWrapper> ResendPassCodeAsync(AuthenticationType type, const std::string& email,
                                                            const std::string& authenticationId, CancelToken ct);

    void Dispose() { m_requestHandler->Dispose(); }

private:
    HttpRequest RequestFor(AuthenticationType type, const char* step, const Json& body) const;

    AuthenticationRequestData m_data;
    Ref<EngineWebRequestWrapper> m_requestHandler = New<EngineWebRequestWrapper>();
};

}  // namespace game::account
