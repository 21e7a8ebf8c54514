// AccountTokens keeps the account's OAuth tokens in the secret store, and asks the server for new ones.
#pragma once
#include "platform/account/WebRequests.h"

namespace game::account {

class AccountTokens {
public:
    static std::string AccessToken();
    static std::string RefreshToken();  // Holding one is what it means to be signed in.
    static void ClearAccountTokens();

    // The controller sets them before every flow.
    static osprin::IdentitySessionParameters& IdentitySessionParameters();

    static int64_t GetAccessTokenExpirationTime();               // In seconds since 1970. It is 0 if it is unknown.
    static bool IsAccessTokenRefreshNeeded(int64_t serverTime);  // With 0 the device's clock is used.

    // On success the message of both is the new access token. A failure leaves the stored tokens as they were.
    static Task<Result> RefreshAccessTokenAsync();
    static Task<Result> ExchangeCodeForTokensAsync(std::string code, std::string codeVerifier);

    static std::string GetOauthTokenUrl();
    // Stores the tokens of the server's answer. It returns false and changes nothing if there is no access token.
    static bool SaveTokensToPersistentStorage(std::string_view tokensJson);
};

}  // namespace game::account
