#include "platform/account/AccountTokens.h"

#include "engine/core/Game.h"
#include "engine/files/Encoding.h"
#include "engine/files/SecretStore.h"
#include "engine/net/Transport.h"
#include "platform/osprin/Session.h"

namespace game::account {
namespace {

constexpr const char *TAG = "CorvaneAccount/AccountTokens", *ACCESS_TOKEN_TAG = "access_token",
                     *REFRESH_TOKEN_TAG = "refresh_token";
constexpr int64_t RENEWAL_MARGIN_SECONDS = 600;

osprin::IdentitySessionParameters s_parameters;

STATIC_RESET(ForgetAccountParameters) { s_parameters = {}; }

// Each server has accounts of its own, and must never see the tokens of another.
std::string SecretName() { return "CorvaneAccount " + Transport::ServerUrl(); }

// The parser's message is not logged, because it may quote a token.
std::string MemberOf(std::string_view json, const char* name) {
    try {
        return std::string(Json::Parse(json)[name].AsText());
    } catch (const JsonError&) { return ""; }
}

std::string Stored(const char* name) { return MemberOf(SecretStore::Get(SecretName()).value_or("{}"), name); }

Task<HttpAnswer> AskForTokens(std::string form) {
    return Transport::Send({.method = HttpMethod::Post,
                            .url = AccountTokens::GetOauthTokenUrl(),
                            .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
                            .body = std::move(form)});
}

Result TakeTokens(const HttpAnswer& answer) {
    if (answer.status != 200) return {ResultCode::NetworkError, answer.body};
    if (!AccountTokens::SaveTokensToPersistentStorage(answer.body))
        return {ResultCode::NetworkError, "The answer holds no access token."};
    return {ResultCode::Success, AccountTokens::AccessToken()};
}

}  // namespace

std::string AccountTokens::AccessToken() { return Stored(ACCESS_TOKEN_TAG); }

std::string AccountTokens::RefreshToken() { return Stored(REFRESH_TOKEN_TAG); }

osprin::IdentitySessionParameters& AccountTokens::IdentitySessionParameters() { return s_parameters; }

void AccountTokens::ClearAccountTokens() {
    if (auto deleted = SecretStore::Delete(SecretName()))
        Logger::Log(TAG, "Deleted CorvaneAccount tokens data.");
    else
        Logger::Warn(TAG, "Unable to delete CorvaneAccount tokens data file: " + deleted.message);
}

bool AccountTokens::SaveTokensToPersistentStorage(std::string_view tokensJson) {
    auto accessToken = MemberOf(tokensJson, ACCESS_TOKEN_TAG), refreshToken = MemberOf(tokensJson, REFRESH_TOKEN_TAG);
    if (accessToken.empty()) return false;
    Json tokens;
    tokens.Set(ACCESS_TOKEN_TAG, accessToken);
    tokens.Set(REFRESH_TOKEN_TAG, refreshToken.empty() ? RefreshToken() : refreshToken);
    if (auto saved = SecretStore::Set(SecretName(), tokens.Write()); !saved)
        Logger::Warn(TAG, "Failed to persist tokens: " + saved.message);
    return true;
}

// The signature is not checked, because the time only decides when to renew.
int64_t AccountTokens::GetAccessTokenExpirationTime() {
    auto token = AccessToken();
    auto parts = Split(token, '.');
    if (parts.size() < 3) return 0;
    try {
        return Json::Parse(FromBase64(parts[1]).value_or(""))["exp"].AsInt();
    } catch (const JsonError&) {
        Logger::Log(TAG, "Unable to decode Corvane Account Access Token");
        return 0;
    }
}

bool AccountTokens::IsAccessTokenRefreshNeeded(int64_t serverTime) {
    int64_t now = serverTime ? serverTime : static_cast<int64_t>(Time::Utc());
    return GetAccessTokenExpirationTime() < now + RENEWAL_MARGIN_SECONDS;
}

std::string AccountTokens::GetOauthTokenUrl() {
    return s_parameters.ServerUrl + "/account/1/oauth/token?request_origin=halvex";
}

Task<Result> AccountTokens::RefreshAccessTokenAsync() {
    auto refreshToken = RefreshToken();
    if (refreshToken.empty()) co_return Result{ResultCode::Dismissed, "Refresh token is empty"};
    auto answer = co_await AskForTokens(Util::UrlEncode(
        {{"grant_type", "refresh_token"}, {"client_id", s_parameters.ClientId}, {"refresh_token", refreshToken}}));
    // A late answer must not sign in a player who has disconnected meanwhile.
    if (RefreshToken().empty()) co_return Result{ResultCode::Dismissed, "Refresh token is empty"};
    if (answer.status == 401)
        co_return Result{ResultCode::TokenExpired,
                         "Corvane account refresh token expired. The player needs to relogin to Corvane Account."};
    co_return TakeTokens(answer);
}

Task<Result> AccountTokens::ExchangeCodeForTokensAsync(std::string code, std::string codeVerifier) {
    auto form = Util::UrlEncode({{"grant_type", "authorization_code"},
                                 {"code", code},
                                 {"client_id", s_parameters.ClientId},
                                 {"client_secret", s_parameters.ClientSecret},
                                 {"code_verifier", codeVerifier}});
    co_return TakeTokens(co_await AskForTokens(form));
}

}  // namespace game::account
