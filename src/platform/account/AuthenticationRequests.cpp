#include "platform/account/AuthenticationRequests.h"

#include "engine/files/Crypto.h"
#include "engine/files/Encoding.h"
#include "framework/data/StoredFields.h"
#include "platform/account/AccountSettings.h"
#include "platform/account/AccountTokens.h"
#include "platform/osprin/Consents.h"
#include "platform/osprin/Session.h"

namespace game::account {

using osprin::Consents;

static Json ObjectOf(std::initializer_list<std::pair<const char*, Json>> members) {
    Json object;
    for (auto& [name, value] : members) object.Set(name, value);
    return object;
}

std::string RegistrationUrlBuilder::GetAccountUrlForRegistration() {
    auto isForbidden = [](Consents::Fev feature) { return Consents::IsFeatureEligible(feature) ? "false" : "true"; };
    auto& parameters = AccountTokens::IdentitySessionParameters();
    m_codeVerifier = ToBase64Url(Crypto::RandomBytes(32));
    auto address = parameters.ServerUrl + "/account/1/oauth/authorize";
    Logger::Log("RegistrationUrlBuilder", "Account Url for Registration:" + address);
    return address + "?" +
           Util::UrlEncode({{"response_type", "code"},
                            {"client_id", parameters.ClientId},
                            {"redirect_uri", AccountSettings::Current()->redirectUri},
                            {"scope", "email offline_access"},
                            {"code_challenge", ToBase64Url(Crypto::Sha256(m_codeVerifier))},
                            {"code_challenge_method", "S256"},
                            {"email_hash_only", isForbidden(Consents::Fev::AccountReadable)},
                            {"marketing_forbidden", isForbidden(Consents::Fev::AccountMarketing)},
                            {"no_redirect", "true"}});
}

Task<AccountResponse<OAuthSessionResponse>> OauthVerificationHandler::VerifyRegistrationUrlAsync(
    std::string registrationUrl, CancelToken ct) {
    auto client = New<EngineWebRequestWrapper>();
    co_return co_await client->Ask<OAuthSessionResponse>({.url = registrationUrl}, ct);
}

void VerificationResponse::Describe(Fields& f) {
    STORED(authorizationCode, externalLink, buttonLabel, isExistingAccount);
}

HttpRequest AuthenticationRequestHandler::RequestFor(AuthenticationType type, const char* step,
                                                     const Json& body) const {
    return {.method = HttpMethod::Post,
            .url = UrlProvider::GetPasscodeUrl(m_data.ServerUrl, m_data.AppId, type, step),
            .headers = {{"CORVANE-ACCESS-TOKEN", m_data.AccessToken},
                        {"CORVANE-APP-ENV", m_data.AppEnv},
                        {"Content-Type", "application/json"},
                        {"oauth-session", m_data.OauthSession}},
            .body = body.Write()};
}

Task<AuthenticationResponseWrapper> AuthenticationRequestHandler::SendRegistrationAuthenticationRequestAsync(
    const std::string& email, bool isMarketingAllowed, bool isUaTargetingAllowed, CancelToken ct) {
    auto body = ObjectOf(
        {{"email", email}, {"isMarketingAllowed", isMarketingAllowed}, {"isUaTargetingAllowed", isUaTargetingAllowed}});
    return m_requestHandler->Ask<AuthenticationResponse>(RequestFor(AuthenticationType::Registration, "start", body),
                                                         ct);
}

Task<AuthenticationResponseWrapper> AuthenticationRequestHandler::SendLoginAuthenticationRequestAsync(
    const std::string& email, CancelToken ct) {
    auto body = ObjectOf({{"email", email}});
    return m_requestHandler->Ask<AuthenticationResponse>(RequestFor(AuthenticationType::Login, "start", body), ct);
}

Task<PasscodeVerifyResponseWrapper> AuthenticationRequestHandler::VerifyPasscodeRequestAsync(
    AuthenticationType type, const std::string& email, const std::string& passCode, const std::string& authenticationId,
    CancelToken ct) {
    auto body = ObjectOf({{"id", authenticationId}, {"email", email}, {"passcode", passCode}, {"noRedirect", true}});
    return m_requestHandler->Ask<VerificationResponse>(RequestFor(type, "verify", body), ct);
}

Task<AuthenticationResponseWrapper> AuthenticationRequestHandler::ResendPassCodeAsync(
    AuthenticationType type, const std::string& email, const std::string& authenticationId, CancelToken ct) {
    auto body = ObjectOf({{"id", authenticationId}, {"email", email}});
    return m_requestHandler->Ask<AuthenticationResponse>(RequestFor(type, "resend", body), ct);
}

}  // namespace game::account
